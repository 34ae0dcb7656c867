import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import type {PersistedSlice} from '../action';
import type {Storage} from './createStorage';

const log = LOG.extend('STORAGE');
const slices: PersistedSlice[] = ['local', 'user', 'device', 'localPersistence', 'textile'];
/** ms before what could not be read is read again; the last one holds from then on */
const RETRIES_MS = [100, 500, 1000, 2000];
/** Then one entry alone is out of order, and the others are worth more than waiting for it. */
const MOST_TRIES = 5;

/**
 * The stored slices by name; one that is absent is missing. While nothing at all can be read, the store is only not ready
 * yet, and this waits: whoever began without it would put defaults in the place of keys.
 */
export async function loadSlices(storage: Storage): Promise<Record<string, unknown>> {
  const record: Record<string, unknown> = {};
  let open = slices;
  for (let tries = 1; ; tries++) {
    const failed: PersistedSlice[] = [];
    for (const slice of open) {
      try {
        record[slice] = await storage.getItem(slice);
      } catch (error) {
        if (tries <= MOST_TRIES) log.warn(`The slice ${slice} cannot be read:`, error);
        failed.push(slice);
      }
    }
    const isAnyThere = slices.some((slice) => record[slice] !== undefined);
    if (!failed.length || (isAnyThere && tries >= MOST_TRIES)) return record;
    open = failed;
    await sleepMs(RETRIES_MS[Math.min(tries, RETRIES_MS.length) - 1]);
  }
}
