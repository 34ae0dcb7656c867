import {expect} from 'vitest';
import type {Simulator} from '../simulator/install';
import {type App, journey} from './app';

const LAMPS = 2;
/** One lamp after the other joins, and a busy machine is slow. */
const RUN_MS = 90_000;
const STUBBORN = 'A4:C1:38:01:00:02';

/** Runs in the page: more lamps lie in reach. */
function bringLamps(count: number) {
  const {devices} = (globalThis.simulator as Simulator).building.state;
  const like = devices.find(({membership}) => !membership);
  for (let i = 1; like && i <= count; i++) devices.push({...structuredClone(like), mac: `A4:C1:38:01:00:0${i}`});
}

/** The same: how many devices are in no mesh, and the addresses of the others' elements. */
function lookAround() {
  const {devices} = (globalThis.simulator as Simulator).building.state;
  const members = devices.flatMap(({membership}) => membership ?? []);
  const addresses = members.flatMap(({address, elementCnt}) => Array.from({length: elementCnt}, (_, i) => address + i));
  return {outside: devices.length - members.length, addresses};
}

async function tickAll({page, press}: App, count: number) {
  await press('Device', 'tab');
  await press('Claim device');
  await page
    .getByRole('checkbox', {name: /^QM_T7/})
    .nth(count - 1)
    .waitFor();
  await press('Select all', 'checkbox');
}

journey('a claim of many lamps is cut short, and the next ones finish it', {scenario: 'mixed'}, async (app) => {
  const {page, press, see, restart} = app;
  await page.waitForFunction(() => globalThis.simulator);
  await page.evaluate(bringLamps, LAMPS);
  const before = await page.evaluate(lookAround);
  await tickAll(app, before.outside);
  await press('Confirm');
  await page.waitForFunction((outside) => {
    const {devices} = (globalThis.simulator as Simulator).building.state;
    return devices.filter(({membership}) => !membership).length < outside;
  }, before.outside);
  // Whoever comes back meanwhile finds who still waits.
  await press('Close');
  await press('Claim device');
  await page
    .getByRole('checkbox', {name: /^QM_T7/, checked: true})
    .first()
    .waitFor();
  await app.shoot('claim-opened-anew');
  await restart();

  await page.waitForFunction(() => globalThis.simulator);
  await page.evaluate(
    (mac) => globalThis.simulator?.building.order({kind: 'refused', of: 'claim', mac, times: 3}),
    STUBBORN,
  );
  await tickAll(app, (await page.evaluate(lookAround)).outside);
  await press('Confirm');
  await see('Some claim failed', RUN_MS);
  await see('Claim failed');
  await app.shoot('claim-many');
  await press('Confirm');
  await see('Modify name');

  const {outside, addresses} = await page.evaluate(lookAround);
  expect(new Set(addresses).size).toBe(addresses.length);
  // One that was cut short half way is let go before it can be claimed again.
  expect(outside).toBeLessThanOrEqual(1);
});

const inReach = {scenario: 'furnished', size: 'small'} as const;

journey('a lamp without power holds up no other, and at the end nothing is left to claim', inReach, async (app) => {
  const {page, press, see} = app;
  await tickAll(app, 2);
  const power = (isPowered: boolean) =>
    page.evaluate((isOn) => {
      const {building} = globalThis.simulator as Simulator;
      const lamp = building.state.devices.find(({membership}) => !membership);
      if (lamp) building.change(lamp.mac, {isPowered: isOn});
    }, isPowered);
  await power(false);
  await press('Confirm');
  await see(/^The device is not heard any more/);
  await app.shoot('claim-not-heard');
  // The run comes back to it when the others are done.
  await power(true);
  await page.getByRole('button', {name: 'Cancel', exact: true}).waitFor({state: 'detached'});
  await press('Refresh');
  await see('No further device is waiting to be claimed', RUN_MS);
  await app.shoot('claim-nothing-left');
});

journey(
  'a network that is made while lamps are claimed keeps its name until they have joined',
  inReach,
  async (app) => {
    const {page, press, see} = app;
    await tickAll(app, 2);
    await press('Confirm');
    await press('Close');
    await press('More');
    await press('Add mesh', 'menuitem');
    const name = page.locator('[aria-modal=true]').getByRole('textbox');
    await name.fill('Cellar');
    await press('SAVE');
    await see('Claiming, please wait a moment');
    await app.shoot('claim-new-mesh');
    await see('Claim successfully', RUN_MS);
    expect(await name.inputValue()).toBe('Cellar');
    await press('SAVE');
    await page.getByRole('button', {name: 'Switch mesh, Cellar'}).waitFor();
  },
);
