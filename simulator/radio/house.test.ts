// The phone is carried through a house and its garden, and whoever takes it out presses.

import {expect, test} from 'vitest';
import {live, type walks} from './testHouse';

test.each<[keyof typeof walks, number]>([
  ['out of the pocket in another room', 22],
  ['pressed in vain from the garden, then again at the door', 1],
])('%s: every press reaches its lamp, and nobody reads of a failure', async (walk, firstSeed) => {
  for (let seed = firstSeed; seed < firstSeed + 5; seed++) {
    const {ms, failures} = await live(walk, {lamps: 24, seed});
    expect([seed, ms, failures]).toEqual([seed, expect.any(Number), []]);
  }
});
