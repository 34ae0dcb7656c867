// A lamp that stays silent may be out of hearing of the one that the phone is linked to, while another one hears it. The
// phone looks for that one while it goes on asking: in a large house it takes long until a lamp is given up.

import type {MeshModule} from '../../common/meshModule';
import {uptime} from '../../platform/uptime';
import {lampsOnView} from '../lampsOnView';
import type {createHearing} from './hearing';
import type {Lamp} from './lamp';
import type {Lamps} from './lamps';

/** questions in a row that a lamp has not answered */
const MISSED = 2;
/** Whoever looks at lamps may be on his way back to them: so often the phone looks who is in reach by now. */
const AGAIN_MS = 15_000;

interface Parts {
  driver: MeshModule;
  lamps: Lamps;
  hearing: Pick<ReturnType<typeof createHearing>, 'tries' | 'triesFor'>;
  /** address of the lamp that the phone is linked to */
  nearest(): number | undefined;
  /** called after each search */
  over(): void;
}

export function createAnyWay({driver, lamps, hearing, nearest, over}: Parts) {
  /** orders that another way than this link was looked for, each once */
  let begun = new WeakSet<Lamp>();
  /** Those that become silent during a search share the next one, as there may be many without power. */
  let next: Lamp[] = [];
  let sought: Lamp[] = [];
  let isSearching = false;
  let searchedAt = 0;
  /** when any lamp but the nearest was heard, and the questions in a row that others have not answered since */
  let heardAt = 0;
  const missing = new Map<number, number>();
  /** The nearest is out of hearing of the house. */
  const isAlone = () => missing.size > 1 && [...missing.values()].reduce((sum, asks) => sum + asks) >= hearing.tries();

  async function reach(addresses: readonly number[]): Promise<boolean> {
    isSearching = true;
    const isFound = await driver.reach?.(addresses).catch(() => false);
    isSearching = false;
    searchedAt = uptime();
    return !!isFound;
  }

  async function search(): Promise<void> {
    if (isSearching) return;
    sought = next.filter(lamps.isCurrent);
    next = [];
    if (!sought.length) return;
    const isFound = await reach(sought.map(({address}) => address));
    const open = sought.filter((lamp) => lamps.isCurrent(lamp) && lamp.stage === 'asked');
    sought = [];
    // After a change of the link they were told anew already.
    if (isFound) for (const lamp of open) lamps.happen(lamp, 'lamp may have missed it');
    void search();
    over();
  }

  /** These lamps may not hear the phone. */
  function seek(silent: readonly Lamp[]): void {
    const fresh = driver.reach ? silent.filter((lamp) => !begun.has(lamp)) : [];
    for (const lamp of fresh) {
      begun.add(lamp);
      lamp.wasSought = true;
    }
    next.push(...fresh);
    void search();
  }

  return {
    /** Somebody has pressed; `areSilent`: nobody hears these lamps by now. */
    pressed(told: readonly Lamp[], areSilent: boolean): void {
      if (areSilent || (isAlone() && told.every(({address}) => address !== nearest()))) seek(told);
    },
    /** Looks for those that were pressed and do not answer, and for the house. */
    look(): void {
      const silent = lamps.open().filter(({asks, due}) => asks && due <= uptime());
      for (const {address, asks, askedAt} of silent)
        if (address !== nearest() && askedAt > heardAt) missing.set(address, Math.max(asks, missing.get(address) ?? 0));
      // Of a group many are only slow, as the others answer first.
      const enough = ({address, group}: Lamp) => (group === address ? MISSED : hearing.triesFor(address));
      seek(silent.filter((lamp) => lamp.presser && lamp.asks >= enough(lamp)));
      if (isSearching || !isAlone() || !lampsOnView.isAny() || uptime() < searchedAt + AGAIN_MS) return;
      void reach([...missing.keys()]).then(search);
    },
    /** It is not given up yet. */
    isSought: (lamp: Lamp): boolean => sought.includes(lamp) || next.includes(lamp),

    heard(address: number): void {
      if (address === nearest()) return;
      heardAt = uptime();
      missing.clear();
    },
    /** Another link may hear them: they are asked over that first. */
    linked(): void {
      heardAt = uptime();
      missing.clear();
      next = [];
      begun = new WeakSet();
    },
  };
}
