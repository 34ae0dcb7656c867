/*
 * Runs lists of meshes from elsewhere through the reducer and checks which meshes remain, in what
 * order, and which fields stay this phone's own. The sample meshes start from the same number and
 * differ by key, so results are compared as lists of keys.
 */
import {expect, test} from 'vitest';
import type {MeshConfig} from '../../common/records';
import {buildWith} from '../../configs/testBuild';
import {string2HexString} from '../../utils/hex';
import {run, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';

const home = (key: string, more: Partial<MeshConfig> = {}): MeshConfig => {
  const mesh = sampleMesh(1, more);
  return {...mesh, c_client_config: {...mesh.c_client_config, user_mesh_pwd: key}};
};
const lamp = {b_virtual_screens: [sampleNode(1)]};
const keys = (meshes: readonly MeshConfig[]) => meshes.map(({c_client_config}) => c_client_config.user_mesh_pwd);

test('the meshes of a friend become the list, without what this phone alone has going', () => {
  const attic = sampleGroup('Attic');
  const own = [home('empty'), home('old', {meshAddressOfApp: 9}), home('mine', lamp)];
  const state = sampleState(own, {current: 1, meshGroupSelected: attic});
  const theirs = [
    home('new'),
    home('old', {...lamp, meshAddressOfApp: 5, b_screen_groups: [sampleGroup('Attic', {level: 7})]}),
  ];
  const next = run(state, 'UPDATE_DEVICES', undefined, {ndata: theirs});
  // `empty` is not in the friend's list and has no devices, so it goes; `mine` has a lamp and is
  // appended after theirs.
  expect(keys(next.ndata)).toEqual(['new', 'old', 'mine']);
  // The app address stays 9 although the friend's record says 5, while the lamp comes from that
  // record.
  expect([next.current, next.ndata[1].meshAddressOfApp, next.ndata[1].b_virtual_screens.length]).toEqual([1, 9, 1]);
  expect(next.meshGroupSelected?.level).toBe(7);
  // Taking the same list twice must return the same array, not an equal copy.
  expect(run(next, 'UPDATE_DEVICES', undefined, {ndata: theirs}).ndata).toBe(next.ndata);
});

test('edits that wait to be shared stay, unless the phone itself has made the list', () => {
  const state = sampleState([home('one', lamp)], {needSave: true});
  const ndata = [home('one')];
  expect(run(state, 'UPDATE_DEVICES', undefined, {ndata}).ndata).toBe(state.ndata);
  // With `num: 1` the given list wins even over unsaved edits, so the lamp is gone.
  expect(run(state, 'UPDATE_DEVICES', undefined, {num: 1, ndata}).ndata[0].b_virtual_screens).toEqual([]);
});

test('of two phones that had a mesh of their own each, both meshes can be meant', () => {
  const [mine, theirs] = [home('mine', lamp), home('theirs', lamp)].map((mesh) => ({...mesh, id: 0, sn: undefined}));
  const {ndata} = run(sampleState([mine, home('second', lamp)]), 'UPDATE_DEVICES', undefined, {
    ndata: [theirs, home('other', lamp)],
  });
  expect(keys(ndata)).toEqual(['theirs', 'other', 'mine', 'second']);
  // Two meshes came in with id 0 and two with the sample's id; afterwards no id may occur twice.
  expect(new Set(ndata.map(({id}) => id)).size).toBe(4);
  expect(ndata[2].sn).toBe(string2HexString('mine'));
});

test('houses that an earlier version has left apart are one after the update', () => {
  buildWith({ipfsBackend: true});
  const ndata = [home('small', lamp), home('large', {b_virtual_screens: [sampleNode(2), sampleNode(3)]})];
  const next = run(sampleState([]), 'GET_REDUCER_FROM_ASYNC_STORAGE', undefined, {device: {ndata, current: 1}});
  // The house with two lamps absorbs the one with a single lamp, and `current` moves from 1 to 0
  // with it.
  expect([keys(next.ndata), next.current]).toEqual([['large'], 0]);
  expect(next.ndata[0].b_virtual_screens.map(({a}) => a).sort()).toEqual([1, 2, 3]);
});
