/*
 * Checks how long toasts stay and which host draws them, using hosts that write each call into a
 * list. The places for toasts belong to the module and outlive a test, so each test ends its hosts
 * and leaves nothing shown.
 */
import {expect, test, vi} from 'vitest';
import {toasts} from '.';

test('what comes while another app is in front has its time when this one is back', () => {
  vi.useFakeTimers();
  const told: (string | undefined)[] = [];
  const endHost = toasts.host({overlay: (toast) => told.push(toast?.text1)});
  toasts.setAway(true);
  toasts.show({type: 'centerText', text1: 'done'});
  vi.advanceTimersByTime(60_000);
  toasts.setAway(false);
  // The usual 2000 ms start with setAway(false): after 1900 the toast still stands, after 2100 it
  // is gone.
  vi.advanceTimersByTime(1900);
  expect(told.at(-1)).toBe('done');
  vi.advanceTimersByTime(200);
  expect(told.at(-1)).toBeUndefined();
  endHost();
  vi.useRealTimers();
});

test('why a dialog could not close is gone when it has closed', () => {
  const told: (string | undefined)[] = [];
  const endPage = toasts.host({overlay: (toast) => told.push(toast?.text1)});
  const endDialog = toasts.host({overlay: () => undefined});
  toasts.show({type: 'centerText', text1: 'The name is empty', isOfWindow: true});
  endDialog();
  expect(told.at(-1)).toBeUndefined();
  endPage();
});

test('a toast waits for the first host, and moves to the newest for the rest of its time', () => {
  vi.useFakeTimers();
  toasts.show({type: 'centerText', text1: 'early', visibilityTime: 1000});
  // No timer runs without a host, so these 5000 ms take nothing from the toast's 1000.
  vi.advanceTimersByTime(5000);
  const told: [string, string?][] = [];
  const host = (name: string) => toasts.host({overlay: (toast) => told.push([name, toast?.text1])});
  const endPage = host('page');
  vi.advanceTimersByTime(600);
  const endDialog = host('dialog');
  // 600 and 600 pass the 1000 ms: the move to the dialog has not started the time anew.
  vi.advanceTimersByTime(600);
  toasts.show({type: 'centerText', text1: 'late'});
  endDialog();
  toasts.hide();
  expect(told).toEqual([
    ['page', 'early'],
    ['page', undefined],
    ['dialog', 'early'],
    ['dialog', undefined],
    ['dialog', 'late'],
    ['page', 'late'],
    ['page', undefined],
  ]);
  endPage();
  vi.useRealTimers();
});
