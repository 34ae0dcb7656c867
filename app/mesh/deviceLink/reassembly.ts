import {type LinkMessage, soundMessage} from '../../common/linkMessage';
import {byteArrayToTextUtf8} from '../../utils/textBytes';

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

/** A message may come in pieces, cut anywhere, even within a character. */
export function createReassembly() {
  let pending: number[] = [];

  return {
    /** The message that this piece completes. */
    take(piece: Uint8Array): LinkMessage | undefined {
      const alone = parse(piece);
      const whole = soundMessage(alone);
      if (whole) {
        pending = [];
        return whole;
      }
      // A piece from the middle may be JSON by itself: digits, say.
      if (!pending.length && (piece[0] !== OPENING_BRACE || alone !== undefined)) return undefined;
      if (pending.length + piece.length > MOST_BYTES) pending = [];
      pending.push(...piece);
      const joined = parse(pending);
      if (joined !== undefined) pending = [];
      return soundMessage(joined);
    },
    /** The rest of what has begun will not come. */
    drop(): void {
      pending = [];
    },
  };
}
