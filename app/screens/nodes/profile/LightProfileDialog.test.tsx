/*
 * Drives the profile dialog as a user would, by pressing labels on a drawn page. Each test opens
 * the dialog through its ref with show, changes values, and then looks at the page text or at the
 * calls the save callback got. One dialog is drawn afresh before each test, so no draft carries
 * over between tests.
 */
import {act, createRef} from 'react';
import {beforeEach, expect, test, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import type {DriverProfile} from '../../../common/driverProfile';
import {LightProfileDialog, type LightProfileDialogHandle, type LightProfileRequest} from './LightProfileDialog';

const page = await drawing();
const dialog = createRef<LightProfileDialogHandle>();
const {press} = page;
beforeEach(() => page.draw(<LightProfileDialog ref={dialog} />));

async function show(profile: DriverProfile, more: LightProfileRequest = {}) {
  // This default callback accepts everything. A saveCb in more replaces it, because more is spread
  // last.
  const saveCb = vi.fn(async (_: DriverProfile) => true);
  await act(async () => dialog.current?.show({profile, saveCb, ...more}));
  return saveCb;
}

test('a Modbus driver needs an address, which brings the usual line along; only changes are told', async () => {
  const profile: DriverProfile = {driverType: 1, channel: 2, powerUpLevel: 255, autoDetect: 0};
  const saveCb = await show(profile);
  await press('Confirm');
  // The first Confirm changed nothing, so it closed the dialog without a call. The same mock is
  // handed in again so that the single call expected at the end proves this too.
  await show(profile, {saveCb});
  await press('driver type, 0~10v');
  await press('modbus-bld');
  await press('Confirm');
  expect(page.text()).toContain('Modbus Address Can not be empty!');
  await press('Modbus Address');
  await press('3');
  await press('Confirm');
  const rs485Cfg = {baudRate: 115200, dataBits: 8, parity: 'none', stopBits: 1};
  expect(saveCb.mock.calls).toEqual([[{...profile, driverType: 0, modbusAddress: 3, rs485Cfg}]]);
});

test('a profile that the lamp refuses stays in its dialog, as it was chosen', async () => {
  // The first save is refused and the second accepted, so the dialog must survive one Confirm and
  // close on the next.
  const answers = [false, true];
  const saveCb = vi.fn(async () => answers.shift() === true);
  await show({channel: 1, driverType: 1}, {saveCb});
  await press('Channel, 1');
  await press('3');
  await press('Confirm');
  expect(page.find('Channel, 3')).toBeDefined();
  await press('Confirm');
  expect(page.text()).toBe('');
  // Both calls carry channel 3: the refusal did not put the draft back to channel 1.
  expect(saveCb.mock.calls).toEqual(Array(2).fill([{channel: 3, driverType: 1}]));
});

test.each<[DriverProfile, LightProfileRequest, string[], string[]]>([
  [{channel: 1, driverType: 0}, {}, ['Channel, 1', 'driver type, BLD'], ['Auto detect']],
  [{channel: 1, driverType: 2, autoDetect: 1}, {}, ['Auto detect'], ['Channel, 1', 'driver type, YFT_SINGLE']],
  [{channel: 1, autoDetect: 0}, {disableModifyChannel: true}, [], ['Auto detect', 'Channel, 1']],
  [{driverType: 255, powerUpLevel: 255}, {}, ['driver type', 'Power up level, Previous state'], []],
])('of %j with %j these can be changed: %j, and not these: %j', async (profile, more, offered, missing) => {
  await show(profile, more);
  for (const label of offered) expect(page.find(label)).toBeDefined();
  for (const label of missing) expect(page.find(label)).toBeUndefined();
});
