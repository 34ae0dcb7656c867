// What becomes of each lamp that was told something, or whose state is in doubt.

import {uptime} from '../../platform/uptime';
import {normalize} from '../../utils/numbers';
import type {createHearing} from './hearing';
import type {Answers, Lamp, Presser} from './lamp';
import type {createLevelTrust} from './levelTrust';
import {type Happening, isStage, whatFollows} from './life';
import type {LampOrder, Outcome, State} from './types';

/** No answer is on its way for longer, as long as the lamp is heard well. */
const LATE_MS = 2500;
/** The end of a slower change is not waited for. */
export const SLOW_MS = 3000;
/** so many questions in a row */
const MISSED = 4;
/** A lamp that was pressed and has missed so many may have no power: it does not keep the others from telling how they are. */
const MISSED_WHEN_PRESSED = 2;
/** Where answers of many follow each other slowly, more time passes until it is clear that there is none left. */
const BETWEEN_ANSWERS_MS = 450;
const GAPS = 3;
const LONGEST_GAP_MS = 2000;
const MOST_FORMER = 3;
/**
 * Where something holds messages up, the answers to a question would stand in the way of the next press: it waits until the
 * user has done, so many times as long as they take.
 */
const CALM = 1.5;
/** Where messages never end, an answer was rather lost after this. */
const LONGEST_LINE_MS = 5000;
/** so many answers to one question come in a crowd */
const MANY = 10;

interface Parts {
  /** takes those that have not obeyed yet */
  tellAgain(lamp: Lamp, order: LampOrder): void;
  trust: ReturnType<typeof createLevelTrust>;
  hearing: ReturnType<typeof createHearing>;
  /** ms that an answer may stand in line */
  lineMs(): number;
}

export type Lamps = ReturnType<typeof createLamps>;

export function createLamps({tellAgain, trust, hearing, lineMs}: Parts) {
  const lamps = new Map<number, Lamp>();

  const open = () => {
    const found: Lamp[] = [];
    // This is asked at each report; a copy of all lamps would cost more than the search.
    lamps.forEach((lamp) => {
      if (lamp.stage !== 'known') found.push(lamp);
    });
    return found;
  };
  const isKnown = (address: number) => (lamps.get(address)?.stage ?? 'known') === 'known';
  /** An order of this phone is under way. */
  const isOrdered = (address: number) => !isKnown(address) && !!lamps.get(address)?.order;
  const isInTheWay = ({order, asks}: Lamp) => !order || asks <= MISSED_WHEN_PRESSED;
  const isCurrent = (lamp: Lamp) => lamps.get(lamp.address) === lamp;

  /** One of many has answered: the others are not asked again while answers keep coming. */
  function expectMore(answers: Answers): void {
    const now = uptime();
    answers.endAt = now + normalize((now - answers.lastAt) * GAPS, BETWEEN_ANSWERS_MS, LONGEST_GAP_MS);
    answers.lastAt = now;
    for (const lamp of open()) if (lamp.answers === answers) lamp.due = Math.max(lamp.due, answers.endAt);
  }

  function happen(lamp: Lamp, what: Happening): void {
    const next = lamp.stage === 'known' ? undefined : whatFollows(lamp.stage, what);
    if (!next) return;
    if (isStage(next)) {
      lamp.stage = next;
      if (next === 'waiting' && lamp.order) tellAgain(lamp, lamp.order);
      return;
    }
    const {order, state} = lamp;
    lamp.stage = 'known';
    lamp.due = uptime() + Math.max(LATE_MS, 2 * hearing.waitFor(lamp.address));
    if (next === 'silent') lamp.state = {};
    // What the order leaves as it was, the lamp has told.
    if (next === 'obeyed') lamp.state = {isOn: order?.isOn ?? state.isOn, level: order?.level ?? state.level};
    lamp.presser?.learn(next);
    lamp.presser = undefined;
  }

  /** Whatever was wanted of the lamp before is over. */
  function begin(address: number, stage: Lamp['stage'], more: Partial<Lamp> = {}): Lamp {
    const last = lamps.get(address);
    const levels = [...(last?.formerLevels ?? []), ...[last?.order?.level ?? []].flat()];
    const fresh = {
      due: uptime(),
      group: address,
      company: 1,
      asks: 0,
      askedAt: 0,
      tells: 0,
      since: uptime(),
      toldAt: 0,
      asksSinceTold: 0,
      state: {},
      formerState: last?.state ?? {},
      formerLevels: levels.slice(-MOST_FORMER),
    };
    const lamp: Lamp = {stage, address, ...fresh, ...more};
    if (last) happen(last, 'newer order');
    hearing.begin(address);
    lamps.set(address, lamp);
    return lamp;
  }
  const ask = (address: number, where?: Pick<Lamp, 'group' | 'company'>) => begin(address, 'told', where);

  function askIn(lamp: Lamp, ms: number): void {
    lamp.due = uptime() + ms;
    lamp.asks = 0;
  }

  /** A lamp that has obeyed may answer the same as before its order: then the answer proves nothing. */
  function mayAnswerAsBefore({order, formerState: former}: Lamp): boolean {
    const {level = 0, hasChannels = false} = order ?? {};
    if (former.isOn === false) return false;
    if (former.level === undefined) return hasChannels;
    return Math.abs(former.level - level) <= 1 && (hasChannels || former.level !== level);
  }

  return {
    get: (address: number) => lamps.get(address),
    open,
    /** of whom nobody wants anything */
    known: () => [...lamps.values()].filter(({stage}) => stage === 'known'),
    isCurrent,
    isKnown,
    isOrdered,
    /** Others are asked after it has answered. */
    isInTheWay,
    /** Whoever was pressed again since is not named with those that have failed: their end may come long after his. */
    asOfNow: (told: readonly Lamp[], outcomes: readonly Outcome[]): Outcome[] =>
      outcomes.map((outcome, place) => {
        const hasFailed = outcome === 'silent' || outcome === 'refused';
        const isPressedAgain = !isCurrent(told[place]) && !!lamps.get(told[place].address)?.order;
        return hasFailed && isPressedAgain ? 'overtaken' : outcome;
      }),
    happen,
    ask,
    askIn,
    expectMore,

    /** Gives its order to the lamp, in place of the one before. */
    order: (order: LampOrder, where: Pick<Lamp, 'group' | 'company'>, learn: Presser['learn']): Lamp =>
      begin(order.address, 'waiting', {order, ...where, presser: {isWaiting: true, learn}}),

    /** What it was told at least once, unless that is over. */
    toldOrder(address: number): LampOrder | undefined {
      const {order, stage, tells = 0} = lamps.get(address) ?? {};
      return isKnown(address) || (stage === 'waiting' && !tells) ? undefined : order;
    },

    /** What it was told, where it has yet to answer and nobody waits for it any more. */
    lateOrder(address: number): LampOrder | undefined {
      const lamp = lamps.get(address);
      return lamp?.presser && !lamp.presser.isWaiting ? lamp.order : undefined;
    },

    /** It has been given up, and has said nothing since. */
    isSilent(address: number): boolean {
      const {stage, state, isGone} = lamps.get(address) ?? {};
      return (stage === 'known' || !!isGone) && state?.isOn === undefined;
    },

    /** Asks what is thought to be known, unless an order is under way. Those pressed last come before others. */
    doubt(address: number): void {
      if (!isKnown(address)) return;
      const last = lamps.get(address);
      const lamp = ask(address);
      if (last?.order) lamp.due = last.toldAt;
    },
    /** Others have told them something: when they are asked next, one question is not enough. */
    outdate(addresses: readonly number[]): void {
      for (const address of addresses) {
        const lamp = lamps.get(address);
        if (lamp) lamp.isOutdated = true;
      }
    },
    /**
     * Somebody else has told it to be so, and it mostly obeys; or it has told him. What it says at first may be an old answer.
     * Gives whether that is so as far as anybody knows: not while an order of this phone is under way.
     */
    follow(address: number, state: State): boolean {
      if (isOrdered(address)) return false;
      const last = lamps.get(address);
      const known = last?.stage === 'known' ? last.state : last?.formerState;
      begin(address, 'known', {state: {...known, ...state}, due: uptime() + LATE_MS});
      return true;
    },
    /** One question: is it there? */
    probe(address: number): void {
      if (isKnown(address)) ask(address).isGlance = 'on';
    },
    /** For somebody who looks at it, or at its group: does not wait until its answer to a question to many is given up. */
    look(address: number, group = address, company = 1): void {
      const last = lamps.get(address);
      if (last && last.stage !== 'known') {
        // Before all others that are to be asked.
        if (!last.order && (last.answers || last.due < uptime())) last.due = 0;
        return;
      }
      const isGone = this.isSilent(address);
      const lamp = Object.assign(ask(address, {group, company}), {isGone});
      if (!lamp.formerState.isOn || last?.isOutdated) return;
      lamp.isGlance = last?.isGlance !== 'level' && trust.isSound(address) && trust.isOpen(address) ? 'level' : 'on';
      if (lamp.isGlance === 'level') lamp.state = {isOn: true};
    },
    /** Its level tells all: whether it has heard the order, and that it is on. Some that are off tell how they were. */
    isAskedForLevel: ({address, order, state, formerState}: Lamp): boolean =>
      !!state.isOn || (!!order?.level && formerState.isOn !== false && trust.isSure(address, order.isMixed)),
    /** Somebody waits for what becomes of his order, and it may be known soon. */
    isPressed: () => open().some((lamp) => lamp.presser?.isWaiting && isInTheWay(lamp)),
    /** Nobody waits any longer, but hears of it when they have not obeyed. */
    isFollowed: () => open().some(({presser}) => presser && !presser.isWaiting),

    told(lamp: Lamp, isAsked: boolean): void {
      // Another way may be looked for from the press on.
      if (lamp.toldAt) lamp.wasSought = false;
      lamp.toldAt = uptime();
      lamp.asksSinceTold = 0;
      lamp.tells++;
      // Who has obeyed already hears it again with the others, and is not asked.
      if (lamp.stage !== 'known') lamp.state = {};
      const {order, company} = lamp;
      const calmMs = order?.isBlind ? CALM * hearing.heldUpMs(company) : 0;
      askIn(lamp, Math.max(calmMs, Math.min(order?.transitionMs ?? 0, SLOW_MS)));
      happen(lamp, isAsked ? 'goes out' : 'goes out unasked');
    },

    /** One question goes to all of them. `waitFor` gives how many ms later it may be asked again. */
    asked(together: readonly Lamp[], waitFor = ({address}: Lamp) => hearing.waitFor(address, together.length)): void {
      const now = uptime();
      const answers =
        together.length > 1
          ? {areMany: together.length > MANY, askedAt: now, lastAt: now, endAt: now + BETWEEN_ANSWERS_MS}
          : undefined;
      for (const lamp of together) {
        // One of many may be asked again late.
        if (!lamp.asks++ || lamp.answers?.areMany) lamp.askedAt = now;
        lamp.due = now + waitFor(lamp);
        lamp.answers = answers;
        lamp.asksSinceTold++;
        hearing.asked(lamp.address, together.length > MANY);
        happen(lamp, 'question goes out');
      }
    },

    /**
     * When it is to be asked next, or given up. The answer of a lamp may stand in line, where one more question would only hold
     * it up. How long strings take, which tell no level, is measured; and of many that were asked together the last answers
     * tell, once there are any. A lamp that was pressed alone is asked a second time at once, as one message was rather lost.
     */
    dueAt: ({address, due, asks, order, company, answers}: Lamp) =>
      asks > (order && company === 1 ? 1 : 0) &&
      (order ? !order.wish : trust.isSound(address)) &&
      !(answers?.areMany && answers.lastAt > answers.askedAt)
        ? Math.max(due, Math.min(uptime() + lineMs(), due + LONGEST_LINE_MS))
        : due,

    /** Many were asked together, and still answer one after the other. */
    areManyHeard: () =>
      open().some(({answers}) => answers && answers.lastAt > answers.askedAt && answers.endAt > uptime()),

    /** It was told alone, and cannot say whether it has heard everything. */
    mayHaveMissed(lamp: Lamp): boolean {
      const {address, group, order, tells} = lamp;
      if (address !== group || tells !== 1 || !order?.isOn || !order.isUnanswered) return false;
      const tellsLevel = order.level !== undefined && trust.isOpen(address, order.isMixed);
      return !tellsLevel || mayAnswerAsBefore(lamp);
    },

    /** It was silent before, or for longer than in bad air alone: it may have been away when it was told. */
    wasAway: ({address, order, tells, asksSinceTold}: Lamp) =>
      !!order?.isBlind && tells < 2 && (hearing.wasMissing(address) || asksSinceTold > MISSED),

    /**
     * The last commands and questions may be lost with the link. A lamp that was told alone is told again, unless that is due
     * anyway (`isToldAgain`): asked first, it would only answer how it was before. `isChange`: the phone has changed over to
     * a link that hears others. What was said over the one before counts, and of a group only those are told that did not
     * hear it.
     */
    startAnew(isToldAgain: (lamp: Lamp) => boolean, isChange: boolean): void {
      hearing.forget();
      for (const lamp of open()) {
        if (lamp.stage === 'waiting') continue;
        if (isChange && lamp.order && lamp.state.isOn !== undefined) {
          happen(lamp, 'lamp has answered before');
          continue;
        }
        if (isChange && lamp.group !== lamp.address && !lamp.wasSought) continue;
        askIn(lamp, 0);
        lamp.toldAt = uptime();
        lamp.tells = 0;
        const isAlone = lamp.order && lamp.group === lamp.address && lamp.state.isOn === undefined;
        happen(lamp, isAlone && !isToldAgain(lamp) ? 'lamp may have missed it' : 'new link');
      }
    },

    end(why: 'no link' | 'user leaves'): void {
      for (const lamp of open()) happen(lamp, why);
      lamps.clear();
    },
  };
}
