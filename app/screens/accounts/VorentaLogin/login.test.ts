/*
 * Checks logIn against a scripted server and a real store, with files, network and toasts
 * replaced. The cases follow what leaves the phone, what is stored and what the user gets to read,
 * for logins that succeed, fail or never start. Each test begins with the settings of an earlier
 * user at another server, so that anything left over from them shows. The replacements add their
 * endings to one list, which is worked off after each test.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {type Actions, bindActions} from '../../../cloud/actions';
import {type Asked, scriptServer} from '../../../cloud/scriptedServer';
import {config} from '../../../configs/config';
import {putInUse} from '../../../configs/inUse';
import {settings} from '../../../configs/settings';
import {provide} from '../../../platform/backing';
import {toasts} from '../../../platform/toasts';
import {type AppStore, configureStore} from '../../../store/configureStore';
import {flushLog} from '../../../utils/log';
import {logIn} from './login';

const form = {username: 'ann@x.example', password: 'sesame', serverAddress: 'https://new.example'};
let store: AppStore;
let actions: Actions;
let shown: string[];
let log: string;
/**
 * Tests push their own replacements here too, so none of them outlives its test.
 */
let ends: (() => void)[];

beforeEach(() => {
  // Another domain and name than in the form: a request to the old server, or a name not replaced,
  // is noticed.
  putInUse({dns: {}, domain: 'https://old.example', token: '', loginName: 'bea'});
  store = configureStore({setItem: async () => {}} as never);
  actions = bindActions(store.dispatch);
  shown = [];
  log = '';
  ends = [
    provide({
      files: {
        // Gathers the log in memory, so that a test can search it for secrets.
        append: async (_, text) => {
          log += text;
        },
      },
      network: {wifi: async () => ({connected: true, ipAddress: '192.168.7.20'})},
    }),
    toasts.host({overlay: (toast) => shown.push(toast?.text1 ?? '')}),
  ];
});
afterEach(() => {
  for (const end of ends) end();
});

/**
 * Answers each request through reply and returns the growing list of requests. It has to be called
 * before logIn.
 */
const serve = (reply: (asked: Asked) => unknown) => {
  const server = scriptServer(reply);
  ends.push(server.end);
  return server.asked;
};
/**
 * A server that agrees: the login gets a token, and any other request gets the user.
 */
const truth = ({url}: Asked) =>
  url.endsWith('/login') ? {data: {token: 'secret-token', email: 'ann@x.example'}} : {data: {user: {name: 'Ann'}}};

it('sends the password to the chosen server alone', async () => {
  const asked = serve(truth);
  await logIn(form, actions);
  // A set of origins with one member proves that no request went elsewhere, whatever their number.
  expect(new Set(asked.map(({url}) => new URL(url).origin))).toEqual(new Set(['https://new.example']));
  // Of all the requests, the login alone may carry the password in its body.
  expect(asked.filter(({body}) => String(body).includes(form.password)).map(({url}) => url)).toEqual([
    'https://new.example/api/v2/login',
  ]);
  expect(store.getState()).toMatchObject({
    user: {secret: {token: 'secret-token'}},
    localPersistence: {userPhone: form.username, serverAddr: form.serverAddress},
  });
  expect([config.domain, config.loginName]).toEqual(['https://new.example', 'ann@x.example']);
  expect(shown.at(-1)).toBe('Login successful');
});

it('says first that others can read along at an address with http://, unless the server is in the house', async () => {
  const asked = serve(truth);
  // The mock presses the button with this text, and reads it at the time of the alert, so the test
  // can change its mind later.
  let answer = 'Cancel';
  const alert = vi.fn((_title, _message, buttons) =>
    buttons?.find(({text}: {text: string}) => text === answer)?.onPress?.(),
  );
  ends.push(provide({alerts: {alert}}));
  const open = {...form, serverAddress: 'http://plain.example'};
  await logIn(open, actions);
  // Cancelled: one question to the user, and not a single request.
  expect([asked.length, alert.mock.calls.length]).toEqual([0, 1]);
  answer = 'Continue';
  await logIn(open, actions);
  await logIn(open, actions);
  await logIn({...form, serverAddress: 'http://10.0.0.7:3000'}, actions);
  // Three logins were sent, two to the plain address and one to the house. The two alerts are the
  // cancelled one and the accepted one: after Continue the same address is not asked about again,
  // and the house never is.
  expect([asked.filter(({method}) => method === 'POST').length, alert.mock.calls.length]).toEqual([3, 2]);
});

it('ends an earlier login of the same server first', async () => {
  putInUse({domain: form.serverAddress});
  putInUse({token: 'earlier'});
  const asked = serve(truth);
  await logIn(form, actions);
  // The set drops repeats but keeps the order of first appearance. So the earlier login is deleted
  // with its own token, the new one is sent without any, and the user is fetched with the new
  // token.
  expect([...new Set(asked.map(({method, headers}) => `${method} ${headers?.Authorization}`))]).toEqual([
    'DELETE bearer earlier',
    'POST bearer ',
    'GET bearer secret-token',
  ]);
  expect(store.getState().user.secret).toMatchObject({token: 'secret-token'});
});

// The first answer is JSON cut off in the middle of the token, the second a token with no user to
// be found for it.
it.each([
  ['that breaks off', () => '{"data":{"token":"secret-token', 'Network link error'],
  [
    'of a login without a user',
    ({url}: Asked) => (url.endsWith('/login') ? {data: {token: 'secret-token'}} : {}),
    'Login fail',
  ],
])('an answer %s is a failed login, and the log tells no secret', async (_, reply, text) => {
  serve(reply);
  await logIn(form, actions);
  // In the second case a token did arrive, but without a user it must not be kept.
  expect(store.getState().user.secret).toBeNull();
  expect(shown.at(-1)).toBe(text);
  // The log is written with a delay; without this the search could look at an incomplete text.
  await flushLog();
  expect(log).toContain('The login failed');
  // Covers both the token and the password, since each contains one of the two words.
  expect(log).not.toMatch(/secret|sesame/);
});

// Only the first two are the server's word on the entries and come back as text for the field. A
// status of 502 says nothing about them, so the result is undefined.
it.each([
  [400, [{errCode: 'appLoginPOST_2', keyWord: 'password'}], 'Phone number or Password incorrect'],
  [403, 'Forbidden', 'Login fail'],
  [502, '<h1>Bad gateway</h1>', undefined],
])('the field keeps what a server says with status %s of name and password', async (status, body, why) => {
  const server = scriptServer();
  ends.push(server.end);
  const refusal = logIn(form, actions);
  // No reply is scripted, so the test waits until the request is there and answers it with a
  // status of its own.
  await vi.waitFor(() => server.asked[0].answer(body, status));
  expect(await refusal).toBe(why);
});

it('finds the server that the local name stands for', async () => {
  const local = {...form, serverAddress: settings.localServerAddress};
  // Among the hosts asked for their configuration, only the one ending in 5 gives a system name;
  // the others answer with an empty object. That one must be taken.
  const asked = serve((one) => {
    if (!one.url.endsWith('/sysCfg')) return truth(one);
    return one.url.includes('//192.168.7.5/') ? {data: {sysName: 'panel'}} : {};
  });
  await logIn(local, actions);
  // The requests go to the address found, but the store keeps the local name, so a later login can
  // find the server at another address.
  expect(asked.at(-1)?.url).toBe('http://192.168.7.5/api/v2/user/0');
  expect(store.getState().localPersistence.serverAddr).toBe(settings.localServerAddress);
  expect(shown).toContain('http://192.168.7.5 Logining, please wait');
});

it('stores nothing while the local server cannot be looked for', async () => {
  // Lies over the network from the setup, for this test only.
  ends.push(provide({network: {wifi: async () => ({connected: false})}}));
  const asked = serve(truth);
  // Compared afterwards as a whole, so that a change to any stored field fails the test.
  const before = store.getState().localPersistence;
  await logIn({...form, serverAddress: settings.localServerAddress}, actions);
  expect(shown.at(-1)).toBe('WiFi is not connected yet');
  // Neither a request nor a stored change: the login stops before it does anything that lasts.
  expect([asked, store.getState().localPersistence]).toEqual([[], before]);
});
