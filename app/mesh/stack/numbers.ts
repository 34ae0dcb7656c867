// What each message of the phone is numbered with: its sequence number, and the IV index that this belongs to. No pair is
// ever used twice, else nodes take the message for a replay.

import {MOST_TOLD} from '../../common/snoEntries';
import type {NetworkBeacon} from './beacon';
import type {NetworkPdu} from './network';

const LAST_SEQ = 0xffffff;
/**
 * Sequence numbers are reported before they are used, this many at a time: whoever starts again from the last report
 * never uses one twice.
 */
const SEQ_STEP = 128;
const SEQ_MARGIN = 32;
/** A beacon may be this far ahead of a phone that was away; a made-up one is mostly further. */
const IV_AHEAD = 42;
const KEY_REFRESH = 1;
const IV_UPDATE = 2;

type NumberReport = Record<'provisionerSno' | 'provisionerIvIndex', number>;

export function createNumbers(tell: (report: NumberReport) => void) {
  let seq = 0;
  let reportedSeq = 0;
  /** as the last beacon told it; while an update is under way, everybody still sends with the one before */
  let ivIndex = 0;
  let isIvUpdate = false;
  let isKeyRefresh = false;
  let isHeard = false;
  /** The phone has never spoken from its address, as far as it knows. */
  let isNew = true;
  let isProven = false;
  /** Those above `seq` that a node may have heard, though none has answered. */
  const tried = new Set<number>();

  const sendingIndex = () => (isIvUpdate ? ivIndex - 1 : ivIndex);

  function report(): void {
    reportedSeq = Math.min(seq + SEQ_STEP, LAST_SEQ);
    tell({provisionerSno: reportedSeq, provisionerIvIndex: sendingIndex()});
  }

  return {
    report,
    /** what a joining device is told, and what foreign messages are read with */
    iv: () => ({ivIndex, flags: (isKeyRefresh ? KEY_REFRESH : 0) | (isIvUpdate ? IV_UPDATE : 0)}),
    /** A member has told the IV index since the network was opened. */
    isHeard: () => isHeard,
    isNew: () => isNew,
    /** A node has taken the phone's numbers since it speaks from its address. */
    isProven: () => isProven,
    prove(): void {
      isProven = true;
      isNew = false;
    },
    /** Another phone may speak from the phone's address by now. */
    doubt(): void {
      isProven = false;
    },

    /** The phone itself may have said it; higher ones are from another phone at its address. */
    isUsed: (said: Pick<NetworkPdu, 'seq' | 'ivIndex'>) =>
      said.ivIndex < sendingIndex() || (said.ivIndex === sendingIndex() && said.seq <= seq),

    next() {
      if (seq >= LAST_SEQ) throw new Error('The phone has used up its sequence numbers until the IV index rises.');
      do seq++;
      while (tried.delete(seq));
      if (seq > reportedSeq - SEQ_MARGIN) report();
      return {seq, ivIndex: sendingIndex()};
    },

    /**
     * A number so far ahead, to be tried on a node that ignores the next one. It is spent when the node answers, and never
     * used again in any case. Nothing where the phone would be short of numbers then.
     */
    ahead(by: number) {
      let next = seq + by;
      while (tried.has(next)) next++;
      if (next > MOST_TOLD) return undefined;
      tried.add(next);
      return {seq: next, ivIndex: sendingIndex()};
    },
    goOnAbove(used: number): void {
      seq = Math.max(seq, used);
      for (const number of tried) if (number <= seq) tried.delete(number);
      report();
    },

    /** Another network and another address of the phone have numbers of their own. */
    take(toldSeq: number, toldIndex: number, {isSameNetwork, isSameSource}: Record<`isSame${string}`, boolean>): void {
      // The app hands back what it was told, which is no news, or has learnt from elsewhere that the network has gone on.
      const isNews = toldIndex >= sendingIndex() && toldSeq > reportedSeq;
      if (!isSameNetwork) isKeyRefresh = isHeard = false;
      if (!isSameNetwork || toldIndex > sendingIndex()) {
        ivIndex = toldIndex;
        isIvUpdate = false;
      }
      if (!isSameSource) {
        reportedSeq = 0;
        tried.clear();
        isNew = isSameNetwork || toldSeq === 0;
        isProven = false;
      }
      if (!isSameSource || isNews) seq = toldSeq;
    },

    /** Never back: not to an older index, nor to an update that has ended. */
    rise(told: NetworkBeacon): void {
      isHeard = true;
      isKeyRefresh = told.isKeyRefresh;
      const hasEnded = told.ivIndex === ivIndex && isIvUpdate && !told.isIvUpdate;
      if (told.ivIndex <= ivIndex && !hasEnded) return;
      // The app writes 0 for a network whose index it never learnt.
      if (ivIndex > 0 && told.ivIndex > ivIndex + IV_AHEAD) return;
      const before = sendingIndex();
      ivIndex = told.ivIndex;
      isIvUpdate = told.isIvUpdate && ivIndex > 0;
      // Numbers may begin anew now. Only those that run short need it; a gap costs nothing.
      if (sendingIndex() > before) tried.clear();
      if (sendingIndex() > before && seq > LAST_SEQ / 2) seq = 0;
      if (sendingIndex() !== before) report();
    },
  };
}
