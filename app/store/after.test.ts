/*
 * Checks that reducers only compute, and that the effects they put off run once the new state is
 * in the store. The first tests go through a whole store with a sample driver and watch the order
 * of events. The last one calls the root reducer directly on frozen state for many actions, and
 * counts the effects without running them.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import type {MeshModule} from '../common/meshModule';
import {otaFirmwareTable} from '../common/otaFirmwareTable';
import {config} from '../configs/config';
import {putInUse} from '../configs/inUse';
import type {Action} from './action';
import {commonActions} from './commonActions';
import {configureStore} from './configureStore';
import {macOf, sampleDriver, sampleGroup, sampleMesh, sampleNode} from './device/sampleMesh';
import {type RootState, rootReducer} from './rootReducer';

/**
 * Mocks are lifted above the imports, so what their factory uses must be hoisted as well. `extend`
 * gives back the same functions, which brings the warnings of the effect queue here.
 */
const log = vi.hoisted(() => ({error: vi.fn(), warn: vi.fn(), info: vi.fn(), debug: vi.fn()}));
vi.mock('../utils/log', () => ({LOG: {...log, extend: () => log}}));

beforeEach(() => {
  vi.useFakeTimers();
  // Effects write to this shared configuration, so each test starts from the same one. Its locale
  // differs from the stored 'fr-FR', which makes the write visible.
  putInUse({dns: {}, domain: 'https://server.example', loginName: 'ann', token: 't', locale: 'en-US'});
});
afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

const [all] = sampleMesh(1).b_screen_groups;
/**
 * Node 5 stands second on purpose: tests that rename it read it at index 1.
 */
const home = sampleMesh(1, {
  b_screen_groups: [{...all, id: 1}, sampleGroup('Hall', {id: 7}, 5)],
  b_virtual_screens: [sampleNode(6), sampleNode(5)],
});
const stored = (current: number): Action => ({
  type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
  payload: {device: {ndata: [home, sampleMesh(2)], current}, localPersistence: {locale: 'fr-FR', userPhone: 'bob'}},
});
const named = (n: string): Action => ({type: 'SAVE_MESH_NODE', meta: {data: {m: macOf(5), n}}});

function start(driver: Partial<MeshModule>) {
  const store = configureStore({setItem: async () => {}} as never);
  store.dispatch(stored(0));
  store.dispatch({type: 'SET_MESH_MODULE', meta: {data: sampleDriver(driver)}});
  return store;
}

it('has told the driver and the configuration when subscribers hear of the new state, and dispatch returns', () => {
  const store = start({});
  const {meshModule: driver} = store.getState().device;
  const seen: unknown[] = [];
  // Key and locale are read at the moment of the call, so an effect that ran after the subscribers
  // would leave the old values here.
  store.subscribe(() => seen.push([driver?.netKey, config.locale]));
  store.dispatch({type: 'SAVE_DEVICE_PICKER_INDEX', payload: 1});
  store.dispatch({type: 'SAVE_LOCALE', meta: {data: 'de-DE'}});
  const netKey = sampleMesh(2).c_client_config.user_mesh_pwd;
  expect(seen).toEqual([
    [netKey, 'fr-FR'],
    [netKey, 'de-DE'],
  ]);
});

it('lets a driver act on the new state while it is told of it, and goes on after one that fails', () => {
  const told: unknown[] = [];
  const nameInStore = () => store.getState().device.ndata[0].b_virtual_screens[1].n;
  const store = start({
    setNodeName({name}) {
      told.push([name, nameInStore()]);
      // Dispatches from within an effect. The inner run tells the driver of 'Pantry' and catches
      // its error before this call returns, so the outer call then finds 'Pantry' in the store,
      // though it was told 'Kitchen'.
      if (name === 'Kitchen') store.dispatch(named('Pantry'));
      told.push([name, nameInStore()]);
      throw new Error('native stack');
    },
  });
  store.dispatch(named('Kitchen'));
  expect(told).toEqual([
    ['Kitchen', 'Kitchen'],
    ['Pantry', 'Pantry'],
    ['Pantry', 'Pantry'],
    ['Kitchen', 'Pantry'],
  ]);
  // One warning for each of the two calls that threw; neither error reaches the caller of
  // `dispatch`.
  expect(log.warn).toHaveBeenCalledTimes(2);
  store.dispatch(named('Cellar'));
  expect(told.at(-1)).toEqual(['Cellar', 'Cellar']);
});

/** One of each kind that the driver, the configuration or a timer follows, and some that make records anew. */
const done: Action[] = [
  stored(1),
  {type: 'SAVE_DEVICE_PICKER_INDEX', payload: 1},
  {type: 'JUST_REPLACE_MESH_SETTING'},
  named('Kitchen'),
  {type: 'CLAIM_MESH_NODE', payload: {meshAddress: 9, dhmKey: 'k', nodeInfo: 'ff'}, meta: {data: {m: macOf(9), t: 7}}},
  {type: 'UNCLAIM_MESH_NODE', meta: {data: {m: macOf(5), a: 5}}},
  {type: 'SAVE_MESH_CONFIG', meta: {data: {needPushNewMesh: true, meshSn: 'NEW', meshConfig: {name: 'New'}}}},
  {type: 'DEL_MESH_CONFIG', meta: {data: {mesh: home}}},
  {type: 'GET_SNOS', payload: {data: {snos: [{src: 0x7f00, sno: 5000}]}}},
  {type: 'CTRL_LIGHT', meta: {data: {lightId: 1005, level: 3}}},
  {type: 'CTRL_GROUP_SCREEN', meta: {data: {groupId: 7, level: 3}}},
  {type: 'SAVE_MESH_GROUP', meta: {data: {group: {name: 'Garden', group_address: 0xc005}}}},
  {type: 'DEL_MESH_GROUP', meta: {data: {name: 'All'}}},
  {type: 'DELETE_DISGROUP', meta: {data: 1}},
  {type: 'RESET_APP_OTA_FILE_INFO'},
  commonActions.layout(),
  {type: 'SAVE_USER_PHONE', payload: 'eve'},
  {type: 'SAVE_DNS', meta: {data: {domain: 'https://server.example', ip: 'https://10.0.0.1'}}},
  {type: 'SAVE_LOCALE', meta: {data: 'de-DE'}},
  {type: 'GET_SERVER_CFG', payload: {data: {sysVersion: '9.0.0'}}},
  {type: 'GET_SERVER_CFG_FAIL_DEFAULT'},
  {type: 'LOGOUT'},
  {type: 'LOGOUT_BACKEND'},
];

/** A driver may be read; whoever writes to it, or has it do something, is caught. */
function freeze<T>(value: T): T {
  // Each object is frozen before its parts are visited, so a cycle ends here. Functions are passed
  // over, which leaves the mocks of the driver working.
  if (typeof value !== 'object' || !value || Object.isFrozen(value)) return value;
  for (const part of Object.values(Object.freeze(value))) freeze(part);
  return value;
}

it.each(done)('computes the same twice, and touches nothing else, for $type', (action) => {
  const act = vi.fn();
  const driver = sampleDriver({setNodeName: act, idleMode: act, replaceMeshSetting: act});
  const begin: Action[] = [stored(0), {type: 'SET_MESH_MODULE', meta: {data: driver}}];
  const before = freeze(begin.reduce<RootState | undefined>((state, each) => rootReducer(state, each), undefined));
  // The action is frozen too, as a reducer may no more change a payload than the state.
  freeze(action);
  const {source} = otaFirmwareTable.fs[0];
  // Text rather than the object itself, since a later write to the configuration would change both
  // sides of the comparison. The number of timers can be read because they are fake.
  const outside = () => JSON.stringify([config, vi.getTimerCount()]);
  const untouched = outside();

  const once = () => {
    // Takes the effects and never calls them, so whatever happens during a run is the reducer's
    // own doing.
    const after = vi.fn();
    return {state: rootReducer(before, action, after), effects: after.mock.calls.length};
  };
  const first = once();
  // Starts from the same state again. The fake clock stands still, so a difference would come from
  // chance or from something kept between the runs.
  expect(once()).toEqual(first);
  // Guards against an empty proof: an action that neither changed the state nor put anything off
  // would meet the other expectations.
  expect(first.state !== before || first.effects > 0).toBe(true);
  expect([outside(), otaFirmwareTable.fs[0].source]).toEqual([untouched, source]);
  for (const touched of [act, log.warn, log.error]) expect(touched).not.toHaveBeenCalled();
});
