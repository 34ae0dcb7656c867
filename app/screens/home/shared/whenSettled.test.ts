/*
 * Checks on fake timers that `whenSettled` stops waiting for a command whose promise never
 * settles.
 */
import {expect, test, vi} from 'vitest';
import {whenSettled} from './whenSettled';
import {createWishes} from './wishes';

test('a lamp that does not answer keeps nobody from the page for longer than a moment', async () => {
  vi.useFakeTimers();
  const wishes = createWishes<{level: number}>();
  wishes.ask('a', {level: 5}, {isAtOnce: true, send: () => new Promise(() => undefined)});
  let isWaiting = false;
  const showWaiting = (isNow: boolean) => {
    isWaiting = isNow;
  };
  void whenSettled({wishes, key: 'a', showWaiting});
  expect(isWaiting).toBe(true);
  // The race ends at 3000 ms and 100 ms more pass for drawing, so 3500 covers both.
  await vi.advanceTimersByTimeAsync(3500);
  expect(isWaiting).toBe(false);
  vi.useRealTimers();
});
