/*
 * Plays a phone that carries its networks from one Wi-Fi to another, and checks what it then
 * sends, keeps and asks. Each test starts an app at an address, sets what the server names, and
 * compares the networks left, the POSTs that arrived or the questions put to the user. The verdict
 * and the count of losses in knownServer outlive a test.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {config} from '../configs/config';
import {putInUse} from '../configs/inUse';
import {provide} from '../platform/backing';
import type {NetworkState} from '../platform/network/types';
import {configureStore} from '../store/configureStore';
import {sampleMesh} from '../store/device/sampleMesh';
import {outcome} from '../store/outcome';
import {string2HexString} from '../utils/hex';
import {bindActions} from './actions';
import {httpClient} from './httpClient';
import {scriptServer} from './scriptedServer';
import {beginLogin} from './session';

const {domain, loginName} = config;
/** What the user presses when he is asked, and how often he was. */
const user = {answer: '', asked: 0};
/** what the user is being asked, until he answers */
let question: (answer: string) => void = () => {};
/** ids of the networks that the server names; with none it is a stranger */
let named: number[] | undefined;
let ipAddress = '';
/**
 * knownServer subscribes once for the whole run, so the handler caught in one test has to serve
 * the later ones: beforeEach must leave it alone.
 */
let changeNetwork: (state: NetworkState) => void = () => {};
const wifi: NetworkState = {type: 'wifi', isConnected: true};
/** Into another network, with or without a moment between them. */
function walk(address: string, isLost: boolean): void {
  ipAddress = address;
  // Only a state of type none raises the count of losses, which is part of the place. Without it,
  // coming back to the same address would look like never having left.
  if (isLost) changeNetwork({type: 'none', isConnected: false});
  changeNetwork(wifi);
}
let ends: (() => void)[] = [];
let server: ReturnType<typeof scriptServer>;

/**
 * The index is the id of the network. The phone starts with 1 and 2, so 3 is one that it does not
 * have.
 */
const KEYS = ['', 'K'.repeat(16), 'L'.repeat(16), 'M'.repeat(16)];
const row = (id: number) => ({id, netKey: string2HexString(KEYS[id]), appKey: 'A'.repeat(32), name: `Net ${id}`});

/** An app with two networks from the server at this address. */
function start(address: string) {
  putInUse({domain: address, loginName: 'ann'});
  beginLogin('secret');
  // The key has to be the one that row sends as hex, or the server would never be recognised by
  // the networks it names.
  const ndata = [1, 2].map((id) => ({
    ...sampleMesh(id, {cloudId: id, appServerAddr: address.split('//')[1], appLoginName: 'ann'}),
    c_client_config: {...sampleMesh(id).c_client_config, user_mesh_pwd: KEYS[id]},
  }));
  const store = configureStore({setItem: async () => undefined} as never);
  const actions = bindActions(store.dispatch);
  store.dispatch({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: {device: {ndata, current: 0}, user: {secret: {token: 'secret'}}},
  });
  return {
    refresh: () => outcome(actions.updateDevices, {}).catch(() => undefined),
    claim: () => httpClient.post('/light/create', {key: 'of a lamp'}).catch(() => undefined),
    count: () => store.getState().device.ndata.filter(({cloudId}) => cloudId).length,
  };
}
const told = () => server.asked.filter(({method}) => method === 'POST').length;

beforeEach(() => {
  Object.assign(user, {answer: 'No', asked: 0});
  named = [];
  ipAddress = '192.168.1.30';
  server = scriptServer(({url}) => (url.includes('/networks/list') ? {data: {rows: named?.map(row)}} : {}));
  ends = [
    server.end,
    provide({
      network: {
        state: async () => wifi,
        wifi: async () => ({connected: true, ipAddress}),
        onChange(handler) {
          changeNetwork = handler;
          return () => {};
        },
      },
      alerts: {
        alert(_title, _message, buttons) {
          user.asked++;
          question = (answer) => buttons?.find(({text}) => text === answer)?.onPress?.();
          // No or Yes presses that button at once; later matches neither, and the question stays
          // open until the test calls it again.
          question(user.answer);
        },
      },
    }),
  ];
});
afterEach(() => {
  for (const end of ends) end();
  putInUse({domain, loginName});
  vi.restoreAllMocks();
});

it('gives a stranger at the address of the house server nothing, and loses nothing by its list', async () => {
  const app = start('http://192.168.1.10');
  await Promise.all([app.claim(), app.claim()]);
  await app.refresh();
  expect([app.count(), told(), user.asked]).toEqual([2, 0, 1]);

  // The signal grows stronger.
  changeNetwork(wifi);
  // The place is unchanged, so the verdict of No still holds: the claim fails without another
  // question.
  await app.claim();
  expect([told(), user.asked]).toEqual([0, 1]);
});

it.each([
  ['after a loss, to the same address', '192.168.1.30', true],
  ['at once, to another address', '192.168.1.44', false],
])('asks a user who comes home %s nothing, and goes on', async (_, address, isLost) => {
  const app = start('http://192.168.1.13');
  await app.refresh();
  named = [1, 2];
  walk(address, isLost);
  await app.claim();
  expect([app.count(), told(), user.asked]).toEqual([2, 1, 1]);

  // In the café again, where he looks at the question when he is back home.
  named = [];
  user.answer = 'later';
  walk('192.168.1.99', true);
  const refreshed = app.refresh();
  await vi.waitFor(() => expect(user.asked).toBe(2));
  named = [1, 2];
  walk(address, isLost);
  // The Yes was meant for the café's server, but the place has changed since: the list is read
  // again and names 1 and 2. Taking the empty one from before would leave 0 networks.
  question('Yes');
  await refreshed;
  await app.claim();
  expect([app.count(), told(), user.asked]).toEqual([2, 2, 2]);
});

it('asks whoever works in two houses with the same address once, and sends nothing to the wrong one', async () => {
  const app = start('http://192.168.1.14');
  user.answer = 'Yes';
  const visit = async (address: string, ...networks: number[]) => {
    walk(address, true);
    named = networks;
    // What the page still shows is of the other house.
    await app.claim();
    // Still the count from before the visit: the claim is refused, as the list names none of the
    // networks held now.
    const early = told();
    await app.refresh();
    await app.claim();
    return [early, told(), user.asked];
  };
  expect(await visit('10.0.0.7', 3)).toEqual([0, 1, 1]);
  // Networks 1 and 2 gave way to 3, but count as former ones at this address, so the refresh asks
  // nothing.
  expect(await visit('10.0.0.8', 1, 2)).toEqual([1, 2, 1]);
  expect(await visit('10.0.0.7', 3)).toEqual([2, 3, 1]);
});

it('takes the list of a server that the user knows, or that was known a moment ago', async () => {
  const app = start('http://192.168.1.11');
  user.answer = 'Yes';
  await app.refresh();
  expect([app.count(), user.asked]).toEqual([0, 1]);

  const other = start('http://192.168.1.12');
  named = [2];
  await other.refresh();
  expect(other.count()).toBe(1);
  named = [];
  await other.refresh();
  // The empty list is taken without asking, since this place and login already have a verdict of
  // known.
  expect([other.count(), user.asked]).toEqual([0, 1]);
});

it('asks nothing about a server that gives no list for a moment', async () => {
  const app = start('http://192.168.1.15');
  // Without rows the reading fails before there is a verdict, so the last claim reads again at the
  // same place.
  named = undefined;
  await app.claim();
  await app.refresh();
  named = [1, 2];
  await app.claim();
  expect([app.count(), told(), user.asked]).toEqual([2, 1, 0]);
});

it('asks nothing about a server whose certificate tells who it is', async () => {
  const app = start('https://cloud.example');
  await app.refresh();
  // With https the check is skipped, and even an empty list replaces both networks.
  expect([app.count(), user.asked]).toEqual([0, 0]);
});
