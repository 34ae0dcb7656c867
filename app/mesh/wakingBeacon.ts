import type {Advertisement} from '../platform/advertiser/types';

/** the name that all devices answer to */
export const EVERYBODY = 'BLE_DEVICE_ADV_ALL';

/** Rouses sleeping devices: the one whose MAC it names, or all. */
export const wakingBeacon = (name: string): Advertisement => ({
  name,
  serviceUuids: ['0000180d-0000-1000-8000-00805f9b34fb'],
  connectable: false,
  includeTxPower: true,
  lowPower: true,
  highTxPower: true,
});
