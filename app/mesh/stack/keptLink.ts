// The phone stays linked to a member from one claim to the next: through it the next device is told its keys, as it takes
// seconds to connect anew.

import type {ProxyHolder} from './proxy';
import type {createScan} from './scan';
import type {Session} from './session';

/** New members in turn that another one did not reach; after that they are told their keys directly. */
const MOST_MISSES = 2;
/**
 * The link to a member stays so long for the next claim, unless the app takes it over. Whoever installs lamps moves his ladder
 * in between.
 */
const KEPT_MS = 120_000;

export type KeptLink = ReturnType<typeof createKeptLink>;

export function createKeptLink(
  session: Session,
  {proxy, scan}: {proxy: ProxyHolder; scan: ReturnType<typeof createScan>},
  isChanging: () => boolean,
  /** Whoever lists devices is to hear this member: linked to the phone it offers itself to nobody. */
  isLost: (address: number) => boolean,
) {
  let misses = 0;
  let keeping: ReturnType<typeof setTimeout> | undefined;

  return {
    /** Gives whether the phone stays linked, so that the next device is told its keys through another one than itself. */
    keep(newcomer = ''): boolean {
      const node = proxy.node();
      if (node === undefined || node === scan.idOf(newcomer) || misses >= MOST_MISSES) return false;
      if (isLost(proxy.speaker() ?? 0)) return false;
      proxy.withhold();
      clearTimeout(keeping);
      keeping = session.after(KEPT_MS, () => !isChanging() && proxy.isWithheld() && void proxy.drop());
      return true;
    },
    /** Whether a new member was told its keys over it. */
    noteUse(hasReached: boolean): void {
      misses = hasReached ? 0 : misses + 1;
    },
    /** The next devices may be near others. */
    startAnew(): void {
      misses = 0;
    },
  };
}
