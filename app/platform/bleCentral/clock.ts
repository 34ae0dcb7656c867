import {uptime} from '../uptime';

export type Clock = ReturnType<typeof createClock>;

/** Counts `ms` of the time in which it was let go, and calls `over` then. */
export function createClock(ms: number, over: () => void) {
  let left = ms;
  let since = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    go(): void {
      if (timer) return;
      since = uptime();
      timer = setTimeout(over, left);
    },
    rest(): void {
      if (!timer) return;
      clearTimeout(timer);
      timer = undefined;
      left -= uptime() - since;
    },
  };
}
