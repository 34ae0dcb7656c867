import type {MeshModule} from '../common/meshModule';
import {ordersOf} from '../mesh/orders';
import {sleepWhile} from '../utils/timing';
import {underWay} from '../utils/underWay';

const LOOK_MS = 50;
const MOST_MS = 10_000;

type Look = () => {device: {meshModule?: MeshModule; connected?: boolean}};

/** Whoever looks at the same state waits for the same, and goes on in the order of the presses. */
const waits = new WeakMap<Look, Promise<MeshModule | undefined>>();

async function wait(look: Look): Promise<MeshModule | undefined> {
  const isMissing = () => !look().device.meshModule;
  await sleepWhile(isMissing, MOST_MS, LOOK_MS);
  waits.delete(look);
  return look().device.meshModule;
}

const isThere = (look: Look) => !!look().device.meshModule && !waits.has(look);

/** In the first moments after a start the driver is still being chosen, and a press waits for it. */
export async function untilDriver(look: Look): Promise<MeshModule | undefined> {
  if (isThere(look)) return look().device.meshModule;
  const soon = waits.get(look) ?? underWay.until(wait(look));
  waits.set(look, soon);
  return soon;
}

/** The same for a press that needs no waiting later on: then it is carried out at once. */
export function withDriver(look: Look, press: () => void): void {
  if (isThere(look)) press();
  else void untilDriver(look).then(press);
}

/** For what is no order, but needs the phone in the mesh. Gives nothing where it does not come there. */
export async function untilLinked(look: Look): Promise<MeshModule | undefined> {
  const driver = await untilDriver(look);
  const isLinked = driver && (look().device.connected || (await ordersOf(driver).untilLinked()));
  return isLinked ? driver : undefined;
}
