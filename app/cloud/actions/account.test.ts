/*
 * Plays the account creators against a scripted server and a store whose storage does nothing,
 * mostly to show which token is in use while logins, checks and log-outs overlap. A test
 * dispatches through the bound actions, answers a request by hand, lets the promises settle, and
 * then looks at the next request, at `config` or at the store. Logging in takes two requests in a
 * row, the login and then the user behind it, so most cases turn on what happens between them.
 * `config` is shared by the tests, while store and server are made anew.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {config} from '../../configs/config';
import {putInUse} from '../../configs/inUse';
import {type AppStore, configureStore} from '../../store/configureStore';
import {type Asked, scriptServer} from '../scriptedServer';
import {type Actions, bindActions} from '.';

const home = 'https://cloud.example';
let store: AppStore;
let actions: Actions;
let server: ReturnType<typeof scriptServer>;

beforeEach(() => {
  // `config` outlives a test, so a token left by the one before would otherwise show up in the
  // headers.
  putInUse({dns: {}, domain: home, token: ''});
  store = configureStore({setItem: async () => {}} as never);
  actions = bindActions(store.dispatch);
  server = scriptServer();
});
afterEach(() => server.end());

const tokenOf = ({headers}: Asked) => headers?.Authorization;
/**
 * A timer fires after the promise callbacks already queued, so a chain of awaits behind an answer
 * has run to its next request by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));
/**
 * Looked up at the moment of the call: a test that wants to answer an older request later has to
 * keep it first.
 */
const last = () => server.asked[server.asked.length - 1];

/**
 * The pause between the answers is needed: the user is asked for only after the login is answered,
 * and until then `last()` is still the login.
 */
async function logIn(token: string) {
  actions.login('ann', 'secret');
  last().answer({data: {token, id: 7}});
  await settled();
  last().answer({data: {user: {name: 'Ann'}}});
  await settled();
}

it('uses the token of a login from its first moment', async () => {
  const resolved = vi.fn();
  actions.login('ann', 'secret', resolved);
  expect(last()).toMatchObject({
    url: `${home}/api/v2/login`,
    json: {username: 'ann', password: 'secret', platform: 'app'},
  });
  last().answer({data: {token: 't1'}});
  await settled();
  // The login was answered without an id, so the user is asked for as 0.
  expect([last().url, tokenOf(last())]).toEqual([`${home}/api/v2/user/0`, 'bearer t1']);
  last().answer({data: {user: {name: 'Ann'}}});
  await settled();
  expect(resolved).toHaveBeenCalledWith({secret: {token: 't1'}, publicInfo: {data: {user: {name: 'Ann'}}}});
  expect(store.getState().user).toMatchObject({secret: {token: 't1'}, user: {token: 't1'}});
});

// Two ways to have no user: an answer of 200 with nothing in it, and a plain 500. The code login
// also has its token at the top of the answer, not under `data`.
it.each([
  ['login', {data: {token: 't1'}}, 200],
  ['loginCode', {token: 't1', id: 7}, 500],
] as const)('after a %s without a user behind it the earlier token is in use again', async (way, issued, status) => {
  putInUse({token: 'earlier'});
  const rejected = vi.fn();
  actions[way]('ann', 'secret', undefined, rejected);
  last().answer(issued);
  await settled();
  expect(tokenOf(last())).toBe('bearer t1');
  last().answer({data: {}}, status);
  await settled();
  expect(rejected).toHaveBeenCalled();
  expect([config.token, store.getState().user.secret]).toEqual(['earlier', null]);
});

it('a login that fails late leaves alone the one that has begun after it', async () => {
  actions.login('ann', 'secret');
  last().answer({data: {token: 't1'}});
  await settled();
  // This is the request for the user of t1. Its failure would put back the token from before t1,
  // which must not happen once t2 is in use.
  const late = last();
  await logIn('t2');
  late.answer({}, 500);
  await settled();
  expect([config.token, store.getState().user.secret]).toEqual(['t2', {token: 't2', id: 7}]);
});

it('a token that is only checked is not that of later requests', async () => {
  await logIn('t1');
  const resolved = vi.fn();
  actions.checkToken('t2', resolved);
  last().answer({success: true, id: 9});
  await settled();
  last().answer({data: {user: {name: 'Bob'}}});
  await settled();
  // The server's answer names no token; the one given to the check is added to the record.
  expect(resolved).toHaveBeenCalledWith(expect.objectContaining({secret: {success: true, id: 9, token: 't2'}}));
  actions.updateDevices({});
  expect(tokenOf(last())).toBe('bearer t1');
});

describe('after a log-out', () => {
  beforeEach(async () => {
    await logIn('t1');
    // In this order: `logout` leaves the token in place, and the DELETE that follows still needs
    // it.
    actions.logout();
    actions.logoutBackend({});
  });

  it.each([200, 500])('answered with %i no request has the token, and the log-out had it', async (status) => {
    expect([last().method, last().url, tokenOf(last())]).toEqual(['DELETE', `${home}/api/v1/logout?`, 'bearer t1']);
    last().answer({}, status);
    await settled();
    actions.updateDevices({});
    // Without a token the header is still sent, with nothing behind the scheme.
    expect(tokenOf(last())).toBe('bearer ');
  });

  it('its late answer leaves the next login alone', async () => {
    const late = last();
    await logIn('t2');
    late.answer({});
    await settled();
    expect([config.token, store.getState().user.secret]).toEqual(['t2', {token: 't2', id: 7}]);
  });

  it('its late answer leaves a choice of local control alone', async () => {
    // A record without a token counts as a new login too, so the late answer finds itself
    // outdated.
    actions.saveLogin({localControl: true});
    last().answer({});
    await settled();
    expect(store.getState().user.secret).toEqual({localControl: true});
  });
});

it('keeps the configuration of the server asked last, in whatever order they answer', async () => {
  // If the late failure of a were passed on, this would dispatch the defaults after B's values had
  // been taken.
  const rejected = vi.fn(() => actions.getServerCfgFailDefault());
  const ask = (name: string) => actions.getServerCfg({serverAddr: `https://${name}.example`, rejected});
  ask('a');
  ask('b');
  const [a, b] = server.asked;
  b.answer({data: {sysName: 'B', sysVersion: '2.0.0', allowUserRegister: true}});
  await settled();
  a.fail();
  await settled();
  expect(rejected).not.toHaveBeenCalled();
  expect(store.getState().user).toMatchObject({sysName: 'B', apiVersion: '2.0.0', allowUserRegister: true});
});

it('makes the first network on the phone, without a request', async () => {
  const devCfg = {name: 'mesh0', b_screen_groups: []};
  actions.register({id2: config.productId, devCfg});
  await settled();
  expect(server.asked).toEqual([]);
  // The network gets id 0, and `devCfg` is kept as its client configuration.
  expect(store.getState().device.ndata).toMatchObject([{id: 0, c_client_config: {name: 'mesh0'}}]);
});
