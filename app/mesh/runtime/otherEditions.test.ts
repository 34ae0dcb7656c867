// What the runtime does for light strings, whose editions keep the clocks of the nodes and their alarms.

import {afterEach, beforeEach, expect, test} from 'vitest';
import {config} from '../../configs/config';
import {pass, startApp} from './testPhone';

const {project} = config;
beforeEach(() => void Object.assign(config, {project: 'Orvik'}));
afterEach(() => void Object.assign(config, {project}));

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
  const alarm = {year: 100, month: 0xfff, day: 0, hour: 7, minute: 30, second: 0, week: 0x7f, transTime: 0, sceneId: 0};
  const alarms = [1, 2].map((alarmId) => ({...alarm, alarmId, action: 2 - alarmId}));
  for (const address of [1, 2]) app.building.change(address, {alarms});
  await pass(2 * MINUTE_MS);
  const known = app
    .device()
    .meshAlarm.map(({meshAddress, alarmId, hour, status}) => [meshAddress, alarmId, hour, status]);
  expect(known.sort()).toEqual([
    [1, 1, 7, 1],
    [1, 2, 7, 1],
    [2, 1, 7, 1],
    [2, 2, 7, 1],
  ]);
});
