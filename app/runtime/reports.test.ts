/*
 * Feeds reports of lamps into the running app and checks what the store makes of them. The events
 * enter through app.stack.report(), as from the phone's mesh stack, and the effect is read from
 * the mesh records, the online list and the log. For the log files.append is replaced, so lines
 * has to be emptied after a flush before a test can count its own.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {vorentaPackets as packets} from '../mesh/packets/vorenta';
import {files} from '../platform/files';
import type {StackEvent, StackEvents} from '../platform/meshStack/types';
import {flushLog} from '../utils/log';
import {pass, startApp} from './testPhone';

let lines: string[] = [];
beforeEach(() => {
  lines = [];
  // One append may carry several log lines, so they are split and counted singly.
  vi.spyOn(files, 'append').mockImplementation(async (_, text) => void lines.push(...String(text).trim().split('\n')));
});
afterEach(async () => {
  await flushLog();
  vi.restoreAllMocks();
});

const {VD_NODE_STATIC_INFO_GET, VD_NODE_DYNAMIC_INFO_GET, VD_NODE_RPL_GET} = packets;
const key = '5A5A5A5A5A5A5A5A5A5AA4C138001003';

/**
 * Pairs an event name with its proper payload or with any object, so names stay checked while
 * payloads may be malformed.
 */
type Rubbish = {[E in StackEvent]: [E, StackEvents[E] | object]}[StackEvent];
test.each<Rubbish>([
  ['notificationDataGetOnOff', {meshAddress: 3}],
  ['notificationDataGetOnOff', [{onOff: 1}, null]],
  ['notificationOnlineStatus', [{meshAddress: 4}]],
  ['notificationDataGetOnOff', {meshAddress: 77, onOff: 1}],
  ['notificationVendorResponse', {opcode: VD_NODE_STATIC_INFO_GET.opcode, meshAddress: 3, params: [1, 2, 3]}],
  ['notificationVendorResponse', {opcode: VD_NODE_DYNAMIC_INFO_GET.opcode, meshAddress: 3, params: []}],
  ['notificationVendorResponse', {opcode: VD_NODE_RPL_GET.opcode, meshAddress: 3, params: [3, 0]}],
  ['notificationVendorResponse', {opcode: VD_NODE_STATIC_INFO_GET.opcode, meshAddress: 78, params: Array(42).fill(7)}],
  ['notificationVendorResponse', {opcode: VD_NODE_STATIC_INFO_GET.opcode, meshAddress: 3, dhmKey: key}],
])('%s with %j changes no node, and is noted once without keys', async (event, payload) => {
  const app = await startApp();
  await pass(12_000);
  await flushLog();
  lines = [];
  // Entries without a MAC are left out: a report from an address that no node has, such as 77, is
  // filed under the address and changes no node.
  const known = () =>
    JSON.stringify([app.mesh(), app.device().meshOnline.filter(({macAddress}) => macAddress), app.device().meshOta]);
  const before = known();
  // Sent three times, yet one line is expected, as warnOnce() notes a text once.
  for (let i = 0; i < 3; i++) (app.stack.report as (event: StackEvent, payload: unknown) => void)(event, payload);
  await pass(1000);
  expect(known()).toBe(before);
  expect(lines).toHaveLength(1);
  expect(lines[0]).not.toContain(key);
});

test('lamps tell their state and what they are; under cloud control the server does', async () => {
  const app = await startApp('gatewayOffline', {
    prepare: (_, entries) => {
      // There is a login, but forced Bluetooth dimming keeps the phone speaking to the lamps
      // itself.
      entries.user = {secret: {token: 'T'}};
      entries.localPersistence = {forceBtDimming: true};
    },
  });
  await pass(12_000);
  app.driver().sendCommand({opcode: VD_NODE_STATIC_INFO_GET.opcode, meshAddress: 3, valueArray: [0x7b]});
  await pass(1000);
  expect(app.online(3)).toMatchObject({isOnline: true, isOn: false, channel: 3, hwvr: '1.0'});

  app.stack.report('notificationDataGetOnOff', {meshAddress: 3, onOff: 1});
  expect(app.online(3)?.isOn).toBe(true);
  // What it tells others counts as well, and rubbish does not.
  app.stack.report('lampOverheard', {meshAddress: 3, onOff: 7});
  expect(app.online(3)?.isOn).toBe(true);
  // Now the cloud is in control, so the following report of "off" must leave the lamp on.
  app.actions.saveForceBtDimming(false);
  app.stack.report('notificationDataGetOnOff', {meshAddress: 3, onOff: 0});
  expect(app.online(3)?.isOn).toBe(true);
});

test('a lamp whose channels have a part of its level each keeps the level that was chosen, until it shines otherwise', async () => {
  const app = await startApp('furnished', {
    prepare: ({b_virtual_screens: nodes}) =>
      Object.assign(nodes.find(({a}) => a === 3) ?? {}, {c: 3, cl: [23, 19, 10], l: 26}),
  });
  await pass(12_000);
  // Reports the level of the channel and returns that of the whole lamp. For 12 at a share of 23 %
  // that is 12 / 0.23, about 52.2, hence 52.
  const levelAfter = (level: number) => {
    app.stack.report('lampOverheard', {meshAddress: 3, onOff: 1, level});
    return app.mesh().b_virtual_screens.find(({a}) => a === 3)?.l;
  };
  // 23 % of 26 are 5.98, of which a lamp takes the 5.
  expect([5, 12].map(levelAfter)).toEqual([26, 52]);
});
