import {advertiser} from '../../platform/advertiser';
import {LOG} from '../../utils/log';
import {EVERYBODY, wakingBeacon} from '../wakingBeacon';

const ADVERTISE_MS = 3000;

/** The phone advertises one name at a time: who has called last ends that. */
let latestCall = 0;
let isCallingAll = false;

async function call(name: string): Promise<() => Promise<void>> {
  const own = ++latestCall;
  await advertiser.start(wakingBeacon(name));
  return async () => {
    if (own === latestCall) await advertiser.stop();
  };
}

/** Devices sleep until a phone advertises under their MAC. `pause` may end the advertisement early by rejecting. */
export async function wakeDevice(mac: string, pause: (ms: number) => Promise<void>): Promise<void> {
  const end = isCallingAll ? undefined : await call(mac);
  try {
    await pause(ADVERTISE_MS);
  } finally {
    await end?.();
  }
}

/** Nobody sleeps while this work goes on, those included that start again meanwhile. */
export async function whileAllAreCalled(work: () => Promise<void>): Promise<void> {
  const end = await call(EVERYBODY).catch((error) => LOG.extend('GATT').warn('The devices cannot be woken:', error));
  isCallingAll = !!end;
  try {
    await work();
  } finally {
    isCallingAll = false;
    await end?.();
  }
}
