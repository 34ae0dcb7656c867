import {config} from '../../configs/config';
import {bleCentral} from '../../platform/bleCentral';
import type {Peripheral} from '../../platform/bleCentral/types';
import {uptime} from '../../platform/uptime';
import {sleepMs} from '../../utils/timing';

/** Who was heard so lately is still there. */
export const FRESH_MS = 2000;

const {bluetoothScanServiceUuids: servicesAside} = config;

/** What every scan for devices begins with. */
export const scanForDevices = () => ({since: uptime() - FRESH_MS, servicesAside});

/** Settles `heard` as soon as such a device can be connected to. `end` is to be called in any case. */
export function listenFor(isIt: (device: Peripheral) => boolean) {
  let end = () => {};
  const heard = new Promise<void>((resolve) => {
    const found = (device: Peripheral) => isIt(device) && device.isConnectable !== false && resolve();
    end = bleCentral.scan({...scanForDevices(), found, failed: () => undefined});
  });
  return {heard, end};
}

/** Whether the device shows itself within this time. */
export async function isHeard(id: string, ms: number): Promise<boolean> {
  const {heard, end} = listenFor((device) => device.id === id);
  const isThere = await Promise.race([heard.then(() => true), sleepMs(ms).then(() => false)]);
  end();
  return isThere;
}
