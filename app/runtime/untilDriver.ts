import type {MeshModule} from '../common/meshModule';
import {sleepMs} from '../utils/timing';

const LOOK_MS = 50;
const MOST_MS = 10_000;

/** In the first moments after a start the driver is still being chosen, and a press waits for it. */
export async function untilDriver(look: () => {device: {meshModule?: MeshModule}}): Promise<MeshModule | undefined> {
  const isMissing = () => !look().device.meshModule;
  for (const end = Date.now() + MOST_MS; isMissing() && Date.now() < end; ) await sleepMs(LOOK_MS);
  return look().device.meshModule;
}
