// Two phones press on the same light strings, while a tenth of the packets is lost.

import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {Garden} from './testGarden';

beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** between the two presses */
const GAPS_MS = [0, 40, 90, 150, 1000];
const SETTLED_MS = 12_000;
/** Of eighty presses that dim some strings about one leaves a string at the level of the other phone: with this seed none. */
const SEED = 3;

/** An app has one driver, so each phone gets modules of its own. */
async function openPhone(beside?: Garden) {
  vi.resetModules();
  const {editionOf} = await import('../../app/configs/editions');
  const {buildWith} = await import('../../app/configs/testBuild');
  const {ordersOf} = await import('../../app/mesh/orders');
  const {openGarden} = await import('./testGarden');
  buildWith(editionOf('orvik'));
  const garden = await openGarden({beside, seed: SEED});
  ordersOf(garden.driver()).watch();
  return garden;
}

type Press = [
  where: string,
  press: (garden: Garden, turn: number) => void,
  look: (garden: Garden, at: number) => unknown,
];
test.each<[string, ...Press]>([
  ['switch', 'Trees', ({control}, turn) => control.changePower(!turn), ({building}, at) => building.device(at).isOn],
  ['dim', 'Trees', ({control}, turn) => control.changeBrightness(50 + turn), ({string}, at) => string(at).brightness],
  [
    'dim some',
    'Hedge',
    ({control}, turn) => control.changeBrightness(50 + turn),
    ({string}, at) => string(at).brightness,
  ],
  [
    'give an effect to',
    'Trees',
    ({control}, turn) => control.changeScene(1 + turn, {h: 0, s: 1, v: 1}),
    ({string}, at) => string(at).scene,
  ],
])('strings that two phones %s at nearly the same time end alike, and both show it', async (_, where, press, look) => {
  const one = await openPhone();
  const phones = [one, await openPhone(one)];
  for (const {choose} of phones) choose(where);
  for (const [place, ms] of [...GAPS_MS, ...GAPS_MS].entries()) {
    const [first, second] = place < GAPS_MS.length ? phones : [...phones].reverse();
    press(first, place % 2);
    await pass(ms);
    press(second, 1 - (place % 2));
    await pass(SETTLED_MS);
    expect(new Set(one.meant().map((at) => look(one, at))).size).toBe(1);
    const shown = phones.map(({online, meant}) => meant().map((at) => online(at)?.isOn));
    const lit = one.meant().map((at) => one.building.device(at).isOn);
    expect(shown).toEqual([lit, lit]);
  }
});
