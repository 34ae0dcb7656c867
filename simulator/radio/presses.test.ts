/*
 * Presses lamps of simulated homes of 5 to 1000 lamps and checks three things: how many packets
 * that costs, how long a press takes, and which messages the user gets to see. `openHome` builds
 * the home, with an optional function that makes trouble in its building first. `watch` stands for
 * a page that shows lamps, and lasts until the function it returns is called. Changes made through
 * `home.building` bypass the app, which can learn of them over the radio alone.
 */
import {expect, test} from 'vitest';
import {meshOpcodes} from '../../app/mesh/opcodes';
import {ordersOf} from '../../app/mesh/orders';
import {pass} from '../../app/runtime/testPhone';
import {hideBehindRelay, lose, openHome, timeOf} from './testHome';

test('a press leaves the air to others, also in a large house, and while a page shows its lamps', async () => {
  const home = await openHome(100);
  await pass(20_000);
  expect(await home.packetsOf(() => home.press(3, true), 30_000)).toBeLessThan(10);
  const end = ordersOf(home.driver()).watch([1, 2, 3, 4, 5, 6, 7, 8]);
  await pass(20_000);
  // Nothing is pressed here: this is what the open page costs by itself in 30 s, and the press
  // below may add fewer than 10 packets to it.
  const ofPage = await home.packetsOf(() => undefined, 30_000);
  expect(ofPage).toBeLessThan(50);
  expect(await home.packetsOf(() => home.press(3, false), 30_000)).toBeLessThan(ofPage + 10);
  end();
  expect(await home.packetsOf(() => home.pressAll(60), 30_000)).toBeLessThan(250);
  lose(home.building);
  expect(await home.packetsOf(() => home.pressAll(40), 30_000)).toBeLessThan(600);
});

test('whoever comes back to the app has each lamp asked once, one by one, as answers of all would fill the air', async () => {
  const home = await openHome(24);
  const {sendCommand} = home.stack;
  const end = ordersOf(home.driver()).watch([1, 2, 3, 4, 5, 6, 7, 8]);
  await pass(30_000);
  const asked: number[] = [];
  // Put in place after the first 30 s, so questions from the start do not count. Commands still go
  // out through the function that was taken before.
  home.stack.sendCommand = (...command) => {
    if (command[0] === meshOpcodes.G_ONOFF_GET) asked.push(command[1]);
    return sendCommand(...command);
  };
  home.go('background');
  await pass(1000);
  home.go('active');
  await pass(15_000);
  end();
  const others = Array.from({length: 16}, (_, place) => 9 + place);
  // Lamps 1 to 8 are left out because the page watches them. Comparing the sorted list with 9 to
  // 24 fails on a missing lamp as well as on one asked twice. The comparator is needed, as the
  // default order is that of text, with 10 before 9.
  expect(asked.filter((address) => address > 8).sort((one, other) => one - other)).toEqual(others);
});

test.each([
  ['a fifth of the messages is lost', lose, 5],
  ['the lamps are behind a slow relay', hideBehindRelay, 5],
  ['the lamps of a large house are', hideBehindRelay, 30],
] as const)('whoever obeys is not said to be offline, or not to have changed, though %s', async (_, trouble, lamps) => {
  const home = await openHome(lamps, trouble);
  const end = ordersOf(home.driver()).watch([1, 2, 3]);
  for (let count = 0; count < 100; count++) {
    // Two lamps take turns, and each is switched the other way at its next turn. With 5 lamps the
    // rounds go 5 on, 4 on, 5 off, 4 off, then again from the start.
    await timeOf(home.press(lamps - (count % 2), count % 4 < 2));
    await pass(2000);
  }
  end();
  expect(home.shown).toEqual([]);
});

test('a lamp on view that is heard no more is said to be out of reach, and shows as it was', async () => {
  const home = await openHome(20);
  const end = ordersOf(home.driver()).watch([1, 2, 3]);
  await timeOf(home.dim(2, 60));
  home.building.change(2, {isPowered: false});
  await pass(60_000);
  expect(home.online(2)).toMatchObject({isOnline: false, isOn: true, isSilent: true});
  expect(home.node(2).l).toBe(60);
  // The level changes while the lamp is away, so 30 instead of the old 60 proves that the lamp was
  // heard again.
  home.building.change(2, {isPowered: true, levels: [30, 30]});
  await pass(20_000);
  end();
  expect([home.online(2)?.isOn, home.node(2).l, home.node(2).tellsLevel]).toEqual([true, 30, true]);
});

test('what others switch shows on the page of groups too, and where one lamp has changed, others are looked at', async () => {
  const home = await openHome(20);
  const end = ordersOf(home.driver()).watch();
  await pass(60_000);
  const others = [4, 9, 14, 19];
  for (const address of others) home.building.change(address, {isOn: true});
  await pass(20_000);
  end();
  expect(others.map((address) => home.online(address)?.isOn)).toEqual([true, true, true, true]);
});

test('nobody waits for the last one of a crowd, and whoever has not obeyed is named later', async () => {
  const home = await openHome(1000);
  const dead = 205;
  home.building.change(dead, {isPowered: false});
  expect(await timeOf(home.pressFloor(50))).toBeLessThan(3500);
  expect(home.shown).toEqual([]);
  await pass(60_000);
  expect(home.shown).toMatchObject([{text1: home.node(dead).n, text2: 'Device offline'}]);
});

test('a lamp that fades by itself is told once, and nobody reads that it did not change', async () => {
  const home = await openHome(5);
  home.building.change(2, {fadeMs: 4000});
  const levels: unknown[] = [];
  for (const level of [80, 30]) {
    // The window of 5 s is longer than the fade of 4 s, so one fade is over before the next level
    // is set.
    expect(await home.packetsOf(() => home.dim(2, level), 5000)).toBeLessThanOrEqual(5);
    levels.push(home.node(2).l);
  }
  await timeOf(home.press(2, false));
  expect([levels, home.shown]).toEqual([[80, 30], []]);
});

test('at the edge of reach, where a message takes its time, the newest press stands behind none before it', async () => {
  const home = await openHome(5, (building) => {
    building.order({kind: 'refused', of: 'mtu'});
    building.setPhone({writeMs: 200});
  });
  for (const isOn of [true, false, true, false, true]) {
    // Not awaited, so presses come every 300 ms while earlier ones may still be on their way.
    void home.press(4, isOn);
    await pass(300);
  }
  await pass(1200);
  expect(home.building.device(4).isOn).toBe(true);
  await pass(10_000);
  // Looked at again after 10 s, because an older "off" that arrives late would undo the last
  // press.
  expect([home.building.device(4).isOn, home.shown]).toEqual([true, []]);
});

test('a lamp without power soon reads as offline, also in a large house, where nothing else fills the air', async () => {
  const home = await openHome(60);
  home.building.change(4, {isPowered: false});
  expect(await timeOf(home.press(4, true))).toBeLessThan(5000);
  expect(home.shown).toMatchObject([{text1: home.node(4).n, text2: 'Device offline'}]);
});

test('a lamp that has obeyed the next press is not named with those of the press before that have failed', async () => {
  const home = await openHome(30);
  for (const address of [5, 6]) home.building.change(address, {isPowered: false});
  void home.pressAll(40);
  const silent = () => [5, 6].filter((address) => home.online(address)?.isSilent);
  // Stops at the first lamp found silent, while the other is still undecided; the rest of the test
  // needs that gap to bring the first one back in time.
  while (!silent().length) await pass(50);
  const [first, ...others] = silent();
  expect(others).toEqual([]);
  home.building.change(first, {isPowered: true});
  void home.press(first, true);
  await pass(30_000);
  // The addresses 5 and 6 add up to 11, so `11 - first` is the other lamp: 6 when 5 was silent
  // first.
  expect(home.shown).toMatchObject([{text1: home.node(11 - first).n, text2: 'Device offline'}]);
});
