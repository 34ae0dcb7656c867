/*
 * Keeps texts by key in an indexed table of the browser. Each operation is one `table.run` call,
 * "readonly" or "readwrite", so `multiGet` and `multiRemove` handle their whole list of keys
 * within a single run.
 */
import {door} from '../backing';
import {indexedTable, requested} from '../indexedTable';

const table = indexedTable('keyValueStore');

// Else a browser that runs short of space may clear everything, keys of lamps included.
globalThis.navigator?.storage?.persist?.().catch(() => undefined);

export const keyValueStore = door('keyValueStore', {
  // The store yields undefined for a key without an entry, which becomes null here; an empty text
  // stays an empty text.
  getItem: (key) => table.run('readonly', async (store) => (await requested(store.get(key))) ?? null),
  setItem: (key, text) => table.run('readwrite', (store) => void store.put(text, key)),
  removeItem: (key) => table.run('readwrite', (store) => void store.delete(key)),
  multiGet: (keys) =>
    table.run('readonly', (store) =>
      Promise.all(
        keys.map(async (key): Promise<[string, string | null]> => [key, (await requested(store.get(key))) ?? null]),
      ),
    ),
  multiRemove: (keys) =>
    table.run('readwrite', (store) => {
      for (const key of keys) store.delete(key);
    }),
  getAllKeys: () => table.run('readonly', async (store) => (await requested(store.getAllKeys())).map(String)),
  clear: () => table.run('readwrite', (store) => void store.clear()),
});
