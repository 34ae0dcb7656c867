/*
 * Feeds a report reader made anew for each test with REPORT messages and checks what reaches three
 * mocked store actions or the event emitter. Reports of devices and lights pass through a batch
 * and need the fake clock to move on, or a gateway loss, before they show. Reports of groups,
 * areas and gateways arrive within the same call.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {putInUse} from '../../configs/inUse';
import {eventEmitter} from '../../utils/eventEmitter';
import {reportReader} from './reports';

const actions = {addMeshNodesOnline: vi.fn(), clearMeshNodesOnline: vi.fn(), fakeCtrlGroupScreen: vi.fn()};
/**
 * The reader gets a function over this variable, so a test can end the login while reports still
 * wait.
 */
let isWanted = true;
let take: (type: string, fields: object) => void;

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  isWanted = true;
  putInUse({locale: 'en-US'});
  const read = reportReader(actions, () => isWanted);
  take = (type, fields) => read({cmd: 'REPORT', payload: {type, ...fields}});
});
afterEach(() => vi.useRealTimers());

/**
 * One entry for each handover, so 250 lights end as [100, 100, 50].
 */
const sizes = () => actions.addMeshNodesOnline.mock.calls.map(([list]) => list.length);
const light = {macAddress: 'A', status: 'online', onOff: true};

it('hands 250 lights over by the hundred, and the rest a moment later', () => {
  take('lightStatus', {lightList: Array.from({length: 250}, () => light)});
  expect(sizes()).toEqual([100, 100]);
  // One millisecond short of the 200 that a batch which isn't full waits.
  vi.advanceTimersByTime(199);
  expect(sizes()).toHaveLength(2);
  vi.advanceTimersByTime(1);
  expect(sizes()).toEqual([100, 100, 50]);
});

// A serial stands in for a missing address, and a faulty device still counts as online. The number
// of voltages decides the number of levels: [1, 2, 3] with two voltages gives [1, 2], [1] gives
// [1, undefined], and without voltages the levels are left out.
it.each([
  [
    {sn: 'a1b2c3d4e5f6', status: 'faulty'},
    {macAddress: 'A1:B2:C3:D4:E5:F6', isOnline: true, isFailure: true},
  ],
  [
    {...light, level: '50.0', failureMode: [0, 4]},
    {macAddress: 'A', isOnline: true, isOn: true, level: 50, isFailure: true},
  ],
  [
    {...light, levels: [1, 2, 3]},
    {levels: undefined, level: undefined},
  ],
  [
    {...light, levels: [1, 2, 3], dynamicInfo: {voltage: [24, 24.5]}},
    {levels: [1, 2], voltage: ['24V', '24.5V']},
  ],
  [{...light, levels: [1], dynamicInfo: {keys: {voltage: [24, 24]}}}, {levels: [1, undefined]}],
  [
    {
      ...light,
      dynamicInfo: {
        current: [1.001, 0.0125],
        powerFactor: 0.9,
        failureMode: [0, 4],
        operativeMode: 1.5,
        uptime: 0,
        humidity: null,
      },
    },
    {
      current: ['1001mA', '12mA'],
      powerFactor: 0.9,
      failureMode: ['No failure', '4'],
      operativeMode: 1,
      uptime: 0,
      humidity: undefined,
    },
  ],
])('reads %j', (item, report) => {
  take('deviceStatus', {deviceList: [item]});
  vi.advanceTimersByTime(5000);
  // The first report of the first argument of the first call.
  const [[[taken]]] = actions.addMeshNodesOnline.mock.calls;
  for (const [field, value] of Object.entries(report)) expect(taken[field], field).toEqual(value);
});

it('leaves the lights of a lost gateway offline, although older reports of them still waited', () => {
  take('lightStatus', {lightList: [light]});
  take('gatewayStatus', {macAddress: 'G', status: 'offline'});
  vi.runAllTimers();
  // Vitest numbers the calls of all mocks in one sequence, so the two can be compared.
  const [reported] = actions.addMeshNodesOnline.mock.invocationCallOrder;
  const [cleared] = actions.clearMeshNodesOnline.mock.invocationCallOrder;
  expect([sizes(), reported < cleared]).toEqual([[1], true]);
  expect(actions.clearMeshNodesOnline).toHaveBeenCalledWith({gatewayMac: 'G'});
});

// The total is online plus offline, 3 + 2 = 5; the faulty one isn't added.
it.each([
  ['groupStatus', {onOff: false, level: 20, activeLink: 0}, {onOff: false, level: 20, hasActiveLink: false}],
  ['groupDeviceCount', {onlineCnt: 3, offlineCnt: 2, faultyCnt: 1}, {totalCnt: 5, onlineCnt: 3, faultyCnt: 1}],
  ['groupGatewayCount', {onlineCnt: 1, offlineCnt: 2}, {gatewayOnlineCnt: 1, gatewayOfflineCnt: 2}],
])('takes %s over at once', (type, fields, change) => {
  // No timer is advanced here, since these reports don't go through the batch.
  take(type, {groupId: 3, ...fields});
  expect(actions.fakeCtrlGroupScreen).toHaveBeenCalledWith({groupId: 3, ...change});
});

it('tells the areas page of areas', () => {
  const heard = vi.fn();
  eventEmitter.on('WebSocketAreaStatus', heard);
  take('areaStatus', {areaId: 4, level: 10});
  eventEmitter.off('WebSocketAreaStatus', heard);
  expect(heard).toHaveBeenCalledWith({type: 'areaStatus', areaId: 4, level: 10});
});

// The wish is asked for twice: when a message comes, which drops the gateway report, and when the
// batch is handed over, which drops the waiting light.
it('drops what comes, and what still waits, once the login has ended', () => {
  take('lightStatus', {lightList: [light]});
  isWanted = false;
  take('gatewayStatus', {macAddress: 'G', status: 'offline'});
  vi.runAllTimers();
  expect([actions.addMeshNodesOnline, actions.clearMeshNodesOnline].map((action) => action.mock.calls)).toEqual([
    [],
    [],
  ]);
});

// Not even a text can be made of it.
const record = {toString: 1, valueOf: 1};
// Turning this record into a string or number throws a TypeError, so a reader that converts a
// field unchecked fails here.
it.each([
  ['lightStatus', {lightList: [{...light, level: record, levels: [record], failureMode: [record], sn: record}]}],
  ['deviceStatus', {deviceList: [{...light, dynamicInfo: {current: record, voltage: [record], failureMode: record}}]}],
  ['groupStatus', {groupId: 3, level: record, levels: record, transitionTime: record}],
  ['groupDeviceCount', {groupId: 3, onlineCnt: record, offlineCnt: record}],
])('takes from %s what makes sense, whatever stands in the other fields', (type, fields) => {
  take(type, fields);
  vi.runAllTimers();
  const told = [...actions.addMeshNodesOnline.mock.calls, ...actions.fakeCtrlGroupScreen.mock.calls];
  expect(told).toHaveLength(1);
  // A record passed on would show its toString key, and a text made from a failed number would
  // contain NaN.
  expect(JSON.stringify(told)).not.toMatch(/toString|NaN/);
});

// The type 'constructor' is inherited by every plain object, so only a check for own keys keeps it
// from being taken for a reader.
it('survives any message', () => {
  const read = reportReader(actions, () => true);
  for (const payload of [
    undefined,
    null,
    5,
    'x',
    [],
    {},
    {type: 'constructor'},
    {type: 'gatewayStatus'},
    {type: 'lightStatus', lightList: [null, 5, {}]},
  ]) {
    read({cmd: 'REPORT', payload});
  }
  read(null);
  vi.runAllTimers();
  expect([actions.addMeshNodesOnline, actions.clearMeshNodesOnline].map((action) => action.mock.calls)).toEqual([
    [],
    [],
  ]);
});
