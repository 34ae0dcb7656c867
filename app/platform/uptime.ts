/** Far above 0, so that a time of 0 is long ago from the first moment on. */
const START = 1e9;
/** By less than this the time of day may differ from a true clock without having been set. */
const SET_MS = 1000;

/** what the time of day was ahead of the phone's running time at the last call */
let ahead = Date.now() - performance.now();
let asleep = 0;

/**
 * ms for whatever measures a wait. Unlike the time of day it never goes back, whatever the phone's clock is set to. While
 * the phone sleeps its running time stands still, and the time of day alone goes on: that counts as well. A clock set
 * forward cannot be told from it, and lets waits end early.
 */
export function uptime(): number {
  const running = performance.now();
  const jump = Date.now() - running - ahead;
  ahead += jump;
  if (jump > SET_MS) asleep += jump;
  return START + Math.floor(running + asleep);
}
