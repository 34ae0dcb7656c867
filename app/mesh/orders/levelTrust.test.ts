import {expect, test} from 'vitest';
import {createLevelTrust} from './levelTrust';

test.each([
  ['has told three times what it was told is believed, whoever changes it right after the next orders', 3, true],
  ['has told it once may mean something else by its level', 1, false],
])('a lamp that %s', (_, proofs, isSound) => {
  const trust = createLevelTrust(() => ({tellsLevel: () => undefined, learned: () => undefined, isMixed: () => false}));
  for (const step of [...Array<1>(proofs).fill(1), ...Array<-1>(5).fill(-1)]) trust.learn(1, false, step);
  expect(trust.isSound(1)).toBe(isSound);
});
