// What the runtime does for light strings, whose editions keep the clocks of the nodes and their alarms.

import {afterEach, beforeEach, expect, test} from 'vitest';
import {newDevice} from '../../../simulator/building/newDevice';
import {scriptServer} from '../../cloud/scriptedServer';
import {config} from '../../configs/config';
import {PrivateDevice} from '../deviceCompositions';
import {services} from './services';
import {pass, startApp} from './testPhone';

const {project, alwaysAllowScan4Marketing, isCrenviaEnabled} = config;
beforeEach(() => void Object.assign(config, {project: 'Orvik'}));
afterEach(() => void Object.assign(config, {project, alwaysAllowScan4Marketing, isCrenviaEnabled}));

/** Lamps of this building sleep, so the test wakes them. */
async function startOrvik() {
  const app = await startApp('furnished', {
    prepare: (mesh) => Object.assign(mesh.c_client_attribute, {fpga_id: 'kq4m0030'}),
  });
  await pass(0);
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(2500);
  expect(app.device().connected).toBe(true);
  return app;
}

const MINUTE_MS = 60_000;

// The last column is the clockAhead expected a minute later. The two offsets lie on either side of
// one minute: 61,000 ms is brought back to 0, while 59,000 ms has to stay exactly as it is.
test.each([
  ['set right', 61_000, 0],
  ['left alone', 59_000, 59_000],
])('clocks are %s when they are %i ms ahead', async (_, clockAhead, after) => {
  const app = await startOrvik();
  for (const {mac} of app.building.state.devices) app.building.change(mac, {clockAhead});
  await pass(MINUTE_MS);
  expect(app.building.device(1).clockAhead).toBe(after);
});

test('alarms that only the nodes know are read', async () => {
  const app = await startOrvik();
  // The values match the ALARM_ constants of sigConstants: 100 is any year, 0xfff all months, day
  // 0 any day and 0x7f all week days, so the alarm rings daily at 7:30.
  const alarm = {year: 100, month: 0xfff, day: 0, hour: 7, minute: 30, second: 0, week: 0x7f, transTime: 0, sceneId: 0};
  // Alarm 1 gets action 1 and alarm 2 gets action 0, yet both are expected with status 1 below, so
  // the status must not be taken from the action.
  const alarms = [1, 2].map((alarmId) => ({...alarm, alarmId, action: 2 - alarmId}));
  for (const address of [1, 2]) app.building.change(address, {alarms});
  await pass(2 * MINUTE_MS);
  const known = app
    .device()
    .meshAlarm.map(({meshAddress, alarmId, hour, status}) => [meshAddress, alarmId, hour, status]);
  // Sorting compares the rows as text, which is enough for these one-digit numbers and makes the
  // order in which the nodes answer irrelevant.
  expect(known.sort()).toEqual([
    [1, 1, 7, 1],
    [1, 2, 7, 1],
    [2, 1, 7, 1],
    [2, 2, 7, 1],
  ]);
});

test('light strings that are claimed together become members one by one', async () => {
  const app = await startOrvik();
  const macAddress = 'A4:C1:38:00:20:0B';
  const string = {
    macAddress,
    deviceName: 'string',
    productUUID: 0xfcc8,
    rssi: -50,
    rsvUser: [0, 0, 1, 1, 33, 0, 80, 200, 0, 1, 1],
  };
  // The device joins the building with the same product and the same last address bytes as the
  // report, so that the scan result has a real counterpart to claim.
  app.building.state.devices.push(newDevice(0x200b, 0xfcc8, 1));
  config.alwaysAllowScan4Marketing = true;
  app.stack.report('leScan', string);
  await pass(2000);
  const heard = new Set<number | undefined>();
  // The address of the unclaimed entry is gathered at each change of the store, because the entry
  // is gone at the end and a last look could not show that it had been given 20.
  app.store.subscribe(() => heard.add(app.device().meshUnclaimed.find(({m}) => m === macAddress)?.a));
  app.driver().claimAllAtOnce?.({meshAddress: 20, privateDeviceList: Object.values(PrivateDevice.allList)});
  await pass(3000);
  expect([...heard]).toContain(20);
  const {b_virtual_screens, gateways} = app.mesh();
  const member = [...b_virtual_screens, ...gateways].find(({m}) => m === macAddress);
  // The key kept in the mesh must be the one the light string itself holds, or the two could not
  // talk to each other.
  expect(member).toMatchObject({a: 20, k: app.building.device(macAddress).membership?.deviceKey});
  expect(app.device().meshUnclaimed).toEqual([]);
});

test('a changed mesh is shared with the other phones after the user has agreed', async () => {
  const threads: string[] = [];
  // The stub stands in for the peer-to-peer node and notes each name, which shows below that
  // exactly one thread was made.
  services.addThread = async (name) => {
    threads.push(name);
    return {id: 'thread'};
  };
  config.isCrenviaEnabled = true;
  const server = scriptServer(() => ({data: {}}));
  const app = await startApp();
  app.actions.setNeedSaveStatus(true);
  await pass(4000);
  const [question] = app.alerts;
  await pass(30_000);
  // Half a minute without an answer must not bring a second question, nor replace the first.
  expect(app.alerts).toEqual([question]);
  question.press('Confirm');
  await pass(0);
  expect(threads).toEqual(['crenvia']);
  expect(server.asked[0].json).toMatchObject({threadId: 'thread', b_virtual_screens: app.mesh().b_virtual_screens});
  server.end();
});
