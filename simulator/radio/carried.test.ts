// The phone is carried from room to room, or its link is not what it seems. Connections take as long as those of real phones.

import {expect, test, vi} from 'vitest';
import {VorentaController} from '../../app/cloud/vorenta';
import {startApp} from '../../app/runtime/testPhone';
import {createPhoneStack} from './phoneStack';
import {timeOf} from './testHome';
import {pass} from './testPhone';

/**
 * Places are steps in a row: lamps 1 to 3 stand at place 1 and lamps 4 and 5 at place 2, so the
 * phone is next to the one room at 0 and next to the other at 3.
 */
const HERE = 0;
const THERE = 3;
/** in the other room */
const LAMP = 5;

async function openHouse(seed: number, place = HERE) {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  const {building, home, node} = app;
  Object.assign(building.state, {seed});
  // The lamps of both rooms hear each other.
  for (const address of [1, 2, 3, 4, 5]) building.change(address, {place: address > 3 ? 2 : 1});
  building.setPhone({connectMs: [1650, 1650], place});
  return {
    ...app,
    press: () => VorentaController.changeNodePower({...home(), node: {...node(LAMP), o: 1}}),
    isOn: () => building.device(LAMP).isOn,
  };
}

// The press follows the move with no pause, so the phone still holds its old link when the order
// goes out. The mean over six seeds is judged, so a single slow run does not decide.
test('who presses in another room, before the phone has missed the old one, waits no longer than after a start', async () => {
  let more = 0;
  const runs = [1, 2, 3, 4, 5, 6];
  for (const seed of runs) {
    const fresh = await openHouse(seed, THERE);
    // `more` sums the difference per seed: 2000 ms after a start and 2300 ms after a move add 300.
    // Both houses get the same seed.
    more -= await timeOf(fresh.press());
    fresh.end();
    const house = await openHouse(seed);
    await pass(30_000);
    house.building.setPhone({place: THERE});
    more += await timeOf(house.press());
    house.end();
  }
  expect(more / runs.length).toBeLessThan(500);
});

test.each([1500, 2500, 3000, 3500])(
  'a press in another room counts although the phone is back %i ms later',
  async (ms) => {
    const {building, press, isOn, shown} = await openHouse(2);
    await pass(30_000);
    building.setPhone({place: THERE});
    // The press is not awaited here, because the phone has to come back while it is still under
    // way. The 8000 ms below therefore count from the return.
    const done = press();
    await pass(ms);
    building.setPhone({place: HERE});
    expect(await timeOf(done)).toBeLessThan(8000);
    expect([await done, isOn()]).toEqual([true, true]);
    expect(shown.filter(({props}) => props?.infoType === 'error')).toEqual([]);
  },
);

test('a link that is only slow is kept, and the phone looks for no other at each press', async () => {
  const {building, press, stack, device} = await openHouse(1);
  await pass(30_000);
  const linkedTo = device().connectMeshAddress;
  building.order({kind: 'late', of: 'pdu', ms: 200});
  // The spy is set once the link stands, so the scans that led to it are not counted.
  const scan = vi.spyOn(stack.central, 'scan');
  for (let presses = 0; presses < 10; presses++) {
    await timeOf(press());
    await pass(3000);
  }
  expect(scan.mock.calls.length).toBeLessThan(5);
  expect(device().connectMeshAddress).toBe(linkedTo);
});
