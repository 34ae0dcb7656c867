// Many strings get a file together. What they have missed of it goes to all of them once more, instead of to each alone:
// with a tenth of the packets lost hardly a part arrives anywhere that is said only once.

import {normalize} from '../utils/numbers';
import type {Receivers} from './lostChunks';

/** of a part: it travels in so many, and arrives with all of them */
const PIECES = 19;
const MOST_TIMES = 6;
const MOST_ROUNDS = 4;

interface Together {
  receivers: Receivers;
  /** places of all parts */
  parts: readonly number[];
  signal?: AbortSignal;
  /** Says these parts once more to all, each so many times. */
  say(places: readonly number[], times: number): Promise<void>;
  /** Tells all, or one, to keep the file. They answer, or say what they miss. */
  keep(address?: number): Promise<unknown>;
}

/** How often to say each part so that hardly a piece is missing anywhere, when this share of them came with so many `times`. */
function timesFor(arrived: number, times: number, parts: number): number {
  const lostPiece = (1 - arrived ** (1 / PIECES)) ** (1 / times);
  return normalize(Math.ceil(-Math.log(parts * PIECES) / Math.log(lostPiece)), 2, MOST_TIMES);
}

/**
 * As long as no string has it all: a string that has kept the file would take what comes then for the beginning of another.
 * Afterwards each is helped alone.
 */
export async function keepTogether({receivers, parts, signal, say, keep}: Together): Promise<void> {
  let times = 1;
  for (let round = 0; round < MOST_ROUNDS && !signal?.aborted; round++) {
    receivers.askAnew();
    await keep();
    // Nobody has heard the phone, which may have lost its link.
    if (receivers.silent().length === receivers.addresses.length) continue;
    const lists = receivers.lists().map((lost) => (lost.length ? lost : parts));
    if (lists.length < 2 || receivers.addresses.some(receivers.hasIt)) break;
    const all = lists.length * parts.length;
    const lost = lists.flat().length;
    times = timesFor(Math.max(all - lost, 1 / 2) / all, times, all);
    const missing = parts.filter((place) => lists.some((list) => list.includes(place)));
    await say(missing, times);
  }
  if (signal?.aborted) return;
  const silent = receivers.silent();
  receivers.helpEach();
  for (const address of silent) if (!signal?.aborted) await keep(address);
}
