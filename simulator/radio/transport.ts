/*
 * Carries access messages between a node and its network layer. On the way out a message is sealed
 * under the next sequence number, then sent whole or in pieces that are repeated until they are
 * acknowledged or the tries run out. On the way in pieces are gathered, the result is opened and
 * replays are dropped. Both directions look the membership up anew, as the node may have none, and
 * they share the map of long messages under way, which acknowledgements shorten.
 */
import type {Membership} from '../building/device';
import {join, ofText} from './bytes';
import {indexOf, type NetworkMessage} from './networkLayer';
import {
  acknowledgement,
  createCollector,
  firstNumber,
  LONGEST_WHOLE,
  piecesOf,
  readAcknowledgement,
  readHead,
} from './segments';
import {keyBits, openAccess, sealAccess} from './upperTransport';

export interface AccessMessage {
  src: number;
  dst: number;
  isByDeviceKey: boolean;
  message: Uint8Array;
}

interface TransportPorts {
  membership(): Membership | undefined;
  /** Gives the message its number and sends it. */
  send(message: Omit<NetworkMessage, 'seq' | 'ttl'>): void;
  received(message: AccessMessage): void;
  /** It has no room for a long message now. */
  isFull(): boolean;
}

const SHORT_CHECK = 4;
const LONG_CHECK = 8;
const TTL = 7;
/**
 * 550 ms for the acknowledgement of a round; after 4 rounds, at 2200 ms, a long message is given
 * up.
 */
const ACKNOWLEDGED_MS = 200 + 50 * TTL;
const TRIES = 4;
const ACKNOWLEDGEMENT = 0;

export const isUnicast = (address: number) => address > 0 && address < 0x8000;
export const indexIn = ({ivIndex = 0}: Membership) => ivIndex;
/**
 * The hex text is read in pairs: 'a1ff' becomes 161, 255. Without an appKey only the device key
 * can seal or open.
 */
const accessKeys = ({appKey, deviceKey}: Membership) => ({
  appKey: appKey ? ofText(appKey) : undefined,
  deviceKey: Uint8Array.from(deviceKey.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16)),
});

/** Numbers of different IV indexes in one row. */
export const placeOf = (ivIndex: number, seq: number) => ivIndex * 2 ** 24 + seq;

/** Each sender ever heard takes a place for good. */
const SENDERS = 10;

/** Notes the number down; a message that is not above the last one heard is a replay. */
export function isFresh({heard}: Membership, src: number, place: number): boolean {
  // A sender not heard before counts as -1, so even place 0 is above it.
  if (place <= (heard[src] ?? -1)) return false;
  // Stands before the write: an eleventh sender is refused and leaves no entry, while the ten
  // known ones are still heard.
  if (heard[src] === undefined && Object.keys(heard).length >= SENDERS) return false;
  heard[src] = place;
  return true;
}

/** Lower and upper transport layer of a node. */
export function createTransport({membership, send, received, isFull}: TransportPorts) {
  /** long messages on their way out, by the address that they go to */
  const leaving = new Map<number, {seqZero: number; pieces: Map<number, Uint8Array>; timer?: Timer}>();
  type Timer = ReturnType<typeof setTimeout>;

  const collector = createCollector((to, seqZero, pieces) => {
    const own = membership();
    if (own) send({isControl: true, src: own.address, dst: to, pdu: acknowledgement(seqZero, pieces)});
  });

  function stopSending(dst: number) {
    clearTimeout(leaving.get(dst)?.timer);
    leaving.delete(dst);
  }

  function acknowledged({src, pdu}: NetworkMessage) {
    const {seqZero, pieces} = readAcknowledgement(pdu);
    const message = leaving.get(src);
    // A late acknowledgement of an earlier message to this address must not touch the present one.
    if (message?.seqZero !== seqZero) return;
    // Bit n stands for piece n: 5 takes off pieces 0 and 2, and the next round sends the rest.
    for (const index of [...message.pieces.keys()])
      if (Math.floor(pieces / 2 ** index) % 2) message.pieces.delete(index);
    // Zero is what receiveAccess answers when it has no room, so it ends the sending too.
    if (!pieces || !message.pieces.size) stopSending(src);
  }

  function receiveAccess(own: Membership, {src, dst, seq, ttl, pdu}: NetworkMessage, ivIndex: number) {
    const isWhole = pdu[0] < 0x80;
    const {seqZero, isLongCheck} = readHead(pdu);
    // Every piece has its own number, but the message is judged and opened by that of its first
    // piece.
    const first = isWhole ? seq : firstNumber(seq, seqZero);
    const place = placeOf(ivIndex, first);
    const isKnown = !isWhole && collector.isUnderWay(src, place);
    if (!isKnown && place <= (own.heard[src] ?? -1)) return;
    if (!isWhole && !isKnown && isUnicast(dst) && isFull()) {
      return send({isControl: true, src: own.address, dst: src, pdu: acknowledgement(seqZero, 0)});
    }
    const sealed = isWhole
      ? pdu.subarray(1)
      : collector.take({src, ttl, first: place, pdu, isToGroup: !isUnicast(dst)});
    if (!sealed) return;
    const checkSize = !isWhole && isLongCheck ? LONG_CHECK : SHORT_CHECK;
    // Opening comes before isFresh, so that a message which does not open cannot raise the number
    // last heard from its sender.
    const opened = openAccess(accessKeys(own), pdu[0], {seq: first, src, dst, ivIndex, checkSize}, sealed);
    // Pieces that arrived between others of their message have let later numbers through.
    if (!opened || !(isFresh(own, src, place) || isKnown)) return;
    received({src, dst, ...opened});
  }

  return {
    receive(message: NetworkMessage, sentWith: Uint8Array) {
      const own = membership();
      if (!own) return;
      const ivIndex = indexOf(sentWith, indexIn(own));
      if (!message.isControl) receiveAccess(own, message, ivIndex);
      else if (isFresh(own, message.src, placeOf(ivIndex, message.seq)) && message.pdu[0] === ACKNOWLEDGEMENT) {
        acknowledged(message);
      }
    },

    /** `src`: the element that speaks. */
    send(src: number, dst: number, message: Uint8Array, isByDeviceKey: boolean) {
      const own = membership();
      if (!own) return;
      const keys = accessKeys(own);
      const bits = keyBits(keys, isByDeviceKey);
      const isLong = message.length + SHORT_CHECK > LONGEST_WHOLE;
      const checkSize = isLong ? LONG_CHECK : SHORT_CHECK;
      // The number that the port's `send` has to give next. Nothing may be sent between this line
      // and the first piece, or the seal would not fit the number.
      const seq = own.sno + 1;
      const sealed = sealAccess(keys, isByDeviceKey, {seq, src, dst, ivIndex: indexIn(own), checkSize}, message);
      if (!isLong) return send({isControl: false, src, dst, pdu: join([bits], sealed)});

      stopSending(dst);
      const pieces = new Map(piecesOf(bits, seq, sealed, true).entries());
      // The same map as in `attempt`: what `acknowledged` deletes here is left out of the next
      // round. seqZero keeps the low 13 bits, so 8197 becomes 5.
      const state: {seqZero: number; pieces: typeof pieces; timer?: Timer} = {seqZero: seq & 0x1fff, pieces};
      leaving.set(dst, state);
      const attempt = (triesLeft: number) => {
        for (const pdu of pieces.values()) send({isControl: false, src, dst, pdu});
        state.timer = setTimeout(() => (triesLeft > 1 ? attempt(triesLeft - 1) : stopSending(dst)), ACKNOWLEDGED_MS);
      };
      attempt(TRIES);
    },

    /** The node has left its network. */
    forget() {
      collector.forget();
      for (const dst of [...leaving.keys()]) stopSending(dst);
    },
  };
}
