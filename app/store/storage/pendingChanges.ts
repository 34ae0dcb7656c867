import type {KeyValueStore} from '../../platform/keyValueStore/types';
import type {Readable} from './sealedEntries';

/** entry and its sealed text; without a text the entry goes */
export type Change = [entry: string, text: string | null];

export type PendingChanges = ReturnType<typeof pendingChanges>;

/** Changes that are noted but could not be carried out, since the phone is full, say. */
export function pendingChanges(store: KeyValueStore) {
  let texts: ReadonlyMap<string, string | null> = new Map();

  /** The store as it is with them. */
  const ahead: Readable = {
    getItem: async (key) => (texts.has(key) ? (texts.get(key) ?? null) : store.getItem(key)),
    async getAllKeys() {
      const names = new Set(await store.getAllKeys());
      for (const [key, text] of texts) {
        if (text === null) names.delete(key);
        else names.add(key);
      }
      return [...names];
    },
  };

  return {
    ahead,
    set(changes: readonly Change[]) {
      texts = new Map(changes);
    },
  };
}
