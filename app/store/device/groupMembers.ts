// Nodes join and leave groups, and report what they are made of.

import {getNodesOnline} from '../../common/onlineQueries';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import type {DeviceCase, DeviceCases} from './context';
import {asInteger, asRecords} from './input';
import {changeFirst, mapKeep, patch, put} from './keep';
import {getBulbsShapeName, getNodeFashion} from './lightStringType';
import {changeCurrentMesh, changeListedMeshes, currentMesh} from './meshes';
import {joinGroup, leaveGroup} from './programParts';
import type {DeviceState} from './state';
import {upsert} from './upsert';

/**
 * The given list replaces the groups of the node as a whole. A name that is null or undefined is
 * left out, so the old one stays, whereas an empty one is written.
 */
const setNodeGroupAddr: DeviceCase<'SET_NODE_GROUP_ADDR'> = (state, {data}) => {
  const {name, macAddress, groupAddresses} = data;
  if (!macAddress || !Array.isArray(groupAddresses)) return state;
  const changes = {g: groupAddresses, ...(name !== undefined && name !== null && {n: name})};
  const ndata = changeCurrentMesh(state, (mesh) =>
    changeNodes(mesh, [{m: macAddress}], (node) => patch(node, changes)),
  );
  return {...state, ndata, needSave: true};
};

/** Changes the group with the request's id wherever a mesh has it. */
function changeCloudGroup(
  state: DeviceState,
  groupId: number | undefined,
  change: (mesh: MeshConfig, group: MeshGroup) => MeshConfig,
): DeviceState {
  // Neither a missing id nor 0 names a cloud group. Without this check a missing id would match
  // the first group that has none.
  if (!groupId) return state;
  const ndata = changeListedMeshes(state, (mesh) => {
    const group = mesh.b_screen_groups.find(({id}) => id === groupId);
    return group ? change(mesh, group) : mesh;
  });
  // The selected group may have been replaced by the change, so it is found again: by id if it has
  // one, otherwise by name. When it is not there the first group of the current mesh is selected,
  // or nothing if that mesh has no groups.
  const groups = ndata[state.current]?.b_screen_groups ?? [];
  const selected = state.meshGroupSelected;
  const isIt = (group: MeshGroup) => (selected?.id ? group.id === selected.id : group.name === selected?.name);
  return {...state, ndata, meshGroupSelected: groups.find(isIt) ?? groups[0], needSave: true};
}

/**
 * Groups are compared by identity, so before has to be the object that the mesh holds now. An
 * already patched copy would match nothing and the change would be lost.
 */
const withGroup = (mesh: MeshConfig, before: MeshGroup, after: MeshGroup): MeshConfig =>
  put(
    mesh,
    'b_screen_groups',
    mapKeep(mesh.b_screen_groups, (group) => (group === before ? after : group)),
  );

/** What was queued after the upload had begun, or in another mesh, still waits. */
function withoutUploaded(mesh: MeshConfig, group: MeshGroup, uploaded: readonly Partial<MeshNode>[]): MeshGroup {
  // The upload names lamps by MAC but the queue holds addresses, so the nodes of this mesh
  // translate. With 5 and 6 queued and lamp 5 uploaded, 6 remains. An address that no node of the
  // mesh has any more leaves the queue too.
  if (!group.uploadCreateAs?.length) return group;
  const macs = new Set(uploaded.map(({m}) => m));
  const waiting = new Set(mesh.b_virtual_screens.filter(({m}) => !macs.has(m)).map(({a}) => a));
  return patch(group, {uploadCreateAs: group.uploadCreateAs.filter((a) => waiting.has(a))});
}

const withoutDeleted = (group: MeshGroup, ids: readonly number[]): MeshGroup =>
  group.uploadDeleteIds?.length
    ? patch(group, {uploadDeleteIds: group.uploadDeleteIds.filter((id) => !ids.includes(id))})
    : group;

/** Nobody can tell a silent lamp of its group. One that the phone has told itself listens already. */
function untoldAfter(
  {meshOnline}: DeviceState,
  mesh: MeshConfig,
  {group, address}: {group: MeshGroup; address: number},
  members: readonly Partial<MeshNode>[],
): number[] | undefined {
  // A lamp counts as silent if it is not online and either lacks the address or was untold before.
  // One that is heard leaves the list, and untold lamps that are not joining now stay on it. With
  // 5 and 8 untold, 5 heard and 6 joining silently for the first time, the result is 8 and 6.
  const macs = new Set(members.map(({m}) => m));
  const before = group.untold ?? [];
  const joining = mesh.b_virtual_screens.filter(({m}) => macs.has(m));
  const heard = new Set(getNodesOnline({nodes: joining, nodesOnline: meshOnline}));
  const silent = joining.filter((node) => !heard.has(node) && (!node.g?.includes(address) || before.includes(node.a)));
  const others = before.filter((a) => !joining.some((node) => node.a === a));
  // With nothing untold before or now, the old value is handed back, so a group without the list
  // does not get an empty one.
  return silent.length || before.length ? [...others, ...silent.map(({a}) => a)] : group.untold;
}

/**
 * Serves two reports: nodes that have just joined, and an upload of edits made offline. The second
 * has its members in the group already and just shortens the queue.
 */
const addToCloudGroup: DeviceCase<'CLOUD_GROUP_ADD_NODES'> = (state, {data}) => {
  const {groupId, groupAddress, nodes, offlineNodesInAs} = data;
  const joining = asRecords(nodes);
  return changeCloudGroup(state, groupId, (mesh, group) => {
    if (offlineNodesInAs) return withGroup(mesh, group, withoutUploaded(mesh, group, asRecords(offlineNodesInAs)));
    const macs = new Set(mesh.b_virtual_screens.map(({m}) => m));
    // Membership of the mesh goes by MAC, so nodes of other meshes drop out. If none is left the
    // mesh comes back untouched.
    const members = joining.filter(({m}) => m && macs.has(m));
    if (!members.length) return mesh;
    // The first member is when a group gets its real address. Those that join at once are of one network.
    const isThere = mesh === currentMesh(state) || members.some(({mid}) => !!mid && mid === mesh.cloudId);
    // An address that is missing or 0 falls back to the one that the group has.
    const address = (isThere && asInteger(groupAddress)) || group.group_address;
    const addresses = members.flatMap(({a}) => a ?? []);
    // This needs the mesh from before the change. In the new one each member carries the address,
    // and silent lamps would pass for told.
    const untold = untoldAfter(state, mesh, {group, address}, members);
    const joined = joinGroup(patch(group, {group_address: address, untold}), addresses, state.meshModule);
    // withGroup gets the original group, as it looks for that object. A node that has the address
    // already is returned as it is, so a repeated request makes no new nodes.
    return changeNodes(withGroup(mesh, group, withoutUploaded(mesh, joined, members)), members, (node) =>
      node.g?.includes(address) ? node : {...node, g: [...(node.g ?? []), address]},
    );
  });
};

/**
 * Mirrors the joining: either a report on deletions made offline, which just shortens their queue,
 * or nodes that leave the group now. Their ids are also taken out of the queued deletions, so
 * these are not sent again.
 */
const removeFromCloudGroup: DeviceCase<'CLOUD_GROUP_REMOVE_NODES'> = (state, {data}) => {
  const {groupId, nodes, offlineNodeIds} = data;
  const leaving = asRecords(nodes);
  return changeCloudGroup(state, groupId, (mesh, group) => {
    if (offlineNodeIds) return withGroup(mesh, group, withoutDeleted(group, offlineNodeIds));
    const macs = new Set(mesh.b_virtual_screens.map(({m}) => m));
    const members = leaving.filter(({m}) => m && macs.has(m));
    const left = leaveGroup(group, new Set(members.flatMap(({a}) => a ?? [])));
    const ids = members.flatMap(({id}) => id ?? []);
    return changeNodes(withGroup(mesh, group, withoutDeleted(left, ids)), members, (node) => {
      // The address comes from the group of this mesh, since meshes may use different ones for the
      // same id. One occurrence is removed: from 1, 2, 1 without 1 the list 2, 1 remains. A node
      // that lacks the address gives -1 and loses nothing.
      const place = node.g?.indexOf(group.group_address) ?? -1;
      return patch(node, {g: (node.g ?? []).filter((_, i) => i !== place)});
    });
  });
};

/**
 * Nodes are matched by MAC. A chosen record without one would match each node that has none
 * either, so callers must sort such records out first.
 */
function changeNodes(
  mesh: MeshConfig,
  chosen: readonly Partial<MeshNode>[],
  change: (node: MeshNode) => MeshNode,
): MeshConfig {
  const macs = new Set(chosen.map(({m}) => m));
  return put(
    mesh,
    'b_virtual_screens',
    mapKeep(mesh.b_virtual_screens, (node) => (macs.has(node.m) ? change(node) : node)),
  );
}

/**
 * The same device can be a node of the mesh and an entry in the scan list, so both get the
 * attributes. A MAC that is in neither changes no entry.
 */
const setParticular: DeviceCase<'SET_NODE_PARTICULAR'> = (state, {data}) => {
  const {macAddress, particular: p} = data;
  if (!macAddress || !p) return state;
  return {
    ...state,
    ndata: changeCurrentMesh(state, (mesh) => changeNodes(mesh, [{m: macAddress}], (node) => patch(node, {p}))),
    meshUnclaimed: changeFirst(
      state.meshUnclaimed,
      ({m}) => m === macAddress,
      (device) => patch(device, {p}),
    ),
    bulbsShapeName: getBulbsShapeName({oldBulbsShapeName: state.bulbsShapeName}),
    nodeFashion: getNodeFashion(),
    needSave: true,
  };
};

const addBulbsShape: DeviceCase<'ADD_MESH_NODES_BULBS_SHAPE'> = (state, {data: shape}) => {
  if (!shape.macAddress) return state;
  // Just these fields are handed on for storing, so other data in the report does not get into the
  // saved state.
  const fields = [
    'frameImage',
    'source',
    'bulbsShapeArray',
    'bulbsLength',
    'bulbsWidth',
    'bulbsHeight',
    'isBulbsShrinkable',
    'bulbSizeRatio',
  ] as const;
  return put(state, 'bulbsShape', upsert(state.bulbsShape, 'macAddress', shape, fields));
};

export const membershipCases: DeviceCases = {
  SET_NODE_GROUP_ADDR: setNodeGroupAddr,
  CLOUD_GROUP_ADD_NODES: addToCloudGroup,
  CLOUD_GROUP_REMOVE_NODES: removeFromCloudGroup,
  SET_NODE_PARTICULAR: setParticular,
  ADD_MESH_NODES_BULBS_SHAPE: addBulbsShape,
};
