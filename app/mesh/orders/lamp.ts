import type {Stage} from './life';
import type {LampOrder, Outcome, State} from './types';

/** What is known of a lamp that was told something, or whose state is in doubt. */
export interface Lamp extends Told, Asked, Seen {
  address: number;
  /** known: nobody wants anything of it, but what it says before `due` may be an old answer. */
  stage: Stage | 'known';
  /** when it may be asked, or asked again */
  due: number;
  /** address that it is told and asked by; its own when that is done alone */
  group: number;
  /** how many hear that, itself included */
  company: number;
}

interface Told {
  /** absent: nobody wants anything of it */
  order?: LampOrder;
  presser?: Presser;
  tells: number;
  /** What others have told the lamp before does not count. */
  since: number;
  toldAt: number;
  /** It has not answered since, so that another way to it was looked for: it may have missed the order. */
  wasSought?: boolean;
}

/** Who has given the order. */
export interface Presser {
  /** Else he hears of it only when the lamp has not obeyed. */
  isWaiting: boolean;
  learn(outcome: Outcome): void;
}

interface Asked {
  /** questions in a row */
  asks: number;
  /** time of the first of them that went to few */
  askedAt: number;
  /** questions since it was told, however often the link has changed */
  asksSinceTold: number;
  /** The last question went to many, whose answers are let through before the next one. */
  answers?: Answers;
  /** It has been given up before, and is asked only now and then whether it is back. */
  isGone?: boolean;
  /** The lamp was on, so one question is enough: in turn whether it still is on, and how brightly it shines. */
  isGlance?: 'on' | 'level';
  /** Others have told it something since: then it is not. */
  isOutdated?: boolean;
}

/** Answers of many to one question. */
export interface Answers {
  /** So many were asked that one says little of how long another takes alone. */
  areMany: boolean;
  askedAt: number;
  lastAt: number;
  /** when none is expected any more */
  endAt: number;
}

interface Seen {
  /** as it has said since it was told last */
  state: State;
  /** as it had said before it was asked this time */
  formerState: State;
  /** levels that earlier orders gave it; it has one of them */
  formerLevels: readonly number[];
}
