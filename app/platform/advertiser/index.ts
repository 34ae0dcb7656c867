import {phoneRadio} from '../phoneRadio';
import {missingAdvertiser} from './missing';
import type {Advertiser} from './types';

const advertiserOf = (radio: NonNullable<typeof phoneRadio>): Advertiser => ({
  available: true,
  start: ({name, serviceUuids = [], connectable, includeTxPower, lowPower, highTxPower}) =>
    radio.startAdvertising({
      name,
      serviceUuids,
      connectable: !!connectable,
      includeTxPower: !!includeTxPower,
      lowPower: !!lowPower,
      highTxPower: !!highTxPower,
    }),
  stop: () => radio.stopAdvertising(),
});

export const advertiser = phoneRadio ? advertiserOf(phoneRadio) : missingAdvertiser;
