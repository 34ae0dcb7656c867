// How fast messages get through. An old lamp on the way may pass on only two of them a second, those of everybody together.

import {uptime} from '../../platform/uptime';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import {PASS_ON_MS} from './line';
import {isUnicast} from './network';
import type {Heard} from './transport';

/** A single lamp answers sooner where nothing holds up the question or the answer. */
const QUICK_MS = 500;
/** A single lamp that hears the phone's own one answers sooner. Others are told through lamps in between. */
const NEAR_MS = 150;
/** Behind a slower lamp nobody would wait. */
const MOST_MS = 500;
/** Nothing is held up for longer. */
const LATEST_MS = 30_000;
/** Whoever has walked on has other lamps on the way. While the phone is in the pocket, none have come. */
const RECENT_MS = 600_000;
/** A string that was silent since the phone is linked may be slow for so long; then it is rather gone. */
const UNKNOWN_MS = 20_000;

interface Said {
  at: number;
  /** how many messages had come by then, without those that were still in line */
  count: number;
}

/** `lineMs`: for which usual lamps are busy with what they are to pass on */
export function createPace(lineMs: () => number) {
  /** ms that each node took to answer when it was asked last, had it been alone, and how long the phone had been linked by then */
  const delays = new Map<number, {ms: number; at: number}>();
  let askedAt = 0;
  /** how many messages have come */
  let count = 0;
  /** what was said last to each node, and to many */
  const said = new Map<number, Said>();
  let saidToMany: Said = {at: 0, count: 0};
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

  /** What question and answer would take alone. Others were in line before them, which says nothing of the way. */
  const aloneMs = (since: Said) => ((uptime() - since.at) * 2) / (1 + Math.max(1, count - since.count));

  return {
    said(to: number): void {
      begunAt ??= uptime();
      const now = {at: uptime(), count: count - lineMs() / PASS_ON_MS};
      if (isUnicast(to)) said.set(to, now);
      else saidToMany = now;
    },
    /** Somebody was asked whose answer nobody waits for here: it may be taken for that to another question. */
    asked(): void {
      askedAt = uptime();
    },
    /** It has answered to a question of this time, which was said once. */
    answered(address: number, since: number): void {
      const last = said.get(address);
      if (last && since > askedAt) delays.set(address, {ms: aloneMs(last), at: linkedFor()});
    },
    /**
     * Also an answer that nobody waits for any more tells: it was held up for at least as long as the phone has said nothing to
     * this string.
     */
    heard({from, to, opcode}: Heard): void {
      count++;
      const isString = strings.has(from) && opcode === meshOpcodes.G_ONOFF_STATUS;
      if (!isUnicast(to) || !(isString || opcode === lightStringOpcodes.VD_LIGHT_ONOFF_STATUS)) return;
      const own = said.get(from) ?? saidToMany;
      const since = own.at > saidToMany.at ? own : saidToMany;
      const ms = aloneMs(since);
      // A second one may be no answer.
      const isFirst = (strings.get(from) ?? 0) <= since.at;
      strings.set(from, uptime());
      if (isFirst && ms > QUICK_MS && ms < LATEST_MS) delays.set(from, {ms, at: linkedFor()});
    },
    /** With the next link other lamps are on the way: what was quick may be slow then. */
    loseLink(): void {
      linkedMs = linkedFor();
      begunAt = undefined;
      for (const [address, {ms}] of delays) if (ms <= QUICK_MS) delays.delete(address);
    },

    /** Another network has other lamps. */
    forget(): void {
      delays.clear();
      strings.clear();
      said.clear();
    },

    /** ms that lamps on the way to others need for each message; 0 where all hear the one that the phone is linked to. */
    passMs: (): number => ([...delays.values()].some(({ms}) => ms > NEAR_MS) ? PASS_ON_MS : 0),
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
