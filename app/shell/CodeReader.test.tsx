/*
 * Feeds codes by hand to a `CodeReader` through a replaced code source, under fake timers. It
 * shows that a refused code stays ignored while it is seen again and again, and is asked about
 * once more after a long enough gap.
 */
import {act} from 'react';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {drawing} from '../../tools/drawing';
import {provide} from '../platform/backing';
import {CodeReader} from './CodeReader';

const page = await drawing();
beforeEach(() => void vi.useFakeTimers());
afterEach(async () => {
  await page.draw();
  vi.useRealTimers();
});

test('a code that was refused is read again only after it has left the view', async () => {
  let seen: (text: string) => void = () => undefined;
  const end = provide({
    codeSource: (report) => {
      seen = report;
      return () => undefined;
    },
  });
  // Refuses every code, but only after ten seconds.
  const onCode = vi.fn(() => new Promise<boolean>((resolve) => setTimeout(resolve, 10_000, false)));
  await page.draw(<CodeReader onCode={onCode} />);
  const look = (ms: number) =>
    act(async () => {
      seen('code');
      await vi.advanceTimersByTimeAsync(ms);
    });
  await look(10_000);
  // Five seconds in all, yet each look comes 500 ms after the one before and renews the time, so
  // the gap never reaches the reader's 2000 ms.
  for (let i = 0; i < 10; i++) await look(500);
  expect(onCode).toHaveBeenCalledTimes(1);
  await act(() => vi.advanceTimersByTimeAsync(3000));
  await look(0);
  expect(onCode).toHaveBeenCalledTimes(2);
  end();
});
