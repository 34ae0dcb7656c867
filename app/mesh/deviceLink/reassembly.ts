import {byteArrayToTextUtf8} from '../../utils/textBytes';
import type {LinkMessage} from './messages';

const OPENING_BRACE = 0x7b;
/** Messages are much shorter. */
const MOST_BYTES = 65_536;

function parse(bytes: ArrayLike<number>): unknown {
  try {
    return JSON.parse(byteArrayToTextUtf8(bytes));
  } catch {
    return undefined;
  }
}

const isMessage = (value: unknown): value is LinkMessage =>
  typeof (value as LinkMessage | null | undefined)?.MsgType === 'string';

/** A message may come in pieces, cut anywhere, even within a character. */
export function createReassembly() {
  let pending: number[] = [];

  return {
    /** The message that this piece completes. */
    take(piece: Uint8Array): LinkMessage | undefined {
      const alone = parse(piece);
      if (isMessage(alone)) {
        pending = [];
        return alone;
      }
      // A piece from the middle may be JSON by itself: digits, say.
      if (!pending.length && (piece[0] !== OPENING_BRACE || alone !== undefined)) return undefined;
      if (pending.length + piece.length > MOST_BYTES) pending = [];
      pending.push(...piece);
      const joined = parse(pending);
      if (joined !== undefined) pending = [];
      return isMessage(joined) ? joined : undefined;
    },
    /** The rest of what has begun will not come. */
    drop(): void {
      pending = [];
    },
  };
}
