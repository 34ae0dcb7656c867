import {uptime} from '../platform/uptime';

export const sleepMs = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Goes on when nothing is waited for any more, or after `mostMs`. */
export async function sleepWhile(isWaiting: () => boolean, mostMs: number, lookMs: number): Promise<void> {
  for (const end = uptime() + mostMs; isWaiting() && uptime() < end; ) await sleepMs(lookMs);
}

/** Time-out of an HTTP request. */
export function newAbortSignal(ms = 0): AbortSignal {
  const controller = new AbortController();
  setTimeout(() => controller.abort(), ms);
  return controller.signal;
}
