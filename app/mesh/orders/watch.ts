// Lamps that somebody looks at are asked now and then, as others may have changed them.

import {uptime} from '../../platform/uptime';
import {lampsOnView} from '../lampsOnView';

const WATCH_MS = 3500;
/** So few lamps are asked together, whether they can be seen or not. */
const FEW = 10;
/** Of more lamps those that can be seen are asked in turn, one at a time: */
const NEXT_MS = 2500;
/** sooner, where one has just come into view */
const NEW_MS = 300;
const OLD_MS = 60_000;

interface Parts {
  lights(): readonly number[];
  /** 1 where the lamps are heard well, more where they are not */
  strain(): number;
}

export function createWatch({lights, strain}: Parts) {
  let lastAt = 0;
  /** when each lamp was asked last */
  const asked = new Map<number, number>();
  const askedAt = (light: number) => asked.get(light) ?? 0;
  const areFew = () => lights().length <= FEW;

  /** The lamp on view that has waited longest. */
  function nextSeen(): number | undefined {
    const all = new Set(lights());
    const seen = lampsOnView.seen().filter((light) => all.has(light));
    return seen.sort((one, other) => askedAt(one) - askedAt(other))[0];
  }

  function pauseMs(): number {
    if (areFew()) return WATCH_MS;
    const next = nextSeen();
    if (next === undefined) return Number.POSITIVE_INFINITY;
    return askedAt(next) < uptime() - OLD_MS ? NEW_MS : NEXT_MS;
  }

  return {
    areFew,
    /** Everybody is being asked anyway. */
    askedAll(): void {
      lastAt = uptime();
      for (const light of lights()) asked.set(light, lastAt);
    },
    /** when somebody is to be asked next */
    dueAt: (): number => (lampsOnView.isAny() ? lastAt + pauseMs() * strain() : Number.POSITIVE_INFINITY),

    /** Those to be asked now. */
    next(): readonly number[] {
      lastAt = uptime();
      if (areFew()) return lights();
      const next = nextSeen();
      if (next === undefined) return [];
      asked.set(next, lastAt);
      return [next];
    },
  };
}
