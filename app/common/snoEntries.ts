import type {SnoEntry} from './records';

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
