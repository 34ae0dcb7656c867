// Lamps pass on what they hear one message after the other, everybody's. So an answer may stand in line behind many others,
// also where the phone hears nothing meanwhile.

import {uptime} from '../../platform/uptime';

/** Most lamps pass on about ten messages a second. */
export const PASS_ON_MS = 100;
/** What is in line for longer was rather lost. */
const MOST_MS = 10_000;

export function createLine() {
  let endAt = 0;
  return {
    /** Somebody has said something that goes through the house. */
    join(): void {
      endAt = Math.min(Math.max(endAt, uptime()) + PASS_ON_MS, uptime() + MOST_MS);
    },
    /** ms until all that the phone has said and heard has rather reached every lamp */
    lineMs: (): number => Math.max(0, endAt - uptime()),
  };
}
