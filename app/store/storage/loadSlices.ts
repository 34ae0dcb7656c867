import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import type {PersistedSlice} from '../actionTypes';
import type {Storage} from './createStorage';

const log = LOG.extend('STORAGE');
const slices: PersistedSlice[] = ['local', 'user', 'device', 'localPersistence', 'textile'];
/** ms before what could not be read is read again; the last one holds from then on */
const RETRIES_MS = [100, 500, 1000, 2000];
/** Then settings or the login alone are out of order, and the meshes are worth more than waiting for them. */
const MOST_TRIES = 5;

/**
 * The stored slices by name; one that is absent is missing. For the meshes this waits as long as it takes: a store that is
 * not ready yet says nothing about them, and whoever began without them would put defaults in the place of keys.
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
    if (!failed.length || (tries >= MOST_TRIES && !failed.includes('device'))) return record;
    open = failed;
    await sleepMs(RETRIES_MS[Math.min(tries, RETRIES_MS.length) - 1]);
  }
}
