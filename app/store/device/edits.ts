// Single nodes and groups as the user or the server changed them.

import {getGroupIndexInGroups} from '../../common/groupQueries';
import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import type {DataOf} from '../carried';
import {changeGroup, changeGroups} from './changeGroup';
import type {DeviceCase, DeviceCases} from './context';
import {inItsMesh} from './inItsMesh';
import {asRecord, asRecords} from './input';
import {patch, pick, put, replaceAt, without} from './keep';
import {editList} from './listEdit';
import {changeCurrentMesh, listedMeshes, meshesInSight} from './meshes';
import {soundNode} from './soundMeshes';
import {groupToldSince, lampsToldSince} from './toldSince';

/**
 * A change can touch these fields alone. The MAC is not among them: it finds the node and stays as
 * it is.
 */
const nodeFields = [
  'id',
  'n',
  's',
  'g',
  'l',
  'c',
  'cl',
  'cm',
  'cs',
  'd',
  'tellsLevel',
  'wasOn',
  'unsure',
] as const satisfies readonly (keyof MeshNode)[];

/** Each change names its node, or gateway, by the MAC. */
function withNodeChanges(mesh: MeshConfig, changes: readonly Partial<MeshNode>[]): MeshConfig {
  const nodes = editList(mesh.b_virtual_screens);
  const gateways = editList(mesh.gateways ?? []);
  for (const change of changes) {
    // Gateways are searched only when no node has the MAC.
    const holder = nodes.find('m', change.m) < 0 ? gateways : nodes;
    const place = holder.find('m', change.m);
    // The entry is read from the list as edited so far, so a second change of one node builds on
    // the first.
    if (place >= 0) holder.set(place, patch(holder.list[place], pick(soundNode(change), nodeFields)));
  }
  const next = put(mesh, 'b_virtual_screens', nodes.list);
  return mesh.gateways ? put(next, 'gateways', gateways.list) : next;
}

/** Names that the server has yet to learn of hold until then. */
function withUntoldName(mesh: MeshConfig, {m, n, isOnServer}: DataOf<'SAVE_MESH_NODE'>): MeshConfig {
  const untold = mesh.uploadNames ?? [];
  const before = [...nodesOf(mesh), ...gatewaysOf(mesh)].find((node) => node.m === m);
  // A node without an id is never marked. The same name again is no news from the user, but from
  // the server it still has to clear the mark.
  if (n === undefined || !before?.id || (!isOnServer && before.n === n)) return mesh;
  // Taken out first, so that a MAC is not listed twice: [A, B] becomes [B, A] when A is renamed,
  // and [B] when the server has the name of A.
  const others = untold.filter((mac) => mac !== m);
  const next = isOnServer ? others : [...others, m];
  return patch(mesh, {uploadNames: next.length ? next : undefined});
}

const saveNode: DeviceCase<'SAVE_MESH_NODE'> = (state, {data, since, after}) => {
  const change = lampsToldSince(since?.device, state)(data.m) ? without(data, ['l', 'cl']) : data;
  // The mark comes first, as it compares the new name with the old one. After the change both
  // would be equal and the name would never be marked.
  const ndata = changeCurrentMesh(state, (mesh) => withNodeChanges(withUntoldName(mesh, change), [change]));
  const {b_virtual_screens: nodes = [], gateways = []} = ndata[state.current] ?? {};
  const node = change.m ? [...nodes, ...gateways].find(({m}) => m === change.m) : undefined;
  // The node is taken from the changed mesh, so the driver gets the name as it now stands, even if
  // the change gave none.
  if (node) after(() => state.meshModule?.setNodeName?.({meshAddress: node.a, name: node.n}));
  return {...state, ndata, needSave: true};
};

const saveNodes: DeviceCase<'SAVE_MESH_NODES'> = (state, {data}) => {
  // Unlike a single change, this marks no names for the server and calls no driver.
  const changes = asRecords(data);
  return {...state, ndata: changeCurrentMesh(state, (mesh) => withNodeChanges(mesh, changes)), needSave: true};
};

/** The first node keeps its place and the others follow it, in the order in which their strings are joined. */
const alignNodes: DeviceCase<'ALIGN_SOME_NODES'> = (state, {data}) => {
  const [first, ...others] = asRecords(data).map(({m}) => m);
  if (!others.length) return state;
  const ndata = changeCurrentMesh(state, (mesh) => {
    const nodes = mesh.b_virtual_screens;
    const moved = new Set(others.flatMap((mac) => nodes.filter(({m}) => m === mac)));
    const staying = nodes.filter((node) => !moved.has(node));
    // With nodes 7, 6, 5, 4, 3 and the request 5, 6, 3, those staying are 7, 5, 4 and the place is
    // 2, which gives 7, 5, 6, 3, 4. An unknown first node gives -1 + 1 = 0, the front.
    const place = staying.findIndex(({m}) => m === first) + 1;
    return {...mesh, b_virtual_screens: [...staying.slice(0, place), ...moved, ...staying.slice(place)]};
  });
  return {...state, ndata, needSave: true};
};

const settings = [
  'name',
  'location_image',
  'is_on',
  'onOff',
  'level',
  'maxChannel',
  'hasActiveLink',
  'transitionTime',
  'chnCfg',
] as const satisfies readonly (keyof MeshGroup)[];

/** How a group is set; with `isOnServer` the server has just been told. */
const updateGroup: DeviceCase<'CLOUD_GROUP_UPDATE'> = (state, {data, since}) => {
  const {group: given, isOnServer} = data;
  const record = asRecord(given);
  const isTold = groupToldSince(since?.device, state, record.id);
  const group = isTold ? without(record, ['onOff', 'level', 'chnCfg', 'transitionTime']) : record;
  const inSight = meshesInSight(state);
  // Without an id the set stays empty, or else a group that has no id either would match by
  // undefined === undefined.
  const listed = new Set(group.id ? listedMeshes(state.ndata) : []);
  return changeGroups(state, (mesh, isCurrent) => {
    const groups = mesh.b_screen_groups;
    let place = listed.has(mesh) ? groups.findIndex(({id}) => id === group.id) : -1;
    // Meshes in sight get a second search when the id has found nothing.
    if (place < 0 && inSight.has(mesh)) place = getGroupIndexInGroups({groups, group, isOtherMesh: !isCurrent});
    if (place < 0) return groups;
    const changed = changeGroup(groups[place], group, settings);
    // A change that the server has not been told of keeps the marks. Below, `record` is asked for
    // `chnCfg` rather than `group`, so the mark falls even when the values were left out above.
    if (!isOnServer) return replaceAt(groups, place, changed);
    // Each update tells it the name.
    return replaceAt(
      groups,
      place,
      without(changed, ['uploadName', ...(record.chnCfg ? (['uploadSettings'] as const) : [])]),
    );
  });
};

export const editCases: DeviceCases = {
  SAVE_MESH_NODE: inItsMesh(saveNode),
  SAVE_MESH_NODES: saveNodes,
  ALIGN_SOME_NODES: alignNodes,
  CLOUD_GROUP_UPDATE: updateGroup,
};
