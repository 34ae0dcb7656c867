// Out of reach, a link stays silent for seconds before the phone hears of its end. The lamp next to the phone tells: where
// even that does not answer, nobody hears the phone any more.

import {uptime} from '../../platform/uptime';
import type {Lamp} from './lamp';
import type {Lamps} from './lamps';

/** questions in a row that it has not answered */
const DEAF = 3;
/** Whoever walks about may leave the next one behind as well. */
const LINKS = 2;

interface Parts {
  lamps: Lamps;
  /** address of the lamp that the phone is linked to, if it is one */
  nearest(): number | undefined;
}

export function createLinkCheck({lamps, nearest}: Parts) {
  /** how many links may still be given up for dead until a lamp answers: it may be the lamps that say nothing */
  let left = LINKS;
  let isGivenUp = false;
  let last: {address: number; at: number} | undefined;
  const isMissed = ({asks, due}: Lamp) => asks > 0 && due <= uptime();
  /** Nobody was heard since it was asked. */
  const isSuspicious = (lamp: Lamp) => isMissed(lamp) && (last?.at ?? 0) <= lamp.askedAt;

  return {
    heard(address: number): void {
      left = LINKS;
      last = {address, at: uptime()};
    },
    /** There is another link. */
    begin(): void {
      isGivenUp = false;
    },
    /** Asks the nearest lamp when others stay silent. True once for each link. */
    isDead(): boolean {
      const address = nearest() ?? last?.address;
      if (isGivenUp || !left || address === undefined || !lamps.open().some(isSuspicious)) return false;
      lamps.probe(address);
      isGivenUp = lamps.open().some((lamp) => lamp.address === address && lamp.asks >= DEAF && isMissed(lamp));
      if (isGivenUp) left--;
      return isGivenUp;
    },
  };
}
