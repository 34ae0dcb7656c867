import {expect, test, vi} from 'vitest';
import {createTurns} from './turns';

test('a scan has its turn when the links before it are made, or the phone has given them up', async () => {
  vi.useFakeTimers();
  const turns = createTurns();
  const began = vi.fn();
  const isNextAfter = async (ms: number) => {
    began.mockClear();
    turns.afterwards(began);
    await vi.advanceTimersByTimeAsync(ms - 1);
    const isEarly = began.mock.calls.length > 0;
    await vi.advanceTimersByTimeAsync(1);
    return !isEarly && began.mock.calls.length === 1;
  };
  turns.afterwards(began);
  expect(began).toHaveBeenCalledTimes(1);
  turns.connecting(new Promise<void>((made) => setTimeout(made, 300)));
  expect(await isNextAfter(300)).toBe(true);
  turns.connecting(new Promise((_, failed) => setTimeout(failed, 6000))).catch(() => undefined);
  expect(await isNextAfter(16_000)).toBe(true);
  turns.ending();
  expect(await isNextAfter(10_000)).toBe(true);
  vi.useRealTimers();
});
