// Which lamps are asked next, and whether one by one or together.

import type {MeshModule} from '../../common/meshModule';
import {uptime} from '../../platform/uptime';
import {genericMessages} from '../genericMessages';
import {lampsOnView} from '../lampsOnView';
import type {createAnswers} from './answers';
import type {createHearing} from './hearing';
import type {Lamp} from './lamp';
import type {Lamps} from './lamps';

/** Everybody who hears a question answers it: where fewer of them are meant, single questions fill the air less. */
const WORTHWHILE = 1 / 2;
/** The answers of more lamps than this would fill the air for seconds. */
export const CROWD = 100;
/** The answers of more than so many may take their time, this long each. */
const MANY = 10;
const ANSWER_EACH_MS = 500;
/** Whoever was given up is asked again and again: many questions each time would hold up those to others. */
const TRIES_GONE = 3;
/** So many lamps can be named in a message that goes out in one piece. */
const NAMED = 6;
/**
 * So many single questions may be open, of what somebody has pressed and of the rest. Those left of many are asked one after the
 * other: as lamps pass on about ten messages a second, more questions would hold up their own answers, and be asked again.
 */
const OPEN_QUESTIONS = {pressed: 4, others: 1};

/** It was told again: whoever has pressed many sees this one stay as it was, while the others mostly have obeyed. */
const hasMissed = ({tells}: Lamp) => tells > 1;

interface Parts {
  driver: MeshModule;
  lamps: Lamps;
  answers: Pick<ReturnType<typeof createAnswers>, 'giveUp'>;
  hearing: ReturnType<typeof createHearing>;
  /** address of the lamp that the phone is linked to */
  nearest(): number | undefined;
  /** Somebody has pressed, and waits. */
  isWaited(): boolean;
  /** The phone looks for another way to it. */
  isSought(lamp: Lamp): boolean;
  /** It was told over the link before, which heard it. */
  isLeft(lamp: Lamp): boolean;
  /** takes those that stay silent */
  missed(addresses: readonly number[]): void;
}

export function createQuestions({driver, lamps, answers, hearing, nearest, isWaited, isSought, isLeft, missed}: Parts) {
  const {isAskedForLevel} = lamps;
  /** The next question goes to everybody. */
  let isForAll = false;

  /**
   * Before all others the nearest one is asked, as it tells whether there is a link; then those that somebody has pressed, and
   * last of these whoever is out of hearing. What is left of many that were pressed, and that nobody waits for any more, comes
   * after those that somebody looks at.
   */
  function ranking(): (lamp: Lamp) => number {
    const near = nearest();
    const onView = new Set(lampsOnView.seen());
    const isLeftOver = (lamp: Lamp) => !lamp.presser?.isWaiting && !hasMissed(lamp) && !onView.has(lamp.address);
    return (lamp) => (lamp.address === near ? 0 : !lamp.order ? 3 : isSought(lamp) ? 2 : isLeftOver(lamp) ? 4 : 1);
  }

  /**
   * When each lamp may be asked next: while others have yet to answer, it waits for them; and while somebody waits, for what
   * he has pressed.
   */
  function whenDue(): [Lamp, number][] {
    const open = lamps.open();
    const awaited = open.filter(({stage, answers, due}) => stage === 'asked' && !answers && due > uptime());
    const rank = ranking();
    const roomAt = Math.min(...awaited.map(({due}) => due));
    const isUrgent = (lamp: Lamp) => rank(lamp) < 3 && (lamp.company <= MANY || hasMissed(lamp));
    const pressed = open.filter(({presser}) => presser?.isWaiting);
    const areOthersHeldUp = isWaited() && (!pressed.length || pressed.some(lamps.isInTheWay));
    const hasRoom = (lamp: Lamp) =>
      awaited.filter((other) => lamp.order || lamps.isInTheWay(other)).length <
      (isUrgent(lamp) ? OPEN_QUESTIONS.pressed : OPEN_QUESTIONS.others);
    return open.flatMap((lamp): [Lamp, number][] =>
      lamp.stage === 'waiting' || (areOthersHeldUp && rank(lamp) > 2)
        ? []
        : [[lamp, hasRoom(lamp) ? lamps.dueAt(lamp) : Math.max(lamps.dueAt(lamp), roomAt)]],
    );
  }

  /** It is given up when it does not answer to the last question. */
  const isLastAsked = ({address, isGone, asks}: Lamp) => asks >= (isGone ? TRIES_GONE : hearing.triesFor(address));

  /** ms until it is asked again, or given up */
  function waitFor(lamp: Lamp, among: number): number {
    // Nobody waits for so many, and more questions would hold up answers that are still on their way.
    return !lamp.order && among > MANY ? ANSWER_EACH_MS * among : hearing.waitFor(lamp.address, among);
  }

  /** Those to be asked now, the most urgent first. Gives up whoever stays silent. */
  function due(): Lamp[] {
    const now = () => whenDue().flatMap(([lamp, at]) => (at <= uptime() ? lamp : []));
    // His answer may stand behind those of many.
    const isHeldUp = ({order}: Lamp) => order && lamps.areManyHeard();
    const spent = now().filter((lamp) => isLastAsked(lamp) && !isHeldUp(lamp) && !isSought(lamp));
    for (const lamp of spent.filter(isLeft)) lamps.happen(lamp, 'lamp is out of hearing');
    const lost = spent.filter(({stage}) => stage !== 'known');
    const silent = lost.filter(({state}) => !state.isOn);
    if (silent.length) missed(silent.map(({address}) => address));
    lost.forEach(answers.giveUp);
    const rank = ranking();
    return now().sort(
      (one, other) =>
        rank(one) - rank(other) || Number(hasMissed(other)) - Number(hasMissed(one)) || one.due - other.due,
    );
  }

  /** Of whom to ask the same, and where the question goes. */
  function choose(waiting: Lamp[]): [Lamp[], number] {
    const {defaultAllGroupAddress: all = 0, devices = []} = driver;
    // Also those whose turn would come later: they would be asked again at once.
    if (isForAll) return [lamps.open().filter((lamp) => lamp.stage !== 'waiting' && !isAskedForLevel(lamp)), all];
    const [first] = waiting;
    const {again} = first.order ?? {};
    if (again) {
      const isMeant = ({order}: Lamp) => order?.again === again;
      const missing = lamps.open().filter(isMeant);
      // Where nobody has answered, nobody has heard it.
      return [missing.length === first.company ? missing : waiting.filter(isMeant).slice(0, NAMED), all];
    }
    // The answers of others would hold up those that somebody waits for.
    const alike = waiting.filter(
      (lamp) =>
        isAskedForLevel(lamp) === isAskedForLevel(first) &&
        !lamp.order === !first.order &&
        hasMissed(lamp) === hasMissed(first),
    );
    const members = alike.filter(({group}) => group === first.group);
    const isWorthwhile = ({length}: Lamp[], of: number) => length > 1 && length >= of * WORTHWHILE;
    // Of those that somebody has pressed, whoever stays silent is asked alone: more answers would only hold up his. So is
    // who may not listen to the group that is asked.
    if (first.asks && (first.order || first.group !== first.address)) return [[first], first.address];
    if (first.group !== all && isWorthwhile(members, first.company)) return [members, first.group];
    const most = first.order ? CROWD : MANY;
    return devices.length <= most && isWorthwhile(alike, devices.length) ? [alike, all] : [[first], first.address];
  }

  return {
    askAll(): void {
      isForAll = true;
    },
    /** when the next one is to be asked */
    dueAt: (): number => (isForAll ? 0 : Math.min(...whenDue().map(([, at]) => at))),
    drop(): void {
      isForAll = false;
    },

    /** The question for this turn, if anybody is to be asked. */
    next(): (() => unknown) | undefined {
      const waiting = due();
      if (!waiting.length && !isForAll) return undefined;
      const [asked, meshAddress] = choose(waiting);
      isForAll = false;
      // Many hear it, also those of whom nobody wants anything.
      if (meshAddress !== asked[0]?.address) for (const {address} of lamps.known()) hearing.end(address);
      lamps.asked(asked, (lamp) => waitFor(lamp, asked.length));
      const {again} = asked[0]?.order ?? {};
      if (again) return () => again(asked.map(({address}) => address));
      const [opcode] = genericMessages[asked.length && isAskedForLevel(asked[0]) ? 'G_LEVEL_GET' : 'G_ONOFF_GET'];
      return () => driver.sendCommand({opcode, meshAddress, valueArray: [], isInTurn: !!driver.inTurn});
    },
  };
}
