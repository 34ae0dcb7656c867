import {sleepMs} from './timing';

/** Long work asks it now and then, and so lets the app answer a press in between. */
export type Breath = () => Promise<void> | undefined;

const MOST_MS = 8;

export function createBreath(): Breath {
  let since = performance.now();
  return () => {
    if (performance.now() - since < MOST_MS) return undefined;
    return sleepMs(0).then(() => {
      since = performance.now();
    });
  };
}
