import {sleepMs} from '../../../utils/timing';

const LOOK_MS = 500;
const DRAW_MS = 100;

/** Ends when the store has taken over what the server has accepted last for this lamp or group. */
export async function untilTaken(timers: Record<string, unknown>, id: number): Promise<void> {
  while (timers[id]) await sleepMs(LOOK_MS);
  await sleepMs(DRAW_MS);
}
