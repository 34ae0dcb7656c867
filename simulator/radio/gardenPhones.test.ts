// Two phones press on the same light strings, while a tenth of the packets is lost.

import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {type Garden, timesUntil} from './testGarden';

// The fake clock has to run before a phone is opened, so that its timers and dates come from it.
// Each test starts at the same time of day.
beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** between the two presses */
const GAPS_MS = [0, 40, 90, 150, 500, 1000];
/** After so long it is clear to both which press was the last. */
const CLEAR_MS = 500;
/**
 * Time for both phones to finish repeating and asking before the strings are looked at.
 */
const SETTLED_MS = 12_000;

/** An app has one driver, so each phone gets modules of its own. */
async function openPhone(beside?: Garden, seed = 1) {
  // Makes the imports below load fresh copies, which is why they are dynamic and come after it.
  // With static imports both phones would share one driver.
  vi.resetModules();
  const {editionOf} = await import('../../app/configs/editions');
  const {buildWith} = await import('../../app/configs/testBuild');
  const {ordersOf} = await import('../../app/mesh/orders');
  const {openGarden} = await import('./testGarden');
  buildWith(editionOf('orvik'));
  const garden = await openGarden({beside, seed});
  // Without this the phone's orders are not watched here, and the tests below have both phones
  // follow each other's presses.
  ordersOf(garden.driver()).watch();
  return garden;
}

/**
 * Without an address the whole group is meant, with one a single string of it.
 */
type Where = [group: string, address?: number];
/**
 * The turn is 0 or 1 and picks one of two opposite presses; the looks at the same index say what a
 * string then shows.
 */
type Kind = [
  press: (garden: Garden, turn: number) => void,
  look: (garden: Garden, at: number) => unknown,
  /** what each turn makes of it */
  looks: readonly unknown[],
];
/**
 * Turn 0 switches on and turn 1 off, hence the negation.
 */
const power: Kind = [
  ({control}, turn) => control.changePower(!turn),
  ({building}, at) => building.device(at).isOn,
  [true, false],
];
/**
 * The string keeps its own scale, on which 50 percent is 49 and 100 percent is 255.
 */
const level: Kind = [
  ({control}, turn) => control.changeBrightness([50, 100][turn]),
  ({string}, at) => string(at).brightness,
  [49, 255],
];
const effect: Kind = [
  ({control}, turn) => control.changeScene(1 + turn, {h: 0, s: 1, v: 1}),
  ({string}, at) => string(at).scene,
  [1, 2],
];

// Of about a thousand such pairs one ends otherwise, with whatever seed: too much of what was said last is lost.
test.each<[string, Kind, Where, Where]>([
  ['switch all', power, ['Trees'], ['Trees']],
  ['dim all', level, ['Trees'], ['Trees']],
  ['dim some', level, ['Hedge'], ['Hedge']],
  ['give an effect to all', effect, ['Trees'], ['Trees']],
  ['switch all and one', power, ['Trees'], ['Trees', 7]],
  ['dim all and one', level, ['Trees'], ['Trees', 7]],
  ['dim some and one', level, ['Hedge'], ['Trees', 2]],
  ['give an effect to all and one', effect, ['Trees'], ['Trees', 7]],
])(
  'when two phones %s at nearly the same time, strings that both mean end alike, the others obey, and both show it',
  async (_, [press, look, looks], ...wheres) => {
    const one = await openPhone();
    const phones = [one, await openPhone(one)];
    // Goes through the gaps twice, the second time with the phones swapped. As there are six gaps,
    // each meets the same turn in both halves: places 1 and 7 both have 40 ms and turn 1.
    for (const [place, ms] of [...GAPS_MS, ...GAPS_MS].entries()) {
      const [first, second] = place < GAPS_MS.length ? phones : [...phones].reverse();
      const turn = place % 2;
      first.choose(...wheres[0]);
      press(first, turn);
      await pass(ms);
      second.choose(...wheres[1]);
      // The opposite of the first press, so the result tells which of the two has won.
      press(second, 1 - turn);
      await pass(SETTLED_MS);
      // In each row of the table the second phone means the same strings as the first or fewer, so
      // these are the ones that both have pressed.
      const ends = new Set(second.meant().map((at) => look(one, at)));
      expect(ends.size).toBe(1);
      // With shorter gaps either press may win, as long as all strings agree. From 500 ms on it
      // has to be the later one.
      if (ms >= CLEAR_MS) expect(ends).toContain(looks[1 - turn]);
      // Strings that only the first phone meant must keep its press. The list is empty where both
      // mean the same.
      const others = first.meant().filter((at) => !second.meant().includes(at));
      expect(others.map((at) => look(one, at))).toEqual(others.map(() => looks[turn]));
      const lit = one.strings.map((at) => one.building.device(at).isOn);
      // Both screens are compared with the devices, so two phones that agree on something wrong
      // still fail.
      expect(phones.map(({online}) => one.strings.map((at) => online(at)?.isOn))).toEqual([lit, lit]);
    }
  },
);

test('a string without power that one phone waits for does not keep its screen from following the other phone', async () => {
  const one = await openPhone();
  const other = await openPhone(one);
  one.building.change(8, {isPowered: false});
  // Of the five sorted times the middle one counts, so up to two slow rounds are allowed.
  const times: number[] = [];
  for (const turn of [1, 0, 1, 0, 1]) {
    one.choose('Trees');
    // This includes string 8, so the first phone is still waiting for an answer when the other one
    // presses 2.5 s later.
    one.control.changeBrightness([50, 100][turn]);
    await pass(2500);
    other.choose('Trees', 3);
    other.control.changePower(!!turn);
    // A screen that does not follow within the limit counts as the full 12 s.
    const [ms = SETTLED_MS] = await timesUntil([3], (at) => one.online(at)?.isOn === !!turn, SETTLED_MS);
    times.push(ms);
    await pass(SETTLED_MS);
  }
  // One answer or another is lost.
  expect(times.sort((a, b) => a - b)[2]).toBeLessThan(4000);
});

test.each([1, 2, 3])('a scene follows on that of another phone which still says it, with seed %i', async (seed) => {
  const one = await openPhone(undefined, seed);
  const phones = [one, await openPhone(one, seed)];
  for (const ms of [600, 900, 1500, 2500]) {
    for (const [turn, {choose, control, scene, strings}] of phones.entries()) {
      choose('Trees');
      // Neighbours get opposite parts and the second phone swaps them: string 4 gets 50 with scene
      // 1 from the first phone, then 100 with scene 2 from the second.
      const part = (at: number) => ({b: [50, 100][(at + turn) % 2], m: 1 + ((at + turn) % 2)});
      void control.playProgram(scene(strings, part));
      // After the first phone only the short gap passes, so its scene is still being said when the
      // second starts; after the second all may settle.
      await pass(turn ? SETTLED_MS : ms);
    }
    // The second phone's scene must stand: even strings at 100, which is 255, and odd ones at 50,
    // which is 49.
    const shown = one.strings.map((at) => one.string(at).brightness);
    expect(shown).toEqual(one.strings.map((at) => [255, 49][at % 2]));
  }
});

test.each([1, 2, 3, 4, 5])('what is dimmed stays so after a scene of another phone, with seed %i', async (seed) => {
  const one = await openPhone(undefined, seed);
  const other = await openPhone(one, seed);
  for (const phone of [one, other]) phone.choose('Trees');
  for (const ms of [700, 800, 900, 1000, 1100, 1200, 1300]) {
    // Not awaited, so that the dimming falls into the scene. A late repetition of the scene would
    // bring a string back to 49.
    void one.control.playProgram(one.scene(one.strings, () => ({b: 50, m: 1})));
    await pass(ms);
    other.control.changeBrightness(100);
    await pass(SETTLED_MS);
    expect(one.strings.map((at) => one.string(at).brightness)).toEqual(one.strings.map(() => 255));
  }
});
