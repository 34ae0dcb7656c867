// Addresses for phones that nobody can number.

import {allocAddress} from '../utils/addresses';
import {randomFrom} from '../utils/randomValues';
import {getAddressArrayInNodes} from './addressQueries';

type Holders = Omit<Parameters<typeof getAddressArrayInNodes>[0], 'addressThreshold'>;

/** Between the lamps, which are numbered from below, and the addresses that phones have until they get one of their own. */
const OWN_MIN = 0x1000;
const OWN_MAX = 0x6fff;
export const OWN_ADDRESSES = OWN_MAX - OWN_MIN + 1;

/** The end of the phone's `guid`, which is random in each phone. */
const SERIAL = /[\da-f]{12}$/i;

/**
 * The phone may share the mesh with phones that it never hears of. Devices that it claims get the addresses after its own, so
 * two phones do not give one address away twice. `notThis`: an address that is known to be taken. With its `guid` a phone
 * finds the same address again in a network that it had forgotten.
 */
export function ownAddressAmong(holders: Holders, notThis = 0, guid = ''): number {
  const taken = [...getAddressArrayInNodes(holders), notThis];
  const [serial] = SERIAL.exec(guid) ?? [];
  const start = serial ? OWN_MIN + (Number.parseInt(serial, 16) % OWN_ADDRESSES) : randomFrom(OWN_MIN, OWN_MAX);
  const next = allocAddress(taken, start, OWN_MAX);
  return next < 0 ? allocAddress(taken, OWN_MIN, start) : next;
}
