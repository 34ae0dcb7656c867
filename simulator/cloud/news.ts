// What gateways tell becomes the state of the records, and is pushed to the apps that look at them.

import type {NodeReport} from '../building/gateway';
import {type Cloud, isLight, lightsIn} from './cloud';
import {syncGroups} from './groupAddresses';
import {takeMessages} from './readings';
import {countStatus, gatewayCounts, gatewaysOf, statusItem} from './records';
import {fitChannels, type Node} from './state';

const projectOf = ({state}: Cloud, networkId: number) =>
  state.networks.find(({id}) => id === networkId)?.projectId ?? 0;

/** Nodes with their state, in one message for lights and one for the others. */
export function pushNodes(cloud: Cloud, nodes: Node[]) {
  if (!nodes.length) return;
  const projectId = projectOf(cloud, nodes[0].networkId);
  const items = (isWanted: boolean) =>
    nodes.filter((node) => isLight(node) === isWanted).map((node) => statusItem(cloud, node));
  const [lightList, deviceList] = [items(true), items(false)];
  if (lightList.length) cloud.push.report(projectId, 'lightStatus', {lightList});
  if (deviceList.length) cloud.push.report(projectId, 'deviceStatus', {deviceList});
}

/** The counters of the groups that hold one of the lights. */
function pushDeviceCounts(cloud: Cloud, changed: Node[]) {
  const ids = new Set(changed.map(({id}) => id));
  for (const group of cloud.state.groups) {
    if (!group.lightIds.some((id) => ids.has(id))) continue;
    const counts = countStatus(cloud, lightsIn(cloud, group));
    cloud.push.report(group.projectId, 'groupDeviceCount', {groupId: group.id, ...counts});
  }
}

function pushGatewayCounts(cloud: Cloud, gateway: Node) {
  const projectId = projectOf(cloud, gateway.networkId);
  const groups = cloud.state.groups.filter((group) => group.projectId === projectId && !group.isAllGroup);
  const counts = (lights: Node[]) => {
    const {gatewayOnlineCnt, gatewayOfflineCnt} = gatewayCounts(cloud, lights);
    return {onlineCnt: gatewayOnlineCnt, offlineCnt: gatewayOfflineCnt};
  };
  const isConcerned = (lights: Node[]) => gatewaysOf(cloud, lights).includes(gateway);
  for (const group of groups) {
    const lights = lightsIn(cloud, group);
    if (isConcerned(lights)) cloud.push.report(projectId, 'groupGatewayCount', {groupId: group.id, ...counts(lights)});
  }
  for (const {id: areaId, groupIds} of cloud.state.areas) {
    const lights = groups.filter(({id}) => groupIds.includes(id)).flatMap((group) => lightsIn(cloud, group));
    if (isConcerned(lights)) cloud.push.report(projectId, 'areaGatewayCount', {areaId, ...counts(lights)});
  }
}

function fitGroups(cloud: Cloud, {id}: Node) {
  for (const group of cloud.state.groups) {
    if (group.lightIds.includes(id)) fitChannels(group, lightsIn(cloud, group));
  }
}

/** Takes over what the gateway of a network has heard, as far as it concerns registered nodes. */
export function takeReports(cloud: Cloud, networkId: number, reports: NodeReport[]) {
  const nodes = new Map(
    cloud.state.nodes.filter((node) => node.networkId === networkId).map((node) => [node.address, node]),
  );
  const changed: Node[] = [];
  const cameOrWent: Node[] = [];
  for (const {address, messages} of reports) {
    const node = nodes.get(address);
    if (!node) continue;
    const channels = node.levels.length;
    if (messages) takeMessages(node, messages);
    if (node.levels.length !== channels) fitGroups(cloud, node);
    changed.push(node);
    if (cloud.heard.has(node.id) === Boolean(messages)) continue;
    if (messages) cloud.heard.add(node.id);
    else cloud.heard.delete(node.id);
    cameOrWent.push(node);
  }
  if (!changed.length) return;
  cloud.changed();
  pushNodes(cloud, changed);
  pushDeviceCounts(cloud, cameOrWent);
}

/** A gateway was connected or registered, or is gone. */
export function gatewayChanged(cloud: Cloud, gateway: Node, isOnline: boolean) {
  const {networkId, macAddress} = gateway;
  if (isOnline) {
    gateway.dynamicInfo = {...gateway.dynamicInfo, ...cloud.gateways.uplinksOf(gateway.sn)};
    takeReports(cloud, networkId, cloud.gateways.reports(networkId));
    void syncGroups(cloud, networkId);
  } else {
    const gone = cloud.state.nodes.filter((node) => node.networkId === networkId && cloud.heard.delete(node.id));
    pushDeviceCounts(cloud, gone);
  }
  cloud.changed();
  const status = isOnline ? 'online' : 'offline';
  cloud.push.report(projectOf(cloud, networkId), 'gatewayStatus', {macAddress, status});
  pushGatewayCounts(cloud, gateway);
}
