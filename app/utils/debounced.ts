import {uptime} from '../platform/uptime';
import {underWay} from './underWay';

interface Pace {
  /** ms without a further call until it runs */
  quietMs: number;
  /** ms after which it runs although the calls go on */
  mostMs?: number;
  /** the first call of a burst runs at once, and then once more if others followed */
  isLeading?: boolean;
}

export type Debounced = ReturnType<typeof debounced>;

/** Turns a burst of calls into one run. What the run needs it reads itself, so that it works with the newest. */
export function debounced(run: () => void, {quietMs, mostMs = 5000, isLeading = false}: Pace) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let began = 0;
  /** there while a run is due */
  let noLongerDue: (() => void) | undefined;

  function cancel(): void {
    clearTimeout(timer);
    timer = undefined;
    noLongerDue?.();
    noLongerDue = undefined;
  }

  /** Runs now what waits. */
  function flush(): void {
    const isDue = !!noLongerDue;
    cancel();
    if (isDue) run();
  }

  function call(): void {
    const isFirst = timer === undefined;
    const now = uptime();
    if (isFirst) began = now;
    clearTimeout(timer);
    timer = setTimeout(flush, Math.min(quietMs, began + mostMs - now));
    if (isFirst && isLeading) run();
    else noLongerDue ??= underWay.begin();
  }

  return Object.assign(call, {flush, cancel});
}
