// The phone is carried through a house and its garden, and whoever takes it out presses.

import {expect, test} from 'vitest';
import {live, type walks} from './testHouse';

test.each<[keyof typeof walks, number, number]>([
  ['out of the pocket in another room', 24, 22],
  ['out of the pocket in another room', 100, 20],
  ['pressed in vain from the garden, then again at the door', 24, 1],
  ['back from the garden, still linked to the lamp there', 60, 7],
])('%s, with %i lamps: every press reaches its lamp, and nobody reads of a failure', async (walk, lamps, firstSeed) => {
  for (let seed = firstSeed; seed < firstSeed + 5; seed++) {
    const {ms, failures} = await live(walk, {lamps, seed});
    expect([seed, ms, failures]).toEqual([seed, expect.any(Number), []]);
  }
});
