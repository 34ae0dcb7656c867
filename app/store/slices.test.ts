/*
 * Sends histories of actions through the root reducer, wrapped by thorough, and looks at the state
 * that comes out. Some actions change config along with the state, so several tests read both. As
 * config is shared by the tests, it gets known values before each of them. The cases run from
 * loading stored slices over logout, addresses and window shapes to page counters, and end with
 * nonsense sent under every type.
 */
import {Dimensions} from 'react-native';
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {config} from '../configs/config';
import {putInUse} from '../configs/inUse';
import {settings} from '../configs/settings';
import type {Action} from './action';
import {actionTypes} from './actionTypes';
import {commonActions} from './commonActions';
import {rootReducer as pureReducer, type RootState} from './rootReducer';
import {thorough} from './testReducer';

const rootReducer = thorough(pureReducer);
/**
 * Folds the actions in the order given, beginning with an undefined state, so that the first one
 * meets the defaults of the slices. Without actions nothing is reduced and the result is
 * undefined, whatever the cast says.
 */
const run = (...actions: Action[]): RootState =>
  actions.reduce<RootState | undefined>((state, action) => rootReducer(state, action), undefined) as RootState;
const load = (payload: unknown): Action => ({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload}) as Action;
/**
 * As meta this marks the start of a request. An action with error: true stands for its failure,
 * and one with neither for its result.
 */
const start = {sequence: {type: 'start', id: '1'}} as const;

beforeEach(() => {
  putInUse({dns: {}, domain: 'https://a.example', loginName: '', token: '', locale: 'en-US'});
});
afterEach(() => vi.restoreAllMocks());

it('has every type under its own name', () => {
  expect(Object.entries(actionTypes).every(([name, type]) => name === type)).toBe(true);
});

describe('the stored slices at start', () => {
  it('come back, and put what is needed at run time into the configuration', () => {
    const localPersistence = {
      serverAddr: 'https://b.example',
      dns: {'https://b.example': ['https://10.0.0.2']},
      userPhone: 'ann',
      locale: 'fr-FR',
      forceBtDimming: true,
    };
    const user = {secret: {token: 't'}, apiVersion: '2.0.0', sysName: 'Works'};
    const state = run(
      load({localPersistence, user, local: {mode: 4}, textile: {relaysAuto: [{peer: 'p'}], files: [1]}}),
    );
    expect(state.localPersistence).toMatchObject(localPersistence);
    expect(state.user).toMatchObject({...user, gotReducerFromAsyncStorage: true});
    // Of textile the relays come back but the files do not: the stored [1] gives way to an empty
    // list.
    expect([state.local.mode, state.textile.relaysAuto, state.textile.files]).toEqual([4, [{peer: 'p'}], []]);
    const {domain, loginName, locale, token, apiVersion} = config;
    expect([domain, loginName, locale, token, apiVersion]).toEqual(['https://10.0.0.2', 'ann', 'fr-FR', 't', '2.0.0']);
  });

  it('come up at their defaults when nothing could be read, and damaged fields cost themselves alone', () => {
    const fresh = run(load(undefined));
    expect(fresh.user).toMatchObject({gotReducerFromAsyncStorage: true, secret: null});
    // By default secret is null and may otherwise be a record, so 5 is dropped; users may not be
    // null, nor dns a text. The sound sysName beside them has to survive.
    const damaged = run(
      load({user: {secret: 5, users: null, sysName: 'Works'}, localPersistence: {dns: 'x', locale: ''}}),
    );
    expect(damaged.user).toEqual({...fresh.user, sysName: 'Works'});
    expect(damaged.localPersistence).toEqual(fresh.localPersistence);
    // Nonsense stands first for the whole payload, and in the last value for single slices.
    for (const nonsense of [5, 'x', [], {user: 5, local: [], localPersistence: 1, textile: null, device: 'x'}]) {
      expect(run(load(nonsense)).user.gotReducerFromAsyncStorage).toBe(true);
    }
  });
});

it('keeps what belongs to the server when the user logs out', () => {
  const server = {sysVersion: '2.2.0', sysName: 'Works', allowUserRegister: true, logo: 'w'};
  putInUse({token: 't'});
  // Order matters here: the name is changed after LOGIN has brought publicInfo, and the second
  // SAVE_DNS for the same domain replaces the address of the first instead of joining it.
  const before = run(
    {type: 'GET_SERVER_CFG', payload: {data: server}},
    {type: 'SAVE_SERVER_ADDRESS', payload: 'https://new.example'},
    {type: 'SAVE_USER_PHONE', payload: 'ann'},
    {type: 'SAVE_DNS', meta: {data: {domain: 'https://new.example', ip: 'https://10.0.0.1'}}},
    {type: 'SAVE_DNS', meta: {data: {domain: 'https://new.example', ip: 'https://10.0.0.2'}}},
    {type: 'LOGIN', payload: {secret: {token: 't'}, publicInfo: {id: 3, name: 'Ann'}}},
    {type: 'UPDATE_USER_NAME_LOCAL', meta: {data: 'Anna'}},
    {type: 'GET_USER_INFO', meta: {data: {userId: 9}}, payload: {name: 'Bob'}},
  );
  // The rename turns Ann into Anna and keeps id 3. The answer about user 9 is filed in users under
  // the id from meta and leaves the login alone.
  expect(before.user).toMatchObject({user: {token: 't'}, publicInfo: {id: 3, name: 'Anna'}, users: {9: {name: 'Bob'}}});
  expect(config.dns).toEqual({'https://new.example': ['https://10.0.0.2']});

  const after = rootReducer(before, {type: 'LOGOUT'});
  // The value of apiVersion came as sysVersion with the server configuration, so it outlasts the
  // login just as sysName does.
  expect(after.user).toMatchObject({secret: null, publicInfo: null, users: {}, sysName: 'Works', apiVersion: '2.2.0'});
  expect(after.localPersistence).toEqual({...before.localPersistence, dns: {}});
  expect(after.localPersistence.serverAddresses[0]).toBe('https://new.example');
  // LOGOUT empties dns in config too, but leaves the token in use; that changes with
  // LOGOUT_BACKEND.
  expect([config.dns, config.token]).toEqual([{}, 't']);
  rootReducer(after, {type: 'LOGOUT_BACKEND'});
  expect(config.token).toBe('');
});

it('offers each server address once', () => {
  const known = settings.serverAddress;
  const {serverAddr, serverAddresses} = run({type: 'SAVE_SERVER_ADDRESS', payload: known}).localPersistence;
  expect([serverAddr, serverAddresses.filter((address) => address === known).length]).toEqual([known, 1]);
});

// What counts is the longer side divided by the shorter: 2040 / 1080 is about 1.89 and not enough,
// 2160 / 1080 is exactly 2 and is. The last row has the same ratio lying on its side, so is18x9
// must not depend on the orientation.
it.each([
  [1080, 2040, false, true],
  [1080, 2160, true, true],
  [1080, 1920, false, true],
  [2160, 1080, true, false],
])('tells the shape of a window of %i x %i', (width, height, is18x9, isPortrait) => {
  // The size has to be faked before layout() is called, and afterEach takes the fake away again.
  vi.spyOn(Dimensions, 'get').mockReturnValue({width, height, scale: 1, fontScale: 1});
  expect(run(commonActions.layout()).utils).toMatchObject({width, height, is18x9, isPortrait});
});

it('lays a base configuration over the built-in one, not over the last', () => {
  // The second action does not mention the fields of the first, so they must fall back to their
  // built-in values instead of lingering.
  const {appBaseCfg} = run(
    commonActions.saveAppBaseCfg({ossAccesskeyId: 'id', aiText2ImageUrl: 'x'}),
    commonActions.saveAppBaseCfg({ossEndPoint: 'https://oss.example'}),
  ).utils;
  expect(appBaseCfg).toMatchObject({ossAccesskeyId: '', aiText2ImageUrl: '', ossEndPoint: 'https://oss.example'});
});

it('counts pages and refreshes only when a request has succeeded', () => {
  const failed = {error: true, payload: {}};
  const groups = {data: {groups: [{id: 1}]}};
  // For devices the last action is a refresh that has only begun: pullRefreshPending is on, page
  // stands at 1, and flag is still 0 because it goes up with a result. The failures in between
  // must not count.
  const state = run(
    {type: 'GET_MY_DISGROUP', meta: start},
    {type: 'GET_MY_DISGROUP', payload: groups},
    {type: 'GET_MY_DISGROUP', ...failed},
    {type: 'UPDATE_MY_DISGROUP', payload: {...groups, success: false}},
    {type: 'GET_DEVICES', payload: {}},
    {type: 'GET_DEVICES', ...failed},
    {type: 'UPDATE_DEVICES', meta: start},
  );
  expect(state.disGroup.disGroups).toEqual([{id: 1}]);
  expect(state.disGroupUI).toMatchObject({page: 1, flag: 1, reachedEndPending: false});
  expect(state.deviceUI).toMatchObject({page: 1, flag: 0, reachedEndPending: false, pullRefreshPending: true});
});

const thread = (key: string) => ({id: key, key, name: '', peer_count: 1, initiator: ''});

it('sorts threads, and updates the upgrade state of a gateway field by field', () => {
  const {textile} = run(
    {type: 'TEXTILE_THREADS_LIST', payload: {items: [thread('b'), thread('a')]}},
    {type: 'ADD_IPFS_NODES_APP_OTA', meta: {data: {shortPeer: 'p', version: '1', progress: 10}}},
    {type: 'ADD_IPFS_NODES_APP_OTA', meta: {data: {shortPeer: 'p', progress: 20}}},
  );
  expect(textile.threads.map(({key}) => key)).toEqual(['a', 'b']);
  // The second action carries no version. It finds the entry by shortPeer and changes progress
  // from 10 to 20, while version 1 stays and no second entry appears.
  expect(textile.appOta).toEqual([{shortPeer: 'p', version: '1', progress: 20}]);
});

it('survives any payload and data for every type', () => {
  // This is undefined, as no action is given, so the inner call below starts from the defaults.
  const before = run();
  for (const type of Object.values(actionTypes)) {
    for (const nonsense of [undefined, null, 0, 'x', [], [null], {}, {data: null}, {data: {groups: 5}, items: 'x'}]) {
      const action = {type, payload: nonsense, meta: {data: nonsense ?? {}}} as Action;
      // The action is applied twice because the second round meets whatever state the nonsense has
      // left behind. The real demand is that neither call throws.
      expect(rootReducer(rootReducer(before, action), action)).toBeDefined();
    }
  }
});
