import {uptime} from '../../../platform/uptime';
import {sleepMs, sleepWhile} from '../../../utils/timing';
import type {Wishes} from './wishes';

const LOOK_MS = 500;
const DRAW_MS = 100;
/** Nothing else can be pressed meanwhile. Later the dialog shows what was asked for as running. */
const MOST_MS = 3000;

interface Settling<W extends object> {
  wishes: Wishes<W>;
  key: string;
  /** what the server has accepted and the store takes over later, by the server's id */
  timers: Record<string, unknown>;
  id: number | undefined;
  showWaiting(isWaiting: boolean): void;
}

/** To be awaited before a dialog opens: it begins with the values that were accepted last. */
export async function whenSettled<W extends object>({wishes, key, timers, id = 0, showWaiting}: Settling<W>) {
  const isRunning = Object.keys(wishes.of(key)?.running ?? {}).length > 0;
  if (!isRunning && !timers[id]) return;
  showWaiting(true);
  const until = uptime() + MOST_MS;
  await Promise.race([wishes.finish(key), sleepMs(MOST_MS)]);
  await sleepWhile(() => !!timers[id], until - uptime(), LOOK_MS);
  await sleepMs(DRAW_MS);
  showWaiting(false);
}
