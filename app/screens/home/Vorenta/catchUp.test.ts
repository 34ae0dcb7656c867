/*
 * Lets a gateway come and go for five minutes under fake time and checks that readings stay rare,
 * yet one still follows the last change.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {createCatchUp} from './catchUp';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('does not ask the server all the time for a gateway that comes and goes, and knows at last how it is', () => {
  const read = vi.fn();
  const {missed} = createCatchUp(read);
  vi.advanceTimersByTime(60_000);
  missed(0);
  vi.advanceTimersByTime(1000);
  expect(read).toHaveBeenCalledTimes(1);
  for (let second = 0; second < 300; second += 2) {
    missed(0);
    vi.advanceTimersByTime(2000);
  }
  const before = read.mock.calls.length;
  // Four readings a minute make about 20 in 300 seconds; the rest is leeway for the start.
  expect(before).toBeLessThanOrEqual(24);
  missed(0);
  vi.advanceTimersByTime(60_000);
  expect(read).toHaveBeenCalledTimes(before + 1);
});
