// Two phones press on the same lamps of a house, while some of the packets are lost.

import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {openApart} from './testApart';
import type {House} from './testHouse';

// Time moves only when a test advances it, so the gaps between presses are exact and long waits
// pass quickly.
beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** between the two presses */
const GAPS_MS = [0, 50, 100, 200, 350, 700, 1500];
/** After so long the last press holds. */
const CLEAR_MS = 300;
const SETTLED_MS = 15_000;
const LAMPS = 24;
const ROOM = 'Floor 2';
/**
 * Addresses go round four floors, so Floor 2 has every fourth one from 2; among 24 lamps that ends
 * with 22. The list has to fit LAMPS.
 */
const IN_ROOM = [2, 6, 10, 14, 18, 22];

/**
 * The second phone is given the first one's house as beside, and so presses on the same lamps.
 */
const openPhone = (lost: number, beside?: House, lamps = LAMPS, outside = 0) =>
  openApart({lamps, seed: 1, lost, outside, beside});

type Press = (house: House, isOn: boolean) => Promise<unknown>;
const room: Press = ({switchGroup}, isOn) => switchGroup(ROOM, isOn);
const lamp: Press = (house, isOn) => house.switch(IN_ROOM[3], isOn);

// The list of numbers holds the lamps that both presses address; most is how many of the 14 turns
// may end wrong.
test.each<[string, Press, Press, number[], lost: number, most: number]>([
  ['a room', room, room, IN_ROOM, 0.05, 1],
  // A phone that does not hear what its own lamp was told takes it for disobedient, and tells it again.
  ['a room and a lamp of it', room, lamp, [IN_ROOM[3]], 0.01, 2],
])(
  'two phones switch %s otherwise at nearly the same time: no lamp is left behind',
  async (_, press, pressNext, meant, lost, most) => {
    const one = await openPhone(lost);
    const phones = [one, await openPhone(lost, one)];
    await pass(30_000);
    // Lamps that only the first press addresses. Two room presses leave none, and the check on
    // them then holds by itself.
    const others = IN_ROOM.filter((address) => !meant.includes(address));
    const wrong: [turn: number, ms: number][] = [];
    // Seven gaps, run twice with the phones swapped. As seven is odd, each gap also meets the
    // opposite command: 0 ms comes in turn 0 with off first, in turn 7 with on first.
    for (const [turn, ms] of [...GAPS_MS, ...GAPS_MS].entries()) {
      const [first, second] = turn < GAPS_MS.length ? phones : [...phones].reverse();
      const isOn = turn % 2 > 0;
      // Not awaited, since the second press has to come while the first may still be under way.
      void press(first, isOn);
      await pass(ms);
      void pressNext(second, !isOn);
      await pass(SETTLED_MS);
      const areAll = (addresses: number[], wanted: boolean) =>
        addresses.every((address) => one.building.device(address).isOn === wanted);
      // At a gap of 200 ms either press may win, as long as the meant lamps agree; from 350 ms on
      // it must be the second.
      const isSettled = areAll(meant, !isOn) || (ms < CLEAR_MS && areAll(meant, isOn));
      if (!isSettled || !areAll(others, isOn)) wrong.push([turn, ms]);
    }
    // Now and then too much of what was said last is lost.
    expect(wrong.slice(most)).toEqual([]);
  },
);

test('a room that two phones have switched at the same time is not left mixed when a lamp of it is pressed next', async () => {
  const one = await openPhone(0.05);
  const phones = [one, await openPhone(0.05, one)];
  await pass(30_000);
  const [next, ...others] = IN_ROOM;
  const mixed: number[] = [];
  for (let turn = 0; turn < 4; turn++) {
    const [first, second] = turn % 2 ? phones : [...phones].reverse();
    // Turns 0 and 1 begin with off, 2 and 3 with on, so each phone goes first once with each.
    const isOn = turn > 1;
    void room(first, isOn);
    await pass(50);
    void room(second, !isOn);
    await pass(400);
    void first.switch(next, !isOn);
    await pass(SETTLED_MS);
    // The five other lamps may follow either room press, but two different states among them count
    // as mixed.
    if (new Set(others.map((address) => one.building.device(address).isOn)).size > 1) mixed.push(turn);
  }
  expect(mixed).toEqual([]);
});

test('answers that stand in line behind what two phones say are no reason to look for other links', async () => {
  const one = await openPhone(0.1, undefined, 60);
  const phones = [one, await openPhone(0.1, one, 60)];
  await pass(30_000);
  const links = () => phones.map(({device}) => device().connectMeshAddress);
  const before = links();
  for (let turn = 0; turn < 4; turn++) {
    const floor = `Floor ${turn + 1}`;
    const [first, second] = turn % 2 ? phones : [...phones].reverse();
    void first.switchGroup(floor, false);
    await pass(1500);
    void second.switchGroup(floor, true);
    await pass(SETTLED_MS);
  }
  expect(links()).toEqual(before);
});

test('what one phone has told a room from the door does not undo what the other one tells it later', async () => {
  const one = await openPhone(0.1, undefined, 60, 1);
  const two = await openPhone(0.1, one, 60);
  two.walk(2);
  const {devices} = one.building.state;
  const left: number[] = [];
  for (let run = 0; run < 6; run++) {
    one.walk(2);
    await pass(45_000);
    one.walk(-1);
    for (const floor of [1, 2, 3, 4]) {
      void one.switchGroup(`Floor ${floor}`, true);
      await pass(400);
    }
    await pass(12_000);
    // 20, 27, 34 and so on up to 55: no run repeats a level, so a lamp left at an earlier one is
    // counted.
    const level = 20 + 7 * run;
    void two.dimGroup('Floor 4', level);
    await pass(25_000);
    const room = devices.filter((_, index) => index % 4 === 3);
    left.push(room.filter(({isOn, levels}) => !isOn || Math.max(...levels) !== level).length);
  }
  expect(left).toEqual(left.map(() => 0));
});
