// Listens for devices that belong to no network.

import type {Peripheral} from '../../platform/bleCentral/types';
import {uptime} from '../../platform/uptime';
import {NotHeard} from '../driverFailure';
import {hearOne, meshServices} from '../nearby';
import {services} from './bearer';
import {serviceDataOf} from './search';
import type {Session} from './session';

/** Devices show themselves once a second, and now and then nobody hears that. */
const SHOWN_MS = 2500;
/** for a device that is near to be heard */
const HEARD_MS = 3000;

/** It offers itself to a network. */
const isNewcomer = ({serviceData = {}}: Pick<Peripheral, 'serviceData'>) =>
  Object.keys(serviceData).some((uuid) => uuid.toLowerCase() === services.provisioning.service);

export function createScan({central, events, after}: Session) {
  /** what the last scans heard, by MAC; devices are connected by the id that the phone gave them */
  const found = new Map<string, Peripheral>();
  let endScan: (() => void) | undefined;
  let isOfferedToo = (_mac: string, _serviceData: Uint8Array) => false;
  /** Devices keep the id that they were heard with; on Android it is the MAC. */
  const idOf = (mac: string) => found.get(mac.toUpperCase())?.id ?? mac.toUpperCase();

  function start(seconds: number, isSingleNode: boolean): void {
    endScan?.();
    let isAnyFound = false;
    const end = () => {
      if (endScan !== end) return;
      endScan = undefined;
      endListening();
    };
    const finish = () => {
      if (endScan !== end) return;
      end();
      events.emit(isAnyFound ? 'leScanCompleted' : 'leScanTimeout', true);
    };
    endScan = end;
    const endListening = central.scan({
      services: meshServices,
      forMs: seconds * 1000,
      over: finish,
      found(peripheral) {
        const macAddress = peripheral.id.toUpperCase();
        const data = serviceDataOf(peripheral);
        if (!isNewcomer(peripheral) && !(data && isOfferedToo(macAddress, data))) return;
        isAnyFound = true;
        found.set(macAddress, peripheral);
        events.emit('leScan', {macAddress, deviceName: peripheral.name ?? '', rssi: peripheral.rssi});
        if (isSingleNode) finish();
      },
      failed: () => after(0, finish),
    });
  }

  return {
    start,
    /** Who is listed as well, though it is a member. */
    offerToo(isOffered: typeof isOfferedToo): void {
      isOfferedToo = isOffered;
    },
    stop: () => endScan?.(),
    /** Whether the device offers itself to a network now, and to none as a member. Rejects when the phone cannot listen. */
    async isNew(mac: string): Promise<boolean> {
      const isIt = ({id}: Peripheral) => id === idOf(mac);
      const heard = await hearOne(central, isIt, {services: meshServices, forMs: HEARD_MS});
      return heard !== undefined && isNewcomer(heard);
    },
    /** Rejects when nobody hears the device: a moment ago, or from now on within this time. */
    async expect(mac: string, forMs: number): Promise<void> {
      const isIt = ({id}: Peripheral) => id === idOf(mac);
      const where = {services: meshServices, since: uptime() - SHOWN_MS, forMs};
      if (!(await hearOne(central, isIt, where))) throw new NotHeard();
    },
    /** The last scan that has heard it found it new. */
    wasNew: (mac: string): boolean => isNewcomer(found.get(mac.toUpperCase()) ?? {}),
    idOf,
    hasHeard: (mac: string) => found.has(mac.toUpperCase()),
  };
}
