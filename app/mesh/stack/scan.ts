// Listens for devices that belong to no network.

import type {Peripheral} from '../../platform/bleCentral/types';
import {services} from './bearer';
import type {Session} from './session';

export function createScan({central, events, after}: Session) {
  /** what the last scans heard, by MAC; devices are connected by the id that the phone gave them */
  const found = new Map<string, Peripheral>();
  let endScan: (() => void) | undefined;

  function start(seconds: number, isSingleNode: boolean): void {
    endScan?.();
    let isAnyFound = false;
    const end = () => {
      if (endScan !== end) return;
      endScan = undefined;
      clearTimeout(timer);
      central.stopScan();
    };
    const finish = () => {
      if (endScan !== end) return;
      end();
      events.emit(isAnyFound ? 'leScanCompleted' : 'leScanTimeout', true);
    };
    const timer = after(seconds * 1000, finish);
    endScan = end;
    central.startScan(
      {serviceUuids: [services.provisioning.service], allowDuplicates: true, lowLatency: true},
      (peripheral) => {
        if (endScan !== end) return;
        isAnyFound = true;
        const macAddress = peripheral.id.toUpperCase();
        found.set(macAddress, peripheral);
        events.emit('leScan', {macAddress, deviceName: peripheral.name ?? '', rssi: peripheral.rssi});
        if (isSingleNode) finish();
      },
      () => after(0, finish),
    );
  }

  return {
    start,
    stop: () => endScan?.(),
    isRunning: () => endScan !== undefined,
    /** Devices keep the id that they were heard with; on Android it is the MAC. */
    idOf: (mac: string) => found.get(mac.toUpperCase())?.id ?? mac.toUpperCase(),
  };
}
