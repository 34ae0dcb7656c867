import type {KeyValueStore} from '../../platform/keyValueStore/types';
import {LOG} from '../../utils/log';
import type {sealingKeys} from './sealingKeys';

const log = LOG.extend('STORAGE');
const ASIDE = 'damaged.';

/** Copies of one entry are counted: the last one is the newest. */
export const entryOfCopy = (name: string) => name.slice(ASIDE.length, name.lastIndexOf('.'));
const countOf = (name: string) => Number(name.slice(name.lastIndexOf('.') + 1));
const byAge = (one: string, other: string) => countOf(other) - countOf(one);

/** The failure of a store whose entries have a limit: this entry will never be read, nor copied. */
const isTooBig = (error: unknown) => String(error).includes('Row too big to fit into CursorWindow');

/**
 * What an entry holds. A lost one was there but made no sense: its text is kept under another key. `isSealed`: with the key
 * in use; earlier versions sealed none.
 */
export type Found = {is: 'absent'} | {is: 'lost'} | {is: 'sound'; value: unknown; isSealed: boolean};

export type Readable = Pick<KeyValueStore, 'getItem' | 'getAllKeys'>;

export type SealedEntries = ReturnType<typeof sealedEntries>;

/**
 * Entries of the key-value store that are enciphered at rest, and never written over before somebody has seen them. `ahead`
 * is what they are read from.
 */
export function sealedEntries(store: KeyValueStore, keys: ReturnType<typeof sealingKeys>, ahead: Readable = store) {
  /** Entries that could not be read: they may be sound. */
  const unseen = new Set<string>();
  /** Damaged ones that the phone has no room to put aside. */
  const uncopied = new Set<string>();

  async function keepAside(key: string, text: string) {
    for (let n = 1; ; n++) {
      const name = `${ASIDE}${key}.${n}`;
      const there = await store.getItem(name);
      if (there === text) return;
      if (there == null) return store.setItem(name, text);
    }
  }

  async function understand(text: string, areKeysSound = false): Promise<Found> {
    // Not sealed, damaged, or the key store is out of order.
    const opened = await keys.open(text).catch(() => undefined);
    try {
      return {is: 'sound', value: JSON.parse(opened?.text ?? text), isSealed: !!opened?.isNewest};
    } catch {
      if (opened || areKeysSound) return {is: 'lost'};
      // A key store that is out of order says nothing about the text, and fails here. One that works may just have begun to.
      await keys.seal('');
      return understand(text, true);
    }
  }

  /** Rejects when the store fails; the entry then stays as it is until it can be read. */
  async function read(key: string, fits: (value: unknown) => boolean = () => true): Promise<Found> {
    unseen.add(key);
    uncopied.delete(key);
    let text: string | null;
    try {
      text = await ahead.getItem(key);
    } catch (error) {
      if (!isTooBig(error)) throw error;
      log.warn(`The entry ${key} is too large to be read.`);
      return {is: 'lost'};
    }
    let found: Found = {is: 'absent'};
    if (text != null) {
      found = await understand(text);
      if (found.is === 'sound' && !fits(found.value)) found = {is: 'lost'};
      if (found.is === 'lost') {
        try {
          await keepAside(key, text);
        } catch (error) {
          log.warn(`The entry ${key} is damaged and cannot be put aside now:`, error);
          uncopied.add(key);
          return found;
        }
        log.warn(`The entry ${key} is damaged and was put aside.`);
      }
    }
    unseen.delete(key);
    return found;
  }

  const copiesOf = async (isMeant: (key: string) => boolean) =>
    (await ahead.getAllKeys()).filter((name) => name.startsWith(ASIDE) && isMeant(entryOfCopy(name)));

  return {
    isUnseen: (key: string) => unseen.has(key),
    /** To be called before an attempt to read that may fail for other reasons. */
    doubt: (key: string) => unseen.add(key),
    forget: (key: string) => unseen.delete(key),

    read,

    /** To be called before an entry is written. Rejects while the entry holds what nobody could read so far. */
    async release(key: string) {
      if (!unseen.has(key)) return;
      if ((await read(key)).is !== 'sound' && !uncopied.has(key)) return;
      unseen.add(key);
      throw new Error(`The entry ${key} has to be read before it is written.`);
    },

    /** What was put aside and can be read by now, by the names of the entries that hold it, the newest first. */
    async readAside(isMeant: (key: string) => boolean): Promise<[name: string, value: unknown][]> {
      const names = await copiesOf(isMeant);
      const found = await Promise.all(
        names.sort(byAge).map(async (name): Promise<[string, unknown][]> => {
          const text = await ahead.getItem(name).catch(() => null);
          const entry = text == null ? undefined : await understand(text).catch(() => undefined);
          return entry?.is === 'sound' ? [[name, entry.value]] : [];
        }),
      );
      return found.flat();
    },

    /** Removes what was put aside of this entry, whether it can be read or not. */
    async forgetCopies(key: string) {
      const names = await copiesOf((entry) => entry === key);
      if (names.length) await store.multiRemove(names);
    },

    seal: keys.seal,
  };
}
