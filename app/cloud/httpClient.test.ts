import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {putInUse} from '../configs/inUse';
import type {ServerFailure} from '../store/serverFailure';
import {askEarly, httpClient} from './httpClient';
import {type Asked, scriptServer} from './scriptedServer';
import {beginLogin, changeLogin} from './session';

const home = 'https://cloud.example:8443';
let server: ReturnType<typeof scriptServer>;

beforeEach(() => {
  vi.useFakeTimers();
  putInUse({dns: {}, domain: home, locale: 'fr-FR'});
  beginLogin('t1');
  server = scriptServer();
});
afterEach(() => {
  server.end();
  vi.useRealTimers();
});

const {get, post, put, del} = httpClient;

it.each<[() => Promise<unknown>, string, string, unknown]>([
  [() => get('/user/0'), 'GET', '/api/v2/user/0', undefined],
  [() => get('/users/currentUserId'), 'GET', '/api/v1/users/currentUserId', undefined],
  [() => post('/login', {a: 1}), 'POST', '/api/v2/login', {a: 1}],
  [() => post('/loginVerification/', {}), 'POST', '/api/v1/loginVerification/', {}],
  [() => put('/user/0', {a: undefined, b: null}), 'PUT', '/api/v1/user/0', {b: null}],
  [() => del('/logout', {}), 'DELETE', '/api/v1/logout?', undefined],
  [() => del('/group/items', null, {id: 3}), 'DELETE', '/api/v1/group/items', {id: 3}],
  [() => get('/x', {a: 'é&', b: undefined, c: [1, 2]}), 'GET', '/api/v1/x?a=%C3%A9%26&c=1&c=2', undefined],
])('sends %s', async (call, method, path, json) => {
  const done = call();
  const [asked] = server.asked;
  expect([asked.method, asked.url, asked.json, asked.cookies]).toEqual([method, home + path, json, true]);
  expect(asked.headers).toMatchObject({Authorization: 'bearer t1', 'Accept-Language': 'fr-FR'});
  asked.answer({ok: 1});
  await expect(done).resolves.toEqual({ok: 1});
});

it.each([
  [`${home}/api/v1/sysCfg`, 'bearer t1'],
  ['https://cloud.example/api/v1/sysCfg', undefined],
  ['http://cloud.example:8443/api/v1/sysCfg', undefined],
  ['https://cloud.example:8443.evil.example/x', undefined],
  ['https://cloud.example:8443@evil.example/x', undefined],
  ['https://cloud.example:8443\\@evil.example/x', undefined],
])('tells the token to its own server alone: %s', (url, token) => {
  get(url).catch(() => {});
  expect(server.asked[0].headers?.Authorization).toBe(token);
});

it.each<[string, () => unknown, string]>([
  ['once', () => undefined, 'early'],
  ['not to the next login', () => beginLogin('t2'), 'late'],
  ['not when something was changed since', () => put('/x', {}).catch(() => undefined), 'late'],
  ['not when it is old', () => vi.advanceTimersByTime(10_000), 'late'],
])('gives an answer that was asked for early: %s', async (_, happen, expected) => {
  const {asked} = server;
  askEarly('/networks/list', {});
  asked[0].answer('"early"');
  happen();
  const asks = () => {
    const answer = get('/networks/list', {});
    asked.at(-1)?.answer('"late"');
    return answer;
  };
  expect([await asks(), await asks()]).toEqual([expected, 'late']);
});

it('forgets the token with the server that issued it', () => {
  putInUse({domain: 'https://other.example'});
  get('/x').catch(() => {});
  get(`${home}/x`).catch(() => {});
  expect(server.asked.map(({headers}) => headers?.Authorization)).toEqual(['bearer ', undefined]);
});

describe('a request ends once', () => {
  it.each<[string, (asked: Asked) => void, object]>([
    ['refused', ({answer}) => answer([{error: 'no'}], 500), {type: 'http', message: 'no', status: 500}],
    ['without a network', ({fail}) => fail(), {type: 'http', status: 404}],
    ['in silence', () => vi.advanceTimersByTime(10_000), {type: 'http', status: 404}],
    ['with the page of a hotel', ({answer}) => answer('<html>'), {name: 'SyntaxError'}],
    ['with nothing', ({answer}) => answer('', 204), {name: 'SyntaxError'}],
  ])('%s', async (_, happen, failure) => {
    const done = get('/x').catch(({name, message, type, res}) => ({name, message, type, status: res?.status}));
    happen(server.asked[0]);
    expect(await done).toMatchObject(failure);
    expect(vi.getTimerCount()).toBe(0);
  });

  it('leaves the body of a refusal to whoever shows it', async () => {
    const body = get('/x').catch(({res}: ServerFailure) => res.text?.());
    server.asked[0].answer([{error: 'no'}], 500);
    expect(await body).toBe('[{"error":"no"}]');
  });

  it.each([
    ['login', changeLogin],
    ['server', () => putInUse({domain: 'https://other.example'})],
  ])('but neither answer nor refusal concerns anybody after a change of %s', async (_, change) => {
    const ends = [get('/a'), get('/b')].map((done) => done.catch((reason) => reason.name));
    const full = get(`${home}/c`);
    change();
    server.asked[0].answer({late: true});
    server.asked[1].answer([{error: 'expired'}], 403);
    server.asked[2].answer({wanted: true});
    expect(await Promise.all(ends)).toEqual(['Outdated', 'Outdated']);
    expect(await full).toEqual({wanted: true});
  });
});

it.each([
  [200, ['loaded']],
  [500, ['failed']],
])('an upload answered with %i has %s', async (status, outcome) => {
  const heard: string[] = [];
  const file = {path: '/a.png', fileName: 'a.png'};
  httpClient.upload(
    '/upload',
    null,
    file,
    () => {},
    () => heard.push('loaded'),
    () => heard.push('failed'),
  );
  expect(server.asked[0]).toMatchObject({url: `${home}/api/v1/upload`, form: [{name: 'file', path: '/a.png'}]});
  server.asked[0].answer('text', status);
  await vi.runAllTimersAsync();
  expect(heard).toEqual(outcome);
});
