// What nodes and the server report: who is online, switched on, at which level, and what the sensors measure.

import {isUnread} from '../../common/meshQueries';
import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import {readingNames} from '../../common/readings';
import type {MeshNode} from '../../common/records';
import {bringBack} from './aside';
import type {DeviceCase, DeviceCases} from './context';
import {asLevel, asRecords} from './input';
import {defined, filterKeep, mapKeep, patch, put} from './keep';
import {editList} from './listEdit';
import {changeAllMeshes, currentMesh} from './meshes';
import type {DeviceState, MeshNodeOnline} from './state';

/** What a later report may change; the rest of an entry is as it first came. */
const reported = new Set<string>([
  ...readingNames,
  'isOnline',
  'isOn',
  'isSilent',
  'sceneID',
  'sceneSyncTime',
  'brightness',
  'colorTemp',
  'ethInfo',
  'wifiInfo',
  'isFailure',
  'sn',
  'productCode',
  'manuData',
  'manuDate',
  'psProductCode',
  'psManuData',
  'baseModelName',
  'hwvr',
  'swvr',
  'proxyModelName',
  'proxyHwvr',
  'proxySwvr',
  'series',
  'model',
  'maxPower',
  'maxVoltage',
  'channel',
  'commType',
]);

type Report = Partial<MeshNodeOnline> & {level?: number | string; levels?: (number | string | undefined)[]};

function withReport(entry: MeshNodeOnline, report: Report): MeshNodeOnline {
  const changes: Partial<MeshNodeOnline> = {};
  for (const key in report) if (reported.has(key) && report[key] !== undefined) changes[key] = report[key];
  if (changes.isOn !== undefined) changes.isUnconfirmed = undefined;
  return patch(entry, changes);
}

function withLevels(node: MeshNode, {level, levels}: Report): MeshNode {
  const changes: Partial<MeshNode> = {};
  if (level !== undefined) changes.l = asLevel(level);
  if (Array.isArray(levels) && node.cl) {
    // Channels that the report leaves out keep their level.
    const length = Math.max(node.cl.length, levels.length);
    changes.cl = Array.from({length}, (_, k) => asLevel(levels[k]) ?? node.cl?.[k] ?? 0);
  }
  return patch(node, changes);
}

/** Whoever answers in the mesh is its member, whatever an advertisement said. */
function withAnswering(state: DeviceState, reports: readonly Report[]): DeviceState {
  if (!state.ndata.some(({aside}) => aside)) return state;
  const answers = reports.filter(({isOnline}) => isOnline !== false);
  const macs = new Set(answers.map(({macAddress}) => macAddress));
  const addresses = new Set(answers.map(({macAddress, meshAddress}) => (macAddress ? undefined : meshAddress)));
  const ndata = changeAllMeshes(state, (mesh, isCurrent) =>
    bringBack(mesh, ({m, a}) => macs.has(m) || (isCurrent && addresses.has(a))),
  );
  if (ndata === state.ndata) return state;
  const members = new Set(ndata.flatMap((mesh) => [...nodesOf(mesh), ...gatewaysOf(mesh)].map(({m}) => m)));
  return {...state, ndata, meshUnclaimed: filterKeep(state.meshUnclaimed, ({m}) => !members.has(m))};
}

const addOnline: DeviceCase<'ADD_MESH_NODES_ONLINE'> = (before, {data}) => {
  const reports = asRecords(data);
  const state = withAnswering(before, reports);
  const online = editList(state.meshOnline);
  const nodes = new Map(state.ndata.map((mesh) => [mesh, editList(mesh.b_virtual_screens)]));
  const open = currentMesh(state);
  const first = open ? [open, ...state.ndata] : state.ndata;
  // A stack that reports the raw state says so itself; with the others a node that speaks is there and on.
  const isRaw = state.meshModule?.hasOnlineStatusNotifyRaw;
  const assumed = isRaw ? {} : {isOnline: true, isOn: true};

  for (const report of reports) {
    const {macAddress, meshAddress} = report;
    if (!macAddress && !meshAddress) continue;
    const place = macAddress ? online.find('macAddress', macAddress) : online.find('meshAddress', meshAddress);
    if (place < 0) online.add({...assumed, ...defined({...report})});
    else online.set(place, withReport(online.list[place], report));

    if (report.level === undefined && report.levels === undefined) continue;
    // The server tells of all networks of the account.
    for (const mesh of first) {
      const list = nodes.get(mesh);
      const node = list?.find('m', macAddress) ?? -1;
      if (!list || node < 0) continue;
      list.set(node, withLevels(list.list[node], report));
      break;
    }
  }
  const ndata = changeAllMeshes(state, (mesh) => put(mesh, 'b_virtual_screens', nodes.get(mesh)?.list ?? []));
  return put(put(state, 'meshOnline', online.list), 'ndata', ndata);
};

/** A link is gone, the phone's or that of one gateway: nobody behind it can be heard. */
const clearOnline: DeviceCase<'CLEAR_MESH_NODES_ONLINE'> = (state, {data}) => {
  const {gatewayMac} = data;
  const behindGateway = gatewayMac
    ? state.ndata.find((mesh) => mesh.gateways?.some(({m}) => m === gatewayMac))
    : undefined;
  // Then it may stand in a network of which the phone has yet to learn, and says nothing of this one.
  if (gatewayMac && !behindGateway && state.ndata.some(isUnread)) return state;
  const mesh = behindGateway ?? currentMesh(state);
  const macs = new Set([...(mesh?.b_virtual_screens ?? []), ...(mesh?.gateways ?? [])].map(({m}) => m));
  const meshOnline = mapKeep(state.meshOnline, (entry) =>
    macs.has(entry.macAddress ?? '') ? patch(entry, {isOnline: false}) : entry,
  );
  return put(state, 'meshOnline', meshOnline);
};

export const statusCases: DeviceCases = {
  ADD_MESH_NODES_ONLINE: addOnline,
  CLEAR_MESH_NODES_ONLINE: clearOnline,
};
