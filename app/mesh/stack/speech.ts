// Saying something to nodes, and asking them: who waits for which answer, and how often it is said.

import type {AccessKey} from './derive';
import type {createQueue} from './queue';
import {type Heard, isUnicast} from './transport';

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
  /** how often it is said again */
  retries?: number;
  tryMs?: number;
  /** Waits in the queue, as what a user wants does; configuration has its own pace. */
  isQueued?: boolean;
  isImmediate?: boolean;
}

interface Ports {
  queue: ReturnType<typeof createQueue>;
  after(ms: number, run: () => void): ReturnType<typeof setTimeout>;
  isLinked(): boolean;
  /** Says something at once. Without a link it goes nowhere. */
  say(to: number, opcode: number, params: ArrayLike<number>, key?: AccessKey): Promise<void>;
}

export function createSpeech({queue, after, isLinked, say}: Ports) {
  /** ends of the questions that wait for their answers */
  const open = new Set<{hear(message: Heard): void; fail(reason: string): void}>();
  let repetition: ReturnType<typeof setTimeout> | undefined;

  return {
    say,

    /** Somebody said something: it may be the answer to a question. */
    hear(message: Heard): void {
      for (const question of [...open]) question.hear(message);
    },

    cancel(): void {
      for (const {fail} of [...open]) fail('cancelled');
    },

    /** Says it in turn. What follows ends its repetitions, which would undo it. */
    send(to: number, opcode: number, params: ArrayLike<number>, isImmediate = false): void {
      const repeat = (left: number) => {
        if (!isLinked()) return;
        say(to, opcode, params).catch(() => undefined);
        if (left > 1) repetition = after(BETWEEN_REPEATS_MS, () => repeat(left - 1));
      };
      const send = () => {
        clearTimeout(repetition);
        repeat(isUnicast(to) ? 1 : GROUP_TIMES);
      };
      queue.add({send, drop: () => undefined}, isImmediate);
    },

    /** Says it again until the answer is there. */
    ask({
      to,
      opcode,
      params,
      answerOpcode,
      key,
      isAnswer,
      retries = 2,
      tryMs = TRY_MS,
      isQueued,
      isImmediate,
    }: Question) {
      return new Promise<{opcode: number; meshAddress: number; params: number[]}>((resolve, reject) => {
        let triesLeft = retries;
        let timer: ReturnType<typeof setTimeout> | undefined;
        const end = () => {
          clearTimeout(timer);
          open.delete(question);
        };
        const question = {
          hear({from, opcode: heard, params: told, isConfiguration}: Heard) {
            if (heard !== answerOpcode || isConfiguration !== (key !== undefined && key.aid === undefined)) return;
            if ((isUnicast(to) && from !== to) || isAnswer?.(told) === false) return;
            end();
            resolve({opcode: heard, meshAddress: from, params: told});
          },
          fail(reason: string) {
            end();
            reject(new Error(`${reason}: opcode ${opcode.toString(16)} @${to.toString(16)}`));
          },
        };
        const attempt = (isFirst: boolean) => {
          const send = () => {
            if (!open.has(question)) return;
            // What cannot be sent now may be later: the link comes back, or the last try ends.
            say(to, opcode, params, key).catch(() => undefined);
            timer = setTimeout(() => (triesLeft-- > 0 ? attempt(false) : question.fail('no answer')), tryMs);
          };
          if (isQueued) queue.add({send, drop: () => question.fail('cancelled')}, !isFirst || isImmediate === true);
          else send();
        };
        open.add(question);
        attempt(true);
      });
    },
  };
}
