// Saying something to nodes, and asking them: who waits for which answer, and how often it is said.

import type {Manner} from '../../platform/meshStack/types';
import {uptime} from '../../platform/uptime';
import type {AccessKey} from './derive';
import type {Wish} from './longMessages';
import {answerTo, isChange, isQuestion, withoutAnswer} from './messageKinds';
import {isUnicast} from './network';
import {givesWay, type Rival} from './others';
import {createPace} from './pace';
import type {createQueue, Waiting} from './queue';
import {isReplacing, isUndoing, type Said, tellOthers} from './standing';
import {type Heard, isLong} from './transport';

const TRY_MS = 1280;
/** Nobody acknowledges what a group hears, and lamps listen only part of the time. */
const GROUP_TIMES = 3;
/** Where nobody can be asked either: with a tenth of the packets lost, one string in a hundred thousand has missed it then. */
const UNANSWERED_TIMES = 8;
/** Where something holds messages up, each one stands in the way of the next press. */
const HELD_UP_TIMES = 5;
/** So many others may stand between a question and its answer there. */
const IN_LINE = 10;
const BETWEEN_REPEATS_MS = 100;
/** Lamps pass on what they hear one after the other. */
const BETWEEN_LAMPS_MS = 20;

export interface Question {
  to: number;
  opcode: number;
  params: ArrayLike<number>;
  answerOpcode: number;
  /** absent: the key of the application */
  key?: AccessKey;
  isAnswer?(params: number[]): boolean;
  /** how many of a group have to answer; 1 where absent */
  answers?: number;
  /** how often it is said again */
  retries?: number;
  tryMs?: number;
  /** Waits in the queue, as what a user wants does; configuration has its own pace. */
  isQueued?: boolean;
  isImmediate?: boolean;
  /** The next command to the same lamp ends it. */
  isCommand?: boolean;
  /** It has gone out for the first time, or could not. */
  said?(isOut: boolean): void;
}

interface Ports {
  queue: ReturnType<typeof createQueue>;
  after(ms: number, run: () => void): ReturnType<typeof setTimeout>;
  isLinked(): boolean;
  /** A message to many is on its way in pieces. Lamps that hear another message first would miss the rest of it. */
  isBegun(): boolean;
  /** for which lamps are busy with what they are to pass on */
  lineMs(): number;
  /** Says something at once. Without a link it goes nowhere. */
  say(to: number, opcode: number, params: ArrayLike<number>, key?: AccessKey, wish?: Wish): Promise<void>;
}

/** What waits for its answer. */
interface Asked extends Pick<Question, 'to' | 'isQueued' | 'isCommand'> {
  hear(message: Heard): void;
  fail(reason: string): void;
}

interface Repeated extends Said {
  /** when it was said first */
  since: number;
  /** how often it is still to be said */
  left: number;
  timer?: ReturnType<typeof setTimeout>;
  /** Whoever is yet to hear it this time does not. */
  isOver?: boolean;
}

interface Answer {
  opcode: number;
  meshAddress: number;
  params: number[];
}

const isDone = (work: Promise<unknown>): Promise<boolean> =>
  work.then(
    (outcome) => outcome !== false,
    () => false,
  );

export function createSpeech({queue, after, isLinked, isBegun, say, lineMs}: Ports) {
  const pace = createPace(lineMs);
  /** ends of the questions that wait for their answers */
  const open = new Set<Asked>();
  /** commands that wait for their turn */
  const waiting = new Set<Waiting & Said>();
  /** what is being said again */
  const repeated = new Set<Repeated>();

  const undoneBy = (newer: Said) => [...repeated].filter((older) => isUndoing(older, newer));

  function stopSaying(said: Repeated): void {
    clearTimeout(said.timer);
    said.isOver = true;
    repeated.delete(said);
  }

  function giveWay(older: Repeated, newer: Said): void {
    stopSaying(older);
    tellOthers(older, newer);
  }

  /** What has been said may be missing somewhere; said again after this, it would undo this. */
  function endRepetitions(newer: Said): void {
    const {to} = newer;
    for (const older of undoneBy(newer)) giveWay(older, newer);
    for (const {isCommand, fail, ...older} of [...open]) {
      if (isCommand && (older.to === to || !isUnicast(to))) fail('overtaken');
    }
  }

  /** Says it so many times, of which the last may ask for an answer. Gives whether it has gone out the first time. */
  function repeat(times: number, said: Said, sayIt: (own: Repeated) => Promise<boolean>): Promise<boolean> {
    const own: Repeated = {...said, times, since: said.isAgain ? 0 : uptime(), left: times};
    const {length: others} = said.alsoTo ?? [];
    const roundMs = Math.max(BETWEEN_REPEATS_MS + BETWEEN_LAMPS_MS * others, pace.passMs() * (1 + others));
    const pauseMs = Math.max(pace.messageMs(), roundMs);
    const next = (isFirst: boolean): Promise<boolean> => {
      repeated.delete(own);
      if (!isLinked()) return Promise.resolve(false);
      const isHeldUp = !isFirst && isBegun();
      if (!isHeldUp) own.left--;
      if (own.left || isHeldUp) {
        own.timer = after(pauseMs, () => void next(false));
        repeated.add(own);
      }
      return isHeldUp ? Promise.resolve(true) : sayIt(own);
    };
    return next(true);
  }

  /**
   * Groups hear a command several times, of which only the last asks for an answer; a lamp hears it until it answers. Gives
   * whether it has gone out, as soon as it has.
   */
  async function tell(to: number, opcode: number, params: ArrayLike<number>, how: Wish): Promise<boolean> {
    const sayWithout = (told: readonly number[], times: number) => {
      const rest = how.without?.(told);
      if (rest) void tell(rest.address, opcode, rest.params, {...rest.manner, isAgain: true, times});
    };
    const wish = {...how, sayWithout};
    const said = {...wish, to};
    if (isQuestion(opcode)) pace.asked();
    if (isChange(opcode, params)) endRepetitions(said);
    const answerOpcode = isUnicast(to) ? answerTo(opcode) : undefined;
    if (answerOpcode !== undefined && isLinked()) {
      return new Promise((said) => {
        ask({to, opcode, params, answerOpcode, isCommand: true, said}).catch(() => said(false));
      });
    }
    const unanswered = pace.messageMs() ? HELD_UP_TIMES : UNANSWERED_TIMES;
    const enough = wish.times ?? (wish.isUnanswered ? unanswered : GROUP_TIMES);
    // The pieces of a long one are repeated anyway.
    const isOnce = wish.isOnce || isQuestion(opcode) || isLong(opcode, params) || (isUnicast(to) && !wish.isUnanswered);
    return repeat(isOnce ? 1 : enough, said, async (own) => {
      if (wish.signal?.aborted) return false;
      const isLast = !own.left;
      const sayTo = (address: number) =>
        isDone(say(address, isLast ? opcode : withoutAnswer(opcode), params, undefined, {...wish, times: enough}));
      for (const [place, address] of (wish.alsoTo ?? []).entries()) {
        after((place + 1) * BETWEEN_LAMPS_MS, () => void (own.isOver || sayTo(address)));
      }
      return sayTo(to);
    });
  }

  /**
   * Says it again until the answers are there. Whatever the end is, nothing of the question goes out after it; and it comes
   * no later than the tries and the queue before it take.
   */
  function ask({
    to,
    opcode,
    params,
    answerOpcode,
    key,
    isAnswer,
    isQueued,
    isImmediate,
    isCommand,
    said,
    ...how
  }: Question): Promise<Answer> {
    const {answers = 1, retries = 2, tryMs: leastMs = TRY_MS} = how;
    // Configuration has its own pace.
    const tryMs = key ? leastMs : Math.max(leastMs, IN_LINE * pace.messageMs());
    const over = new AbortController();
    const answered = new Set<number>();
    // All of a group have to hear a command, whoever answers first.
    const isForMany = !isUnicast(to) && !isQuestion(opcode);
    /** What is heard before it is said is the answer to something else. */
    let times = 0;
    let saidAt = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let turn: Waiting | undefined;
    return new Promise((resolve, reject) => {
      const end = (goesOn = false) => {
        clearTimeout(timer);
        clearTimeout(limit);
        open.delete(question);
        if (turn) queue.remove(turn);
        if (!goesOn) over.abort();
      };
      const question = {
        to,
        isCommand,
        isQueued,
        hear({from, opcode: heard, params: told, isConfiguration}: Heard) {
          if (!times || heard !== answerOpcode || isConfiguration !== (key !== undefined && key.aid === undefined))
            return;
          if ((isUnicast(to) && from !== to) || isAnswer?.(told) === false) return;
          answered.add(from);
          if (times === 1 && isUnicast(to) && isQuestion(opcode)) pace.answered(from, saidAt);
          if (!isUnicast(to) && answered.size < answers) return;
          end(isForMany);
          resolve({opcode: heard, meshAddress: from, params: told});
        },
        fail(reason: string) {
          end();
          reject(new Error(`${reason}: opcode ${opcode.toString(16)} @${to.toString(16)}`));
        },
      };
      const attempt = (triesLeft: number) => {
        const wait = () => {
          if (!open.has(question)) return;
          timer = setTimeout(() => {
            if (triesLeft) return attempt(triesLeft - 1);
            question.fail('no answer');
          }, tryMs);
        };
        // What cannot be sent now may be later: the link comes back, or the last try ends.
        const wish = {signal: over.signal};
        const out = () => (isForMany ? tell(to, opcode, params, wish) : say(to, opcode, params, key, wish));
        const send = () => {
          times++;
          saidAt = uptime();
          void isDone(out()).then((isOut) => {
            said?.(isOut);
            wait();
          });
        };
        if (!isQueued) return send();
        turn = {send, drop: () => question.fail('cancelled')};
        queue.add(turn, triesLeft < retries || isImmediate === true);
      };
      const limitMs = (isQueued ? queue.length() * queue.interval() : 0) + (retries + 1) * tryMs;
      const limit = setTimeout(() => question.fail('no answer'), limitMs);
      open.add(question);
      attempt(retries);
    });
  }

  return {
    say,
    messageMs: pace.messageMs,
    passMs: pace.passMs,
    /** Something goes out to this address, be it one piece of many. */
    said: pace.said,
    /** What is known of the lamps says nothing of those in another network. */
    forgetPace: pace.forget,
    /** Another phone says something. Gives what this one says against it, and goes on with. */
    rivals(command: Rival): Said[] {
      const own = undoneBy(command);
      for (const said of own) {
        if (givesWay(said, command)) giveWay(said, command);
        else said.left = said.times ?? said.left;
      }
      return own.filter((said) => repeated.has(said));
    },

    /** Somebody said something: it may be the answer to a question. */
    hear(message: Heard): void {
      pace.heard(message);
      for (const question of [...open]) question.hear(message);
    },

    cancel(): void {
      for (const {fail} of [...open]) fail('cancelled');
      for (const said of [...repeated]) stopSaying(said);
    },
    /** Configuration goes over a link of its own; what a user wants may wait for the next one. */
    loseLink(): void {
      pace.loseLink();
      for (const {fail, isQueued} of [...open]) if (!isQueued) fail('no link');
    },

    /**
     * Says it in turn. What follows ends its repetitions, which would undo it; a newer one about the same `topic` takes its
     * place. An immediate one overtakes what is for others. Gives whether it has gone out, as soon as that is certain.
     */
    send(to: number, opcode: number, params: ArrayLike<number>, how: Manner & {isImmediate?: boolean} = {}) {
      const {isImmediate = false, ...manner} = how;
      const said = {...manner, to};
      return new Promise<boolean>((resolve) => {
        const before = [...waiting].filter((each) => each.to === to);
        const replaced = before.filter((each) => isReplacing(said, each));
        for (const older of replaced) {
          queue.remove(older);
          older.drop();
        }
        const turn = {
          ...said,
          send() {
            waiting.delete(turn);
            void tell(to, opcode, params, manner).then(resolve);
          },
          drop() {
            waiting.delete(turn);
            resolve(false);
          },
        };
        waiting.add(turn);
        queue.add(turn, isImmediate, before.length === replaced.length);
      });
    },

    ask,
  };
}
