// Which sequence number the gateway has last heard of an address.

import type {SnoEntry} from '../../common/records';
import {mergeBySrcKeepMaxSno} from '../../common/snoEntries';
import {asRecord} from '../../store/device/input';
import {serverFailure} from '../../store/serverFailure';
import {LOG} from '../../utils/log';
import {isSuccess} from '../exchange';
import {ask, type Patience} from './request';
import {addressText} from './requests';

interface OfAddress extends Patience {
  gatewaySN: string;
  meshAddress: number;
}

/**
 * Rejects when the answer is no success, holds no number or does not come in time. `fetchSnos`
 * turns each of these into the numbers already known; a direct caller has to catch them.
 */
export async function fetchSno({gatewaySN, meshAddress, ...patience}: OfAddress): Promise<SnoEntry> {
  const query = {gatewaySN, unicastAddress: addressText(meshAddress)};
  const read = async (answer: Parameters<typeof isSuccess>[0] & {json(): Promise<unknown>}) => {
    if (!isSuccess(answer)) throw new Error('Network error');
    const data = asRecord<{data: unknown}>(await answer.json()).data;
    const {sequenceNumber: sno} = asRecord<{sequenceNumber: number}>(data);
    // The type is tested rather than the truth of the value, so a sequence number of 0 is
    // accepted.
    if (typeof sno !== 'number') throw new Error('Can not read sno from gateway');
    return {src: meshAddress, sno};
  };
  // The failure is only logged here and then thrown again. The return type `never` keeps the
  // promise one of `SnoEntry`, without undefined.
  return ask('snoReadRequest', query, read, patience).catch((failure): never => {
    if (serverFailure(failure).isTimeout) LOG.extend('UTILS').warn('Timeout :-(');
    throw failure;
  });
}

/** The numbers known so far, with the one of this address if the gateway tells it. */
export const fetchSnos = ({oldSnos = [], ...request}: OfAddress & {oldSnos?: SnoEntry[]}): Promise<SnoEntry[]> =>
  fetchSno(request).then(
    (entry) => mergeBySrcKeepMaxSno(oldSnos, [entry]),
    () => oldSnos,
  );
