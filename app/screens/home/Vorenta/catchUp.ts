// Reports do not tell everything when a gateway comes or goes, or when the push channel was cut: then the server is read again.

import {uptime} from '../../../platform/uptime';

/** Several gateways may come or go at once. */
const SOON_MS = 1000;
/** One with a loose plug comes and goes all day: the server is not read more often than that. */
const MOST_READS = 4;
const WITHIN_MS = 60_000;
export const PAUSE_MS = WITHIN_MS / MOST_READS;

export function createCatchUp(read: () => void) {
  /** of the last readings, the first one first */
  const times = [uptime()];
  let timer: ReturnType<typeof setTimeout> | undefined;

  function now(): void {
    clearTimeout(timer);
    timer = undefined;
    times.push(uptime());
    if (times.length > MOST_READS) times.shift();
    read();
  }

  return {
    now,
    /** What was read within so many ms is new enough. */
    missed(toleratedMs: number): void {
      const time = uptime();
      if (timer !== undefined || time - times[times.length - 1] < toleratedMs) return;
      const pauseMs = times.length < MOST_READS ? 0 : times[0] + WITHIN_MS - time;
      timer = setTimeout(now, Math.max(SOON_MS, pauseMs));
    },
    end: () => clearTimeout(timer),
  };
}
