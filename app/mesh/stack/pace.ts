// How fast messages get through. An old lamp on the way may pass on only two of them a second, those of everybody together.

import {uptime} from '../../platform/uptime';

/** A single lamp answers sooner where nothing holds up the question or the answer. */
const QUICK_MS = 500;
/** Behind a slower lamp nobody would wait. */
const MOST_MS = 500;
/** Whoever has walked on has other lamps on the way. */
const RECENT_MS = 600_000;

export function createPace() {
  /** ms that each node took to answer when it was asked last, and when that was */
  const delays = new Map<number, {ms: number; at: number}>();
  let askedAt = 0;

  return {
    /** Somebody was asked whose answer nobody waits for here: it may be taken for that to another question. */
    asked(): void {
      askedAt = uptime();
    },
    /** It has answered to a question of this time, which was said once. */
    answered(address: number, saidAt: number): void {
      if (saidAt > askedAt) delays.set(address, {ms: uptime() - saidAt, at: uptime()});
    },
    /** With the next link other lamps are on the way: what was quick may be slow then. */
    loseLink(): void {
      for (const [address, {ms}] of delays) if (ms <= QUICK_MS) delays.delete(address);
    },

    /** ms that each message needs on its way to this node, or else on the slowest way; 0 where nothing holds it up. */
    messageMs(address?: number): number {
      const own = address === undefined ? undefined : delays.get(address);
      const recent = (own ? [own] : [...delays.values()]).filter(({at}) => uptime() < at + RECENT_MS);
      const slowest = Math.max(0, ...recent.map(({ms}) => ms));
      return slowest > QUICK_MS ? Math.min(slowest / 2, MOST_MS) : 0;
    },
  };
}
