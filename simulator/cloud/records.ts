// Records as the app reads them.

import type {CloudNetwork} from '../../app/common/cloudRecords';
import {type Cloud, groupsOf, isLight, lightsIn, networksOf} from './cloud';
import type {Account, Area, Group, Network, Node} from './state';

/**
 * Four hex digits at least: 5 becomes 0x0005, and 49153 becomes 0xC001.
 */
const addressText = (address: number) => `0x${address.toString(16).toUpperCase().padStart(4, '0')}`;

/**
 * An empty list counts as no failure, as does one that holds nothing but zeros.
 */
const hasFailed = ({failureMode}: Node) => failureMode.some((code) => code !== 0);

/**
 * Gateways are looked up by serial number among the connections, other nodes by id among those
 * heard. Offline wins over faulty, so an old failure does not show on a node that is out of reach.
 */
export function statusOf({heard, gateways}: Cloud, node: Node) {
  const isThere = node.type === 'gateway' ? gateways.isOnline(node.sn) : heard.has(node.id);
  if (!isThere) return 'offline';
  return hasFailed(node) ? 'faulty' : 'online';
}

/**
 * Faulty nodes count as online too, so online and offline add up to the total. One node of each
 * status gives 2 online, 1 offline and 1 faulty.
 */
export function countStatus(cloud: Cloud, nodes: Node[]) {
  const statuses = nodes.map((node) => statusOf(cloud, node));
  const count = (...wanted: string[]) => statuses.filter((status) => wanted.includes(status)).length;
  return {onlineCnt: count('online', 'faulty'), offlineCnt: count('offline'), faultyCnt: count('faulty')};
}

/** A flexible module tells its channels as registers. */
const registersOf = ({type, levels}: Node) =>
  type === 'flexModule' && {
    propertyRules: [
      {propertyName: 'genCfg', keys: [{keyName: 'level', registerIndexes: levels.map((_, index) => index)}]},
    ],
  };

/**
 * The common part of the records. The registers of a flexible module are laid over a copy of its
 * profile; without a profile they are left out as well.
 */
export function nodeRecord(cloud: Cloud, node: Node) {
  const {id, sn, name, macAddress, nodeInfo, networkId, staticInfo, dynamicInfo, failureMode} = node;
  return {
    id,
    sn,
    name,
    macAddress,
    nodeInfo,
    networkId,
    networkName: cloud.state.networks.find((network) => network.id === networkId)?.name,
    unicastAddress: addressText(node.address),
    status: statusOf(cloud, node),
    staticInfo,
    dynamicInfo,
    failureMode,
    profileCfg: node.profileCfg && {...node.profileCfg, ...registersOf(node)},
  };
}

/**
 * The stored `chnCfg.chn` gives way to the node's current levels, so both fields tell the same.
 */
export function lightRecord(cloud: Cloud, node: Node) {
  const {onOff, level, levels, chnCfg, transitionTime, deviceType} = node;
  return {
    ...nodeRecord(cloud, node),
    onOff,
    level,
    levels,
    chnCfg: chnCfg && {...chnCfg, chn: levels},
    transitionTime,
    deviceType,
  };
}

/**
 * Flexible modules have levels like lights and so get the longer record.
 */
export const detailRecord = (cloud: Cloud, node: Node) =>
  node.type === 'light' || node.type === 'flexModule' ? lightRecord(cloud, node) : nodeRecord(cloud, node);

/** An item of a pushed status report. */
export function statusItem(cloud: Cloud, node: Node) {
  // Holds just what can change while a node runs, with the serial number and MAC to tell whose it
  // is.
  const {sn, macAddress, onOff, level, levels, failureMode, dynamicInfo} = node;
  return {sn, macAddress, status: statusOf(cloud, node), onOff, level, levels, failureMode, dynamicInfo};
}

export function networkRecord(cloud: Cloud, network: Network): CloudNetwork {
  const {id, projectId, name, netKey, appKey, createType} = network;
  // Gateways and other nodes that are no lights stay out of these totals.
  const lights = cloud.state.nodes.filter((node) => node.networkId === id && isLight(node));
  const {onlineCnt, faultyCnt} = countStatus(cloud, lights);
  return {
    id,
    pid: projectId,
    name,
    netKey,
    appKey,
    createType,
    lightTotalCnt: lights.length,
    lightOnlineCnt: onlineCnt,
    lightFaultyCnt: faultyCnt,
  };
}

/** Gateways through which the lights are reached. */
export function gatewaysOf(cloud: Cloud, lights: Node[]): Node[] {
  // Gateways and lights are tied by their network alone. Collecting the ids in a set keeps a
  // gateway from appearing once per light; no lights give no gateways.
  const networks = new Set(lights.map(({networkId}) => networkId));
  return cloud.state.nodes.filter((node) => node.type === 'gateway' && networks.has(node.networkId));
}

/**
 * A faulty gateway is counted among the online ones, and has no count of its own.
 */
export function gatewayCounts(cloud: Cloud, lights: Node[]) {
  const {onlineCnt, offlineCnt} = countStatus(cloud, gatewaysOf(cloud, lights));
  return {gatewayOnlineCnt: onlineCnt, gatewayOfflineCnt: offlineCnt};
}

/**
 * `lights` can be passed in to narrow the record: the light counts, the gateway counts and the
 * list all follow it, while level and channels stay those of the group. The addresses are keyed by
 * network id, which object keys turn into text, hence the Number below.
 */
export function groupRecord(cloud: Cloud, group: Group, lights = lightsIn(cloud, group)) {
  const {id, name, isAllGroup, onOff, level, chnCfg, transitionTime, addresses} = group;
  const {onlineCnt, faultyCnt} = countStatus(cloud, lights);
  return {
    id,
    name,
    isAllGroup,
    onOff,
    level,
    maxChannel: chnCfg.chn.length,
    chnCfg,
    transitionTime,
    onlineCnt,
    faultyCnt,
    ...gatewayCounts(cloud, lights),
    lights: lights.map((light) => ({light: lightRecord(cloud, light)})),
    networks: Object.entries(addresses).map(([networkId, address]) => ({
      networkId: Number(networkId),
      groupAddress: addressText(address),
    })),
  };
}

/**
 * The part of an area without ids and groups, which areaRecord builds on.
 */
export const areaStatus = ({name, onOff, level, chnCfg, transitionTime, groupIntervalTime}: Area) => ({
  name,
  onOff,
  level,
  chnCfg,
  transitionTime,
  groupIntervalTime,
});

/**
 * The groups come in the order of the state, not of `groupIds`, and ids that match no group are
 * passed over. A light in two groups does no harm to the gateway counts, as gatewaysOf goes by
 * distinct networks.
 */
export function areaRecord(cloud: Cloud, area: Area) {
  const groups = cloud.state.groups.filter((group) => area.groupIds.includes(group.id));
  return {
    id: area.id,
    ...areaStatus(area),
    groups: groups.map((group) => ({
      id: group.id,
      name: group.name,
      onOff: group.onOff,
      level: group.level,
      chnCfg: group.chnCfg,
    })),
    ...gatewayCounts(
      cloud,
      groups.flatMap((group) => lightsIn(cloud, group)),
    ),
  };
}

export const networkRecords = (cloud: Cloud, account: Account) =>
  networksOf(cloud, account).map((network) => networkRecord(cloud, network));
/**
 * Starts from the groups of the account, so a light's id does not bring up groups of others.
 */
export const groupsWith = (cloud: Cloud, account: Account, lightId: number) =>
  groupsOf(cloud, account).filter(({lightIds}) => lightIds.includes(lightId));
