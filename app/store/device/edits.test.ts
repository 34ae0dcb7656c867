/*
 * Sends single actions through the reducer and compares the state that comes back, for nodes,
 * groups, scene settings and the connection. The tests of nodes and groups share one mesh, which
 * works only while the reducer copies what it changes instead of writing into it. Where actions
 * build on one another, the next one gets the state that the last returned.
 */
import {expect, test, vi} from 'vitest';
import type {MeshGroup} from '../../common/records';
import type {ActionType} from '../actionTypes';
import {selectedGroup} from './meshes';
import {macOf, run, sampleDriver, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';

/**
 * The nodes stand in falling order, so that place and address differ: 6 is at index 1 and 5 at
 * index 2.
 */
const mesh = sampleMesh(1, {
  b_screen_groups: [...sampleMesh(1).b_screen_groups, sampleGroup('Hall')],
  b_virtual_screens: [7, 6, 5, 4, 3].map((a) => sampleNode(a)),
  gateways: [sampleNode(70)],
});

test('a change of a node or gateway replaces what it names, and the driver learns the name', () => {
  const setNodeName = vi.fn();
  const state = sampleState([mesh], {meshModule: sampleDriver({setNodeName})});
  // `t` and `o` are not among the fields that a change may touch and get lost, while null is a
  // value like others and replaces `c`.
  const next = run(state, 'SAVE_MESH_NODE', {m: macOf(6), n: 'Kitchen', c: null, l: undefined, t: 99, o: 1});
  expect(next.ndata[0].b_virtual_screens[1]).toEqual(sampleNode(6, {n: 'Kitchen', c: null}));
  expect(setNodeName.mock.calls).toEqual([[{meshAddress: 6, name: 'Kitchen'}]]);
  // An unknown MAC and a record without one must be passed over without harm to the changes beside
  // them.
  const more = run(next, 'SAVE_MESH_NODES', [
    {m: macOf(70), n: 'Gate'},
    {m: macOf(5), s: 2},
    {m: 'nobody', n: 'x'},
    {},
  ]);
  expect(more.ndata[0].gateways[0].n).toBe('Gate');
  expect(more.ndata[0].b_virtual_screens[2].s).toBe(2);
  // Still the one call from before: a batch does not tell the driver.
  expect(setNodeName).toHaveBeenCalledOnce();
});

test('aligned nodes follow the first one', () => {
  const order = (...addresses: number[]) =>
    run(
      sampleState([mesh]),
      'ALIGN_SOME_NODES',
      addresses.map((a) => ({m: macOf(a)})),
    ).ndata[0].b_virtual_screens.map(({a}) => a);
  expect(order(5, 6, 3)).toEqual([7, 5, 6, 3, 4]);
  // No node has 99, so the others go to the front: 3 and 7, then 6, 5 and 4, which stay in their
  // order.
  expect(order(99, 3, 7)).toEqual([3, 7, 6, 5, 4]);
  expect(order(5)).toEqual([7, 6, 5, 4, 3]);
});

test('settings of a group reach the meshes that have it, but no other group with its address', () => {
  // Hall has another address here than the change gives, so its name must find it, and Garden must
  // stay as it is.
  const other = sampleMesh(2, {b_screen_groups: [sampleGroup('Garden'), sampleGroup('Hall', {group_address: 0xc009})]});
  const state = sampleState([mesh, other]);
  const group = {name: 'Hall', newName: 'Lobby', level: 5, group_address: 0xc001};
  const next = run(state, 'CLOUD_GROUP_UPDATE', {group});
  expect(next.ndata.map((one) => one.b_screen_groups.map(({name, level}) => `${name} ${level}`))).toEqual([
    ['All 100', 'Lobby 5'],
    ['Garden 100', 'Lobby 5'],
  ]);
});

test.each([
  ['the phone alone has changed', undefined, true],
  ['the server has been told', true, undefined],
])('settings of a group that %s', (_, isOnServer, uploadSettings) => {
  const hall = sampleGroup('Hall', {uploadSettings: true});
  const chnCfg = {chn: [30, 40], chnMaxLimit: [60, 70], chnSumLimit: 100};
  const group = {name: 'Hall', chnCfg};
  const next = run(sampleState([{...mesh, b_screen_groups: [hall]}]), 'CLOUD_GROUP_UPDATE', {group, isOnServer});
  // `toEqual` treats an undefined field like a missing one, so the second case passes once the
  // mark is gone.
  expect(next.ndata[0].b_screen_groups).toEqual([{...hall, chnCfg, uploadSettings}]);
});

test('a change of a group never selects another one, and the selected one keeps its place under a new name', () => {
  const selectedAfter = (selected: MeshGroup, type: ActionType, data: object) => {
    const next = run(sampleState([mesh], {meshGroupSelected: selected}), type, data);
    return selectedGroup(next)?.name;
  };
  const [all, hall] = mesh.b_screen_groups;
  const group = {name: 'Hall', newName: 'Lobby'};
  const changes: [ActionType, object][] = [
    ['CLOUD_GROUP_UPDATE', {group}],
    ['SAVE_MESH_GROUP', {group, notChangeGroupSelected: true}],
  ];
  for (const change of changes) {
    // Both changes rename Hall. With All selected the selection must not jump to the renamed
    // group; with Hall selected it must be found again as Lobby.
    expect([selectedAfter(all, ...change), selectedAfter(hall, ...change)]).toEqual(['All', 'Lobby']);
  }
});

test('scene settings are kept by category, the widest change last', () => {
  const state = sampleState([]);
  const next = run(state, 'SAVE_SCENE', {
    lightStringType: 'linearLightFlex',
    sceneIdsFavorite: [],
    sceneIdSelected: 6,
    scene: {sceneId: 1, name: 'x', param: {speed: 3}},
    sceneCadenceOn: undefined,
  });
  expect(next.msceneIdsFavorite).toEqual({...state.msceneIdsFavorite, linearLightFlex: []});
  expect(next.msceneIdSelected.linearLightFlex).toBe(6);
  expect(next.sceneCadenceOn).toBe(false);
  const changed = next.mscenes.linearLightFlex.find(({sceneId}) => sceneId === 1);
  expect(changed?.param).toEqual({speed: 3});
  expect(changed?.name).not.toBe('x');
  expect(next.mscenes.linearLightPvc).toBe(state.mscenes.linearLightPvc);
  // The category is still the one set before. The single choice 1 is written to it first, then the
  // whole map replaces that, which leaves 9.
  const wider = run(next, 'SAVE_SCENE', {sceneIdSelected: 1, msceneIdSelected: {linearLightFlex: 9}});
  expect(wider.msceneIdSelected).toEqual({linearLightFlex: 9});
});

test('connection state: an empty parameter clears, a missing one stays, and the last address outlives the link', () => {
  let state = run(sampleState([]), 'SET_AUTO_CONNECT_PARAMS', {meshName: 'A', meshPwd: 'B', mac: 'C'});
  state = run(state, 'SET_AUTO_CONNECT_PARAMS', {mac: null});
  expect(state.connect).toEqual({meshName: 'A', meshPwd: 'B', mac: null});
  state = run(state, 'SET_MESH_CONNECT_STATUS', {connected: true, connectMeshAddress: 5});
  state = run(state, 'SET_MESH_CONNECT_STATUS', {connected: false});
  expect(state).toMatchObject({connected: false, connectMeshAddress: 5});
});
