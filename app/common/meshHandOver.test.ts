/*
 * Hands made-up meshes to a fake driver and checks what it is told, and in which order. The fake
 * notes its calls in a shared list, and a `set` entry carries the key held at that moment, so the
 * list also shows that fields are written before the driver starts on them. Clock, list, driver
 * and location switch are set anew before each test.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {replaceMeshSetting} from './meshHandOver';
import type {MeshModule} from './meshModule';
import type {MeshConfig, MeshNode} from './records';

const node = (a: number, s?: number) => ({a, s, m: `M${a}`, e: 1, k: `k${a}`, i: `i${a}`}) as MeshNode;
const mesh = (sn: string, more: Partial<MeshConfig> = {}) =>
  ({
    sn,
    c_client_config: {user_mesh_pwd: `net ${sn}`, user_mesh_name: `app ${sn}`},
    b_virtual_screens: [],
    ...more,
  }) as MeshConfig;
const meshConfigs = [
  mesh('A', {meshSnoOfApp: 90, meshAddressOfApp: 32513, ivIndex: 2}),
  mesh('B', {
    b_virtual_screens: [node(1, 1), node(2, 2), node(3)],
    gateways: [node(4, 1)],
    snos: [{src: 32514, sno: 7}],
  }),
];

let calls: string[];
let driver: MeshModule;
let isLocationOn: boolean;

beforeEach(() => {
  vi.useFakeTimers();
  calls = [];
  isLocationOn = true;
  // Fields under test have to exist here from the start, since a hand-over skips those that a
  // driver lacks.
  driver = {
    netKey: 'before',
    appKey: '',
    meshAddressOfApp: 0,
    provisionerSno: 1,
    provisionerIvIndex: 0,
    devices: [],
    isSystemLocationEnabled: () => isLocationOn,
    idleMode: () => calls.push('idle'),
    replaceMeshSetting: () => calls.push(`set ${driver.netKey}`),
  } as Partial<MeshModule> as MeshModule;
});
afterEach(() => void vi.useRealTimers());

const handOver = (sn: string, more = {}) =>
  replaceMeshSetting({mesh: meshConfigs.find((one) => one.sn === sn), meshModule: driver, ...more});

it('gives the driver keys, numbers and the valid devices of the mesh, between idling and starting it', () => {
  expect(handOver('B')).toBe(true);
  expect(calls).toEqual(['idle', 'set net B']);
  expect(driver).toMatchObject({appKey: 'app B', provisionerSno: 1});
  expect(driver.devices).toEqual([
    {meshAddress: 1, macAddress: 'M1', elementCnt: 1, dhmKey: 'k1', nodeInfo: 'i1'},
    {meshAddress: 4, macAddress: 'M4', elementCnt: 1, dhmKey: 'k4', nodeInfo: 'i4'},
  ]);
});

it('leaves scans and the connection alone when the phone stays where it is in the mesh', () => {
  handOver('A');
  calls = [];
  handOver('A', {meshSnoOfApp: 200});
  expect(calls).toEqual(['set net A']);
  expect(driver).toMatchObject({provisionerSno: 200});
  handOver('A', {meshAddressOfApp: 32514});
  expect(calls).toEqual(['set net A', 'idle', 'set net A']);
});

// A 0 in the request counts as given and beats the 90 of the record. B has no number of its own,
// so 7 comes from the entry whose `src` is 32514. Without a mesh the driver still idles and
// starts, its fields untouched.
it.each([
  ['A', {}, {meshAddressOfApp: 32513, provisionerSno: 90, provisionerIvIndex: 2}],
  ['A', {meshSnoOfApp: 0, ivIndex: 5}, {provisionerSno: 0, provisionerIvIndex: 5}],
  ['B', {meshAddressOfApp: 32514}, {meshAddressOfApp: 32514, provisionerSno: 7}],
  ['missing', {}, {netKey: 'before', provisionerSno: 1}],
])('takes the numbers of %s from the request %j or the record', (sn, request, fields) => {
  handOver(sn, request);
  expect(driver).toMatchObject(fields);
  expect(calls).toHaveLength(2);
});

it('writes only what a driver keeps', () => {
  // Without `replaceMeshSetting` in the driver, `idleMode` is not called either, so it can be
  // absent here.
  const simple = {netKey: ''} as unknown as MeshModule;
  expect(handOver('A', {meshModule: simple})).toBe(true);
  expect(simple).toEqual({netKey: 'net A'});
});

it('waits for location and then hands over only the mesh asked for last', () => {
  isLocationOn = false;
  expect(handOver('A')).toBe(false);
  vi.advanceTimersByTime(3000);
  expect(handOver('B')).toBe(false);
  // The retry for A, due at 5000 ms, is cancelled; the one for B comes at 8000 ms, finds location
  // still off and waits until 13000 ms.
  vi.advanceTimersByTime(5000);
  expect(calls).toEqual([]);
  isLocationOn = true;
  vi.advanceTimersByTime(20000);
  expect(calls).toEqual(['idle', 'set net B']);
});
