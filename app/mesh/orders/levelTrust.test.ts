/*
 * Feeds right and wrong levels to a fresh trust, and checks whether the lamp is still believed or
 * worth asking.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {createLevelTrust} from './levelTrust';

const unknown = {tellsLevel: () => undefined, learned: () => undefined, isMixed: () => false};
afterEach(() => void vi.useRealTimers());

test.each([
  ['has told three times what it was told is believed, whoever changes it right after the next orders', 3, true],
  ['has told it once may mean something else by its level', 1, false],
])('a lamp that %s', (_, proofs, isSound) => {
  const trust = createLevelTrust(() => unknown);
  // Three proofs reach 3, after which five wrong levels stop at 0; after a single proof they go
  // down to -3.
  for (const step of [...Array<1>(proofs).fill(1), ...Array<-1>(5).fill(-1)]) trust.learn(1, false, step);
  expect(trust.isSound(1)).toBe(isSound);
});

test('a lamp that bad air has made look wrong is asked again after a while, and believed once it tells what it was told', () => {
  vi.useFakeTimers();
  const trust = createLevelTrust(() => unknown);
  for (let count = 0; count < 3; count++) trust.learn(1, false, -1);
  expect(trust.isOpen(1)).toBe(false);
  vi.advanceTimersByTime(61_000);
  expect(trust.isOpen(1)).toBe(true);
  // One right level counts from 0, not from -3, so trust is 1 at once.
  trust.learn(1, false, 1);
  expect(trust.isSound(1)).toBe(true);
});
