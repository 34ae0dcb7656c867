import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {debounced} from './debounced';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Times at which it ran, of calls every 100 ms for as long as said. */
function runsOf(pace: Parameters<typeof debounced>[1], callsForMs: number): number[] {
  const begin = Date.now();
  const runs: number[] = [];
  const call = debounced(() => runs.push(Date.now() - begin), pace);
  for (let ms = 0; ms <= callsForMs; ms += 100) {
    call();
    vi.advanceTimersByTime(100);
  }
  vi.runAllTimers();
  return runs;
}

it.each([
  {what: 'once after the last call', pace: {quietMs: 500}, callsForMs: 300, runs: [800]},
  {what: 'now and then while calls go on', pace: {quietMs: 500, mostMs: 1000}, callsForMs: 1500, runs: [1000, 2000]},
  {
    what: 'at once, and again for what followed',
    pace: {quietMs: 500, isLeading: true},
    callsForMs: 300,
    runs: [0, 800],
  },
  {what: 'at once alone', pace: {quietMs: 500, isLeading: true}, callsForMs: 0, runs: [0]},
])('runs $what', ({pace, callsForMs, runs}) => {
  expect(runsOf(pace, callsForMs)).toEqual(runs);
});
