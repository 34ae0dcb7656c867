import {advertiser} from '../../platform/advertiser';
import {wakingBeacon} from '../wakingBeacon';

const ADVERTISE_MS = 3000;

/** Devices sleep until a phone advertises under their MAC. `pause` may end the advertisement early by rejecting. */
export async function wakeDevice(mac: string, pause: (ms: number) => Promise<void>): Promise<void> {
  try {
    await advertiser.start(wakingBeacon(mac));
    await pause(ADVERTISE_MS);
  } finally {
    await advertiser.stop();
  }
}
