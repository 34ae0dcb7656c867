// How well lamps are heard. The more answers are late or lost, the fewer questions are asked, and the longer nobody is
// taken for silent.

import {uptime} from '../../platform/uptime';
import {normalize} from '../../utils/numbers';
import {createLosses} from '../losses';

/** until a lamp that has not answered is asked again */
const AGAIN_MS = 500;
const LONGEST_MS = 4000;
/** What a lamp usually needs may be more at times. */
const SLACK = 1.5;
/** In such a line stand messages of others too. */
const OTHERS = 4;
/** Nobody is given up sooner, nor asked much longer. */
const PATIENCE_MS = 2500;
const MOST_PATIENCE_MS = 12_000;
const LEAST_TRIES = 3;
/** A single lamp needs three messages: it is told, asked, and answers. Each takes as long as one answer among many. */
const MESSAGES = 3;
/** A single late answer says little of the others. */
const MANY_DELAYS = 8;
/** Of the questions that go out beside orders a single one is often lost. */
const MISSED_BESIDE = 2;

/** times of questions to a lamp, and of its answers */
interface Talk {
  asked: number[];
  /** One of these questions went to many others too, whose answers came in between. */
  isShared?: boolean;
  heard: number[];
}

/** `messageMs`: what each message takes on the way to this lamp, or on the slowest way, where something holds it up. */
export function createHearing(messageMs: (address?: number) => number) {
  const talks = new Map<number, Talk>();
  /** ms that each lamp takes to answer, and that all take on average */
  const delays = new Map<number, number>();
  let delay = 0;
  const losses = createLosses();
  /** how often somebody else in this phone has asked each lamp since it was heard last */
  const askedBeside = new Map<number, number>();

  function note(address: number, ms: number): void {
    // The phone has slept meanwhile, or its clock was set.
    if (ms > MOST_PATIENCE_MS) return;
    const before = delays.get(address);
    delays.set(address, before === undefined ? ms : (before + ms) / 2);
    delay += (ms - delay) / MANY_DELAYS;
  }

  /** Late answers come after the talk is over, so it is looked at when the next one begins. */
  function learn(address: number, {asked, heard, isShared}: Talk): void {
    if (!heard.length || asked.length < 2 || isShared) return;
    const pairs = Math.min(asked.length, heard.length);
    const waits = heard.slice(-pairs).map((at, place) => at - asked[asked.length - pairs + place]);
    note(address, Math.max(0, ...waits));
  }

  /** until so many have answered, where their answers stand in one line */
  const heldUpMs = (among: number, address?: number) => messageMs(address) * (among + OTHERS);
  const waitFor = (address: number, among = 1) =>
    heldUpMs(among, address) || normalize((delays.get(address) ?? delay) * SLACK, AGAIN_MS, LONGEST_MS);

  function end(address: number): void {
    const talk = talks.get(address);
    if (talk) learn(address, talk);
    talks.delete(address);
  }

  return {
    begin(address: number): void {
      end(address);
      talks.set(address, {asked: [], heard: []});
    },
    end,
    asked(address: number, isShared: boolean): void {
      const talk = talks.get(address);
      talk?.asked.push(uptime());
      if (talk && isShared) talk.isShared = true;
    },
    /**
     * `isAwaited`: the last question has no answer yet. `apartMs`: ms since the answer of the lamp before, where many were asked
     * together.
     */
    heard(address: number, isAwaited: boolean, apartMs = Number.POSITIVE_INFINITY): void {
      const now = uptime();
      const talk = talks.get(address);
      if (!talk || talk.heard.length >= talk.asked.length) return;
      if (isAwaited && talk.asked.length === 1) note(address, Math.min(now - talk.asked[0], MESSAGES * apartMs));
      // Who never answers may be gone, which says nothing of the air. An answer that was taken for lost makes up for it.
      losses.note(talk.heard.length ? 1 : talk.asked.length, 1);
      talk.heard.push(now);
    },

    askedBeside: (address: number): void => void askedBeside.set(address, (askedBeside.get(address) ?? 0) + 1),
    answered: (address: number): void => void askedBeside.delete(address),
    /** It was silent until now, and nothing holds up its answers. */
    wasMissing: (address: number): boolean => (askedBeside.get(address) ?? 0) >= MISSED_BESIDE && !messageMs(address),

    /** What went into a dead link tells nothing of the air. */
    forget: (): void => talks.clear(),

    /** ms until it is asked again; `among`: so many were asked together */
    waitFor,
    heldUpMs,
    /** questions in a row that only silent lamps leave unanswered */
    tries: losses.tries,
    /** questions that a lamp may leave unanswered */
    triesFor(address: number): number {
      const ms = waitFor(address);
      const enough = Math.max(losses.tries(), PATIENCE_MS / ms);
      return Math.max(LEAST_TRIES, Math.ceil(Math.min(enough, MOST_PATIENCE_MS / ms)));
    },
    /**
     * 1 where all is well; so many times longer one waits with what nobody has asked for. Only slow answers tell of an air
     * that is full: where they are lost, more questions are needed.
     */
    strain: () => Math.max(1, (delay * SLACK) / AGAIN_MS),
  };
}
