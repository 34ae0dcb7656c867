// Lamps that do not know the phone, or no longer: it finds its way in, or the user reads what helps.

import {expect, test} from 'vitest';
import {VorentaController} from '../../app/cloud/vorenta';
import {random} from '../../app/platform/random';
import {startApp} from '../../app/runtime/testPhone';
import type {BuildingState} from '../building/building';
import {createScenario} from '../building/scenarios';
import {createPhoneStack} from './phoneStack';
import {KEYS, membersOf, pass, until} from './testPhone';

const LAMP = 2;

/** A phone whose records are older than what the lamps have heard. Connections take as long as those of real phones. */
async function openHouse(state: BuildingState, meshAddressOfApp = 8, meshSnoOfApp = 0) {
  state.phone.connectMs = [1000, 2300];
  const app = await startApp('furnished', {
    state,
    stackIn: createPhoneStack,
    prepare(mesh, {device}) {
      // What the app believes at its start: its address, the number it has reached, and index 5,
      // which a test may make older than that of the lamps.
      Object.assign(mesh, {meshAddressOfApp, meshSnoOfApp, ivIndex: 5});
      // A fresh guid at each opening makes it a different phone to the app, even at the same mesh
      // address.
      Object.assign(device as object, {guid: random.uuid()});
    },
  });
  return {
    ...app,
    // Tests that judge this time use a bound below the limit, so a link that never came cannot
    // pass as a slow one.
    async timeOfLink(limitMs = 60_000) {
      const start = Date.now();
      await until(() => app.device().connected, limitMs);
      return Date.now() - start;
    },
    // Tells something only if the lamp was in the other state before, which is why callers
    // alternate between on and off.
    async obeys(isOn: boolean) {
      void VorentaController.changeNodePower({...app.home(), node: {...app.node(LAMP), o: isOn ? 1 : 0}});
      await pass(3000);
      return app.building.device(LAMP).isOn === isOn;
    },
  };
}

/**
 * Devices without a membership drop out, since an empty list adds nothing to the result.
 */
const membershipsIn = ({devices}: BuildingState) => devices.flatMap(({membership}) => membership ?? []);

function houseAt(ivIndex: number) {
  const {building} = createScenario('furnished');
  for (const membership of membershipsIn(building)) membership.ivIndex = ivIndex;
  return building;
}

test('none of ten phones that begin without numbers at one address stays without a link', async () => {
  let state = houseAt(5);
  for (let phone = 1; phone <= 10; phone++) {
    const house = await openHouse(state);
    // The phone's number stands in the compared list so that a failure names the phone.
    expect([phone, (await house.timeOfLink()) < 30_000, await house.obeys(phone % 2 === 1)]).toEqual([
      phone,
      true,
      true,
    ]);
    house.end();
    // The next phone meets lamps that remember what this one sent from address 8, while it begins
    // at number 0 again.
    state = house.building.snapshot();
  }
});

test('a phone finds back after another one has spoken from its address', async () => {
  const house = await openHouse(houseAt(5), 8, 1000);
  await house.timeOfLink();
  // Numbers are kept with the index above their 24 bits. This makes the lamps take everything up
  // to 9,000,000 under index 5 for old, while the phone itself began at 1000.
  for (const {heard} of membershipsIn(house.building.state)) heard[8] = 5 * 2 ** 24 + 9_000_000;
  house.stack.idleMode(true);
  // The end of a link is reported a little later than idleMode returns; without the wait the old
  // link could be taken for the new one.
  await pass(100);
  expect(await house.timeOfLink(90_000)).toBeLessThan(50_000);
  expect(await house.obeys(true)).toBe(true);
});

test('a phone that hears another one speak from its address leaves that to it', async () => {
  const house = await openHouse(houseAt(5), 8, 1000);
  const {building, stack} = house;
  await house.timeOfLink();
  const other = createPhoneStack(building, undefined, stack.radio);
  // Same address 8 on the same radio, but numbers from 20,000, far ahead of the 1000 the app began
  // with.
  other.doInit(...KEYS, 8, membersOf(building), 20_000, 5, 1);
  await pass(100);
  other.autoConnect();
  await pass(5000);
  other.changePower(LAMP, 1);
  await pass(5000);
  expect(house.mesh().meshAddressOfApp).not.toBe(8);
  // Both phones press in turn, each undoing the other's press, so neither may have shut the other
  // out.
  for (const isOn of [false, true, false]) {
    expect(await house.obeys(isOn)).toBe(true);
    other.changePower(LAMP, isOn ? 0 : 1);
    await pass(3000);
    expect(building.device(LAMP).isOn).toBe(!isOn);
  }
});

test('where lamps remember no further phone another one serves it, and without one the user reads why', async () => {
  const state = houseAt(5);
  // Ten other phones, 0x3000 to 0x3009, each heard once under index 5, take up the memory of a
  // lamp.
  const others = Object.fromEntries(Array.from({length: 10}, (_, phone) => [0x3000 + phone, 5 * 2 ** 24 + 1]));
  const [last, ...rest] = membershipsIn(state);
  // All members but the first are full, so the phone has to find the one with room. Each gets its
  // own copy, or a change in one lamp would show in the others.
  for (const membership of rest) membership.heard = {...others};
  const house = await openHouse(state, 8, 1000);
  expect(await house.timeOfLink()).toBeLessThan(40_000);
  house.end();

  last.heard = {...others};
  const full = await openHouse(state, 8, 1000);
  const isTold = () => full.shown.some(({text1}) => text1?.includes('ignore this phone'));
  await until(isTold, 40_000);
  // With no lamp left to serve it the phone keeps address 8; moving to another would not help.
  expect([isTold(), full.mesh().meshAddressOfApp]).toEqual([true, 8]);
});

test('a phone that was away for long follows the network when its user agrees', async () => {
  // The lamps are at index 50 while the app still believes in 5.
  const house = await openHouse(houseAt(50), 8, 1000);
  await until(() => house.alerts.length > 0, 30_000);
  expect(house.alerts.map(({message}) => message)).toEqual([expect.stringContaining('take the mesh over anew')]);
  await pass(30_000);
  // Until the user answers there is no link, and the question is not asked a second time.
  expect([house.device().connected, house.alerts.length]).toEqual([false, 1]);
  house.alerts[0].press('Confirm');
  expect(await house.timeOfLink()).toBeLessThan(15_000);
  expect(await house.obeys(true)).toBe(true);
  expect(house.mesh().ivIndex).toBe(50);
});
