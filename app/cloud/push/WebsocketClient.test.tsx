import {createServer} from 'node:http';
import type {AddressInfo} from 'node:net';
import {useState} from 'react';
import {AppRegistry} from 'react-native';
import {Provider} from 'react-redux';
import {Server, type Socket} from 'socket.io';
import {afterAll, beforeAll, expect, it, vi} from 'vitest';
import {putInUse} from '../../configs/inUse';
import {provide} from '../../platform/backing';
import type {AppState} from '../../platform/device/types';
import type {NetworkState} from '../../platform/network/types';
import {configureStore} from '../../store/configureStore';
import {eventEmitter} from '../../utils/eventEmitter';
import {scriptServer} from '../scriptedServer';
import {socketAddress} from './channel';
import {WebsocketClient} from './WebsocketClient';

const http = createServer();
const io = new Server(http, {path: '/ws'});

// The channel is on the usual port of its scheme, where a test cannot listen.
vi.mock('socket.io-client', async (load) => {
  const real = await load<typeof import('socket.io-client')>();
  const local = () => `http://127.0.0.1:${(http.address() as AddressInfo).port}`;
  return {...real, io: (_: string, options: object) => real.io(local(), options)};
});

const store = configureStore({setItem: async () => {}} as never);
let show: (isShown: boolean) => void;

const Host = () => {
  const [isShown, setShown] = useState(true);
  show = setShown;
  return <Provider store={store}>{isShown && <WebsocketClient />}</Provider>;
};

beforeAll(() => new Promise<void>((resolve) => void http.listen(0, '127.0.0.1', resolve)));
afterAll(() => io.close());

it.each([
  ['https://cloud.example:8443', 'wss://cloud.example'],
  ['http://cloud.example', 'wss://cloud.example'],
  ['http://127.0.0.1:3000', 'ws://127.0.0.1'],
  ['http://192.168.1.5/base', 'ws://192.168.1.5/base'],
  ['https://192.168.1.10', 'wss://192.168.1.10'],
  ['http://10.0.0.5:3000', 'ws://10.0.0.5'],
  ['http://192.0.2.5', 'wss://192.0.2.5'],
  ['http://192.168.1.5.example', 'wss://192.168.1.5.example'],
  ['http://192.168.1.5@cloud.example', 'wss://192.168.1.5@cloud.example'],
])('reaches the channel of %s at %s', (server, address) => {
  expect(socketAddress(server)).toBe(address);
});

it('follows the server while it is there, and reads the state again when the app comes back', async () => {
  putInUse({domain: 'https://cloud.example', token: 't1'});
  let appState: (state: AppState) => void = () => {};
  let goOver: (network: NetworkState) => void = () => {};
  const back = provide({
    network: {
      state: async () => ({type: 'wifi', isConnected: true}),
      onChange(handler) {
        goOver = handler;
        return () => {};
      },
    },
    device: {
      onAppState(handler) {
        appState = handler;
        return () => {};
      },
    },
  });
  const server = scriptServer(() => ({data: {}}));
  const heard: string[] = [];
  const sockets: Socket[] = [];
  io.on('connection', (socket) => {
    sockets.push(socket);
    heard.push(`token ${socket.handshake.auth.token}`);
    socket.on('message', (hello) => heard.push(JSON.stringify(hello)));
    socket.on('disconnect', () => heard.push('gone'));
  });
  const row = {id: 7, netKey: 'A'.repeat(32), appKey: 'B'.repeat(32), pid: 3, name: 'Hall'};
  store.dispatch({type: 'UPDATE_DEVICES', payload: {data: {rows: [row]}}});
  AppRegistry.registerComponent('host', () => Host);
  AppRegistry.runApplication('host', {rootTag: document.body.appendChild(document.createElement('div'))});

  const hello = '{"platform":"app","pid":[3]}';
  await vi.waitFor(() => expect(heard).toEqual(['token t1', hello]));
  sockets[0].emit('message', {cmd: 'REPORT', payload: {type: 'gatewayStatus', macAddress: 'G', status: 'online'}});
  await vi.waitFor(() => expect(store.getState().device.meshOnline).toMatchObject([{macAddress: 'G', isOnline: true}]));
  expect(server.asked).toEqual([]);

  appState('background');
  appState('active');
  await vi.waitFor(() => expect(server.asked).toHaveLength(2));
  expect(server.asked.map(({url}) => url.replace('https://cloud.example/api/v1', ''))).toEqual([
    '/network/detail?networkId=7',
    '/groups/list?pageSize=100&page=1&isAllGroup=false',
  ]);
  await vi.waitFor(() => expect(heard.slice(2, 5)).toEqual(['gone', 'token t1', hello]));

  // The old connection may die without a word.
  heard.length = 0;
  for (const type of ['wifi', 'none', 'wifi'] as const) goOver({type, isConnected: type !== 'none'});
  await vi.waitFor(() => expect(heard.slice(0, 3)).toEqual(['gone', 'token t1', hello]));
  await vi.waitFor(() => expect(server.asked).toHaveLength(4));

  // Nor does it say a word of a command that the server has agreed to: it is asked for once, as there may be none.
  heard.length = 0;
  eventEmitter.emit('ReportDue', undefined);
  const time = Date.now();
  vi.spyOn(Date, 'now').mockImplementation(() => time + 20_000);
  for (let command = 0; command < 3; command++) eventEmitter.emit('ReportDue', undefined);
  await vi.waitFor(() => expect(heard.slice(0, 3)).toEqual(['gone', 'token t1', hello]));
  await vi.waitFor(() => expect(server.asked).toHaveLength(6));
  expect(heard.filter((line) => line === 'gone')).toHaveLength(1);
  vi.restoreAllMocks();

  heard.length = 0;
  show(false);
  await vi.waitFor(() => expect(heard).toContain('gone'));

  // The next one takes five seconds to be there.
  server.asked.length = 0;
  const now = Date.now();
  let isLate = true;
  io.use((_, next) => {
    if (isLate) vi.spyOn(Date, 'now').mockReturnValue(now + 5000);
    next();
  });
  show(true);
  await vi.waitFor(() => expect(server.asked).toHaveLength(2));
  vi.restoreAllMocks();
  isLate = false;
  heard.length = 0;
  show(false);
  await vi.waitFor(() => expect(heard).toContain('gone'));
  server.end();
  back();
});

it('gives its token to a server in the house as soon as that has shown who it is', async () => {
  putInUse({domain: 'http://127.0.0.1', loginName: 'ann', token: 't2'});
  const back = provide({
    network: {state: async () => ({type: 'wifi', isConnected: true}), onChange: () => () => {}},
  });
  const row = {id: 8, netKey: 'C'.repeat(32), appKey: 'B'.repeat(32), name: 'Home'};
  store.dispatch({type: 'UPDATE_DEVICES', payload: {data: {rows: [row]}}});
  let isAwake = false;
  const server = scriptServer(() => (isAwake ? {data: {rows: [row]}} : 'starting'));
  const tokens: string[] = [];
  io.on('connection', (socket) => void tokens.push(socket.handshake.auth.token));
  show(true);
  await vi.waitFor(() => expect(server.asked).toHaveLength(1));
  isAwake = true;
  await vi.waitFor(() => expect(tokens).toEqual(['t2']), 10_000);
  show(false);
  server.end();
  back();
}, 20_000);
