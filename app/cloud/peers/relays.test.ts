/*
 * Checks the plain rules by which relays are learned, replaced and tried again, on small lists and
 * without a node.
 */
import {expect, test} from 'vitest';
import {learnRelay, mayTry, newRelayIn} from './relays';

test('the first relay that nobody knows yet is learned from how others are connected', () => {
  const peers = [
    {peer: 'known', addr: '/ip4/1.2.3.4/tcp/1'},
    {peer: 'new', addr: '/ip4/1.2.3.5/tcp/1'},
    {peer: 'ann', addr: '/p2p/known/p2p-circuit'},
    {peer: 'bob', addr: '/p2p/gone/p2p-circuit'},
    {peer: 'cleo', addr: '/p2p/new/p2p-circuit'},
  ];
  // The relay of ann is known already and the one of bob is no peer in the list, so the search
  // goes on to cleo.
  expect(newRelayIn(peers, new Set(['known']))).toBe('new');
  expect(newRelayIn(peers, new Set(['known', 'new']))).toBeUndefined();
});

test('four relays are learned; after that one gives its place when it has failed ten times', () => {
  const relays = (...counts: number[]) => counts.map((connectFailCount, i) => ({peer: `r${i}`, connectFailCount}));
  const entry = {peer: 'new', connectFailCount: 0};
  expect(learnRelay(relays(0, 0, 0), 'new')).toEqual({list: [...relays(0, 0, 0), entry]});
  expect(learnRelay(relays(9, 9, 9, 9), 'new')).toBeUndefined();
  // r1 with 12 is the first in the list to have reached 10. r2 has reached it too but stays, as
  // one place is given up at a time.
  const [first, , , last] = relays(9, 12, 10, 0);
  expect(learnRelay(relays(9, 12, 10, 0), 'new')).toEqual({
    list: [first, entry, {peer: 'r2', connectFailCount: 10}, last],
    replaced: 'r1',
  });
});

// Up to 50 failures fewer than 10 may be added in a run, above that fewer than 2: 62 - 60 = 2 is
// too many.
test.each([
  [5, 5, true],
  [14, 5, true],
  [15, 5, false],
  [61, 60, true],
  [62, 60, false],
  [99, undefined, true],
])('a relay with %i failures that began with %s may be tried: %s', (connectFailCount, atStart, may) => {
  expect(mayTry({peer: 'r', connectFailCount}, atStart)).toBe(may);
});
