import {afterEach, expect, test, vi} from 'vitest';
import {uptime} from './uptime';

afterEach(() => void vi.useRealTimers());

test.each([
  ['the clock is set back by an hour', -3_600_000, 0],
  ['the phone sleeps for an hour, while only the time of day goes on', 3_600_000, 3_600_000],
])('time passes when %s', (_, jump, counted) => {
  vi.useFakeTimers();
  uptime();
  // A clock that is a little ahead counts neither now nor with the next jump.
  vi.setSystemTime(Date.now() + 600);
  const start = uptime();
  vi.advanceTimersByTime(500);
  vi.setSystemTime(Date.now() + jump);
  expect(uptime() - start).toBe(500 + counted);
  vi.advanceTimersByTime(250);
  expect(uptime() - start).toBe(750 + counted);
});
