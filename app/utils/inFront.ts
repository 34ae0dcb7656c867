// Behind another app nobody reads what this one says. The runtime tells when that begins and ends.

import {uptime} from '../platform/uptime';

let isAside = false;
let since = 0;
let waiting: (() => void)[] = [];

export const inFront = {
  isIt: () => !isAside,
  /** when it came back last, by the clock of waits */
  since: () => since,
  /** Runs it now, or when the app is back. */
  when(run: () => void): void {
    if (isAside) waiting.push(run);
    else run();
  },
  leave(): void {
    isAside = true;
  },
  comeBack(): void {
    isAside = false;
    since = uptime();
    const due = waiting;
    waiting = [];
    for (const run of due) run();
  },
};
