import {big, join, readBig} from './bytes';

/** octets of a message in each of its pieces */
const PIECE = 12;
export const LONGEST_WHOLE = 15;

/** What stands before a piece, behind the octet that names the key. */
interface PieceHead {
  isLongCheck: boolean;
  /** the lowest 13 bits of the number that the first piece was sent with */
  seqZero: number;
  index: number;
  last: number;
}

export const readHead = (pdu: Uint8Array): PieceHead => {
  const bits = readBig(pdu, 1, 3);
  return {isLongCheck: bits >= 1 << 23, seqZero: (bits >> 10) & 0x1fff, index: (bits >> 5) & 0x1f, last: bits & 0x1f};
};

/** Cuts a secured message into pieces; whole lower transport PDUs come back. */
export function piecesOf(bits: number, seq: number, sealed: Uint8Array, isLongCheck: boolean): Uint8Array[] {
  const last = Math.ceil(sealed.length / PIECE) - 1;
  return Array.from({length: last + 1}, (_, index) => {
    const head = (isLongCheck ? 1 << 23 : 0) | ((seq & 0x1fff) << 10) | (index << 5) | last;
    return join([0x80 | bits], big(head, 3), sealed.subarray(index * PIECE, (index + 1) * PIECE));
  });
}

/** The full number of the first piece: the nearest one below that ends in these 13 bits. */
export const firstNumber = (seq: number, seqZero: number) => seq - ((seq - seqZero) & 0x1fff);

const allOf = (last: number) => 2 ** (last + 1) - 1;

/** Acknowledges the pieces whose bits are set; no bit at all ends the message. */
export const acknowledgement = (seqZero: number, pieces: number) => join([0], big(seqZero << 2, 2), big(pieces, 4));

export const readAcknowledgement = (pdu: Uint8Array) => ({
  seqZero: (readBig(pdu, 1, 2) >> 2) & 0x1fff,
  pieces: readBig(pdu, 3, 4),
});

const ACKNOWLEDGE_MS = 150;
const PER_HOP_MS = 50;
const GIVE_UP_MS = 10_000;

interface Arriving {
  first: number;
  pieces: Uint8Array[];
  giveUp?: ReturnType<typeof setTimeout>;
  acknowledge?: ReturnType<typeof setTimeout>;
}
const bitsOf = (pieces: Uint8Array[]) => pieces.reduce((sum, _, index) => sum + 2 ** index, 0);

interface Piece {
  src: number;
  ttl: number;
  /** number of the first piece, with the IV index above its 24 bits */
  first: number;
  pdu: Uint8Array;
  isToGroup: boolean;
}

/** Collects the pieces of long messages, one message from each node at a time. */
export function createCollector(acknowledge: (to: number, seqZero: number, pieces: number) => void) {
  const arriving = new Map<number, Arriving>();
  /** the last complete message of each node */
  const complete = new Map<number, number>();

  function end(src: number) {
    const {giveUp, acknowledge: timer} = arriving.get(src) ?? {};
    clearTimeout(giveUp);
    clearTimeout(timer);
    arriving.delete(src);
  }

  return {
    isUnderWay: (src: number, first: number) => arriving.get(src)?.first === first || complete.get(src) === first,

    /** The whole message, with the last piece that was missing. */
    take({src, ttl, first, pdu, isToGroup}: Piece): Uint8Array | undefined {
      const {seqZero, index, last} = readHead(pdu);
      const tell = (pieces: number) => !isToGroup && acknowledge(src, seqZero, pieces);
      if (complete.get(src) === first) {
        tell(allOf(last));
        return undefined;
      }
      if (index > last) return undefined;
      if (arriving.get(src)?.first !== first) end(src);
      const message: Arriving = arriving.get(src) ?? {first, pieces: []};
      arriving.set(src, message);
      clearTimeout(message.giveUp);
      message.giveUp = setTimeout(() => end(src), GIVE_UP_MS);
      message.pieces[index] = pdu.subarray(4);
      // Places that are still empty do not count.
      if (bitsOf(message.pieces) !== allOf(last)) {
        message.acknowledge ??= setTimeout(
          () => {
            message.acknowledge = undefined;
            tell(bitsOf(message.pieces));
          },
          ACKNOWLEDGE_MS + PER_HOP_MS * ttl,
        );
        return undefined;
      }
      end(src);
      complete.set(src, first);
      tell(allOf(last));
      return join(...message.pieces);
    },
    forget() {
      for (const src of [...arriving.keys()]) end(src);
      complete.clear();
    },
  };
}
