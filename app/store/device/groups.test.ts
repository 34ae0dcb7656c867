/*
 * Checks how groups are saved, renamed and deleted when the same group exists in several meshes of
 * an account. Each test builds its meshes from the shared All group and two lamps, sends one or
 * more actions through run and looks at the groups, the queues for the server and the selection.
 * The current mesh follows the request itself, while copies in other meshes keep their own
 * addresses and members. A toBe shows that a mesh or group was passed on rather than copied.
 */
import {beforeEach, expect, test} from 'vitest';
import type {MeshGroup} from '../../common/records';
import {putInUse} from '../../configs/inUse';
import {buildWith} from '../../configs/testBuild';
import {localMesh, run, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';

// Set again before each test, so that the meshes are judged against the same server and login.
beforeEach(() => putInUse({domain: 'https://server.example', loginName: 'ann'}));

const [all] = sampleMesh(1).b_screen_groups;
/**
 * Lamp 6 has c 3, so a group with it gets three channels, whereas one with just lamp 5 gets two.
 * The expected maxChannel values below rest on this.
 */
const nodes = [sampleNode(6, {c: 3}), sampleNode(5)];
const withGroups = (id: number, ...groups: MeshGroup[]) =>
  sampleMesh(id, {b_screen_groups: [all, ...groups], b_virtual_screens: nodes});
const namesIn = (groups: MeshGroup[]) => groups.map(({name}) => name);

test('a new group is in every mesh of the account under one id, without taking the address of another group', () => {
  const hall = sampleGroup('Hall', {id: 9, group_address: 0xd005});
  const garden = sampleGroup('Garden', {group_address: 0xc001});
  // One mesh for each situation: one that must stay out of it, the current one without the group,
  // one where Garden occupies the wanted address, and one that has Hall under id 9.
  const meshes = [localMesh(), withGroups(1), withGroups(2, garden), withGroups(3, hall)];
  const request = sampleGroup('Hall', {group_address: 0xc001}, 5);
  const next = run(sampleState(meshes, {current: 1}), 'SAVE_MESH_GROUP', {group: request});

  expect(next.ndata[0]).toBe(meshes[0]);
  // The id 9 comes from the last mesh, although that one is visited after this one.
  expect(next.ndata[1].b_screen_groups[1]).toMatchObject({
    name: 'Hall',
    id: 9,
    maxChannel: 2,
    chnCfg: {chn: [100, 100], chnMaxLimit: [100, 100], chnSumLimit: 100},
  });
  const [, untouched, copy] = next.ndata[2].b_screen_groups;
  // Garden has 0xc001 there, so the copy moves on to 0xc002. It keeps its list of scenes, but with
  // no members.
  expect(untouched).toBe(garden);
  // Address 5 is another lamp there.
  expect(copy).toMatchObject({id: 9, group_address: 0xc002, b_program_lists: [{name: 'Scene0', b_program_parts: []}]});
  // A group that exists already keeps its address.
  expect(next.ndata[3].b_screen_groups[1]).toMatchObject({id: 9, group_address: 0xd005});
  // The selection is the request with the adopted id, without the channel values that the stored
  // group was given.
  expect(next.meshGroupSelected).toEqual({...request, id: 9});
  expect(next.needSave).toBe(true);
});

test('renaming reaches the group of that name in every mesh and no other', () => {
  const [here, there] = [sampleGroup('Hall', {}, 5), sampleGroup('Hall', {group_address: 0xc007}, 6)];
  const garden = sampleGroup('Garden', {group_address: 0xc001});
  const state = sampleState([withGroups(1, here), withGroups(2, garden, there)]);
  // The request has neither id nor address, so the name alone must find both groups, at index 1 in
  // one mesh and 2 in the other.
  const next = run(state, 'SAVE_MESH_GROUP', {group: {name: 'Hall', newName: 'Lobby'}, notChangeGroupSelected: true});
  expect(next.ndata.map((mesh) => namesIn(mesh.b_screen_groups))).toEqual([
    ['All', 'Lobby'],
    ['All', 'Garden', 'Lobby'],
  ]);
  expect(next.ndata[1].b_screen_groups[2]).toMatchObject({group_address: 0xc007, maxChannel: 3});
  expect(next.meshGroupSelected).toBeUndefined();
});

// The levels 30 and 40 and their limits must survive, because the request does not mention them.
// The channel count is worked out from the member all the same.
test('a change without channel levels keeps those of the group', () => {
  const hall = sampleGroup('Hall', {chnCfg: {chn: [30, 40], chnMaxLimit: [60, 70], chnSumLimit: 100}}, 5);
  const next = run(sampleState([withGroups(1, hall)]), 'SAVE_MESH_GROUP', {group: {name: 'Hall', is_cascaded: true}});
  expect(next.meshGroupSelected).toEqual({...hall, is_cascaded: true, maxChannel: 2});
});

// The group has lamp 5 as its one member. Ids are 1000 more than addresses, so 1005 is lamp 5. In
// the second case 6 is a lamp outside the group and 77 no lamp at all, and neither is queued. In
// the third the id given twice is queued once.
test.each([
  {
    does: 'added back before its removal was sent',
    group: {uploadDeleteIds: [1005, 1006]},
    change: {createAs: [5]},
    queues: {uploadCreateAs: [5], uploadDeleteIds: [1006]},
  },
  {
    does: 'added, but no member in the end',
    group: {uploadCreateAs: [5]},
    change: {createAs: [5, 6, 77]},
    queues: {uploadCreateAs: [5], uploadDeleteIds: undefined},
  },
  {
    does: 'removed before its addition was sent',
    group: {uploadCreateAs: [5, 6]},
    change: {deleteIds: [1006, 1006]},
    queues: {uploadCreateAs: [5], uploadDeleteIds: [1006]},
  },
])('what the server must learn of a member $does', ({group, change, queues}) => {
  const hall = sampleGroup('Hall', group, 5);
  const next = run(sampleState([withGroups(1, hall)]), 'SAVE_MESH_GROUP', {group: {name: 'Hall'}, ...change});
  const {uploadCreateAs, uploadDeleteIds} = next.ndata[0].b_screen_groups[1];
  expect({uploadCreateAs, uploadDeleteIds}).toEqual(queues);
});

test('only the current mesh loses a group where groups belong to one mesh', () => {
  // With this switch off, the same group in the first mesh must not even be copied.
  buildWith({modifyGroupCrossMeshsInLocalControl: false});
  const hall = sampleGroup('Hall', {id: 9});
  const state = sampleState([withGroups(1, hall), withGroups(2, hall)], {current: 1, meshGroupSelected: hall});
  const next = run(state, 'DEL_MESH_GROUP', {...hall, isCloudLogin: false});
  expect(next.ndata[0]).toBe(state.ndata[0]);
  expect(next.ndata[1]).toMatchObject({b_screen_groups: [all], uploadDeleteGroupIds: [9]});
  expect(next.meshGroupSelected).toBe(all);
  expect(next.needSave).toBe(true);
  // While logged in to the cloud nothing is put in the queue, as the deletion does not have to
  // wait.
  const online = run(state, 'DEL_MESH_GROUP', {...hall, isCloudLogin: true});
  expect(online.ndata[1].uploadDeleteGroupIds).toBeUndefined();
});

test('the All group stays, whatever names it', () => {
  const cloudAll = {...all, id: 4};
  const state = sampleState([{...withGroups(1), b_screen_groups: [cloudAll]}]);
  // The All group is named by its name, by its id under a wrong name, and by its address. Each
  // time the list of meshes must stay the same object.
  for (const request of [{name: 'All'}, {id: 4, name: 'x'}, {group_address: 0xffff}]) {
    expect(run(state, 'DEL_MESH_GROUP', request).ndata).toBe(state.ndata);
  }
  expect(run(state, 'DELETE_DISGROUP', 4).ndata).toBe(state.ndata);
});

// Group 9 is deleted in the first mesh and waits for deletion in the second. It leaves both
// places, while 8 and 7 still wait.
test('a deletion by the server leaves the others waiting', () => {
  const state = sampleState([
    {...withGroups(1, sampleGroup('Hall', {id: 9})), uploadDeleteGroupIds: [8]},
    {...withGroups(2), uploadDeleteGroupIds: [9, 7]},
  ]);
  const next = run(state, 'DELETE_DISGROUP', 9);
  expect(next.ndata.map((mesh) => mesh.uploadDeleteGroupIds)).toEqual([[8], [7]]);
  expect(next.ndata[0].b_screen_groups).toEqual([all]);
  expect(run(next, 'DELETE_DISGROUP', undefined)).toBe(next);
});

// Both meshes count as made offline, so what spares the second Hall is its id.
test('a new group gives way to one of the account that has its name', () => {
  const [made, ofAccount] = [sampleGroup('Hall'), sampleGroup('Hall', {id: 9})];
  const meshes = [withGroups(1, made), withGroups(2, ofAccount)];
  const state = sampleState(meshes.map((mesh) => ({...mesh, createType: 'offlineCreated'})));
  const next = run(state, 'RENAME_NEW_GROUP', {name: 'Hall', newName: 'Hall 2'});
  expect(next.ndata.map((mesh) => namesIn(mesh.b_screen_groups))).toEqual([
    ['All', 'Hall 2'],
    ['All', 'Hall'],
  ]);
});
