/*
 * Plays a story of user actions through the real store on a fake phone and ends the process at
 * each storage call in turn. A first run without an end counts the calls; every later run stops
 * one call further on. A new process then loads what was stored, and the test compares it with the
 * states from the last whole save onwards. Timers are faked, so slow storage costs no real time.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {genDefaultMeshSetting, genDefaultRegisterBody} from '../common/newMesh';
import {devAttrParams} from '../common/products';
import type {ClientConfig, MeshConfig} from '../common/records';
import {config} from '../configs/config';
import {putInUse} from '../configs/inUse';
import type {Action} from './action';
import {configureStore} from './configureStore';
import {rootReducer} from './rootReducer';
import {fakePhone} from './storage/fakePhone';
import {loadSlices} from './storage/loadSlices';

/**
 * One letter repeated gives a serial number that is recognisable and different for each mesh.
 */
const sn = (letter: string) => letter.repeat(32);
const newMesh = (letter: string, meshId: number): Action => ({
  type: 'SAVE_MESH_CONFIG',
  meta: {
    data: {
      needPushNewMesh: true,
      createType: 'offlineCreated',
      meshId,
      meshSn: sn(letter),
      meshConfig: {name: letter, user_mesh_pwd: letter},
    },
  },
});
/**
 * The address fills the last digit of `m`, so it has to stay below 10. The key made from it is
 * what the test looks for after loading.
 */
const claim = (a: number): Action => ({
  type: 'CLAIM_MESH_NODE',
  payload: {meshAddress: a, dhmKey: `key${a}`, elementCnt: 1, nodeInfo: 'ff'},
  meta: {data: {m: `A4:C1:38:00:00:0${a}`, t: 1, a}},
});
const sequenceNumber = (meshSnoOfApp: number): Action => ({type: 'SAVE_MISC', meta: {data: {meshSnoOfApp}}});
const members = (...addresses: number[]) => [{name: 'Scene0', b_program_parts: addresses.map((a) => ({a, m: 0}))}];
const saveGroup = (group: object): Action => ({type: 'SAVE_MESH_GROUP', meta: {data: {group}}});
const body = () => genDefaultRegisterBody({config, devAttrParams});

/**
 * The order counts: lamps are claimed before a group names them, and mesh b has to exist before it
 * can be deleted. Each step but the picker must change the mesh list, or the test's count of
 * different states no longer fits.
 */
const story = (): Action[] => [
  {type: 'REGISTER', payload: {ndata: [genDefaultMeshSetting({config, body: body()})]}},
  claim(1),
  newMesh('a', 1),
  claim(2),
  sequenceNumber(10),
  claim(3),
  saveGroup({name: 'Hall', group_address: 49153, b_program_lists: members(2, 3)}),
  newMesh('b', 2),
  claim(4),
  sequenceNumber(7),
  // Changes the group in both meshes at once.
  saveGroup({name: 'Hall', newName: 'Foyer', b_program_lists: members(4)}),
  {type: 'SAVE_DEVICE_PICKER_INDEX', payload: 2},
  // Somebody has moved the lamp from one mesh to the other.
  {type: 'ADD_MESH_NODES_CLAIMED', meta: {data: {m: 'A4:C1:38:00:00:04', a: 4, k: 'key4', e: 1, i: 'ff', t: 1}}},
  sequenceNumber(12),
  {type: 'UNCLAIM_MESH_NODE', meta: {data: {m: 'A4:C1:38:00:00:02', a: 2}}},
  {type: 'DEL_MESH_GROUP', meta: {data: {name: 'Foyer'}}},
  {type: 'DEL_MESH_CONFIG', meta: {data: {mesh: {sn: sn('b'), c_client_config: {user_mesh_pwd: 'b'} as ClientConfig}}}},
  // Takes the number, and with it the entry, of the mesh just deleted.
  newMesh('c', 2),
  sequenceNumber(13),
];

const nameOf = (mesh: MeshConfig) => mesh.sn ?? String(mesh.id);
/**
 * Gives undefined for a mesh that is not in the list, so absence is compared like any other
 * version.
 */
const versionOf = (meshes: MeshConfig[], name: string) => {
  const mesh = meshes.find((other) => nameOf(other) === name);
  return mesh && JSON.stringify(mesh);
};
const keysOf = (meshes: MeshConfig[]) => meshes.flatMap((mesh) => mesh.b_virtual_screens.map(({k}) => k));

/** Runs the story in a process that ends with a storage call. `saved`: which state was the last to be stored whole. */
async function live(actions: Action[], lastCall: number, msOfCall: number) {
  // The phone outlives the process: what was stored before the end is there for the next `start`.
  const phone = fakePhone();
  const process = phone.start({
    lastCall,
    before: () => msOfCall && new Promise((resolve) => setTimeout(resolve, msOfCall)),
  });
  // The empty list stands for the time before the first action, so `states[i]` is the list after i
  // actions, and `saved` is 0 until a whole save succeeds.
  const states: MeshConfig[][] = [[]];
  let saved = 0;
  // `saved` moves only after the write has finished, so a call cut off by the end does not count.
  // The list is found by identity; a value without a known `ndata` gives -1, which `Math.max`
  // ignores.
  const setItem = async (key: string, value: unknown) => {
    await process.storage.setItem(key, value);
    saved = Math.max(saved, states.lastIndexOf((value as {ndata: MeshConfig[]}).ndata));
  };
  const store = configureStore({...process.storage, setItem});
  // Moves the fake clock, then waits for a real `setImmediate`, so that promises already resolved
  // can run on.
  const settle = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    await new Promise((resolve) => setImmediate(resolve));
  };
  for (const action of actions) {
    store.dispatch(action);
    states.push(store.getState().device.ndata);
    await settle(16);
    // A call beyond the last one means that the process is over, and the user can do nothing more
    // in it.
    if (process.callCount() > lastCall) break;
  }
  // Gives slow storage time to finish what is still queued: 50 rounds of 7 ms are 350 ms on the
  // fake clock.
  for (let i = 0; msOfCall && i < 50; i++) await settle(msOfCall);
  return {phone, states, saved, calls: process.callCount()};
}

// `setImmediate` is left out of the fakes because `settle` depends on the real one.
beforeEach(() => {
  vi.useFakeTimers({toFake: ['setTimeout', 'clearTimeout', 'performance']});
  putInUse({loginName: 'ann'});
});
afterEach(() => {
  vi.useRealTimers();
  putInUse({loginName: ''});
});

// There are 16 ms between actions. At 7 ms a call, two in a row fit in and a third runs into the
// next action.
it.each([
  ['that is quick', 0],
  ['that is slower than the user', 7],
])('finds every mesh, key and sequence number after an end at any call to a store %s', async (_, msOfCall) => {
  const actions = story();
  const {calls, states: all} = await live(actions, Number.POSITIVE_INFINITY, msOfCall);
  // Each action but the choice of another mesh changes the list.
  expect(new Set(all.map((state) => JSON.stringify(state))).size).toBe(all.length - 1);
  // Guards the loop below, which would prove little if the story hardly touched the storage.
  expect(calls).toBeGreaterThan(40);

  for (let lastCall = 1; lastCall <= calls; lastCall++) {
    const {phone, states, saved} = await live(actions, lastCall, msOfCall);
    // Older states are ruled out, since a newer one was stored whole. With `saved` at 3 and six
    // states, those at 3, 4 and 5 remain.
    const possible = states.slice(saved);
    const record = await loadSlices(phone.start().storage);
    const found = (record?.device as {ndata: MeshConfig[]} | undefined)?.ndata ?? [];
    const where = `ended with call ${lastCall}`;

    // Names come from both sides, so a mesh that was found but belongs to none of the possible
    // states fails as well.
    for (const name of new Set([...possible.flat(), ...found].map(nameOf))) {
      // Each mesh is judged by itself: one may be from a later state than another, but none may be
      // a mixture of two.
      expect(
        possible.map((state) => versionOf(state, name)),
        where,
      ).toContain(versionOf(found, name));
      // The number may not fall below that of the last whole save. A mesh that was not found is
      // left to the check above.
      const before = possible[0]?.find((mesh) => nameOf(mesh) === name)?.meshSnoOfApp ?? 0;
      const after = found.find((mesh) => nameOf(mesh) === name)?.meshSnoOfApp;
      if (after !== undefined) expect(after, where).toBeGreaterThanOrEqual(before);
    }
    // A lamp that moves could be missing from both meshes though each is a possible version. So a
    // key that is present in all possible states must be found somewhere; one that is released in
    // between is not demanded.
    const lasting = keysOf(possible[0] ?? []).filter((key) => possible.every((state) => keysOf(state).includes(key)));
    expect(keysOf(found), where).toEqual(expect.arrayContaining(lasting));

    // Starting the app from the record must keep the same meshes in the same order.
    const {device} = rootReducer(undefined, {type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: record});
    expect(device.ndata.map(nameOf), where).toEqual(found.map(nameOf));
  }
});
