/*
 * Measures with fake timers, to the millisecond, how long `next()` holds a scan back behind a link
 * or the end of one, and checks that no outcome of a link is kept.
 */
import {expect, test, vi} from 'vitest';
import {createTurns} from './turns';

const lasting = (ms: number, isGood = true) =>
  new Promise<void>((made, failed) => setTimeout(isGood ? made : failed, ms));

/** The phone ends the link after so many ms, or does not say. */
const endsAfter = (ms?: number) => {
  // The rows call this inside the test, when the fake clock already runs, so the end is counted on
  // that clock.
  const end = Date.now() + (ms ?? 0);
  return async () => {
    if (ms === undefined) throw new Error('no answer');
    return Date.now() < end;
  };
};

// The 310 comes from 10 ms for the call and a look every 100 ms: at 10, 110 and 210 the link still
// stands, at 310 its 300 ms are over. Where the end never shows, it is 10 ms and the longest wait
// of 10,000.
test.each<[string, number, (turns: ReturnType<typeof createTurns>) => Promise<unknown>]>([
  ['a link that is made', 300, ({connecting}) => connecting(lasting(300))],
  ['a link that fails', 6000, ({connecting}) => connecting(lasting(6000, false))],
  ['the end of a link', 310, ({disconnecting}) => disconnecting(lasting(10), endsAfter(300))],
  [
    'the end of a link to a lamp that is gone',
    10_010,
    ({disconnecting}) => disconnecting(lasting(10), endsAfter(60_000)),
  ],
  [
    'the end of a link of which the phone says nothing',
    10_010,
    ({disconnecting}) => disconnecting(lasting(10), endsAfter()),
  ],
  ['the end of a link that was none', 10, ({disconnecting}) => disconnecting(lasting(10, false), endsAfter(300))],
])('a scan has its turn after %s, and waits for none that comes later', async (_, ms, link) => {
  vi.useFakeTimers();
  const turns = createTurns();
  const began = vi.fn();
  link(turns).catch(() => undefined);
  turns.next().then(began);
  // Begun after `next()` was called, so its minute must not count.
  turns.connecting(lasting(60_000));
  await vi.advanceTimersByTimeAsync(ms - 1);
  expect(began).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(began).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});

test('of links that were made nothing is kept', async () => {
  const turns = createTurns();
  await turns.connecting(Promise.resolve({id: 'A4:C1:38:00:10:01'}));
  expect(await turns.next()).toBeUndefined();
});
