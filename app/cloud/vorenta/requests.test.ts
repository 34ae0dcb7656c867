import {afterEach, beforeEach, describe, expect, test, vi} from 'vitest';
import type {MeshNode} from '../../common/records';
import {putInUse} from '../../configs/inUse';
import {NoAnswer} from '../../platform/http/noAnswer';
import type {Asked} from '../scriptedServer';
import {scriptServer} from '../scriptedServer';
import {VorentaController} from '.';

let server: ReturnType<typeof scriptServer>;
let reply: (asked: Asked) => unknown;
beforeEach(() => {
  putInUse({domain: 'https://cloud.example'});
  reply = () => ({data: {}});
  server = scriptServer((asked) => reply(asked));
});
afterEach(() => server.end());

const asked = () => server.asked.map(({method, url, json}) => [`${method} ${url.split('/api/v1')[1]}`, json]);

describe('a request that fails', () => {
  const {fetchDelNodes, getAreaList, fetchSnos} = VorentaController;
  const known = [{src: 1, sno: 10}];

  test.each<[string, (request: Asked) => void, object]>([
    [
      'in the words of the server',
      ({answer}) => answer([{error: 'Gone', errorCode: 'X'}], 500),
      {error: 'Gone', errorCode: 'X'},
    ],
    ['without words', ({answer}) => answer([{errCode: 'E', keyWord: 'k'}], 500), {status: 500}],
    ['for want of rights', ({answer}) => answer([], 403), {status: 403}],
    ['with the page of a hotel', ({answer}) => answer('<html>'), {cause: expect.any(SyntaxError)}],
    ['without an answer', ({fail}) => fail(), {cause: expect.any(NoAnswer)}],
  ])('%s tells its caller so', async (_, respond, failure) => {
    reply = (request) => respond(request);
    await expect(fetchDelNodes({nodeType: 'light'})).rejects.toMatchObject({type: 'http', ...failure});
    await expect(getAreaList({mapId: 1})).rejects.toBeUndefined();
    expect(await fetchSnos({gatewaySN: 'G', meshAddress: 1, oldSnos: known})).toEqual(known);
  });

  test('by silence ends after its time', async () => {
    server.end();
    server = scriptServer();
    vi.useFakeTimers();
    const end = VorentaController.fetchInfoOfDevice({sn: 'A', msTimeout: 500}).catch((failure) => failure);
    await vi.advanceTimersByTimeAsync(500);
    expect(await end).toMatchObject({isTimeout: true});
    vi.useRealTimers();
  });
});

const node = {
  a: 42,
  m: 'AA:BB:CC:00:11:22',
  n: 'Lamp',
  i: '00',
  l: 50,
  cl: [50, 50],
  cm: [100, 100],
  cs: 200,
} as MeshNode;
const item = {
  unicastAddress: '0x002A',
  macAddress: node.m,
  sn: 'AABBCC001122',
  name: 'Lamp',
  nodeInfo: '00',
  extraInfo: {},
};
const chnCfg = {chn: [50, 50], chnMaxLimit: [100, 100], chnSumLimit: 200};

test.each<[string, (controller: typeof VorentaController) => Promise<unknown>, string, unknown?]>([
  ['the maps of nobody in particular', (c) => c.getAreaMapList({}), 'GET /area/mapList?'],
  [
    'a light to register',
    (c) => c.fetchPostAddNodes({networkId: 3, nodeType: 'light', nodes: [node]}),
    'POST /network/addNode',
    {networkId: 3, nodeType: 'light', nodes: [{...item, chnCfg, level: 50, levels: [50, 50]}]},
  ],
  [
    'a gateway to register',
    (c) => c.fetchPostAddNodes({networkId: 3, nodeType: 'gateway', nodes: [node]}),
    'POST /network/addNode',
    {networkId: 3, nodeType: 'gateway', nodes: [item]},
  ],
  [
    'nodes to delete',
    (c) => c.fetchDelNodes({networkId: 3, nodeType: 'light', nodes: [{...node, id: 7}]}),
    'DELETE /network/deleteNode',
    {networkId: 3, nodeType: 'light', nodeIds: [7]},
  ],
  [
    'a network with one key',
    (c) => c.fetchPostCreateMesh({name: 'Hall', appKey: 'A'}),
    'POST /network',
    {name: 'Hall'},
  ],
  ['a permission', (c) => c.fetchCheckNodePermission({macAddress: [node.m]}), 'POST /network/check', {sns: [item.sn]}],
  [
    'a lamp with its profile',
    (c) =>
      c.fetchPutUpdateNode({lightId: 7, profileCfg: {driverType: 0, channel: 3, powerUpLevel: 255, autoDetect: 0}}),
    'PUT /light',
    {lightId: 7, profileCfg: {driverType: 'modbus-bld', channel: 3, powerUpLevel: -1, autoDetect: false}},
  ],
])('asks for %s', async (_, request, line, json) => {
  await request(VorentaController).catch(() => undefined);
  expect(asked()).toEqual([[line, json]]);
});

test('a kind of device that the server cannot change is not sent', async () => {
  await expect(VorentaController.fetchPutUpdateNode({typeName: 'flexModule', name: 'x'})).rejects.toThrow();
  expect(server.asked).toEqual([]);
});

test.each([
  [5, 10],
  [12, 12],
])("the gateway's number %i leaves %i as the highest", async (sequenceNumber, sno) => {
  reply = () => ({data: {sequenceNumber}});
  const request = {gatewaySN: 'G', meshAddress: 34, oldSnos: [{src: 34, sno: 10}]};
  expect(await VorentaController.fetchSnos(request)).toEqual([{src: 34, sno}]);
  expect(asked()[0][0]).toBe('GET /bleMesh/snos?gatewaySN=G&unicastAddress=0x0022');
});

describe('lights of the server', () => {
  const {light2Node, getLightList, getLightListInGroup} = VorentaController;

  test.each([
    [
      {level: '50.0', unicastAddress: '0x0022'},
      {a: 34, l: 50, t: 0xff00, c: null, cl: Array(5).fill(100), cs: 500, d: null, if: 1, e: 1, p: {}, g: []},
    ],
    [
      {level: null, staticInfo: {version: [{type: 'BASE', model: 'QM_T7_M0L3'}]}},
      {l: 0, t: 8},
    ],
    [
      {profileCfg: {channel: 0}, chnCfg: {chn: [1, 2, 3]}},
      {l: 100, c: 3, cl: [1, 2, 3]},
    ],
    [
      {staticInfo: {version: [{type: 'BASE', model: 'QM_T7_D2FM'}]}, deviceType: 'sensor', chnCfg: {chn: [30, 40]}},
      {t: 48, p: {t: 2}, c: 2},
    ],
    [{sn: '0c1d2e3f4b5c'}, {m: '0C:1D:2E:3F:4B:5C'}],
  ])('%j is the node %j', (light, record) => {
    expect(light2Node({light: light as never})).toMatchObject(record);
  });

  test('come as a page, and the store knows first who is online', async () => {
    const rows = [
      {id: 1, macAddress: 'A', status: 'online', onOff: true},
      {id: 2, sn: '0c1d2e3f4b5c', status: 'faulty', onOff: false},
      {id: 3},
    ];
    reply = () => ({data: {count: 3, rows}});
    const actions = {addMeshNodesOnline: vi.fn()};
    const list = await getLightList({actions, filterMeshName: 'none', isGrouped: false, excludedGroupIds: [4, 5]});
    expect(list.map(({id}) => id)).toEqual([1, 2, 3]);
    expect(actions.addMeshNodesOnline).toHaveBeenCalledWith([
      {macAddress: 'A', isOnline: true, isOn: true},
      {macAddress: '0C:1D:2E:3F:4B:5C', isOnline: true, isOn: false},
    ]);
    expect(asked()[0][0]).toBe(
      'GET /light/list?page=1&pageSize=20&groupedFlag=false&excludedGroupIds=4&excludedGroupIds=5',
    );
  });

  test('of a group are those of that group', async () => {
    reply = () => ({
      data: {
        groups: [
          {id: 1, lights: [{light: {id: 8}}]},
          {id: 2, lights: [{light: {id: 9}}, {}]},
        ],
      },
    });
    expect((await getLightListInGroup({groupId: 2})).map(({id}) => id)).toEqual([9, undefined]);
    expect(await getLightListInGroup({groupId: 3})).toEqual([]);
  });
});

test('a driver is named once all its parts are known', () => {
  const drive = {series: '0x00', model: '0x01', maxPower: 2, maxVoltage: 3, channel: 4, commType: '0x00'};
  const {getDriveModel} = VorentaController;
  expect([getDriveModel(drive), getDriveModel({...drive, maxPower: 0})]).toEqual(['0001000200030400', '']);
});
