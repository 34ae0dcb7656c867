// Saying something to nodes, and asking them: who waits for which answer, and how often it is said.

import type {Manner} from '../../platform/meshStack/types';
import type {AccessKey} from './derive';
import {isUnicast, type Wish} from './longMessages';
import {answerTo, isQuestion, withoutAnswer} from './messageKinds';
import type {createQueue, Waiting} from './queue';
import {type Heard, isLong} from './transport';

const TRY_MS = 1280;
/** Nobody acknowledges what a group hears, and lamps listen only part of the time. */
const GROUP_TIMES = 3;
const BETWEEN_REPEATS_MS = 100;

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
  /** Says something at once. Without a link it goes nowhere. */
  say(to: number, opcode: number, params: ArrayLike<number>, key?: AccessKey, wish?: Wish): Promise<void>;
}

/** What waits for its answer. */
interface Asked extends Pick<Question, 'to' | 'isQueued' | 'isCommand'> {
  hear(message: Heard): void;
  fail(reason: string): void;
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

export function createSpeech({queue, after, isLinked, say}: Ports) {
  /** ends of the questions that wait for their answers */
  const open = new Set<Asked>();
  /** commands that wait for their turn */
  const waiting = new Set<Waiting & {to: number; topic?: string}>();
  let repetition: ReturnType<typeof setTimeout> | undefined;

  /** What has been said may be missing somewhere; said again after this, it would undo this. */
  function endRepetitions(to: number): void {
    clearTimeout(repetition);
    for (const {isCommand, fail, ...older} of [...open]) {
      if (isCommand && (older.to === to || !isUnicast(to))) fail('overtaken');
    }
  }

  /**
   * Groups hear a command several times, of which only the last asks for an answer; a lamp hears it until it answers. Gives
   * whether it has gone out, as soon as it has.
   */
  async function tell(to: number, opcode: number, params: ArrayLike<number>, wish: Wish): Promise<boolean> {
    if (!isQuestion(opcode)) endRepetitions(to);
    const answerOpcode = isUnicast(to) ? answerTo(opcode) : undefined;
    if (answerOpcode !== undefined && isLinked()) {
      return new Promise((said) => {
        ask({to, opcode, params, answerOpcode, isCommand: true, said}).catch(() => said(false));
      });
    }
    const repeat = async (left: number): Promise<boolean> => {
      if (!isLinked() || wish.signal?.aborted) return false;
      if (left > 1) repetition = after(BETWEEN_REPEATS_MS, () => void repeat(left - 1));
      return isDone(say(to, left > 1 ? withoutAnswer(opcode) : opcode, params, undefined, wish));
    };
    // The pieces of a long one are repeated anyway.
    const isOnce = wish.isOnce || isUnicast(to) || isQuestion(opcode) || isLong(opcode, params);
    return repeat(isOnce ? 1 : GROUP_TIMES);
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
    const {answers = 1, retries = 2, tryMs = TRY_MS} = how;
    const over = new AbortController();
    const answered = new Set<number>();
    // All of a group have to hear a command, whoever answers first.
    const isForMany = !isUnicast(to) && !isQuestion(opcode);
    /** What is heard before is the answer to something else. */
    let isSaid = false;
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
          if (!isSaid || heard !== answerOpcode || isConfiguration !== (key !== undefined && key.aid === undefined))
            return;
          if ((isUnicast(to) && from !== to) || isAnswer?.(told) === false) return;
          answered.add(from);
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
          timer = setTimeout(() => (triesLeft ? attempt(triesLeft - 1) : question.fail('no answer')), tryMs);
        };
        // What cannot be sent now may be later: the link comes back, or the last try ends.
        const wish = {signal: over.signal};
        const out = () => (isForMany ? tell(to, opcode, params, wish) : say(to, opcode, params, key, wish));
        const send = () => {
          isSaid = true;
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

    /** Somebody said something: it may be the answer to a question. */
    hear(message: Heard): void {
      for (const question of [...open]) question.hear(message);
    },

    cancel(): void {
      for (const {fail} of [...open]) fail('cancelled');
    },
    /** Configuration goes over a link of its own; what a user wants may wait for the next one. */
    loseLink(): void {
      for (const {fail, isQueued} of [...open]) if (!isQueued) fail('no link');
    },

    /**
     * Says it in turn. What follows ends its repetitions, which would undo it; a newer one about the same `topic` takes its
     * place. An immediate one overtakes what is for others. Gives whether it has gone out, as soon as that is certain.
     */
    send(to: number, opcode: number, params: ArrayLike<number>, how: Manner & {isImmediate?: boolean} = {}) {
      const {isImmediate = false, ...manner} = how;
      const {topic} = manner;
      return new Promise<boolean>((resolve) => {
        const before = [...waiting].filter((each) => each.to === to);
        const older = topic === undefined ? undefined : before.find((each) => each.topic === topic);
        if (older) {
          queue.remove(older);
          older.drop();
        }
        const turn = {
          to,
          topic,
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
        queue.add(
          turn,
          isImmediate,
          before.every((each) => each === older),
        );
      });
    },

    ask,
  };
}
