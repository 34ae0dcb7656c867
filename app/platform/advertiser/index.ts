/*
 * Chooses the advertiser once, as the module loads: one that passes its calls on to the phone's
 * system module, or the missing one, which only rejects, where there is no such module.
 */
import {phoneSystem} from '../phoneSystem';
import {missingAdvertiser} from './missing';
import type {Advertiser} from './types';

const advertiserOf = (radio: NonNullable<typeof phoneSystem>): Advertiser => ({
  available: true,
  // Flags left out become false and missing UUIDs an empty list, so the system module gets a value
  // for each of them.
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

export const advertiser = phoneSystem ? advertiserOf(phoneSystem) : missingAdvertiser;
