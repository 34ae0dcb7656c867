// What becomes of each lamp that was told something, or whose state is in doubt.

import {uptime} from '../../platform/uptime';
import {normalize} from '../../utils/numbers';
import type {createHearing} from './hearing';
import type {createLevelTrust} from './levelTrust';
import {type Happening, isStage, type Stage, whatFollows} from './life';
import type {LampOrder, Outcome, State} from './types';

/** Answers of many to one question. */
interface Answers {
  lastAt: number;
  /** when none is expected any more */
  endAt: number;
}

export interface Lamp {
  /** known: nobody wants anything of it, but what it says before `due` may be an old answer. */
  stage: Stage | 'known';
  /** when it may be asked, or asked again */
  due: number;
  address: number;
  /** that it was told by; its own address when it was told alone */
  group: number;
  /** how many were told with it, itself included */
  company: number;
  /** absent: nobody wants anything of it */
  order?: LampOrder;
  /** absent when nobody waits any more */
  end?(outcome: Outcome): void;
  /** The last question went to many, whose answers are let through before the next one. */
  answers?: Answers;
  /** levels that it was to have before this; one of them it has */
  before: readonly number[];
  asks: number;
  /** time of the first of these questions */
  askedAt: number;
  tells: number;
  toldAt: number;
  /** since it was told last */
  said: State;
  /** what it said before it was asked this time */
  was: State;
  /** It was on: one question does, in turn whether it still is, and how brightly. */
  isGlance?: 'on' | 'level';
}

/** A lamp that says otherwise so often has heard, and does not obey; where much is lost, it may have missed them all. */
const TELLS = 3;
const ANSWERS_MISSED = 2;
/** No answer is on its way for longer, as long as the lamp is heard well. */
const LATE_MS = 2500;
/** The answers of more than so many may take their time, this long each. */
const MANY = 10;
const ANSWER_EACH_MS = 500;
/** Where they follow each other slowly, more time passes until it is clear that there is none left. */
const BETWEEN_ANSWERS_MS = 450;
const GAPS = 3;
const LONGEST_GAP_MS = 2000;
/** So many single questions may be open, of what somebody has pressed and of the rest. */
const OPEN_QUESTIONS = {pressed: 4, others: 1};
/** The end of a slower change is not waited for. */
const SLOW_MS = 3000;
/** share of many that may still be silent when nobody waits any longer */
const MOST_LATE = 2 / 3;
const MOST_BEFORE = 3;

const isClose = (one: number, other: number) => Math.abs(one - other) <= 1;
/** Near the ends every scale agrees. */
const isTelling = (level: number) => level >= 10 && level <= 90;

interface Parts {
  /** takes those that have not obeyed yet */
  tellAgain(lamp: Lamp, order: LampOrder): void;
  /** Somebody else has changed a lamp. */
  surprised(): void;
  /** address of the lamp that the phone is linked to */
  nearest(): number | undefined;
  trust: ReturnType<typeof createLevelTrust>;
  hearing: ReturnType<typeof createHearing>;
}

export function createLamps({tellAgain, surprised, nearest, trust, hearing}: Parts) {
  const lamps = new Map<number, Lamp>();

  const open = () => [...lamps.values()].filter(({stage}) => stage !== 'known');
  const isKnown = (address: number) => (lamps.get(address)?.stage ?? 'known') === 'known';
  const isCurrent = (lamp: Lamp) => lamps.get(lamp.address) === lamp;

  /** Before all others the nearest one is asked, as it tells whether there is a link; then those that somebody has pressed. */
  function ranking(): (lamp: Lamp) => number {
    const near = nearest();
    return ({address, order}) => (address === near ? 0 : order ? 1 : 2);
  }

  /** When each lamp may be asked next: while others have yet to answer, it waits for them. */
  function whenDue(): [Lamp, number][] {
    const awaited = open().filter(({stage, answers, due}) => stage === 'asked' && !answers && due > uptime());
    const rank = ranking();
    const roomAt = Math.min(...awaited.map(({due}) => due));
    const hasRoom = (lamp: Lamp) => awaited.length < (rank(lamp) < 2 ? OPEN_QUESTIONS.pressed : OPEN_QUESTIONS.others);
    return open().flatMap((lamp): [Lamp, number][] =>
      lamp.stage === 'waiting' ? [] : [[lamp, hasRoom(lamp) ? lamp.due : Math.max(lamp.due, roomAt)]],
    );
  }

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
    lamp.stage = 'known';
    lamp.due = uptime() + Math.max(LATE_MS, 2 * hearing.waitFor(lamp.address));
    if (next === 'silent') lamp.said = {};
    if (next === 'obeyed') lamp.said = lamp.order ?? lamp.said;
    lamp.end?.(next);
    lamp.end = undefined;
  }

  /** Whatever was wanted of the lamp before is over. */
  function begin(address: number, stage: Stage, more: Partial<Lamp> = {}): Lamp {
    const last = lamps.get(address);
    const before = [...(last?.before ?? []), ...[last?.order?.level ?? []].flat()].slice(-MOST_BEFORE);
    const fresh = {
      due: uptime(),
      group: address,
      company: 1,
      asks: 0,
      askedAt: 0,
      tells: 0,
      toldAt: 0,
      said: {},
      was: last?.said ?? {},
      before,
    };
    const lamp: Lamp = {stage, address, ...fresh, ...more};
    if (last) happen(last, 'newer order');
    hearing.begin(address);
    lamps.set(address, lamp);
    return lamp;
  }
  const ask = (address: number) => begin(address, 'told');

  function askIn(lamp: Lamp, ms: number): void {
    lamp.due = uptime() + ms;
    lamp.asks = 0;
  }

  /** A lamp that says otherwise later than it may take to answer has been changed by somebody else. */
  function mayTellAgain({address, tells, toldAt}: Lamp, {transitionMs}: LampOrder): boolean {
    const tries = hearing.triesFor(address);
    const answersEnd = toldAt + tries * hearing.waitFor(address) + (transitionMs ?? 0);
    return tells < Math.max(TELLS, tries - ANSWERS_MISSED) && uptime() < answersEnd;
  }

  /** The lamp says otherwise. Gives what of it counts: nothing while it may still obey. */
  function disobey(lamp: Lamp, order: LampOrder, said: State): State {
    const isSlow = (order.transitionMs ?? 0) > SLOW_MS;
    if (isSlow) happen(lamp, 'lamp is as it shall be');
    else if (mayTellAgain(lamp, order)) happen(lamp, 'lamp may have missed it');
    else {
      lamp.said = said;
      happen(lamp, 'lamp does otherwise');
      return said;
    }
    return {};
  }

  /** Whoever has given the order notes what has come of it, as long as he waits. */
  const newsOf = ({end, order}: Lamp, {isOn, level}: State): State => ({
    ...(isOn !== undefined && {isOn}),
    ...(level && !(order && end) && {level}),
  });

  function hearOnOff(lamp: Lamp, isOn: boolean): State {
    const {address, order} = lamp;
    if (order && order.isOn !== isOn) return disobey(lamp, order, {isOn});
    lamp.said = {isOn};
    if (!order && lamp.was.isOn === !isOn) surprised();
    const hasLevel = order ? order.level !== undefined && trust.isOpen(address, order.isMixed) : trust.isSound(address);
    if (isOn && hasLevel && (!lamp.isGlance || !lamp.was.isOn)) {
      const isPressed = order && lamp.group === address;
      askIn(lamp, lamp.answers && !isPressed ? lamp.answers.endAt - uptime() : 0);
      happen(lamp, 'lamp shines');
      return {isOn};
    }
    const news = newsOf(lamp, {isOn, level: order?.level});
    happen(lamp, 'lamp is as it shall be');
    return news;
  }

  function hearLevel(lamp: Lamp, level: number): State {
    const {address, order} = lamp;
    const isWanted = order?.level !== undefined && isClose(level, order.level);
    const isUnderstood = isWanted || lamp.before.some((each) => isClose(level, each));
    if (isUnderstood && isTelling(level)) trust.learn(address, order?.isMixed, 1);
    if (level && order && !isWanted) {
      // It may have missed the order, or mean something else by its level: then it says so again.
      const isDue = mayTellAgain(lamp, order);
      if (!isDue && !isUnderstood) trust.learn(address, order.isMixed, -1);
      if (isDue || (trust.isSure(address, order.isMixed) && !order.isMixed)) {
        return disobey(lamp, order, {isOn: true, level});
      }
    }
    const news = newsOf(lamp, {level: order?.level ?? level});
    if (!order) lamp.said.level = level;
    if (!order && !isClose(level, lamp.was.level ?? level)) surprised();
    happen(lamp, 'lamp is as it shall be');
    // It was on a moment ago, so somebody else has switched it off.
    if (!level) ask(address);
    return level ? news : {};
  }

  /** Gives it up. It shines where it has only not said how brightly; was it on before, it may have missed the order. */
  function giveUp(lamp: Lamp): void {
    const {order, said, tells, address} = lamp;
    if (said.isOn) trust.learn(address, order?.isMixed, -1);
    const isDue = order && tells === 1 && mayTellAgain(lamp, order);
    const lit = isDue ? 'lamp may have missed it' : 'lamp is as it shall be';
    happen(lamp, said.isOn ? lit : 'lamp stays silent');
  }

  function isNews({said}: Lamp, {isOn, level}: State): boolean {
    if (isOn !== undefined && isOn !== said.isOn) return true;
    return level !== undefined && said.level !== undefined && !isClose(level, said.level);
  }

  return {
    open,
    isCurrent,

    /** Gives its order to the lamp, in place of the one before. */
    order: (order: LampOrder, where: Pick<Lamp, 'group' | 'company' | 'end'>): Lamp =>
      begin(order.address, 'waiting', {order, ...where}),

    /** It has been given up, and has said nothing since. */
    isSilent(address: number): boolean {
      const {stage, said} = lamps.get(address) ?? {};
      return stage === 'known' && said?.isOn === undefined;
    },

    /** Asks what is thought to be known, unless an order is under way. */
    doubt(address: number): void {
      if (isKnown(address)) ask(address);
    },
    /** One question: is it there? */
    probe(address: number): void {
      if (isKnown(address)) ask(address).isGlance = 'on';
    },
    /** For somebody who looks at it: does not wait until its answer to a question to many is given up. */
    look(address: number): void {
      const last = lamps.get(address);
      if (last && last.stage !== 'known') {
        if (!last.order && last.answers) last.due = uptime();
        return;
      }
      const lamp = ask(address);
      if (!lamp.was.isOn) return;
      lamp.isGlance = last?.isGlance !== 'level' && trust.isSound(address) ? 'level' : 'on';
      if (lamp.isGlance === 'level') lamp.said = {isOn: true};
    },
    /** Somebody waits for what becomes of his order. */
    isPressed: () => open().some(({end}) => end),

    told(lamp: Lamp, isAsked: boolean): void {
      lamp.toldAt = uptime();
      lamp.tells++;
      lamp.said = {};
      askIn(lamp, Math.min(lamp.order?.transitionMs ?? 0, SLOW_MS));
      happen(lamp, isAsked ? 'goes out' : 'goes out unasked');
    },

    /** Many hear the next question, also those of whom nobody wants anything. */
    askedMany(): void {
      for (const {address, stage} of lamps.values()) if (stage === 'known') hearing.end(address);
    },

    /** One question goes to all of them. */
    asked(together: readonly Lamp[]): void {
      const now = uptime();
      const {length} = together;
      const answers = length > 1 ? {lastAt: now, endAt: now + BETWEEN_ANSWERS_MS} : undefined;
      for (const lamp of together) {
        // Nobody waits for them, and more questions would hold up answers that are still on their way.
        const isPatient = length > MANY && !lamp.order;
        lamp.due = now + (isPatient ? ANSWER_EACH_MS * length : hearing.waitFor(lamp.address));
        lamp.answers = answers;
        if (!lamp.asks++) lamp.askedAt = now;
        hearing.asked(lamp.address);
        happen(lamp, 'question goes out');
      }
    },

    /** It was told alone, and cannot say whether it has heard everything. */
    mayHaveMissed: ({address, group, order, tells}: Lamp) =>
      address === group &&
      tells === 1 &&
      !!order?.isOn &&
      !!order.isUnanswered &&
      !(order.level !== undefined && trust.isOpen(address, order.isMixed)),

    /** when the next one is to be asked */
    dueAt: (): number => Math.min(...whenDue().map(([, at]) => at)),

    /** Those to be asked now, the most urgent first. Gives up whoever stays silent; `missed` hears of them. */
    due(missed: (addresses: number[]) => void): Lamp[] {
      const now = () => whenDue().flatMap(([lamp, at]) => (at <= uptime() ? lamp : []));
      const spent = now().filter(({asks, address}) => asks >= hearing.triesFor(address));
      const silent = spent.filter(({said}) => !said.isOn);
      if (silent.length) missed(silent.map(({address}) => address));
      for (const lamp of spent) giveUp(lamp);
      const rank = ranking();
      return now().sort((one, other) => rank(one) - rank(other) || one.due - other.due);
    },

    /** Takes what a lamp says of itself, and gives what of it counts by now. */
    hear(address: number, {isOn, level}: State): State {
      const isOld = hearing.heard(address, lamps.get(address)?.stage === 'asked');
      const lamp = lamps.get(address);
      if (lamp?.stage === 'asked' && lamp.answers) expectMore(lamp.answers);
      const counts = {isOn, ...(level && trust.isSound(address) && {level})};
      if (!lamp || (lamp.stage === 'known' && (lamp.due < uptime() || !isNews(lamp, counts)))) return counts;
      // An old answer, or somebody else has changed it: the next one tells.
      if (lamp.stage === 'known') ask(address);
      else if (isOld && isOn !== undefined && lamp.order && lamp.order.isOn !== isOn) return {};
      else if (lamp.stage === 'asked' && lamp.said.isOn && level !== undefined) return hearLevel(lamp, level);
      else if (lamp.stage === 'asked' && !lamp.said.isOn && isOn !== undefined) return hearOnOff(lamp, isOn);
      return {};
    },

    /** What they were told and asked last may have gone with the link. */
    askAgain(): void {
      hearing.forget();
      for (const lamp of open()) {
        if (lamp.stage === 'waiting') continue;
        happen(lamp, 'new link');
        askIn(lamp, 0);
        lamp.toldAt = uptime();
      }
    },

    /** Nobody waits any longer for the last of many, once enough have said that they are on or off. Gives whether they have. */
    letGo(told: readonly Lamp[]): boolean {
      const waiting = told.filter(({end}) => end);
      const isLate = ({said}: Lamp) => said.isOn === undefined;
      if (waiting.filter(isLate).length > told.length * MOST_LATE) return false;
      for (const lamp of waiting) {
        lamp.end?.(isLate(lamp) ? 'open' : 'obeyed');
        lamp.end = undefined;
      }
      return true;
    },

    /** What they were told counts as done, until they say otherwise. */
    settle(): void {
      for (const {stage, end} of open()) if (stage !== 'waiting') end?.('obeyed');
    },

    end(why: 'no link' | 'app goes away'): void {
      for (const lamp of open()) happen(lamp, why);
      lamps.clear();
    },
  };
}
