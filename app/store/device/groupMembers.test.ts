/*
 * Sends single actions through run and compares the state that comes back with the one before. The
 * tests cover releasing nodes and gateways, forgetting deletions that were sent, joining and
 * leaving cloud groups, and the attributes and bulb layouts that devices report. They share one
 * mesh with a group Hall, and several put a second mesh beside it to show which of the two an
 * action reaches. Where toBe is used, the same object must come back, since an untouched mesh or
 * state must not be copied.
 */
import {expect, test} from 'vitest';
import {buildWith} from '../../configs/testBuild';
import {macOf, partsOf, run, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';

/**
 * Hall has the lamps 5 and 6 as members. The mesh lists lamp 6 first, so index 1 of
 * b_virtual_screens is lamp 5 in the tests below.
 */
const hall = sampleGroup('Hall', {id: 7}, 5, 6);
const mesh = sampleMesh(1, {
  b_screen_groups: [...sampleMesh(1).b_screen_groups, hall],
  b_virtual_screens: [sampleNode(6), sampleNode(5)],
  gateways: [sampleNode(70, {t: 64})],
});

// Lamp 5 stands in each list of the state and lamp 6 in some of them, so that a list emptied
// altogether would show as well as one left alone.
test('releasing a node by its MAC takes it out of everything, and back into the list of devices to claim', () => {
  const request = {m: macOf(5), n: 'Lamp 5', id: 1005, t: 7, isCloudLogin: false};
  const state = sampleState([mesh], {
    meshAlarm: [
      {meshAddress: 5, alarmId: 1},
      {meshAddress: 6, alarmId: 1},
    ],
    bulbsShape: [{macAddress: macOf(5)}],
    meshOnline: [{macAddress: macOf(5)}, {macAddress: macOf(6)}],
    meshClaimed: [{m: macOf(5)}],
    meshUnclaimed: [{m: macOf(5), n: 'heard', t: 7}],
    meshGroupSelected: hall,
    nodeSelected: sampleNode(5),
  });
  // The request has no address, so the alarm of address 5 can be found just through the node with
  // that MAC.
  const next = run(state, 'UNCLAIM_MESH_NODE', request);
  expect(next.ndata[0].b_virtual_screens).toEqual([sampleNode(6)]);
  expect(next.ndata[0].uploadDeleteNodeIds).toEqual([1005]);
  expect(next.meshGroupSelected?.b_program_lists[0].b_program_parts).toEqual(partsOf(6));
  expect(next).toMatchObject({
    meshAlarm: [{meshAddress: 6}],
    bulbsShape: [],
    meshOnline: [{macAddress: macOf(6)}],
    meshClaimed: [],
    meshUnclaimed: [request],
    nodeSelected: undefined,
    needSave: true,
  });
  // Without a MAC there is nothing to release, and the state itself comes back.
  expect(run(state, 'UNCLAIM_MESH_NODE', {})).toBe(state);
});

// The gateway is not a member of Hall, so even the selected group must remain the same object.
test('releasing a gateway leaves the groups alone; a recoverable node keeps its keys', () => {
  const state = sampleState([mesh], {meshGroupSelected: hall});
  const next = run(state, 'UNCLAIM_MESH_NODE', {m: macOf(70), a: 70, isCloudLogin: true});
  expect(next.ndata[0]).toEqual({...mesh, gateways: []});
  expect(next.meshGroupSelected).toBe(hall);

  // The switch is set between the two runs because it counts for the runs that follow it. The lamp
  // then stays in the mesh with its key k, but loses its id and its groups.
  buildWith({recoverableNodes: true});
  const [node] = run(state, 'UNCLAIM_MESH_NODE', {m: macOf(6), a: 6}).ndata[0].b_virtual_screens;
  expect(node).toMatchObject({k: sampleNode(6).k, s: 2, g: [], c: null});
  expect(node).not.toHaveProperty('id');
});

// Address 5 exists in both meshes with different MACs. The MAC decides, so the first mesh loses
// its lamp although the second is open.
test('a node released after another mesh was opened leaves its own, and the node with its address there stays', () => {
  const other = sampleMesh(2, {b_virtual_screens: [sampleNode(5, {m: macOf(99)})]});
  const state = sampleState([mesh, other], {current: 1});
  const next = run(state, 'UNCLAIM_MESH_NODE', {m: macOf(5), a: 5, id: 1005, isCloudLogin: false});
  expect(next.ndata[0]).toMatchObject({b_virtual_screens: [sampleNode(6)], uploadDeleteNodeIds: [1005]});
  expect(next.ndata[1]).toBe(other);
});

// The ids 1 and 2 were sent, so 3 remains queued. An action without ids empties each queue.
test('deletions that were sent are forgotten, those of a later mesh still wait', () => {
  const state = sampleState([
    {...mesh, uploadDeleteNodeIds: [1, 2]},
    {...sampleMesh(2), uploadDeleteNodeIds: [3]},
  ]);
  const queues = (next: typeof state) => next.ndata.map((one) => one.uploadDeleteNodeIds);
  expect(queues(run(state, 'CLEAR_ALL_UPLOAD_DELETE_NODE_IDS', [1, 2]))).toEqual([[], [3]]);
  expect(queues(run(state, 'CLEAR_ALL_UPLOAD_DELETE_NODE_IDS'))).toEqual([[], []]);
});

// Node 99 is in neither mesh and is ignored. The current mesh takes the address of the request,
// 0xd009, while the other keeps 0xc000, and its lamp gets that one.
test('members join a cloud group in every mesh that has them', () => {
  const waiting = {...hall, group_address: 0xc000, b_program_lists: [{name: 'Scene0', b_program_parts: []}]};
  const withWaiting = {...mesh, b_screen_groups: [mesh.b_screen_groups[0], waiting]};
  const state = sampleState([withWaiting, {...sampleMesh(2), ...withWaiting}], {meshGroupSelected: waiting});
  const request = {groupId: 7, groupAddress: 0xd009, nodes: [sampleNode(5), sampleNode(99)]};
  const next = run(state, 'CLOUD_GROUP_ADD_NODES', request);
  expect(next.ndata.map((one) => one.b_screen_groups[1].group_address)).toEqual([0xd009, 0xc000]);
  expect(next.ndata.map((one) => one.b_virtual_screens[1].g)).toEqual([[0xd009], [0xc000]]);
  expect(next.ndata[0].b_virtual_screens[0]).toBe(mesh.b_virtual_screens[0]);
  expect(next.meshGroupSelected).toBe(next.ndata[0].b_screen_groups[1]);
  expect(next.meshGroupSelected?.b_program_lists[0].b_program_parts).toEqual(partsOf(5));
  // Joining twice must change nothing, down to the identity of the list of meshes.
  expect(run(next, 'CLOUD_GROUP_ADD_NODES', request).ndata).toBe(next.ndata);

  // Each mesh takes its own group address from the lamp, so both lists end up empty although the
  // addresses differ.
  const left = run(next, 'CLOUD_GROUP_REMOVE_NODES', {groupId: 7, nodes: [sampleNode(5)]});
  expect(left.ndata.map((one) => one.b_virtual_screens[1].g)).toEqual([[], []]);
  expect(left.meshGroupSelected?.b_program_lists[0].b_program_parts).toEqual([]);
});

// In the second mesh address 5 belongs to a lamp with another MAC. Its entry in the queue was not
// part of the upload and has to wait.
test('an upload of offline edits empties what it has told, in the mesh that it was for', () => {
  const edited = {...hall, uploadCreateAs: [5, 6], uploadDeleteIds: [1, 2]};
  const state = sampleState([
    {...mesh, b_screen_groups: [edited]},
    {
      ...sampleMesh(2),
      b_virtual_screens: [sampleNode(5, {m: 'other'})],
      b_screen_groups: [{...edited, uploadCreateAs: [5]}],
    },
  ]);
  const added = run(state, 'CLOUD_GROUP_ADD_NODES', {groupId: 7, offlineNodesInAs: [sampleNode(5), sampleNode(6)]});
  expect(added.ndata.map((one) => one.b_screen_groups[0].uploadCreateAs)).toEqual([[], [5]]);
  const removed = run(state, 'CLOUD_GROUP_REMOVE_NODES', {groupId: 7, offlineNodeIds: [1]});
  expect(removed.ndata[0].b_screen_groups[0].uploadDeleteIds).toEqual([2]);
});

// The second run starts from the first state again. Its undefined name must leave the name of the
// lamp alone.
test('attributes and groups reach the node and the device in the scan list', () => {
  const state = sampleState([mesh], {meshUnclaimed: [{m: macOf(5), n: 'x', t: 7}]});
  const next = run(state, 'SET_NODE_PARTICULAR', {macAddress: macOf(5), particular: {l: 9}});
  expect(next.ndata[0].b_virtual_screens[1].p).toEqual({l: 9});
  expect(next.meshUnclaimed[0].p).toEqual({l: 9});
  const grouped = run(state, 'SET_NODE_GROUP_ADDR', {macAddress: macOf(5), groupAddresses: [1, 2], name: undefined});
  expect(grouped.ndata[0].b_virtual_screens[1]).toEqual(sampleNode(5, {g: [1, 2]}));
});

// A width of 0 is a value and replaces the 3, the missing height leaves the 4, and a field that is
// not part of a layout is dropped.
test('a second measurement of a bulb layout changes what it carries', () => {
  const first = run(sampleState([]), 'ADD_MESH_NODES_BULBS_SHAPE', {macAddress: 'x', bulbsWidth: 3, bulbsHeight: 4});
  const next = run(first, 'ADD_MESH_NODES_BULBS_SHAPE', {macAddress: 'x', bulbsWidth: 0, other: 1});
  expect(next.bulbsShape).toEqual([{macAddress: 'x', bulbsWidth: 0, bulbsHeight: 4}]);
});
