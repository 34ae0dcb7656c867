// One network as the server knows it: its devices take the place of those recorded here, and the phone's own address
// follows. What exists only on this phone stays.

import type {CloudMobile, CloudNetwork, CloudSensor, NetworkDetail} from '../../common/cloudRecords';
import {networkKey} from '../../common/networkKey';
import {getModelIdStringType, type NodeKind} from '../../common/nodeKinds';
import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig, MeshNode} from '../../common/records';
import {healthOf, isOnlineStatus} from '../../common/serverHealth';
import {toldSno} from '../../common/snoEntries';
import {config} from '../../configs/config';
import {gatewaysInUse} from '../cloudFlags';
import {rejoin} from './aside';
import {macOfGateway, macOfRow, nodeOfGateway, nodeOfLight, nodeOfPhone, nodeOfSensor} from './cloudNodes';
import type {DeviceCase, DeviceCases} from './context';
import {asInteger, asList, asRecord, asRecords} from './input';
import {changeFirst, defined, patch, pick, put, sameValue} from './keep';
import {editList, type ListEdit, reuseEqual} from './listEdit';
import {sortedByAddress} from './mergeNodes';
import {currentMesh, isOwn, isPrivate, validMeshes} from './meshes';
import {isUsable, keyOfRow, newMeshFromNetwork, updatedFromNetwork} from './networkMesh';
import {getNewCurrent} from './newCurrent';
import {highestAddress, holdersOf} from './phoneAddress';
import {keptMeshes} from './refresh';
import {isListWhole, listsOf, removedIn} from './removedDevices';
import type {DeviceState, MeshNodeOnline} from './state';
import {lampsToldSince, registeredBy} from './toldSince';

interface Online {
  entries: ListEdit<MeshNodeOnline>;
  /** whether something newer has been said of a lamp than the answer can know */
  isTold(mac: string): boolean;
  /** whether the answer has to name the device */
  isRegistered(node: MeshNode): boolean;
}

const kindsOfNodes = Object.keys(listsOf) as NodeKind[];

function report({entries, isTold}: Online, macAddress: string, reported: Partial<MeshNodeOnline>): void {
  const changes = defined(reported);
  const place = entries.find('macAddress', macAddress);
  const known = entries.list[place];
  if (!known) entries.add({macAddress, ...changes});
  else
    entries.set(
      place,
      patch(known, isTold(macAddress) ? {...changes, ...known} : {...changes, isUnconfirmed: undefined}),
    );
}

/**
 * Without a gateway nobody tells the server how lamps are. It knows only how they were when there was one, and what single
 * presses of phones have left there.
 */
const onlineOfLamps = (online: Online, mesh: MeshConfig): Online =>
  gatewaysInUse(mesh).length ? online : {...online, isTold: () => true};

/**
 * The server's lists are complete: who is in none has gone. A device whose lists are not whole stays, and so does one that
 * the server has taken since the question.
 */
function isUntold(detail: Partial<NetworkDetail>, {isRegistered}: Online): (node: MeshNode) => boolean {
  const untold = new Set(kindsOfNodes.filter((kind) => !listsOf[kind].every((list) => isListWhole(detail[list]))));
  return (node) => !isRegistered(node) || (untold.size > 0 && untold.has(getModelIdStringType({node})));
}

function gatewaysFrom(
  detail: Partial<NetworkDetail>,
  network: CloudNetwork,
  before: MeshNode[],
  online: Online,
  aside: MeshNode[],
) {
  const all = [...before, ...aside];
  const known = editList(all);
  const gateways: MeshNode[] = [];
  for (const row of asRecords(detail.gateways)) {
    if (!row.id && !macOfRow(row)) continue;
    const earlier = all[known.find('m', macOfGateway(row))];
    const gateway = nodeOfGateway(row, {network, earlier});
    gateways.push(gateway);
    const isConfiged = !!row.dynamicInfo;
    report(online, gateway.m, {isConfiged, isOnline: isConfiged && isOnlineStatus(row.status)});
  }
  const named = new Set(gateways.map(({m}) => m));
  const isKept = isUntold(detail, online);
  return [...gateways, ...before.filter((gateway) => !named.has(gateway.m) && isKept(gateway))];
}

function nodesFrom(
  detail: Partial<NetworkDetail>,
  network: CloudNetwork,
  before: MeshNode[],
  {online, lamps}: {online: Online; lamps: Online},
  aside: MeshNode[],
) {
  const all = [...before, ...aside];
  const known = editList(all);
  const nodes = editList(before.filter(({id}) => !id));
  const take = (
    macAddress: string,
    build: (records: {network: CloudNetwork; local?: MeshNode; earlier?: MeshNode}) => MeshNode,
  ) => {
    const place = nodes.find('m', macAddress);
    const node = build({network, local: nodes.list[place], earlier: all[known.find('m', macAddress)]});
    if (place < 0) nodes.add(node);
    else nodes.set(place, node);
  };
  for (const light of asRecords(detail.lights)) {
    const mac = macOfRow(light);
    if (!mac) continue;
    take(mac, (records) => nodeOfLight(light, records));
    const {wasOn} = all[known.find('m', mac)] ?? {};
    const isOn = lamps.isTold(mac) ? (wasOn ?? light.onOff) : light.onOff;
    report(lamps, mac, {...healthOf(light), isOn: isOn as boolean});
  }
  for (const sensor of [...asRecords(detail.sensors), ...asRecords(detail.flexModules)]) {
    const mac = macOfRow(sensor);
    if (!mac) continue;
    take(mac, (records) => nodeOfSensor(sensor, records));
    report(online, mac, healthOf(sensor));
  }
  const isKept = isUntold(detail, online);
  for (const node of before) if (node.id && isKept(node) && nodes.find('m', node.m) < 0) nodes.add(node);
  return sortedByAddress(nodes.list);
}

/** The server gives every phone an address of its own; the end of `guid` is the phone's serial number there. */
function ownAddress(mesh: MeshConfig, mobiles: readonly Partial<CloudMobile>[], guid: string): Partial<MeshConfig> {
  const serial = guid.slice(24, 36);
  const registered = mobiles.find(({sn}) => !!sn && sn === serial);
  const meshAddressOfApp = asInteger(registered?.unicastAddress) || mesh.meshAddressOfApp || config.meshAddressMinApp;
  const recorded = toldSno(mesh.snos, meshAddressOfApp);
  return {meshAddressOfApp, meshSnoOfApp: Math.max(mesh.meshSnoOfApp || 0, recorded), ivIndex: mesh.ivIndex || 0};
}

/**
 * What the server still lists of devices that this phone has claimed later, without an answer from the server. It counts up
 * the addresses that it gives for claims. In a network that is used without it phones choose them, and they tell nothing.
 */
function claimedLater(rows: readonly Partial<CloudSensor>[], mesh: MeshConfig): Partial<CloudSensor>[] {
  const untold = isPrivate(mesh) ? [] : [...nodesOf(mesh), ...gatewaysOf(mesh)].filter(({id, k}) => !id && k);
  const addresses = new Map(untold.map(({m, a}) => [m, a]));
  return rows.filter((row) => {
    const known = asInteger(row.unicastAddress);
    return known > 0 && (addresses.get(macOfRow(row)) ?? 0) > known;
  });
}

/** The server has yet to learn of devices that were removed or claimed anew while it was out of reach. */
function withoutOld(detail: Partial<NetworkDetail>, mesh: MeshConfig): Partial<NetworkDetail> {
  const {lights, sensors, flexModules, gateways} = detail;
  const rows = [lights, sensors, flexModules, gateways].flatMap((list) => asRecords<CloudSensor>(list));
  const old = new Set<object>([...removedIn(detail, mesh).map(({device}) => device), ...claimedLater(rows, mesh)]);
  if (!old.size) return detail;
  const kept = <T extends object>(list: T[] | undefined) => asList(list)?.filter((row) => !old.has(row));
  const devices = {lights: kept(lights), sensors: kept(sensors), flexModules: kept(flexModules)};
  return {...detail, ...devices, gateways: kept(gateways)};
}

/** What the server never hears of. */
const ownNotes = ['unsure', 'tellsLevel', 'wasOn'] as const satisfies readonly (keyof MeshNode)[];

/** How a lamp is set. */
const lampSettings = ['l', 'c', 'cl', 'cm', 'cs', 'd'] as const satisfies readonly (keyof MeshNode)[];

/**
 * What the phone knows better: names that the server has yet to learn of, how lamps are set that were told of since the
 * question, and all of them in networks that are used without a login alone.
 */
function knownBetter(mesh: MeshConfig, {isTold}: Online): (node: MeshNode) => MeshNode {
  const renamed = new Set(mesh.uploadNames);
  const before = new Map([...nodesOf(mesh), ...gatewaysOf(mesh)].map((node) => [node.m, node]));
  return (node) => {
    const known = before.get(node.m);
    if (!known) return node;
    return patch(node, {
      ...(renamed.has(node.m) && {n: known.n}),
      ...(known.k === node.k && pick(known, ownNotes)),
      ...(isTold(node.m) && pick(known, known.c === node.c ? ['l', 'cl'] : ['l'])),
      ...(isPrivate(mesh) && known.c && pick(known, lampSettings)),
    });
  };
}

function withDetail(mesh: MeshConfig, answer: Partial<NetworkDetail>, online: Online, {guid}: DeviceState): MeshConfig {
  const detail = withoutOld(answer, mesh);
  const network = asRecord(detail.network);
  const mobiles = asRecords(detail.mobiles);
  const aside = mesh.aside ?? [];
  const fromServer = gatewaysFrom(detail, network, mesh.gateways ?? [], online, aside);
  const lamps = onlineOfLamps(online, {...mesh, gateways: fromServer});
  const keepKnown = knownBetter(mesh, lamps);
  const gateways = fromServer.map(keepKnown);
  const nodes = nodesFrom(detail, network, mesh.b_virtual_screens, {online, lamps}, aside).map(keepKnown);
  const addresses = new Map([...gateways, ...nodes].map(({m, a}) => [m, a]));
  // One without a number is from a claim that the server has not heard of.
  const stillAside = aside.filter(({id, m}) => !id || !addresses.has(m));
  const phones = mobiles.map((phone) => nodeOfPhone(phone, network));
  const next: MeshConfig = {
    ...aside.filter(({m, a}) => addresses.get(m) === a).reduce(rejoin, patch(mesh, ownAddress(mesh, mobiles, guid))),
    gateways: reuseEqual(mesh.gateways ?? [], gateways, 'm'),
    b_virtual_screens: reuseEqual(mesh.b_virtual_screens, nodes, 'm'),
    phones: reuseEqual(mesh.phones ?? [], phones, 'm'),
    ...(mesh.aside && {aside: stillAside.length ? stillAside : undefined}),
  };
  delete next.isUnread;
  const uploadNames = mesh.uploadNames?.filter((mac) => addresses.has(mac));
  if (uploadNames?.length) next.uploadNames = uploadNames;
  else delete next.uploadNames;
  // The server counts on: addresses below its next one may be given to devices that it has not listed yet.
  const highest = highestAddress(holdersOf(next), next.meshAddressOfApp);
  const following = asInteger(network.nodeAddrOffset);
  return {...next, maxAllocedAddr: Math.max(highest, following <= config.meshAddressMinApp ? following - 1 : 0)};
}

const getDevicesConfig: DeviceCase<'GET_DEVICES_CONFIG'> = (state, {payload, since}) => {
  const detail = asRecord(payload?.data);
  const network = asRecord(detail.network);
  if (!isUsable(network)) return state;

  const online: Online = {
    entries: editList(state.meshOnline),
    isTold: lampsToldSince(since?.device, state),
    isRegistered: registeredBy(since?.device),
  };
  const isIt = (mesh: MeshConfig) => networkKey(mesh) === keyOfRow(network);
  const {ndata: kept, formerSnos} = keptMeshes(state, (mesh) => isOwn(mesh) || isIt(mesh));
  const listed = kept.some(isIt) ? kept : [...kept, newMeshFromNetwork(network, kept, state)];
  const rebuilt = changeFirst(listed, isIt, (mesh) =>
    withDetail(updatedFromNetwork(mesh, network), detail, online, state),
  );
  const needSave = !sameValue(rebuilt, state.ndata);
  const ndata = needSave ? rebuilt : state.ndata;
  const {newCurrent, newMeshGroupSelected} = getNewCurrent({
    ndata,
    meshs: validMeshes(ndata, state),
    before: currentMesh(state),
    oldMeshGroupSelected: state.meshGroupSelected,
  });
  return {
    ...state,
    ndata,
    formerSnos,
    current: newCurrent,
    meshGroupSelected: newMeshGroupSelected,
    meshOnline: online.entries.list,
    needSave,
  };
};

const getLightCounts: DeviceCase<'GET_LIGHT_TOTAL_CNT'> = (state, {payload}) => {
  const network = asRecord(payload?.data?.network);
  if (!network.netKey) return state;
  const counts = pick(network, ['lightTotalCnt', 'lightOnlineCnt', 'lightFaultyCnt']);
  const isIt = (mesh: MeshConfig) => networkKey(mesh) === keyOfRow(network);
  return put(
    state,
    'ndata',
    changeFirst(state.ndata, isIt, (mesh) => patch(mesh, counts)),
  );
};

export const networkDetailCases: DeviceCases = {
  GET_DEVICES_CONFIG: getDevicesConfig,
  GET_LIGHT_TOTAL_CNT: getLightCounts,
};
