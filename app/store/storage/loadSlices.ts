import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import type {PersistedSlice} from '../action';
import type {Storage} from './createStorage';

const log = LOG.extend('STORAGE');
const slices: PersistedSlice[] = ['local', 'user', 'device', 'localPersistence', 'textile'];
/** ms before an entry is read again that could not be read */
const RETRIES_MS = [100, 500];

/**
 * The stored slices by name; one that is absent or cannot be read is missing, and costs the others nothing. Nothing at
 * all when no slice could be read.
 */
export async function loadSlices(storage: Storage): Promise<Record<string, unknown> | undefined> {
  const record: Record<string, unknown> = {};
  let readable = 0;
  await Promise.all(
    slices.map(async (slice) => {
      for (const wait of [...RETRIES_MS, undefined]) {
        try {
          record[slice] = await storage.getItem(slice);
          readable++;
          return;
        } catch (error) {
          log.warn(`The slice ${slice} cannot be read:`, error);
          if (wait !== undefined) await sleepMs(wait);
        }
      }
    }),
  );
  return readable ? record : undefined;
}
