// How fast messages get through. An old lamp on the way may pass on only two of them a second, those of everybody together.

import {uptime} from '../../platform/uptime';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import {isUnicast} from './network';
import type {Heard} from './transport';

/** A single lamp answers sooner where nothing holds up the question or the answer. */
const QUICK_MS = 500;
/** Behind a slower lamp nobody would wait. */
const MOST_MS = 500;
/** Nothing is held up for longer. */
const LATEST_MS = 30_000;
/** Whoever has walked on has other lamps on the way. While the phone is in the pocket, none have come. */
const RECENT_MS = 600_000;
/** A string that was silent since the phone is linked may be slow for so long; then it is rather gone. */
const UNKNOWN_MS = 20_000;

export function createPace() {
  /** ms that each node took to answer when it was asked last, and how long the phone had been linked by then */
  const delays = new Map<number, {ms: number; at: number}>();
  let askedAt = 0;
  /** when something was said last to each node, and to many */
  const saidAt = new Map<number, number>();
  let saidToManyAt = 0;
  /** when something was said first over this link, and how long the phone was linked before */
  let begunAt: number | undefined;
  let linkedMs = 0;
  /** Light strings, and when each has answered last. Lamps may be slow for other reasons. */
  const strings = new Map<number, number>();

  const linkedFor = () => linkedMs + (begunAt === undefined ? 0 : uptime() - begunAt);
  /** Other strings have answered since the phone is linked, and this one may be behind a slow lamp. */
  const isUnknown = (address: number) =>
    begunAt !== undefined &&
    uptime() < begunAt + UNKNOWN_MS &&
    strings.size > 0 &&
    !delays.has(address) &&
    (strings.get(address) ?? 0) < begunAt;

  return {
    said(to: number): void {
      begunAt ??= uptime();
      if (isUnicast(to)) saidAt.set(to, uptime());
      else saidToManyAt = uptime();
    },
    /** Somebody was asked whose answer nobody waits for here: it may be taken for that to another question. */
    asked(): void {
      askedAt = uptime();
    },
    /** It has answered to a question of this time, which was said once. */
    answered(address: number, since: number): void {
      if (since > askedAt) delays.set(address, {ms: uptime() - since, at: linkedFor()});
    },
    /**
     * Also an answer that nobody waits for any more tells: it was held up for at least as long as the phone has said nothing to
     * this string.
     */
    heard({from, to, opcode}: Heard): void {
      const isString = strings.has(from) && opcode === meshOpcodes.G_ONOFF_STATUS;
      if (!isUnicast(to) || !(isString || opcode === lightStringOpcodes.VD_LIGHT_ONOFF_STATUS)) return;
      const since = Math.max(saidToManyAt, saidAt.get(from) ?? 0);
      const ms = uptime() - since;
      // A second one may be no answer.
      const isFirst = (strings.get(from) ?? 0) <= since;
      strings.set(from, uptime());
      if (isFirst && ms > QUICK_MS && ms < LATEST_MS) delays.set(from, {ms, at: linkedFor()});
    },
    /** With the next link other lamps are on the way: what was quick may be slow then. */
    loseLink(): void {
      linkedMs = linkedFor();
      begunAt = undefined;
      for (const [address, {ms}] of delays) if (ms <= QUICK_MS) delays.delete(address);
    },

    /** ms that each message needs on its way to this node, or else on the slowest way; 0 where nothing holds it up. */
    messageMs(address?: number): number {
      if (address !== undefined && isUnknown(address)) return MOST_MS;
      const own = address === undefined ? undefined : delays.get(address);
      const recent = (own ? [own] : [...delays.values()]).filter(({at}) => linkedFor() < at + RECENT_MS);
      const slowest = Math.max(0, ...recent.map(({ms}) => ms));
      return slowest > QUICK_MS ? Math.min(slowest / 2, MOST_MS) : 0;
    },
  };
}
