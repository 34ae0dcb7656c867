// The lower transport layer: long messages travel in pieces that are acknowledged, and nothing is taken twice.

import {concatBytes} from '@noble/ciphers/utils.js';
import {u16be, u32be, writeFields} from '../packets/fields';
import {type AccessHead, opcodeBytes, openAccess, readMessage, sealAccess} from './access';
import type {AccessKey} from './derive';
import {bitsOf, createLongMessages, type FreshNumber, SEGMENTED, SEQ_ZERO, type Wish} from './longMessages';
import {isUnicast, type NetworkPdu} from './network';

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
  nextNumber(): FreshNumber;
  send(pdu: NetworkPdu): Promise<void>;
  /** ms that lamps on the way need for each message */
  passMs?(): number;
  applicationKeys(): AccessKey[];
  deviceKey(address: number): AccessKey | undefined;
  heard(message: Heard): void;
  /** It was meant for another node. */
  overheard?(message: Heard): void;
}

const TTL = 7;
const WITH_APPLICATION_KEY = 0x40;
/** octets of a message that travels whole, opcode included */
const LONGEST_WHOLE = 11;
const ACKNOWLEDGE_MS = 150 + 50 * TTL;
const GIVE_UP_MS = 10_000;

/** The number of the first piece: the last one, up to this piece, that ends in the thirteen bits given. */
const firstNumber = (seq: number, seqZero: number) => seq - ((seq - seqZero) & SEQ_ZERO);

/** Such a message goes out in pieces. */
export const isLong = (opcode: number, {length}: ArrayLike<number>) =>
  opcodeBytes(opcode).length + length > LONGEST_WHOLE;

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
  /** The same of what was meant for others: it says nothing of what the phone itself has yet to hear. */
  const lastOverheard = new Map<number, number>();
  const incoming = new Map<number, Incoming>();

  const network = (to: number, transport: Uint8Array, isControl = false, ttl = TTL, number = ports.nextNumber()) =>
    ports.send({...number, isControl, ttl, src: ports.address(), dst: to, transport});

  function acknowledge(to: number, {first, bits}: Incoming): void {
    const layout = {opcode: u16be, pad: u16be, bits: u32be};
    const [, , ...rest] = writeFields(layout, {opcode: 0, pad: (first & SEQ_ZERO) << 2, bits});
    network(to, Uint8Array.from([0, ...rest]), true).catch(() => undefined);
  }

  const long = createLongMessages({
    nextNumber: ports.nextNumber,
    send: (to, piece, number) => network(to, piece, false, TTL, number),
    passMs: ports.passMs,
  });

  /** Resolves when the message is out; a long one to a single node, when it has arrived. */
  async function send(to: number, opcode: number, params: ArrayLike<number>, key: AccessKey, wish?: Wish) {
    const message = Uint8Array.from([...opcodeBytes(opcode), ...Array.from(params)]);
    const kind = key.aid === undefined ? 0 : WITH_APPLICATION_KEY | key.aid;
    const seal = (number: FreshNumber) => sealAccess(message, {...number, src: ports.address(), dst: to}, key);
    if (isLong(opcode, params)) return long.send(to, kind, seal, wish);
    if (wish?.isUnanswered) long.overtake({...wish, to});
    const number = ports.nextNumber();
    return network(to, concatBytes(Uint8Array.of(kind), seal(number)), false, TTL, number);
  }

  const orderOf = (ivIndex: number, seq: number) => ivIndex * 2 ** 24 + seq;
  const isNew = (src: number, order: number) => order > (lastHeard.get(src) ?? -1);
  const note = (src: number, order: number) => lastHeard.set(src, Math.max(order, lastHeard.get(src) ?? -1));

  const isForOthers = (dst: number) => isUnicast(dst) && dst !== ports.address();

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
      const tell = isForOthers(head.dst) ? ports.overheard : ports.heard;
      tell?.({from: head.src, to: head.dst, ...message, isConfiguration});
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
        !isNew(src, orderOf(ivIndex, first)) ||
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
    long.acknowledged(src, (transport[1] & 0x80) !== 0, seqZero, view.getUint32(3));
  }

  /** What comes next from this sender counts, whatever its number. */
  function forgetNumbers(src: number): void {
    lastHeard.delete(src);
    lastOverheard.delete(src);
    forget(src);
  }

  /** A new link: a node that was claimed anew in the meantime counts from 0. */
  function reset(): void {
    lastHeard.clear();
    lastOverheard.clear();
    for (const src of [...incoming.keys()]) forget(src);
  }

  return {
    send,
    reset,
    forget: forgetNumbers,

    receive(pdu: NetworkPdu): void {
      const {src, dst, seq, ivIndex, transport, isControl} = pdu;
      const isOwnEcho = src === ports.address();
      if (isOwnEcho || !isUnicast(src)) return;
      const isPiece = !isControl && (transport[0] & SEGMENTED) !== 0;
      if (isForOthers(dst)) {
        const order = orderOf(ivIndex, seq);
        const isOld = !isNew(src, order) || order <= (lastOverheard.get(src) ?? -1);
        if (isPiece || isControl || isOld) return;
        lastOverheard.set(src, order);
        deliver(transport[0], transport.subarray(1), {seq, ivIndex, src, dst});
        return;
      }
      if (isPiece) {
        piece(pdu);
        return;
      }
      if (!isNew(src, orderOf(ivIndex, seq))) return;
      note(src, orderOf(ivIndex, seq));
      if (isControl) control(pdu);
      else deliver(transport[0], transport.subarray(1), {seq, ivIndex, src, dst});
    },

    isBegun: long.isBegun,
    rivals: long.rivals,
    dropCommands: long.dropCommands,

    /** Whatever is under way ends. */
    cancel(): void {
      reset();
      long.cancel();
    },
  };
}
