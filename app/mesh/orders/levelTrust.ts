// Whether the level that a lamp tells is the one that it was told: others may mean something else by it.

import {uptime} from '../../platform/uptime';
import {normalize} from '../../utils/numbers';

const MOST = 3;
/** Bad air or another phone may have spoken against a lamp: it is asked once more after this. */
const AGAIN_MS = 60_000;

export interface KnownLevels {
  /** what earlier starts have found; nothing where none has */
  tellsLevel(address: number): boolean | undefined;
  learned(address: number, tellsLevel: boolean): void;
  /** Its channels shine differently. */
  isMixed(address: number): boolean;
}

export function createLevelTrust(known: () => KnownLevels) {
  /**
   * Above 0: the lamp has told the level that it was given. Below 0: it has told another level, however often it got the
   * order. Silence does not count, as bad air would be stored for good as a trait of the lamp.
   */
  const trust = new Map<number, number>();
  /** Lamps that have told the right level so often that a wrong one comes from bad air, or from another phone. */
  const proved = new Set<number>();
  /** what `trust` is, of unequal channels, for which there is one level too */
  const mixed = new Map<number, number>();
  /** when a lamp was last found not to be worth asking */
  const closed = new Map<number, number>();
  /** questions in a row that a lamp has not answered, though it has said that it is on */
  const silence = new Map<number, number>();
  const isDue = (address: number) => uptime() - (closed.get(address) ?? 0) > AGAIN_MS;

  const first = (address: number) => {
    const told = known().tellsLevel(address);
    return told === undefined ? 0 : told ? 1 : -1;
  };
  const of = (address: number, isMixed = known().isMixed(address)) =>
    isMixed ? (mixed.get(address) ?? 0) : (trust.get(address) ?? first(address));

  return {
    /** The lamp has told the level that it was given. */
    isSure: (address: number, isMixed?: boolean) => of(address, isMixed) > 0,
    /** Nothing speaks against the level that the lamp tells. */
    isSound: (address: number) => of(address) >= 0,
    /** The lamp is worth asking for its level. */
    isOpen: (address: number, isMixed?: boolean) =>
      (of(address, isMixed) > -MOST && (silence.get(address) ?? 0) < MOST) || isDue(address),

    unanswered(address: number): void {
      silence.set(address, (silence.get(address) ?? 0) + 1);
      if ((silence.get(address) ?? 0) >= MOST) closed.set(address, uptime());
    },
    answered: (address: number): void => void silence.delete(address),

    learn(address: number, isMixed: boolean | undefined, step: 1 | -1): void {
      const before = of(address, !!isMixed);
      // Levels are seldom the same by chance: one proof outweighs whatever went wrong before.
      const now = normalize(
        (step > 0 ? Math.max(0, before) : before) + step,
        !isMixed && proved.has(address) ? 0 : -MOST,
        MOST,
      );
      if (!isMixed && now === MOST) proved.add(address);
      (isMixed ? mixed : trust).set(address, now);
      if (now === -MOST) closed.set(address, uptime());
      if (!isMixed && now && Math.sign(now) !== Math.sign(before)) known().learned(address, now > 0);
    },
    /** Other lamps are behind the addresses now. */
    forget(): void {
      trust.clear();
      proved.clear();
      mixed.clear();
      closed.clear();
      silence.clear();
    },
  };
}
