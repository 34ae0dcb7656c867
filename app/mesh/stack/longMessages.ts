// Long messages on their way out: in pieces, and to each receiver one message at a time.

import {concatBytes} from '@noble/ciphers/utils.js';
import type {Manner} from '../../platform/meshStack/types';
import {uptime} from '../../platform/uptime';
import {sleepMs} from '../../utils/timing';
import {u32be, writeFields} from '../packets/fields';
import {isUnicast} from './network';
import {givesWay, type Rival} from './others';
import {isReplacing, isUndoing, type Said, tellOthers} from './standing';

const PIECE = 12;
const PIECES = 32;
export const SEQ_ZERO = 0x1fff;
export const SEGMENTED = 0x80;
const BETWEEN_PIECES_MS = 60;
/** An acknowledgement has to come back through the mesh; each further wait is longer by this. */
const ACKNOWLEDGED_MS = 1000;
const TRIES = 4;
/** Nobody acknowledges what a group hears. While others wait for their turn, two rounds have to do. */
const GROUP_TRIES = 3;
const HURRIED_TRIES = 2;
/** with one number: another phone may have said something in between that this one has not heard */
const MOST_ROUNDS = 4;
/** Another phone may go on for so long. */
const RIVALS_MS = 1000;

export const bitsOf = (count: number) => (count === PIECES ? 0xffffffff : 2 ** count - 1);

export interface Wish extends Manner, Pick<Said, 'sayWithout'> {
  /** Nobody wants the message any more: what has not gone out of it stays here. */
  signal?: AbortSignal;
}

/** IV index and a number that was never used with it */
export interface FreshNumber {
  seq: number;
  ivIndex: number;
}
type Seal = (number: FreshNumber) => Uint8Array;

interface Outgoing extends Wish {
  to: number;
  seqZero?: number;
  /** Whoever waits for an answer ends it. */
  isAsked: boolean;
  acknowledged: number;
  /** how often a group has heard it since it got its number */
  rounds: number;
  /** how often it is still to be said where nobody answers */
  left: number;
  /** when it was said first, and how long that took */
  since?: number;
  takesMs?: number;
  /** Another message came in between, so that some lamps take no further piece of this one: it needs a new number. */
  isLate?: boolean;
  /** Another phone says something else. Lamps that have heard this one before that take it again with a new number only. */
  isRivalled?: boolean;
  /** It was said once. */
  out?(): void;
  /** why no more of it goes out; an overtaken one ends with its round */
  end?: 'refused' | 'unwanted' | 'overtaken';
  wake(): void;
}

interface Ports {
  nextNumber(): FreshNumber;
  /** Hands a lower transport PDU to the network. */
  send(to: number, transport: Uint8Array, number: FreshNumber): Promise<void>;
  /** ms that lamps on the way need for each piece */
  passMs?(): number;
}

function cut(kind: number, seqZero: number, sealed: Uint8Array): Uint8Array[] {
  const count = Math.ceil(sealed.length / PIECE);
  if (count > PIECES) throw new Error('The message is too long for the mesh.');
  return Array.from({length: count}, (_, i) => {
    const [, ...place] = writeFields({place: u32be}, {place: (seqZero << 10) | (i << 5) | (count - 1)});
    return concatBytes(Uint8Array.from([SEGMENTED | kind, ...place]), sealed.subarray(i * PIECE, (i + 1) * PIECE));
  });
}

/** Light strings hear such messages at several addresses: the newest comes last wherever it goes. */
const PRESSED = 0;
const lineOf = ({to, isUnanswered}: Outgoing) => (isUnanswered ? PRESSED : to);

const isOvertaken = (older: Outgoing, newer: Outgoing) =>
  isReplacing(newer, older) || (!!older.isUnanswered && !!newer.isUnanswered && isUndoing(older, newer));

export function createLongMessages({nextNumber, send, passMs = () => 0}: Ports) {
  const messages = new Set<Outgoing>();
  /** what another phone has said last */
  let lastRival: {command: Rival; at: number} | undefined;
  /** ends of the last message in each line */
  const turns = new Map<number, Promise<void>>();

  /** Waits for word from the receiver. */
  const word = (message: Outgoing, ms: number) =>
    new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, ms);
      message.wake = () => {
        clearTimeout(timer);
        resolve();
      };
    });

  function end(message: Outgoing, why: Outgoing['end']) {
    message.end = why;
    message.wake();
  }

  function giveWay(older: Outgoing, newer: Said, why: Outgoing['end'] = 'unwanted') {
    if (older.end) return;
    end(older, why);
    tellOthers(older, newer);
  }

  async function sendPieces(message: Outgoing, kind: number, seal: Seal): Promise<void> {
    const {to} = message;
    const number = nextNumber();
    const seqZero = number.seq & SEQ_ZERO;
    const pieces = cut(kind, seqZero, seal(number));
    message.seqZero = seqZero;
    message.since ??= message.isAgain ? 0 : uptime();
    const pauseMs = Math.max(BETWEEN_PIECES_MS, passMs());
    message.takesMs = pieces.length * pauseMs;
    const isTaken = () => message.acknowledged === bitsOf(pieces.length);
    const isRunning = () => !isTaken() && (!message.end || message.end === 'overtaken');
    const isAwaited = () =>
      [...messages].some((other) => lineOf(other) === lineOf(message) && other.seqZero === undefined && !other.end);
    const isLast = (round: number) => {
      if (isUnicast(to)) return round === TRIES;
      const isHurried = round >= HURRIED_TRIES && (isAwaited() || message.isRivalled);
      // It comes back with the rest.
      if (message.isUnanswered) return !message.left || message.isLate || isHurried || round === MOST_ROUNDS;
      return round === (message.isOnce ? 1 : (message.times ?? GROUP_TRIES)) || isHurried;
    };
    const isPressed = (other: Outgoing) => other.isUnanswered && !other.end;
    let last = number.seq - 1;
    let first: typeof number | undefined = number;
    for (let round = 1; !isTaken() && !message.end; round++) {
      for (const [i, piece] of pieces.entries()) {
        if (!isRunning()) break;
        if ((message.acknowledged >>> i) & 1) continue;
        // What somebody has pressed goes first. Lamps collect the pieces of one message, and forget it for the next.
        if (!message.isUnanswered && [...messages].some(isPressed)) {
          await turns.get(PRESSED)?.catch(() => undefined);
          message.acknowledged = 0;
          return sendPieces(message, kind, seal);
        }
        const next = first ?? nextNumber();
        message.isLate ||= round <= GROUP_TRIES && next.seq !== last + 1;
        last = next.seq;
        first = undefined;
        const sent = send(to, piece, next);
        await Promise.all([sent, sleepMs(pauseMs)]);
      }
      message.rounds = round;
      message.left--;
      message.out?.();
      if (isUnicast(to) && !isTaken() && !message.end) await word(message, ACKNOWLEDGED_MS * round);
      if (isLast(round)) break;
    }
    if (!isUnicast(to) || isTaken() || message.end === 'unwanted' || message.end === 'overtaken') return;
    throw new Error(`@${to.toString(16)} did not take the whole message.`);
  }

  return {
    /**
     * Resolves when the message is out, one to a single node when it has arrived; or when nobody wants it any more. What nobody
     * answers is out when it was said once.
     */
    async send(to: number, kind: number, seal: Seal, wish: Wish = {}): Promise<void> {
      const {signal} = wish;
      const message: Outgoing = {
        ...wish,
        to,
        isAsked: !!signal,
        rounds: 0,
        left: wish.times ?? GROUP_TRIES,
        acknowledged: 0,
        wake: () => undefined,
      };
      // It has not heard of this one yet.
      message.isRivalled = lastRival && uptime() < lastRival.at + RIVALS_MS && isUndoing(lastRival.command, message);
      for (const other of messages) if (isOvertaken(other, message)) giveWay(other, message, 'overtaken');
      messages.add(message);
      const drop = () => end(message, 'unwanted');
      signal?.addEventListener('abort', drop);
      if (signal?.aborted) drop();
      const takeTurn = async (): Promise<void> => {
        const line = lineOf(message);
        const before = turns.get(line) ?? Promise.resolve();
        const turn = before
          .catch(() => undefined)
          .then(() => (message.end ? undefined : sendPieces(message, kind, seal)));
        turns.set(line, turn);
        await turn.finally(() => turns.get(line) === turn && turns.delete(line));
        if (!message.isUnanswered || isUnicast(to) || message.end || !message.left) return;
        Object.assign(message, {seqZero: undefined, rounds: 0, isLate: false});
        await takeTurn();
      };
      const whole = takeTurn().finally(() => {
        signal?.removeEventListener('abort', drop);
        messages.delete(message);
      });
      if (!wish.isUnanswered) return whole;
      const once = new Promise<void>((out) => Object.assign(message, {out}));
      return Promise.race([whole, once]);
    },

    /** A receiver tells which pieces it has; none at all ends the message. */
    acknowledged(from: number, isFriend: boolean, seqZero: number, bits: number): void {
      for (const message of messages) {
        // A friend may answer for a node that sleeps.
        if (message.seqZero !== seqZero || (message.to !== from && !isFriend)) continue;
        message.acknowledged = (message.acknowledged | bits) >>> 0;
        if (bits) message.wake();
        else end(message, 'refused');
      }
    },

    /**
     * Whether some lamps may have heard nothing yet of a message to many. A lamp that hears another message first, which has a
     * higher number, takes no piece of the older one any more.
     */
    isBegun: (): boolean =>
      [...messages].some((each) => each.isUnanswered && !isUnicast(each.to) && !each.end && each.rounds < GROUP_TRIES),

    /** A short one has gone out: the rest of these would undo it. */
    overtake(newer: Said): void {
      for (const older of messages) if (older.isUnanswered && isUndoing(older, newer)) giveWay(older, newer);
    },

    /** Another phone says something. Gives what this one says against it, and goes on with. */
    rivals(command: Rival): Said[] {
      lastRival = {command, at: uptime()};
      const own = [...messages].filter((each) => each.isUnanswered && !each.end && isUndoing(each, command));
      for (const message of own) {
        const {since = uptime(), takesMs, times = GROUP_TRIES} = message;
        if (givesWay({since, takesMs}, command)) giveWay(message, command);
        else Object.assign(message, {isLate: true, isRivalled: true, left: times});
      }
      return own.filter((message) => !message.end);
    },

    /** Commands end where they are: what follows would be undone by their rest. */
    dropCommands(): void {
      for (const message of messages) if (!message.isAsked) end(message, 'unwanted');
    },

    /** Whatever is under way ends. */
    cancel(): void {
      for (const message of messages) end(message, 'unwanted');
    },
  };
}
