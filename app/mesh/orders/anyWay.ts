// A lamp that stays silent may be out of hearing of the one that the phone is linked to, while another one hears it. The
// phone looks for that one while it goes on asking: in a large house it takes long until a lamp is given up.

import type {MeshModule} from '../../common/meshModule';
import {uptime} from '../../platform/uptime';
import {lampsOnView} from '../lampsOnView';
import {LATE_MS} from '../stack/heldLink';
import type {createHearing} from './hearing';
import type {Lamp} from './lamp';
import type {Lamps} from './lamps';

/** questions in a row that a lamp has not answered */
const MISSED = 2;
/** So many of a group, and such a share of it, are seldom lost by chance: then nobody hears them over this link. */
const SEVERAL = 2;
const SHARE = 1 / 5;
/** So many of a crowd are not lost by chance, even when each was asked once. */
const SURE_SHARE = 1 / 3;
/** The answers of more lamps than this to one question may take their time. */
const CROWD = 30;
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
  /** who was heard over this link, and who only over the one before: out of hearing now, but not gone */
  let near = new Set<number>();
  let beyond = new Set<number>();
  /** those of them that the last link heard, and when this one took its place */
  let left = new Set<number>();
  let linkedAt = 0;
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
    const fresh = driver.reach ? [...new Set(silent)].filter((lamp) => !begun.has(lamp)) : [];
    for (const lamp of fresh) {
      begun.add(lamp);
      lamp.wasSought = true;
    }
    next.push(...fresh);
    void search();
  }

  const isSought = (lamp: Lamp) => sought.includes(lamp) || next.includes(lamp);
  const isLeft = ({address, toldAt, wasSought}: Lamp) => left.has(address) && toldAt < linkedAt && !wasSought;
  const areMany = ({length, 0: first}: readonly Lamp[], share = SHARE) =>
    length >= Math.max(SEVERAL, share * (first?.company ?? 0));

  /** Those of a group that nobody has heard over this link, if there are several. Just after a change they may only be slow. */
  function outOfHearing(silent: readonly Lamp[]): Lamp[] {
    const unheard = silent.filter(
      ({presser, group, address, toldAt}) =>
        presser && group !== address && toldAt > linkedAt + LATE_MS && !near.has(address),
    );
    const members = unheard.filter(({group}) => group === unheard[0].group);
    const again = members.filter(({asks, company}) => asks >= MISSED || company <= CROWD);
    return areMany(members, SURE_SHARE) || areMany(again) ? members : [];
  }

  return {
    /** Somebody has pressed; `silent`: addresses of those that nobody hears by now. Gives whether they are looked for. */
    pressed(told: readonly Lamp[], silent: readonly number[]): boolean {
      const away = told.filter(({address}) => silent.includes(address) || beyond.has(address));
      const areAll = away.length === told.length || (isAlone() && told.every(({address}) => address !== nearest()));
      if (areAll) seek(told);
      else if (areMany(away)) {
        seek(away);
        // A short search may miss the only lamp in reach that hears them: where they stay silent, there is another one.
        for (const lamp of away) begun.delete(lamp);
      }
      return areAll || areMany(away);
    },
    /** Looks for those that were pressed and do not answer, and for the house. */
    look(): void {
      const silent = lamps.open().filter((lamp) => lamp.asks && lamps.dueAt(lamp) <= uptime());
      for (const {address, asks, askedAt} of silent)
        if (address !== nearest() && askedAt > heardAt) missing.set(address, Math.max(asks, missing.get(address) ?? 0));
      // Who has said that it is on is in hearing. Of a group many are only slow, as the others answer first.
      const enough = ({address, group}: Lamp) => (group === address ? MISSED : hearing.triesFor(address));
      seek([
        ...outOfHearing(silent),
        ...silent.filter((lamp) => lamp.presser && !isLeft(lamp) && !lamp.state.isOn && lamp.asks >= enough(lamp)),
      ]);
      if (isSearching || !isAlone() || !lampsOnView.isAny() || uptime() < searchedAt + AGAIN_MS) return;
      void reach([...missing.keys()]).then(search);
    },
    /** It is not given up yet. */
    isSought,
    isLeft,
    /** The phone looks for another way to a part of them. */
    areManySought: (told: readonly Lamp[]): boolean => areMany(told.filter(isSought)),
    /** It is out of hearing since the link has changed. */
    isBeyond: (address: number): boolean => beyond.has(address),

    heard(address: number): void {
      // Late answers still come over the link before.
      if (!left.has(address) || uptime() > linkedAt + LATE_MS) {
        beyond.delete(address);
        near.add(address);
      }
      if (address === nearest()) return;
      heardAt = uptime();
      missing.clear();
    },
    /** Another link may hear them: they are asked over that first. `isChange`: the one before was there until now. */
    linked(isChange: boolean): void {
      const answering = lamps.open().flatMap(({presser, wasSought, address}) => (presser && !wasSought ? address : []));
      left = new Set(isChange ? [...near, ...answering] : []);
      beyond = new Set(isChange ? [...beyond, ...left] : []);
      linkedAt = isChange ? uptime() : Number.NEGATIVE_INFINITY;
      near = new Set();
      heardAt = uptime();
      missing.clear();
      next = [];
      begun = new WeakSet();
    },
  };
}
