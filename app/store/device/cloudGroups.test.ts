/*
 * Runs pages of server groups through the device cases and checks how they merge with what the
 * phone holds. Each test builds a state from sample meshes, passes an answer to `run` and looks at
 * the groups, nodes or selection of the state that comes back. `UPDATE_MY_DISGROUP` stands for the
 * first page, which replaces cloud groups, and `GET_MY_DISGROUP` for a further one, which only
 * adds or updates. Several checks use `toBe`, because untouched meshes and groups must stay the
 * same objects.
 */
import {beforeEach, expect, test} from 'vitest';
import type {MeshConfig} from '../../common/records';
import {putInUse} from '../../configs/inUse';
import {localMesh, macOf, partsOf, run, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';

// The login in use decides which meshes the answer may change; the mesh of 'bea' further down is
// of another one.
beforeEach(() => putInUse({domain: 'https://server.example', loginName: 'ann'}));

const [all] = sampleMesh(1).b_screen_groups;
/**
 * The numbers after the fields are the addresses of the members, so this group has node 6 and,
 * lacking an id, is known to the phone alone.
 */
const local = sampleGroup('Local', {}, 6);
const seven = sampleGroup('Seven', {id: 7, group_address: 0xd007, is_cascaded: true, uploadDeleteIds: [3]}, 6);
/**
 * 'Gone' has an id that the pages below leave out. Both nodes start with group addresses that the
 * first test expects to be replaced.
 */
const mesh = sampleMesh(1, {
  b_screen_groups: [all, local, seven, sampleGroup('Gone', {id: 8})],
  b_virtual_screens: [sampleNode(6, {g: [0xd007]}), sampleNode(5, {g: [0xd001]})],
});
/**
 * Address 5 becomes '0x0005'. Network 10 is the one of the sample mesh, and `more` can put a light
 * elsewhere or give it an id.
 */
const light = (a: number, more = {}) => ({
  light: {unicastAddress: `0x${a.toString(16).padStart(4, '0')}`, macAddress: macOf(a), networkId: 10, ...more},
});
const page = (...groups: unknown[]) => ({data: {groups}});
/**
 * Level and group address come as text, so the tests also cover their conversion to 40 and 0xd007.
 */
const cloudSeven = {
  id: 7,
  name: 'Seven',
  level: '40',
  networks: [{networkId: 10, groupAddress: '0xD007'}],
  lights: [light(5)],
};

test('the first page takes the place of the cloud groups, with members from the server', () => {
  const state = sampleState([localMesh(), mesh], {current: 1, meshGroupSelected: seven});
  // Node 6 is named twice but must join once; the light of network 999, the `null` and the empty
  // entry must add no member.
  const nine = {id: 9, name: 'Nine', lights: [light(6), light(6), light(77, {networkId: 999}), null, {}]};
  const next = run(state, 'UPDATE_MY_DISGROUP', undefined, page(cloudSeven, nine, {name: 'no id'}, null));

  const groups = next.ndata[1].b_screen_groups;
  expect(groups.map(({name}) => name)).toEqual(['All', 'Local', 'Seven', 'Nine']);
  // `is_cascaded` was true before: the record is built anew, and only some fields, such as the
  // icon and `uploadDeleteIds`, are carried over.
  expect(groups[2]).toMatchObject({
    id: 7,
    group_address: 0xd007,
    level: 40,
    is_cascaded: false,
    location_image: 'room',
    totalCnt: 1,
    uploadDeleteIds: [3],
  });
  expect(groups[2].b_program_lists.map((list) => [list.name, list.b_program_parts])).toEqual([['Scene0', partsOf(5)]]);
  // A group new to the phone starts with the four empty scenes, while 'Seven' above keeps the
  // single one that it had.
  expect(groups[3].b_program_lists).toHaveLength(4);
  // The answer assigns 'Nine' no address in this network, so it gets the one that means a later
  // choice.
  expect(groups[3].group_address).toBe(0xc000);
  expect(groups[3].b_program_lists[0].b_program_parts).toEqual(partsOf(6));
  // A node belongs to one group at most.
  expect(next.ndata[1].b_virtual_screens.map(({g}) => g)).toEqual([[0xc000], [0xd007]]);
  expect(next.meshGroupSelected).toBe(groups[2]);
  expect(next.ndata[0]).toBe(state.ndata[0]);

  // The same groups once more must yield the very same `ndata`, not just an equal one.
  const again = run(next, 'UPDATE_MY_DISGROUP', undefined, page(cloudSeven, nine));
  expect(again.ndata).toBe(next.ndata);
});

test('a group that the server has just learned of stands where it stays', () => {
  const own = sampleGroup('Hall', {group_address: 0xc001}, 6);
  const state = sampleState([{...mesh, b_screen_groups: [all, seven, own]}]);
  const answer = page(cloudSeven, {id: 9, name: 'Hall', lights: [light(6)]});
  const next = run(state, 'UPDATE_MY_DISGROUP', undefined, answer);
  // 'Seven' is dropped and added again behind 'Hall', which is bound in place to id 9. Only the
  // sorting by the server's order puts 'Seven' (place 0) before 'Hall' (place 1).
  expect(next.ndata[0].b_screen_groups.map(({name}) => name)).toEqual(['All', 'Seven', 'Hall']);
});

test('a further page drops nothing, and the selection of a group that is gone falls back to the first', () => {
  const state = sampleState([mesh], {meshGroupSelected: mesh.b_screen_groups[3]});
  const more = run(state, 'GET_MY_DISGROUP', undefined, page({id: 9, name: 'Nine'}));
  expect(more.ndata[0].b_screen_groups.map(({name}) => name)).toEqual(['All', 'Local', 'Seven', 'Gone', 'Nine']);
  expect(more.meshGroupSelected?.name).toBe('Gone');
  const first = run(state, 'UPDATE_MY_DISGROUP', undefined, page(cloudSeven));
  expect(first.meshGroupSelected?.name).toBe('All');
  // An answer without a list of groups is not an empty list: nothing is dropped.
  expect(run(state, 'UPDATE_MY_DISGROUP', undefined, {data: {}})).toBe(state);
});

test.each([
  {group_address: 0xc001, bound: true},
  {group_address: 0xd001, bound: false},
])(
  'a group of the phone at $group_address is bound to the server group of its name: $bound',
  ({group_address, bound}) => {
    const own = sampleGroup('Hall', {group_address, uploadCreateAs: [5, 6]}, 6);
    const state = sampleState([{...mesh, b_screen_groups: [all, own]}]);
    const next = run(state, 'UPDATE_MY_DISGROUP', undefined, page({id: 5, name: 'Hall', lights: [light(5)]}));
    const [, hall, ...others] = next.ndata[0].b_screen_groups;
    // Unbound, the server's 'Hall' is added as a second group beside the phone's own.
    expect(others).toHaveLength(bound ? 0 : 1);
    // The server names node 5 as a member, so of [5, 6] only 6 still waits to be uploaded.
    if (bound) expect(hall).toMatchObject({id: 5, location_image: 'room', uploadCreateAs: [6]});
    else expect(hall).toBe(own);
  },
);

test('what was changed without the server outlives its list of groups', () => {
  const hall = sampleGroup('Hall', {}, 5, 6);
  const edited = {...seven, uploadCreateAs: [6], uploadDeleteIds: [1005]};
  const state = sampleState([{...mesh, b_screen_groups: [all, hall, edited], uploadDeleteGroupIds: [8]}]);
  const lights = [light(5, {id: 1005})];
  // Light 1005 is waiting for its removal and group 8 for its deletion, so neither may come back.
  // 'Hall' arrives without lights, as the server has just learned of it.
  const answer = page({...cloudSeven, lights}, {id: 8, name: 'Gone'}, {id: 9, name: 'Hall'});
  const groups = run(state, 'UPDATE_MY_DISGROUP', undefined, answer).ndata[0].b_screen_groups;
  const members = groups.map(({name, b_program_lists, uploadCreateAs}) => [
    name,
    b_program_lists[0]?.b_program_parts.map(({a}) => a),
    uploadCreateAs,
  ]);
  // 'Seven' loses node 5 and keeps the waiting 6. 'Hall' is bound to id 9, and both of its members
  // are queued, since the server named none.
  expect(members.slice(1)).toEqual([
    ['Seven', [6], [6]],
    ['Hall', [5, 6], [5, 6]],
  ]);
});

test('groups of another login stay, and a private network gets none that have no lamp in it', () => {
  const gone = sampleGroup('Gone', {id: 8});
  const hall = sampleGroup('Hall', {}, 6);
  const own: Partial<MeshConfig> = {createType: 'offlineCreated', b_screen_groups: [all, hall, gone]};
  const state = sampleState([sampleMesh(1, own), sampleMesh(2, {...own, appLoginName: 'bea'})]);
  const elsewhere = {lights: [light(5, {networkId: 30})]};
  const here = {id: 4, name: 'Porch', lights: [light(6)]};
  // Ids 3 and 9 have lamps in network 30 alone: the first is not bound to the phone's 'Hall'
  // despite its name, and neither is added. 'Porch' has a lamp in this network and comes in.
  const answer = page({id: 3, name: 'Hall', ...elsewhere}, here, {id: 9, name: 'Nine', ...elsewhere});
  const next = run(state, 'UPDATE_MY_DISGROUP', undefined, answer);
  expect(next.ndata[0].b_screen_groups.map(({id, name}) => [id, name])).toEqual([
    [undefined, 'All'],
    [undefined, 'Hall'],
    [4, 'Porch'],
  ]);
  expect(next.ndata[1]).toBe(state.ndata[1]);
});

test('a new name holds until the server has it', () => {
  const state = sampleState([{...mesh, b_screen_groups: [all, seven]}]);
  const renamed = run(state, 'SAVE_MESH_GROUP', {group: {id: 7, name: 'Seven', newName: 'Attic'}});
  const read = run(renamed, 'UPDATE_MY_DISGROUP', undefined, page(cloudSeven));
  // The page still says 'Seven', but `uploadName` lets the phone's name win until the update below
  // confirms it.
  expect(read.ndata[0].b_screen_groups[1]).toMatchObject({id: 7, name: 'Attic', uploadName: true});
  const told = run(read, 'CLOUD_GROUP_UPDATE', {group: {id: 7, name: 'Attic'}, isOnServer: true});
  expect(told.ndata[0].b_screen_groups[1]).not.toHaveProperty('uploadName');
});

test('scenes and icon of a group stay, which the server does not know', () => {
  const [part] = partsOf(5);
  // Hue and brightness differ from the plain part, so a scene that was rebuilt from the server's
  // members would show.
  const evening = {name: 'Evening', b_program_parts: [{...part, h: 120, b: 30}]};
  const scenes = [{name: 'Scene0', b_program_parts: [part]}, evening];
  const state = sampleState([
    sampleMesh(1, {b_screen_groups: [all, {...seven, location_image: 'kitchen', b_program_lists: scenes}]}),
  ]);
  const next = run(state, 'UPDATE_MY_DISGROUP', undefined, page(cloudSeven));
  expect(next.ndata[0].b_screen_groups[1]).toMatchObject({location_image: 'kitchen', b_program_lists: scenes});
});
