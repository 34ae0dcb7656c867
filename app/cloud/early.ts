// What the first page after a login reads is asked for while the server still tells who the user is: behind each other the two
// would take twice as long. The first who asks for the same gets that answer, and nobody after him.

import {uptime} from '../platform/uptime';
import {session} from './session';

/** By then a question has its answer or has been given up; one that lies there for longer tells what was. */
const OLD_MS = 10_000;

const answers = new Map<string, {isWanted(): boolean; askedAt: number; answer: Promise<unknown>}>();

export const early = {
  keep(url: string, answer: Promise<unknown>): void {
    // Whoever takes it learns of its failure.
    answer.catch(() => undefined);
    answers.set(url, {isWanted: session(), askedAt: uptime(), answer});
  },

  take(url: string): Promise<unknown> | undefined {
    const kept = answers.get(url);
    answers.delete(url);
    return kept?.isWanted() && uptime() - kept.askedAt < OLD_MS ? kept.answer : undefined;
  },

  /** Something is being changed on the server. */
  forget: () => answers.clear(),
};
