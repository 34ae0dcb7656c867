import {expect, test, vi} from 'vitest';
import {createTurns} from './turns';

const lasting = (ms: number, isGood = true) =>
  new Promise<void>((made, failed) => setTimeout(isGood ? made : failed, ms));

test.each<[string, number, (turns: ReturnType<typeof createTurns>) => Promise<unknown>]>([
  ['a link that is made', 300, ({connecting}) => connecting(lasting(300))],
  ['a link that fails', 6000, ({connecting}) => connecting(lasting(6000, false))],
  ['the end of a link', 10_010, ({disconnecting}) => disconnecting(lasting(10))],
  ['the end of a link that was none', 10, ({disconnecting}) => disconnecting(lasting(10, false))],
])('a scan has its turn after %s, and waits for none that comes later', async (_, ms, link) => {
  vi.useFakeTimers();
  const turns = createTurns();
  const began = vi.fn();
  link(turns).catch(() => undefined);
  turns.next().then(began);
  turns.connecting(lasting(60_000));
  await vi.advanceTimersByTimeAsync(ms - 1);
  expect(began).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(began).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});
