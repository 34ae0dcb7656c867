import type {KeyStore} from '../../platform/keyStore/types';
import type {KeyValueStore} from '../../platform/keyValueStore/types';
import {createStorage} from './createStorage';

const MARK = 'sealed:';

/** For tests: what outlives a process, and processes that work on it and can be ended. */
export function fakePhone() {
  const texts = new Map<string, string>();

  /** calls to the key store that will fail */
  let failures = 0;
  let isFull = false;
  /** keys that the phone refuses whatever is asked of them */
  const refused = new Set<string>();
  /** keys about which it never answers */
  const silent = new Set<string>();
  const markOf = async (name: string) => {
    if (silent.has(name)) await new Promise(() => {});
    if (failures-- > 0) throw new Error('The key store is out of order.');
    if (refused.has(name)) throw new Error('Invalid key blob');
    return name.includes('.') ? `${name}:` : MARK;
  };
  const keys: KeyStore = {
    seal: async (name, text) => (await markOf(name)) + Buffer.from(text).toString('base64'),
    async open(name, sealed) {
      const mark = await markOf(name);
      if (!sealed.startsWith(mark)) throw new Error('not sealed with this key');
      return Buffer.from(sealed.slice(mark.length), 'base64').toString();
    },
  };

  /**
   * `before` runs ahead of each call and may delay it or make it fail. The call numbered `lastCall` is carried out, but
   * the process ends with it: nothing that waits for it or for a later one goes on.
   */
  function start({lastCall = Number.POSITIVE_INFINITY, before}: StartOptions = {}) {
    let calls = 0;
    const carryOut = async <T>(name: string, key: string, work: () => T): Promise<T> => {
      const call = ++calls;
      if (call > lastCall) return new Promise(() => {});
      await before?.(name, key);
      const result = work();
      return call === lastCall ? new Promise(() => {}) : result;
    };
    const store: KeyValueStore = {
      getItem: (key) => carryOut('getItem', key, () => texts.get(key) ?? null),
      setItem: (key, text) =>
        carryOut('setItem', key, () => {
          if (isFull) throw new Error('database or disk is full');
          texts.set(key, text);
        }),
      removeItem: (key) => carryOut('removeItem', key, () => void texts.delete(key)),
      multiGet: (all) => carryOut('multiGet', '', () => all.map((key) => [key, texts.get(key) ?? null])),
      multiRemove: (all) => carryOut('multiRemove', '', () => all.forEach((key) => void texts.delete(key))),
      // As a real store may: in an order of its own.
      getAllKeys: () => carryOut('getAllKeys', '', () => [...texts.keys()].sort().reverse()),
      clear: () => carryOut('clear', '', () => texts.clear()),
    };
    return {storage: createStorage(store, keys), store, keys, callCount: () => calls};
  }

  const lockKeys = (locked: boolean | number) => {
    failures = locked === true ? Number.POSITIVE_INFINITY : Number(locked);
  };
  const fill = (full: boolean) => {
    isFull = full;
  };
  return {texts, refused, silent, start, lockKeys, fill};
}

interface StartOptions {
  lastCall?: number;
  before?(name: string, key: string): unknown;
}
