// What an answer of a lamp means for its order, and what of it is news for the app.

import {uptime} from '../../platform/uptime';
import type {createHearing} from './hearing';
import type {Lamp} from './lamp';
import {type Lamps, SLOW_MS} from './lamps';
import type {createLevelTrust} from './levelTrust';
import type {LampOrder, State} from './types';

/** A lamp that was told so often and still says otherwise does not obey, unless bad air has lost all these commands. */
const TELLS = 3;
const ANSWERS_MISSED = 2;

const isClose = (one: number, other: number) => Math.abs(one - other) <= 1;
/** Near the ends every scale agrees. */
const isTelling = (level: number) => level >= 10 && level <= 90;

interface Parts {
  lamps: Lamps;
  trust: ReturnType<typeof createLevelTrust>;
  hearing: ReturnType<typeof createHearing>;
  /** Somebody else has changed a lamp. */
  surprised(): void;
  /** The lamp is as it is known to be, and has told that to others. */
  confirmed(address: number): void;
}

export function createAnswers({lamps, trust, hearing, surprised, confirmed}: Parts) {
  /** It has told this level before, or earlier orders gave it. */
  const isFormer = ({formerState, formerLevels}: Lamp, level: number) =>
    [formerState.level, ...formerLevels].some((each) => each !== undefined && isClose(level, each));
  const isUnchanged = (lamp: Lamp, {isOn, level}: State) =>
    level === undefined ? isOn !== undefined && isOn === lamp.formerState.isOn : isFormer(lamp, level);
  /** What it says is nothing new, as far as anybody knows: of presses in haste most go unanswered. */
  const isAsBefore = (lamp: Lamp, said: State) =>
    lamp.formerState[said.level === undefined ? 'isOn' : 'level'] === undefined || isUnchanged(lamp, said);

  /**
   * A lamp that says otherwise later than it may take to answer has been changed by somebody else; unless it was asked late,
   * as one of many, and is as it was before.
   */
  function mayTellAgain(lamp: Lamp, {transitionMs}: LampOrder, said: State): boolean {
    const {address, tells, toldAt, askedAt, wasSought} = lamp;
    const tries = hearing.triesFor(address);
    const since = isAsBefore(lamp, said) ? askedAt : toldAt;
    const isInTime = uptime() < since + tries * hearing.waitFor(address) + (transitionMs ?? 0);
    // Hardly ever has somebody else made it just as it was. Where many answer, it may say so ten seconds after the press.
    return tells < Math.max(TELLS, tries - ANSWERS_MISSED) && (wasSought || isUnchanged(lamp, said) || isInTime);
  }

  /** The lamp says otherwise. Gives what of it counts: nothing while it may still obey. */
  function disobey(lamp: Lamp, order: LampOrder, said: State): State {
    const isSlow = (order.transitionMs ?? 0) > SLOW_MS;
    if (isSlow) lamps.happen(lamp, 'lamp is as it shall be');
    else if (mayTellAgain(lamp, order, said)) lamps.happen(lamp, 'lamp may have missed it');
    else {
      lamp.state = said;
      lamps.happen(lamp, 'lamp does otherwise');
      return said;
    }
    return {};
  }

  const newsOf = ({isOn, level}: State): State => ({...(isOn !== undefined && {isOn}), ...(level && {level})});

  function hearOnOff(lamp: Lamp, isOn: boolean): State {
    const {address, order} = lamp;
    // An old answer: whoever has missed the command is told again anyway.
    if (order?.again && order.isOn !== isOn) return {};
    if (order?.isOn !== undefined && order.isOn !== isOn) return disobey(lamp, order, {isOn});
    if (lamps.wasAway(lamp)) {
      lamps.happen(lamp, 'lamp may have missed it');
      return {isOn};
    }
    lamp.state = {isOn};
    if (!order && lamp.formerState.isOn === !isOn) surprised();
    const isOpen = trust.isOpen(address, order?.isMixed);
    const hasLevel = isOpen && (order ? order.level !== undefined : trust.isSound(address));
    if (isOn && hasLevel && (!lamp.isGlance || !lamp.formerState.isOn)) {
      // Whoever has pressed waits for no others that were asked with it.
      if (order && lamp.group === address) lamp.answers = undefined;
      lamps.askIn(lamp, lamp.answers ? lamp.answers.endAt - uptime() : 0);
      // Before others that are to be asked, as its row shows an old level.
      if (!lamp.answers) lamp.due = 0;
      lamps.happen(lamp, 'lamp shines');
      return {isOn};
    }
    const news = newsOf({isOn, level: order?.level});
    lamps.happen(lamp, 'lamp is as it shall be');
    return news;
  }

  /** Whoever mostly tells the right level is off where that is 0; of others that is not known. */
  const isLit = (address: number, level: number) => level > 0 || (trust.isSure(address) ? false : undefined);

  function hearLevel(lamp: Lamp, level: number): State {
    const {address, order} = lamp;
    if (!level && !lamp.state.isOn) return hearOnOff(lamp, false);
    trust.answered(address);
    if (!order && isLit(address, level) === false) return hearOnOff(lamp, false);
    const isWanted = order?.level !== undefined && isClose(level, order.level);
    const isUnderstood = isWanted || lamp.formerLevels.some((each) => isClose(level, each));
    if (isUnderstood && isTelling(level)) trust.learn(address, order?.isMixed, 1);
    if (level && order && !isWanted) {
      // It may have missed the order, or mean something else by its level: then it says so again.
      const isDue = mayTellAgain(lamp, order, {level});
      // Told only once or twice, it rather does by now what somebody else wants.
      if (!isDue && !isUnderstood && lamp.tells >= TELLS) trust.learn(address, order.isMixed, -1);
      if (isDue || (trust.isSure(address, order.isMixed) && !order.isMixed)) {
        return disobey(lamp, order, {isOn: true, level});
      }
    }
    const news = newsOf({isOn: true, level: order?.level ?? level});
    if (!order) lamp.state.level = level;
    if (!order && !isClose(level, lamp.formerState.level ?? level)) surprised();
    lamps.happen(lamp, lamp.stage === 'told' ? 'lamp has answered before' : 'lamp is as it shall be');
    // It was on a moment ago, so somebody else has switched it off.
    if (!level) lamps.ask(address);
    return level ? news : {};
  }

  /** Gives it up. It shines where it has only not said how brightly; was it on before, it may have missed the order. */
  function giveUp(lamp: Lamp): void {
    const {order, state, tells, address, isGlance} = lamp;
    if (isGlance === 'level') {
      // It was only thought to be on.
      lamps.happen(lamp, 'lamp is as it shall be');
      lamps.probe(address);
      return;
    }
    if (state.isOn) trust.unanswered(address);
    const isDue = order && tells === 1 && mayTellAgain(lamp, order, {});
    const lit = isDue ? 'lamp may have missed it' : 'lamp is as it shall be';
    lamps.happen(lamp, state.isOn ? lit : 'lamp stays silent');
  }

  /** It has heard the order, whatever it was asked: nothing else has given it this level. */
  const isProof = (lamp: Lamp, level: number): boolean =>
    (lamp.stage === 'told' || lamp.stage === 'asked') &&
    !!lamp.order?.level &&
    isClose(level, lamp.order.level) &&
    !isAsBefore(lamp, {level});

  function isNews({state}: Lamp, {isOn, level}: State): boolean {
    if (isOn !== undefined && isOn !== state.isOn) return true;
    return level !== undefined && state.level !== undefined && !isClose(level, state.level);
  }

  return {
    giveUp,

    /** Takes what a lamp has told somebody else, and gives what of it counts: nothing while an order is under way. */
    overhear(address: number, {level, isOn = level === undefined ? level : isLit(address, level)}: State): State {
      const lamp = lamps.get(address);
      if (isOn === undefined || lamps.isOrdered(address)) return {};
      // Then it need not answer here as well.
      if (lamp?.stage === 'asked' && !(isOn && lamp.state.isOn)) return hearOnOff(lamp, isOn);
      if (lamp?.stage === 'asked') return level === undefined ? {} : hearLevel(lamp, level);
      const counts = {isOn, ...(level && trust.isSound(address) && {level})};
      if (lamp && !isNews(lamp, counts)) confirmed(address);
      lamps.follow(address, counts);
      return counts;
    },

    /** Takes what a lamp says of itself, and gives what of it counts by now. */
    hear(address: number, {isOn, level}: State): State {
      const lamp = lamps.get(address);
      const others = lamp?.stage === 'asked' ? lamp.answers : undefined;
      hearing.heard(address, lamp?.stage === 'asked', others?.areMany ? uptime() - others.lastAt : undefined);
      if (others) lamps.expectMore(others);
      const counts = {isOn, ...(level && trust.isSound(address) && {level})};
      if (!lamp || (lamp.stage === 'known' && (lamp.due < uptime() || !isNews(lamp, counts)))) return counts;
      // An old answer, or somebody else has changed it: the next one tells.
      if (lamp.stage === 'known') lamps.ask(address);
      else if (level !== undefined && (isProof(lamp, level) || (lamp.stage === 'asked' && lamps.isAskedForLevel(lamp))))
        return hearLevel(lamp, level);
      else if (lamp.stage === 'asked' && !lamp.state.isOn && isOn !== undefined) return hearOnOff(lamp, isOn);
      return {};
    },
  };
}
