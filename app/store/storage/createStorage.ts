import type {KeyStore} from '../../platform/keyStore/types';
import type {KeyValueStore} from '../../platform/keyValueStore/types';
import {answeringKeys} from './answeringKeys';
import {deviceEntries} from './deviceEntries';
import {DEVICE, type Fields} from './deviceParts';
import {toJsonGently} from './gentleJson';
import {pendingChanges} from './pendingChanges';
import {sealedEntries} from './sealedEntries';
import {KEY_COUNT, sealingKeys} from './sealingKeys';
import {isLoggedIn, takeBackLogin} from './takeBackLogin';

export type Storage = ReturnType<typeof createStorage>;

/**
 * Slices by name, as records. Operations run one after another in the order of the calls, so none finds another half
 * done; of the writes of one entry that wait their turn, only the latest is carried out.
 */
export function createStorage(store: KeyValueStore, keys: KeyStore) {
  const pending = pendingChanges(store);
  const sealing = sealingKeys(store, answeringKeys(keys));
  const entries = sealedEntries(store, sealing, pending.ahead);
  const device = deviceEntries(store, entries, pending);

  let last: Promise<unknown> = Promise.resolve();
  function inTurn<T>(work: () => Promise<T>): Promise<T> {
    const result = last.then(work);
    last = result.catch(() => undefined);
    return result;
  }

  /** What the migration has just read or written: the app asks for it next, and a large network takes long to open. */
  let fresh: unknown;

  interface Write {
    value: unknown;
    done: Promise<void>;
  }
  const waiting = new Map<string, Write>();

  async function read(key: string): Promise<unknown> {
    if (key === DEVICE) {
      const record = fresh ?? (await device.read())?.record;
      fresh = undefined;
      return record;
    }
    const found = await entries.read(key);
    return found.is === 'sound' ? found.value : undefined;
  }

  async function write(key: string, value: unknown): Promise<void> {
    if (key === DEVICE) {
      if (value !== fresh) fresh = undefined;
      return device.write(value as Fields);
    }
    await entries.release(key);
    await store.setItem(key, await entries.seal(await toJsonGently(value)));
    if (key === 'user' && isLoggedIn(value)) await entries.forgetCopies(key);
  }

  /** Later writes must not take the place of one that was to run before this. */
  function afterWrites<T>(keysOfWrites: Iterable<string>, work: () => Promise<T>): Promise<T> {
    for (const key of keysOfWrites) waiting.delete(key);
    return inTurn(() => {
      fresh = undefined;
      return work();
    });
  }

  return {
    /** The value of an entry, nothing when it is absent or damaged. */
    getItem: (key: string): Promise<unknown> => inTurn(() => read(key)),

    /** Pairs in the order of the keys. */
    multiGet: (names: string[]): Promise<[string, unknown][]> =>
      inTurn(() => Promise.all(names.map(async (key): Promise<[string, unknown]> => [key, await read(key)]))),

    /** The value must not be changed afterwards: it may be written later, and is compared with the next one. */
    setItem(key: string, value: unknown): Promise<void> {
      if (value === undefined || value === null) {
        return Promise.reject(new Error('StorageService Error: value should not be null or undefined'));
      }
      const before = waiting.get(key);
      if (before) {
        before.value = value;
        return before.done;
      }
      const next: Write = {
        value,
        done: inTurn(() => {
          if (waiting.get(key) === next) waiting.delete(key);
          return write(key, next.value);
        }),
      };
      waiting.set(key, next);
      return next.done;
    },

    removeItem: (key: string): Promise<void> =>
      afterWrites([key], async () => {
        if (key === DEVICE) return device.remove();
        await store.removeItem(key);
        entries.forget(key);
      }),

    /** Removes the entries as they are: for "device" its main part alone. */
    multiRemove: (names: string[]): Promise<void> =>
      afterWrites(names, async () => {
        await store.multiRemove(names);
        names.forEach(device.forget);
      }),

    clear: (): Promise<void> =>
      afterWrites([...waiting.keys()], async () => {
        // What is written next is sealed with the same key.
        const names = (await store.getAllKeys()).filter((name) => name !== KEY_COUNT);
        await store.multiRemove(names);
        names.forEach(device.forget);
      }),

    /**
     * For a phone that refuses the key for good: what is sealed with it counts as lost from now on, and is put aside as it is
     * read. Rejects when the phone makes no other key.
     */
    beginAnew: () => inTurn(sealing.beginAnew),

    /** Login and settings that were put aside, as far as they can be read by now. */
    takeBackLogin: () => inTurn(() => takeBackLogin(entries, {read, write, remove: store.multiRemove})),

    /** The device slice with what the migration of older data wants to know. */
    readDevice: () =>
      inTurn(async () => {
        const stored = await device.read();
        // What could not be read now may be readable in a moment.
        fresh = stored?.isIncomplete ? undefined : stored?.record;
        return stored;
      }),
  };
}
