// Devices join and leave one after the other: each needs the radio for itself, and each ends within its time.

import {uptime} from '../../platform/uptime';

export interface Limit {
  /** whether so many ms are left */
  has(ms?: number): boolean;
  /** The work is about to end: it is not broken off any more. */
  letFinish?(): void;
}

/** `breakOff` ends whatever the work waits for, when its time is over. */
export async function within<T>(ms: number, breakOff: () => void, work: (limit: Limit) => Promise<T>): Promise<T> {
  const until = uptime() + ms;
  let isOver = false;
  const timer = setTimeout(() => {
    isOver = true;
    breakOff();
  }, ms);
  try {
    return await work({
      has: (needed = 0) => !isOver && uptime() + needed < until,
      letFinish: () => clearTimeout(timer),
    });
  } finally {
    clearTimeout(timer);
  }
}

/** One piece of work begins when the one before has ended, however that was. */
export function createTurns() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(work: () => Promise<T>): Promise<T> => {
    const turn = last.then(work);
    last = turn.catch(() => undefined);
    return turn;
  };
}
