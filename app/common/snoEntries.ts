import type {SnoEntry} from './records';

/**
 * Half of all sequence numbers. What a server, a lamp or anybody else says that the phone has used counts up to here: the
 * other half is spent by messages alone, so that nobody can bring the phone to its last number, where it falls silent.
 */
export const MOST_TOLD = 0x7fffff;

/** The number that this sender has used, as others tell it. */
export const toldSno = (snos: readonly SnoEntry[] | undefined, sender?: number): number =>
  Math.min(snos?.find(({src}) => src === sender)?.sno || 0, MOST_TOLD);

/** One entry a sender, with its highest sequence number, in the order in which the senders first appear. */
export function mergeBySrcKeepMaxSno(first: readonly SnoEntry[], second: readonly SnoEntry[]): SnoEntry[] {
  const highest = new Map<number, SnoEntry>();
  for (const entries of [first, second]) {
    for (const entry of entries) {
      const kept = highest.get(entry.src);
      if (!kept || entry.sno > kept.sno) highest.set(entry.src, {...entry});
    }
  }
  return [...highest.values()];
}
