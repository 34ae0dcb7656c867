// For tests: behind another app the timers of this one stand still. Those of the phone itself and of the lamps go on.

import {afterEach} from 'vitest';
import {device as phone} from '../platform/device';

const isOfApp = (caller = '') => /\/app\/(?!platform\/)/.test(caller);

let end: (() => void) | undefined;
afterEach(() => end?.());

/** To be called when the phone is there, and its clock is that of the test. */
export function letTimersStandStill(): void {
  const {setTimeout, clearTimeout} = globalThis;
  let isStill = false;
  /** what was due meanwhile */
  const held = new Map<unknown, () => void>();
  const endWatch = phone.onStandstill((now) => {
    isStill = now;
    if (isStill) return;
    for (const [timer, run] of held) if (held.delete(timer)) run();
  });
  const own = (work: (...args: unknown[]) => void, ms?: number, ...args: unknown[]) => {
    if (!isOfApp(new Error().stack?.split('\n')[2])) return setTimeout(work, ms, ...args);
    const timer = setTimeout(() => {
      if (isStill) held.set(timer, () => work(...args));
      else work(...args);
    }, ms);
    return timer;
  };
  globalThis.setTimeout = Object.assign(own, setTimeout) as typeof setTimeout;
  globalThis.clearTimeout = ((timer?: number) => {
    held.delete(timer);
    clearTimeout(timer);
  }) as typeof clearTimeout;
  end = () => {
    endWatch();
    Object.assign(globalThis, {setTimeout, clearTimeout});
    end = undefined;
  };
}
