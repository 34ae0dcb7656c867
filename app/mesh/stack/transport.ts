// The lower transport layer: long messages travel in pieces that are acknowledged, and nothing is taken twice.

import {concatBytes} from '@noble/ciphers/utils.js';
import {u16be, u32be, writeFields} from '../packets/fields';
import {type AccessHead, opcodeBytes, openAccess, readMessage, sealAccess} from './access';
import type {AccessKey} from './derive';
import type {NetworkPdu} from './network';

export interface Heard {
  from: number;
  to: number;
  opcode: number;
  params: number[];
  /** secured with the key of the device that speaks */
  isConfiguration: boolean;
}

interface Ports {
  /** the phone's own address */
  address(): number;
  /** IV index and a number that was never used with it */
  nextNumber(): {seq: number; ivIndex: number};
  send(pdu: NetworkPdu): Promise<void>;
  applicationKeys(): AccessKey[];
  deviceKey(address: number): AccessKey | undefined;
  heard(message: Heard): void;
}

const TTL = 7;
const SEGMENTED = 0x80;
const WITH_APPLICATION_KEY = 0x40;
/** octets of a message that travels whole, check value included */
const WHOLE = 15;
const PIECE = 12;
const PIECES = 32;
const SEQ_ZERO = 0x1fff;
const BETWEEN_PIECES_MS = 60;
/** An acknowledgement has to come back through the mesh; each further wait is longer by this. */
const ACKNOWLEDGED_MS = 1000;
const TRIES = 4;
/** Nobody acknowledges what a group hears. */
const GROUP_TRIES = 3;
const ACKNOWLEDGE_MS = 150 + 50 * TTL;
const GIVE_UP_MS = 10_000;

export const isUnicast = (address: number) => address > 0 && address < 0x8000;

const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
const bitsOf = (count: number) => (count === PIECES ? 0xffffffff : 2 ** count - 1);
/** The number of the first piece: the last one, up to this piece, that ends in the thirteen bits given. */
const firstNumber = (seq: number, seqZero: number) => seq - ((seq - seqZero) & SEQ_ZERO);

interface Outgoing {
  to: number;
  seqZero: number;
  acknowledged: number;
  isRefused: boolean;
  wake(): void;
}

interface Incoming {
  first: number;
  ivIndex: number;
  pieces: Uint8Array[];
  bits: number;
  isWhole: boolean;
  acknowledging?: ReturnType<typeof setTimeout>;
  givingUp?: ReturnType<typeof setTimeout>;
}

export function createTransport(ports: Ports) {
  /** last number heard of each sender, with its IV index above it */
  const lastHeard = new Map<number, number>();
  const incoming = new Map<number, Incoming>();
  const outgoing = new Set<Outgoing>();
  /** ends of the long messages under way, by receiver: each hears one at a time */
  const turns = new Map<number, Promise<unknown>>();
  /** Counts how often everything was cancelled. */
  let life = 0;

  const network = (to: number, transport: Uint8Array, isControl = false, ttl = TTL, number = ports.nextNumber()) =>
    ports.send({...number, isControl, ttl, src: ports.address(), dst: to, transport});

  function acknowledge(to: number, {first, bits}: Incoming): void {
    const layout = {opcode: u16be, pad: u16be, bits: u32be};
    const [, , ...rest] = writeFields(layout, {opcode: 0, pad: (first & SEQ_ZERO) << 2, bits});
    network(to, Uint8Array.from([0, ...rest]), true).catch(() => undefined);
  }

  async function sendPieces(to: number, kind: number, message: Uint8Array, key: AccessKey): Promise<void> {
    const number = ports.nextNumber();
    const sealed = sealAccess(message, {...number, src: ports.address(), dst: to}, key);
    const count = Math.ceil(sealed.length / PIECE);
    if (count > PIECES) throw new Error('The message is too long for the mesh.');
    const seqZero = number.seq & SEQ_ZERO;
    const pieces = Array.from({length: count}, (_, i) => {
      const [, ...place] = writeFields({place: u32be}, {place: (seqZero << 10) | (i << 5) | (count - 1)});
      return concatBytes(Uint8Array.from([SEGMENTED | kind, ...place]), sealed.subarray(i * PIECE, (i + 1) * PIECE));
    });
    const run: Outgoing = {to, seqZero, acknowledged: 0, isRefused: false, wake: () => undefined};
    const isDone = () => run.acknowledged === bitsOf(count);
    const ownLife = life;
    outgoing.add(run);
    try {
      for (let attempt = 1, first: typeof number | undefined = number; life === ownLife; attempt++) {
        for (const [i, piece] of pieces.entries()) {
          if ((run.acknowledged >>> i) & 1) continue;
          await network(to, piece, false, TTL, first ?? ports.nextNumber());
          first = undefined;
          await pause(BETWEEN_PIECES_MS);
        }
        if (!isUnicast(to)) {
          if (attempt === GROUP_TRIES) return;
          continue;
        }
        const isHeard = () => isDone() || run.isRefused;
        if (!isHeard()) {
          await new Promise<void>((resolve) => {
            const timer = setTimeout(resolve, ACKNOWLEDGED_MS * attempt);
            run.wake = () => {
              clearTimeout(timer);
              resolve();
            };
          });
        }
        if (isDone()) return;
        if (run.isRefused || attempt === TRIES) break;
      }
      throw new Error(`@${to.toString(16)} did not take the whole message.`);
    } finally {
      outgoing.delete(run);
    }
  }

  /** Resolves when the message is out; a long one to a single node, when it has arrived. */
  async function send(to: number, opcode: number, params: ArrayLike<number>, key: AccessKey): Promise<void> {
    const message = Uint8Array.from([...opcodeBytes(opcode), ...Array.from(params)]);
    const kind = key.aid === undefined ? 0 : WITH_APPLICATION_KEY | key.aid;
    if (message.length + 4 <= WHOLE) {
      const number = ports.nextNumber();
      const sealed = sealAccess(message, {...number, src: ports.address(), dst: to}, key);
      return network(to, concatBytes(Uint8Array.of(kind), sealed), false, TTL, number);
    }
    const before = turns.get(to) ?? Promise.resolve();
    const turn = before.catch(() => undefined).then(() => sendPieces(to, kind, message, key));
    turns.set(to, turn);
    try {
      await turn;
    } finally {
      if (turns.get(to) === turn) turns.delete(to);
    }
  }

  const orderOf = (ivIndex: number, seq: number) => ivIndex * 2 ** 24 + seq;
  const isNew = (src: number, order: number) => order > (lastHeard.get(src) ?? -1);
  const note = (src: number, order: number) => lastHeard.set(src, Math.max(order, lastHeard.get(src) ?? -1));

  function deliver(kind: number, sealed: Uint8Array, head: AccessHead): void {
    const device = ports.deviceKey(head.src);
    const isConfiguration = !(kind & WITH_APPLICATION_KEY);
    const keys = isConfiguration
      ? device
        ? [device]
        : []
      : ports.applicationKeys().filter(({aid}) => aid === (kind & 0x3f));
    for (const key of keys) {
      const plain = openAccess(sealed, head, key);
      const message = plain && readMessage(plain);
      if (!message) continue;
      ports.heard({from: head.src, to: head.dst, ...message, isConfiguration});
      return;
    }
  }

  function acknowledgeSoon(src: number, dst: number, message: Incoming): void {
    if (!isUnicast(dst) || message.acknowledging) return;
    message.acknowledging = setTimeout(
      () => {
        message.acknowledging = undefined;
        acknowledge(src, message);
      },
      message.isWhole ? 0 : ACKNOWLEDGE_MS,
    );
  }

  function forget(src: number): void {
    const message = incoming.get(src);
    clearTimeout(message?.acknowledging);
    clearTimeout(message?.givingUp);
    incoming.delete(src);
  }

  function piece({src, dst, seq, ivIndex, transport}: NetworkPdu): void {
    if (transport.length < 5) return;
    const place = new DataView(transport.buffer, transport.byteOffset).getUint32(0);
    const [seqZero, at, last] = [(place >> 10) & SEQ_ZERO, (place >> 5) & 31, place & 31];
    const first = firstNumber(seq, seqZero);
    if (first < 0 || at > last) return;
    let message = incoming.get(src);
    if (message?.first !== first || message.ivIndex !== ivIndex) {
      if (
        !isNew(src, orderOf(ivIndex, seq)) ||
        (message && orderOf(message.ivIndex, message.first) > orderOf(ivIndex, first))
      )
        return;
      forget(src);
      note(src, orderOf(ivIndex, first));
      message = {first, ivIndex, pieces: [], bits: 0, isWhole: false};
      incoming.set(src, message);
    }
    acknowledgeSoon(src, dst, message);
    if (message.isWhole) return;
    clearTimeout(message.givingUp);
    message.givingUp = setTimeout(() => forget(src), GIVE_UP_MS);
    message.pieces[at] = transport.subarray(4);
    message.bits = (message.bits | (1 << at)) >>> 0;
    if (message.bits !== bitsOf(last + 1)) return;
    message.isWhole = true;
    clearTimeout(message.acknowledging);
    message.acknowledging = undefined;
    acknowledgeSoon(src, dst, message);
    const isLongMic = (transport[1] & 0x80) !== 0;
    deliver(transport[0], concatBytes(...message.pieces), {seq: first, ivIndex, src, dst, isLongMic});
    message.pieces = [];
  }

  function control({src, transport}: NetworkPdu): void {
    // Acknowledgements are the only control messages that a phone has use for.
    if (transport[0] !== 0 || transport.length !== 7) return;
    const view = new DataView(transport.buffer, transport.byteOffset);
    const seqZero = (view.getUint16(1) >> 2) & SEQ_ZERO;
    const bits = view.getUint32(3);
    for (const run of outgoing) {
      // A friend may answer for a node that sleeps.
      if (run.seqZero !== seqZero || (run.to !== src && !(transport[1] & 0x80))) continue;
      run.acknowledged |= bits;
      run.acknowledged >>>= 0;
      run.isRefused = bits === 0;
      run.wake();
    }
  }

  /** A new link: a node that was claimed anew in the meantime counts from 0. */
  function reset(): void {
    lastHeard.clear();
    for (const src of [...incoming.keys()]) forget(src);
  }

  return {
    send,
    reset,

    receive(pdu: NetworkPdu): void {
      const {src, dst, seq, ivIndex, transport, isControl} = pdu;
      const isOwnEcho = src === ports.address();
      if (isOwnEcho || !isUnicast(src) || (isUnicast(dst) && dst !== ports.address())) return;
      const isPiece = !isControl && (transport[0] & SEGMENTED) !== 0;
      if (isPiece) {
        piece(pdu);
        return;
      }
      if (!isNew(src, orderOf(ivIndex, seq))) return;
      note(src, orderOf(ivIndex, seq));
      if (isControl) control(pdu);
      else deliver(transport[0], transport.subarray(1), {seq, ivIndex, src, dst});
    },

    /** Whatever is under way ends. */
    cancel(): void {
      life++;
      reset();
      for (const run of outgoing) run.wake();
    },
  };
}
