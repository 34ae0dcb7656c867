// Out of reach, a link stays silent for seconds before the phone hears of its end. The lamp next to the phone tells: where
// even that does not answer, nobody hears the phone any more.

import {uptime} from '../../platform/uptime';
import type {Lamp, Lamps} from './lamps';

/** questions in a row that it has not answered */
const DEAF = 3;

interface Parts {
  lamps: Lamps;
  /** address of the lamp that the phone is linked to, if it is one */
  nearest(): number | undefined;
}

export function createLinkCheck({lamps, nearest}: Parts) {
  /** Lamps have answered since the link was last given up for dead. */
  let isHeard = true;
  let last: {address: number; at: number} | undefined;
  const isMissed = ({asks, due}: Lamp) => asks > 0 && due <= uptime();
  /** Nobody was heard since it was asked. */
  const isSuspicious = (lamp: Lamp) => isMissed(lamp) && (last?.at ?? 0) <= lamp.askedAt;

  return {
    heard(address: number): void {
      isHeard = true;
      last = {address, at: uptime()};
    },
    /** Asks the nearest lamp when others stay silent. True once for each link. */
    isDead(): boolean {
      const address = nearest() ?? last?.address;
      if (!isHeard || address === undefined || !lamps.open().some(isSuspicious)) return false;
      lamps.probe(address);
      isHeard = !lamps.open().some((lamp) => lamp.address === address && lamp.asks >= DEAF && isMissed(lamp));
      return !isHeard;
    },
  };
}
