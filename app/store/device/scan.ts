// Devices heard by a scan: those in no mesh of the phone wait in `meshUnclaimed`, members of the current mesh join it.

import {getInfoOfDevice} from '../../common/meshQueries';
import {typeIndicateOldGateway, typeIndicateOldLight, typeIndicateUnknown} from '../../common/models';
import {checkNodeIsGateway} from '../../common/nodeKinds';
import type {MeshConfig, MeshNode, UnclaimedNode} from '../../common/records';
import {moduleStatus} from '../../common/status';
import {bringBack, forgetAside} from './aside';
import type {DeviceCase, DeviceCases} from './context';
import {inItsMesh} from './inItsMesh';
import {asRecords} from './input';
import {changeFirst, filterKeep, patch, pick, replaceAt} from './keep';
import {mergeClaimed2Fetched, sortedByAddress} from './mergeNodes';
import {changeCurrentMesh} from './meshes';
import {releaseStaleRecords} from './releaseRecords';
import {soundNode} from './soundMeshes';
import type {DeviceState} from './state';

const isScanned = (device: Partial<UnclaimedNode>): device is UnclaimedNode => !!device.m;

/** More names than a building has lamps come from somebody who makes them up. */
const MOST_UNCLAIMED = 10_000;

/** A device that is listed already keeps its first record, so that no row changes under the finger. */
function addUnclaimed(state: DeviceState, devices: readonly Partial<UnclaimedNode>[]): DeviceState {
  const scanned = asRecords(devices).map(soundNode).filter(isScanned);
  const listed = new Set(state.meshUnclaimed.map(({m}) => m));
  const room = Math.max(0, MOST_UNCLAIMED - state.meshUnclaimed.length);
  const found = scanned.filter(({m}) => !listed.has(m) && listed.add(m)).slice(0, room);
  if (!found.length) return state;
  const macs = new Set(found.map(({m}) => m));
  const ndata = releaseStaleRecords(state.ndata, found);
  return {
    ...state,
    meshUnclaimed: [...state.meshUnclaimed, ...found],
    meshClaimed: filterKeep(state.meshClaimed, ({m}) => !macs.has(m ?? '')),
    ndata,
    needSave: state.needSave || ndata !== state.ndata,
  };
}

/** While all devices are claimed at once, each reports the address and key that it was given. */
const updateUnclaimed: DeviceCase<'UPDATE_MESH_NODES_UNCLAIMED'> = (state, {data: device}) => {
  if (!isScanned(device) || !state.meshUnclaimed.some(({m}) => m === device.m)) return state;
  const {a, k, e, i} = device;
  const ndata = releaseStaleRecords(state.ndata, [{m: device.m}]);
  return {
    ...state,
    meshUnclaimed: changeFirst(
      state.meshUnclaimed,
      ({m}) => m === device.m,
      (listed) => patch(listed, {a, k, e, i}),
    ),
    ndata,
    needSave: state.needSave || ndata !== state.ndata,
  };
};

const typesWithoutModel: readonly unknown[] = [typeIndicateOldLight, typeIndicateOldGateway, typeIndicateUnknown];

/**
 * An advertisement tells less than the record of a node that is known: key, node info, levels and groups stay, and so
 * does the name that the user gave.
 */
function heardAgain(node: MeshNode, heard: Partial<MeshNode>): MeshNode {
  const {a = node.a, t = node.t, p} = heard;
  return patch(node, {
    s: moduleStatus.virtualScreen.valid.val,
    a,
    t: typesWithoutModel.includes(t) ? node.t : t,
    p: p ? {...node.p, ...p, ...pick(node.p ?? {}, ['t'])} : node.p,
  });
}

/** The current mesh after a device was heard as its member, or was made one over NFC. */
function withMember(state: DeviceState, record: MeshNode): {ndata: MeshConfig[]; needSave: boolean} {
  const isMember = ({m}: MeshNode) => m === record.m;
  const change = (ndata: MeshConfig[], place: number, lists: Partial<MeshConfig>) =>
    replaceAt(ndata, place, patch(ndata[place], lists));

  // Only a claim knows key and node info, and takes the place of every earlier record.
  const isClaim = !!record.k && !!record.i;
  const before = isClaim
    ? forgetAside(state.ndata, record.m, !state.isCloudLogin)
    : changeCurrentMesh(state, (listed) => bringBack(listed, isMember));
  const mesh = before[state.current];
  if (!mesh) return {ndata: before, needSave: false};
  if (!isClaim && [mesh.b_virtual_screens, mesh.gateways ?? []].some((nodes) => nodes.some(isMember))) {
    const ndata = change(before, state.current, {
      b_virtual_screens: changeFirst(mesh.b_virtual_screens, isMember, (node) => heardAgain(node, record)),
      gateways: changeFirst(mesh.gateways ?? [], isMember, (node) => heardAgain(node, record)),
    });
    return {ndata, needSave: ndata !== state.ndata};
  }
  const meshName = isClaim ? undefined : mesh.c_client_config.user_mesh_name;
  const ndata = releaseStaleRecords(before, [{m: record.m, meshName}], {isCertain: isClaim});
  const wasReleased = ndata !== state.ndata;
  // Meshes may share their name; then the device is where its record says.
  if (!isClaim && getInfoOfDevice({meshs: ndata, macAddress: record.m})) return {ndata, needSave: wasReleased};
  const list = checkNodeIsGateway({node: record}) ? 'gateways' : 'b_virtual_screens';
  const merged = mergeClaimed2Fetched({nodesClaimed: [record], nodesFetched: ndata[state.current][list] ?? []});
  const nodes = list === 'gateways' ? merged.nodes : sortedByAddress(merged.nodes);
  return {ndata: change(ndata, state.current, {[list]: nodes}), needSave: wasReleased || merged.needSave};
}

const addClaimed: DeviceCase<'ADD_MESH_NODES_CLAIMED'> = (state, {data}) => {
  const record = soundNode(data as MeshNode);
  if (!record.m) return state;
  const {ndata, needSave} = withMember(state, record);
  return {
    ...state,
    ndata,
    needSave: state.needSave || needSave,
    meshUnclaimed: filterKeep(state.meshUnclaimed, ({m}) => m !== record.m),
    meshClaimed: [...state.meshClaimed, record],
  };
};

export const scanCases: DeviceCases = {
  REFRESH_MESH_NODES_UNCLAIMED: (state) => ({...state, meshUnclaimed: []}),
  REFRESH_MESH_NODES_CLAIMED: (state) => ({...state, meshClaimed: []}),
  ADD_MESH_NODES_UNCLAIMED_BATCH: (state, {data}) => addUnclaimed(state, data),
  ADD_MESH_NODES_UNCLAIMED: (state, {data}) => addUnclaimed(state, [data]),
  UPDATE_MESH_NODES_UNCLAIMED: updateUnclaimed,
  ADD_MESH_NODES_CLAIMED: inItsMesh(addClaimed),
};
