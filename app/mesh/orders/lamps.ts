// What becomes of each lamp that was told something, or whose state is in doubt.

import {uptime} from '../../platform/uptime';
import {normalize} from '../../utils/numbers';
import type {LampOrder, Outcome, State} from './types';

/**
 * waiting: not told yet. told: to be asked when `due`. asked: the next answer counts; when `due` it is asked again. known:
 * its word counts, but what it says before `due` may be an old answer.
 */
export interface Lamp {
  phase: 'waiting' | 'told' | 'asked' | 'known';
  due: number;
  address: number;
  /** that it was told by; its own address when it was told alone */
  group: number;
  /** absent: nobody wants anything of it */
  order?: LampOrder;
  end?(outcome: Outcome): void;
  /** The last question went to few, so that the next one need not wait for the answers of many. */
  isAlone?: boolean;
  /** Many are asked for their levels one by one: that it is on will do for whoever waits. */
  isOneOfMany?: boolean;
  /** levels that it was to have before this; one of them it has */
  before: readonly number[];
  asks: number;
  tells: number;
  toldAt: number;
  /** since it was told last */
  said: State;
}

const ASKS = 5;
/** of a question that the lamp may not know */
const TRIES = 3;
const TELLS = 3;
/** A lamp that says otherwise later than this has been changed by somebody else. */
const TELL_AGAIN_MS = 3000;
/** No answer is on its way for longer. */
const LATE_MS = 2500;
/** The end of a slower change is not waited for. */
const SLOW_MS = 3000;
const MOST_TRUST = 3;
const MOST_BEFORE = 3;

const isClose = (one: number, other: number) => Math.abs(one - other) <= 1;
/** Near the ends every scale agrees. */
const isTelling = (level: number) => level >= 10 && level <= 90;

interface Parts {
  /** takes those that have not obeyed yet */
  tellAgain(lamp: Lamp, order: LampOrder): void;
  tellsLevel(address: number): boolean;
  learned(address: number, tellsLevel: boolean): void;
}

export function createLamps({tellAgain, learned, ...known}: Parts) {
  const lamps = new Map<number, Lamp>();
  /**
   * Above 0 a lamp has told a level that it was told, and its word counts: others may mean something else by it. Below 0 it
   * has not answered that question, or told another level however often it was told.
   */
  const trust = new Map<number, number>();
  const trustIn = (address: number) => trust.get(address) ?? Number(known.tellsLevel(address));
  function learn(address: number, step: 1 | -1): void {
    const before = trustIn(address);
    const now = normalize(before + step, -MOST_TRUST, MOST_TRUST);
    trust.set(address, now);
    if (now > 0 !== before > 0) learned(address, now > 0);
  }

  /** Its channels have one level, and it may be the one that it tells. */
  const tellsLevel = (address: number, {level}: LampOrder) => level !== undefined && trustIn(address) > -MOST_TRUST;

  const open = () => [...lamps.values()].filter(({phase}) => phase !== 'known');

  /** Whatever was wanted of the lamp before is over. */
  function watch(address: number, more: Partial<Lamp> = {}): Lamp {
    const last = lamps.get(address);
    const before = [...(last?.before ?? []), ...[last?.order?.level ?? []].flat()].slice(-MOST_BEFORE);
    const fresh = {due: uptime(), group: address, asks: 0, tells: 0, toldAt: 0, said: {}, before};
    const lamp: Lamp = {phase: 'told', address, ...fresh, ...more};
    last?.end?.('overtaken');
    lamps.set(address, lamp);
    return lamp;
  }

  function close(lamp: Lamp, outcome: Outcome, said: State): void {
    Object.assign(lamp, {phase: 'known', due: uptime() + LATE_MS, said});
    lamp.end?.(outcome);
  }

  const obey = (lamp: Lamp) => close(lamp, 'obeyed', lamp.order ?? lamp.said);
  const askSoon = (lamp: Lamp, ms = 0) => Object.assign(lamp, {phase: 'told', due: uptime() + ms, asks: 0});

  const mayTellAgain = ({tells, toldAt}: Lamp, {transitionMs}: LampOrder) =>
    tells < TELLS && uptime() < toldAt + TELL_AGAIN_MS + (transitionMs ?? 0);

  function repeat(lamp: Lamp, order: LampOrder): void {
    lamp.phase = 'waiting';
    tellAgain(lamp, order);
  }

  /** It shines, and does not say how brightly. Was it on before, it may have missed the order. */
  function believe(lamp: Lamp): void {
    const {order, tells} = lamp;
    if (order && tells === 1 && mayTellAgain(lamp, order)) repeat(lamp, order);
    else obey(lamp);
  }

  /** The lamp says otherwise. Gives what of it counts: nothing while it may still obey. */
  function disobey(lamp: Lamp, order: LampOrder, said: State): State {
    if ((order.transitionMs ?? 0) > SLOW_MS) obey(lamp);
    else if (mayTellAgain(lamp, order)) repeat(lamp, order);
    else {
      close(lamp, 'refused', said);
      return said;
    }
    return {};
  }

  function answerOnOff(lamp: Lamp, isOn: boolean): State {
    const {address, order} = lamp;
    if (order && order.isOn !== isOn) return disobey(lamp, order, {isOn});
    lamp.said = {isOn};
    const hasLevel = order ? tellsLevel(address, order) : trustIn(address) > 0;
    const isPressed = order && lamp.group === address;
    if (isOn && hasLevel) {
      if (lamp.isOneOfMany) lamp.end?.('obeyed');
      askSoon(lamp, lamp.isAlone || isPressed ? 0 : lamp.due - uptime());
    } else obey(lamp);
    return {isOn};
  }

  function answerLevel(lamp: Lamp, level: number): State {
    const {address, order} = lamp;
    const isWanted = order?.level !== undefined && isClose(level, order.level);
    const isUnderstood = isWanted || lamp.before.some((each) => isClose(level, each));
    if (isUnderstood && isTelling(level)) learn(address, 1);
    if (level && order && !isWanted) {
      // It may have missed the order, or mean something else by its level: then it says so again.
      const isDue = mayTellAgain(lamp, order);
      if (!isDue && !isUnderstood) learn(address, -1);
      if (isDue || trustIn(address) > 0) return disobey(lamp, order, {isOn: true, level});
    }
    if (!order) lamp.said.level = level;
    obey(lamp);
    // It was on a moment ago, so somebody else has switched it off.
    if (!level) watch(address);
    return order || !level ? {} : {level};
  }

  function isNews({said}: Lamp, {isOn, level}: State): boolean {
    if (isOn !== undefined && isOn !== said.isOn) return true;
    return level !== undefined && said.level !== undefined && !isClose(level, said.level);
  }

  return {
    watch,
    open,
    isCurrent: (lamp: Lamp) => lamps.get(lamp.address) === lamp,

    /** It has been given up, and has said nothing since. */
    isSilent(address: number): boolean {
      const {phase, said} = lamps.get(address) ?? {};
      return phase === 'known' && said?.isOn === undefined;
    },

    /** Asks what is thought to be known, unless an order is under way. */
    doubt(address: number): void {
      if ((lamps.get(address)?.phase ?? 'known') === 'known') watch(address);
    },

    told(lamp: Lamp, isAnswering: boolean): void {
      Object.assign(lamp, {toldAt: uptime(), tells: lamp.tells + 1, said: {}});
      askSoon(lamp, Math.min(lamp.order?.transitionMs ?? 0, SLOW_MS));
      if (!isAnswering) obey(lamp);
    },

    /** It was told alone, and cannot say whether it has heard everything. */
    mayHaveMissed: ({address, group, order, tells}: Lamp) =>
      address === group && tells === 1 && !!order?.isOn && !!order.isUnanswered && !tellsLevel(address, order),

    /**
     * Those to be asked now: first those that somebody has pressed, and of these who has waited longest. Gives up whoever
     * stays silent; `missed` hears of them.
     */
    due(missed: (addresses: number[]) => void): Lamp[] {
      const due = open().filter((lamp) => lamp.phase !== 'waiting' && lamp.due <= uptime());
      const isTried = ({address, said}: Lamp) => said.isOn && trustIn(address) <= 0;
      const spent = due.filter((lamp) => lamp.asks >= (isTried(lamp) ? TRIES : ASKS));
      const silent = spent.filter(({said}) => !said.isOn);
      if (silent.length) missed(silent.map(({address}) => address));
      for (const lamp of spent) {
        if (isTried(lamp)) learn(lamp.address, -1);
        if (lamp.said.isOn) believe(lamp);
        else close(lamp, 'silent', {});
      }
      return due
        .filter(({phase}) => phase !== 'known' && phase !== 'waiting')
        .sort((one, other) => Number(!one.order) - Number(!other.order) || one.due - other.due);
    },

    /** Takes what a lamp says of itself, and gives what of it counts by now. */
    hear(address: number, {isOn, level}: State): State {
      const lamp = lamps.get(address);
      const counts = {isOn, ...(level && trustIn(address) > 0 && {level})};
      if (!lamp || (lamp.phase === 'known' && (lamp.due < uptime() || !isNews(lamp, counts)))) return counts;
      // An old answer, or somebody else has changed it: the next one tells.
      if (lamp.phase === 'known') watch(address);
      else if (lamp.phase === 'asked' && lamp.said.isOn && level !== undefined) return answerLevel(lamp, level);
      else if (lamp.phase === 'asked' && !lamp.said.isOn && isOn !== undefined) return answerOnOff(lamp, isOn);
      return {};
    },

    /** What they were told and asked last may have gone with the link. */
    askAgain(): void {
      for (const lamp of open()) if (lamp.phase !== 'waiting') Object.assign(askSoon(lamp), {toldAt: uptime()});
    },

    /** What they were told counts as done, until they say otherwise. */
    settle(): void {
      for (const {phase, end} of open()) if (phase !== 'waiting') end?.('obeyed');
    },

    /** `toldEnd`: for those that were told, of whom nobody knows yet whether they have obeyed */
    end(toldEnd: Outcome): void {
      for (const {phase, end} of open()) end?.(phase === 'waiting' ? 'unlinked' : toldEnd);
      lamps.clear();
    },
    /** Other lamps are behind the addresses now. */
    forget: () => trust.clear(),
  };
}
