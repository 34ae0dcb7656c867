/*
 * Runs the storage middleware on fake timers against a store that refuses writes, to show that a
 * return to the foreground retries at once and replaces the waiting timer.
 */
import {expect, test, vi} from 'vitest';
import {provide} from '../../platform/backing';
import type {AppState} from '../../platform/device/types';

let change = (_: AppState) => {};
provide({
  alerts: {alert: () => undefined},
  device: {
    onAppState(handler) {
      change = handler;
      return () => undefined;
    },
  },
});
/**
 * Static imports would run before `provide`, so the middleware is imported here.
 */
const {storageSyncMiddleware} = await import('./storageSync.ts');

test('what a full phone has not taken is stored as soon as the user is back from making room', async () => {
  vi.useFakeTimers();
  let isFull = true;
  const stored: unknown[] = [];
  const setItem = async (_: string, value: unknown) => {
    if (isFull) throw new Error('database or disk is full');
    stored.push(value);
  };
  const api = {dispatch: (action: unknown) => action, getState: () => ({device: 'networks'})};
  const dispatch = storageSyncMiddleware({setItem})(api as never)((action) => action);
  dispatch({type: 'SYNC_REDUCER_TO_ASYNC_STORAGE', payload: 'device', meta: {rejected: () => undefined}});
  // Attempts fail after 0, 1, 6 and 36 s; the next is due at 156 s, so the 10 ms below can only
  // catch the retry made on return.
  await vi.advanceTimersByTimeAsync(40_000);
  isFull = false;
  change('background');
  change('active');
  await vi.advanceTimersByTimeAsync(10);
  expect(stored).toEqual(['networks']);
  // Longer than the 120 s delay, so a timer left running would store the slice twice.
  await vi.advanceTimersByTimeAsync(300_000);
  expect(stored).toHaveLength(1);
  vi.useRealTimers();
});
