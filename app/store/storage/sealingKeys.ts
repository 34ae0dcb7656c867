import type {KeyStore} from '../../platform/keyStore/types';
import type {KeyValueStore} from '../../platform/keyValueStore/types';

const KEY_NAME = 'storedEntries';
/** How many keys the app has had; absent while it is the first. */
export const KEY_COUNT = 'keyCount';

const nameOf = (count: number) => (count > 1 ? `${KEY_NAME}.${count}` : KEY_NAME);

/**
 * The key that entries are sealed with, and those that the phone has refused until the user began anew: it may have them
 * again one day, as after an update.
 */
export function sealingKeys(store: KeyValueStore, keys: KeyStore) {
  let known: number | undefined;
  const count = async () => {
    known ??= Number(await store.getItem(KEY_COUNT)) || 1;
    return known;
  };

  return {
    seal: async (text: string) => keys.seal(nameOf(await count()), text),

    /** Rejects when no key opens it. */
    async open(sealed: string): Promise<{text: string; isNewest: boolean}> {
      const newest = await count();
      for (let n = newest; n > 1; n--) {
        const text = await keys.open(nameOf(n), sealed).catch(() => undefined);
        if (text !== undefined) return {text, isNewest: n === newest};
      }
      return {text: await keys.open(KEY_NAME, sealed), isNewest: newest === 1};
    },

    /** Nothing is left to be done when the app ends after this: until the count is written, all is as it was. */
    async beginAnew(): Promise<void> {
      const next = (await count()) + 1;
      await keys.seal(nameOf(next), '');
      await store.setItem(KEY_COUNT, String(next));
      known = next;
    },
  };
}
