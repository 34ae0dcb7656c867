import {sleepMs} from '../../../utils/timing';
import type {Wishes} from './wishes';

const DRAW_MS = 100;
/** Nothing else can be pressed meanwhile. Later the dialog shows what was asked for as running. */
const MOST_MS = 3000;

interface Settling<W extends object> {
  wishes: Wishes<W>;
  key: string;
  showWaiting(isWaiting: boolean): void;
}

/** To be awaited before a dialog opens: it begins with the values that were accepted last. */
export async function whenSettled<W extends object>({wishes, key, showWaiting}: Settling<W>): Promise<void> {
  if (!Object.keys(wishes.of(key)?.running ?? {}).length) return;
  showWaiting(true);
  await Promise.race([wishes.finish(key), sleepMs(MOST_MS)]);
  await sleepMs(DRAW_MS);
  showWaiting(false);
}
