/*
 * Tests the phone's key store against mocks that share the state in `phone`. The secure store
 * reads and writes `items`, `keepKey` carries keys between `items` and `copies`, and `disk` is
 * what outlives the process. `start` plays a restart: it fills `copies` from `disk`, empties
 * `items` and loads the module anew. Flags in `phone` play the failures. They and `disk` last from
 * one test to the next, so tests begin with `forget` where they need a phone without keys.
 */
import {beforeEach, expect, test, vi} from 'vitest';

/**
 * Hoisted, because `vi.mock` is moved above the imports and its factories need this object by
 * then.
 */
const phone = vi.hoisted(() => ({
  items: new Map<string, string>(),
  copies: new Map<string, string>(),
  /** what the next process finds of both */
  disk: [] as [string, string][],
  isOut: false,
  isFull: false,
  /** an entry of Android's own store that it cannot use any more */
  refused: '',
  /** one about which it never says anything */
  silent: '',
  made: 0,
  apiLevel: 34,
}));

vi.mock('expo-secure-store', () => {
  interface Options {
    keychainService: string;
  }
  const placeOf = (name: string, {keychainService}: Options, isNeeded = true) => {
    if (isNeeded && phone.refused === keychainService) throw new Error('Invalid key blob');
    return `${keychainService}-${name}`;
  };
  return {
    async getItemAsync(name: string, options: Options) {
      if (phone.silent === options.keychainService) await new Promise(() => {});
      // Looking for the place must not throw: a refused service fails for an entry that is there,
      // while a missing one gives null.
      const place = placeOf(name, options, false);
      // What cannot be deciphered now is taken away.
      if (phone.isOut) phone.items.delete(place);
      return phone.items.get(place) ? phone.items.get(placeOf(name, options)) : null;
    },
    setItemAsync: async (name: string, text: string, options: Options) =>
      void phone.items.set(placeOf(name, options), text),
  };
});
vi.mock('../phoneSystem', () => ({
  phoneSystem: {
    async keepKey(name: string, service: string) {
      const place = `${service}-${name}`;
      // Works both ways: after a restart the copy fills the empty store, and a new key goes from
      // the store to the copies.
      const text = phone.items.get(place) ?? phone.copies.get(name);
      if (text === undefined) return true;
      phone.items.set(place, text);
      phone.copies.set(name, text);
      // On a full phone the key works now but is gone after a restart. `false` tells the key store
      // so, which then seals nothing with it.
      if (!phone.isFull) phone.disk = [...phone.copies];
      return !phone.isFull;
    },
  },
}));
vi.mock('expo-crypto', () => {
  const {subtle} = crypto;
  const [ivSize, tagSize] = [12, 16];
  const keyOf = async (bytes: Buffer) => ({
    key: await subtle.importKey('raw', new Uint8Array(bytes), 'AES-GCM', false, ['encrypt', 'decrypt']),
    encoded: async () => bytes.toString('base64'),
  });
  type Key = Awaited<ReturnType<typeof keyOf>>;
  return {
    AESEncryptionKey: {
      // The counter fills each new key with another byte, so a replaced key cannot open what the
      // old one sealed.
      generate: () => keyOf(Buffer.alloc(32, ++phone.made)),
      import: (text: string) => keyOf(Buffer.from(text, 'base64')),
    },
    AESSealedData: {fromCombined: (bytes: Uint8Array) => ({bytes, combinedSize: bytes.length, ivSize, tagSize})},
    async aesEncryptAsync(bytes: Uint8Array<ArrayBuffer>, {key}: Key) {
      const iv = crypto.getRandomValues(new Uint8Array(ivSize));
      const sealed = Buffer.from(await subtle.encrypt({name: 'AES-GCM', iv}, key, bytes));
      return {combined: async () => Buffer.concat([iv, sealed]).toString('base64')};
    },
    async aesDecryptAsync({bytes}: {bytes: Uint8Array<ArrayBuffer>}, {key}: Key) {
      const iv = bytes.subarray(0, ivSize);
      const plain = await subtle.decrypt({name: 'AES-GCM', iv}, key, bytes.subarray(ivSize));
      // The buffer counts the tag before Android 10, and the package hands over all of it.
      return new Uint8Array([...new Uint8Array(plain), ...Array(phone.apiLevel < 29 ? tagSize : 0).fill(0)]);
    },
  };
});

/** The app as it starts anew. */
async function start() {
  phone.copies = new Map(phone.disk);
  phone.items = new Map();
  vi.resetModules();
  return (await import('./index.ts')).keyStore;
}

/**
 * `copies` and `items` need no clearing here, since `start` sets both.
 */
const forget = () => Object.assign(phone, {disk: [], isFull: false});

beforeEach(() => {
  vi.useFakeTimers();
  // What `beforeEach` returns is run after the test.
  return () => vi.useRealTimers();
});

test('a key that the phone cannot get at for a moment is not replaced, one that stays away is', async () => {
  const sealed = await (await start()).seal('slices', 'the keys of all lamps');
  // `keepKey` still puts the key back from its copy, but the read takes it away again and gives
  // null.
  phone.isOut = true;
  const keys = await start();
  await expect(keys.open('slices', sealed)).rejects.toThrow('lost');
  // The failed `open` has noted the key as missing, so `seal` refuses to make another.
  await expect(keys.seal('slices', '')).rejects.toThrow('now');
  phone.isOut = false;
  expect(await keys.open('slices', sealed)).toBe('the keys of all lamps');

  forget();
  const later = await start();
  await expect(later.open('slices', sealed)).rejects.toThrow('lost');
  await expect(later.seal('slices', '')).rejects.toThrow('now');
  // More than the 15 s of `LOST_AFTER_MS` since the failed `open`, so a new key may be made.
  vi.advanceTimersByTime(16_000);
  expect(await later.open('slices', await later.seal('slices', 'new'))).toBe('new');
});

test('nothing is sealed with a key that the full phone has not taken, until it has', async () => {
  forget();
  phone.isFull = true;
  const keys = await start();
  await expect(keys.seal('slices', 'text')).rejects.toThrow('no room');
  // The second try finds the key of the first in the store and is refused again, because `keepKey`
  // still says `false`.
  await expect(keys.seal('slices', 'text')).rejects.toThrow('no room');
  phone.isFull = false;
  const sealed = await keys.seal('slices', 'text');
  expect(await (await start()).open('slices', sealed)).toBe('text');
});

test('a key that the phone refuses for good is replaced by one that goes without anything of it', async () => {
  forget();
  const sealed = await (await start()).seal('slices', 'text');
  phone.refused = 'key_v1';
  const keys = await start();
  // The error of the store comes through, not "lost": the key is there, so it is neither noted as
  // missing nor replaced.
  await expect(keys.open('slices', sealed)).rejects.toThrow('blob');
  await expect(keys.seal('slices', '')).rejects.toThrow('blob');
  // A name with a dot is its own service, so the refusal of `key_v1` does not touch it.
  const anew = await keys.seal('slices.2', 'new');
  expect(await (await start()).open('slices.2', anew)).toBe('new');
  phone.refused = '';
  expect(await (await start()).open('slices', sealed)).toBe('text');
});

test('a key that the phone never tells holds up no other', async () => {
  forget();
  phone.silent = 'key_v1';
  const keys = await start();
  // Never settles, so it is not awaited. The other name has a queue of its own.
  void keys.seal('slices', 'text');
  expect(await keys.open('slices.2', await keys.seal('slices.2', 'new'))).toBe('new');
  phone.silent = '';
});

test('texts that nobody has sealed do not hold up the first key', async () => {
  forget();
  const keys = await start();
  // This text does not look like base64, so the key is not noted as missing and the next `seal`
  // can make it at once.
  await expect(keys.open('slices', '{"ndata":[]}')).rejects.toThrow('lost');
  expect(await keys.seal('slices', 'text')).toBeTruthy();
});

test.each([26, 28, 29])(
  'an update of the phone leaves every text as it was sealed (API level %i)',
  async (apiLevel) => {
    // The zeros at the end belong to the text: the padding must be cut by length, not by looking
    // for zeros. The empty text has a length of 0 to keep.
    const texts = ['', '{"key":"ü🔑"}', 'ends with zeros\0\0'];
    forget();
    phone.apiLevel = apiLevel;
    const before = await start();
    const sealed = await Promise.all(texts.map((text) => before.seal('slices', text)));
    // Opened first at the level it was sealed at, then after the update to 34.
    for (const level of [apiLevel, 34]) {
      phone.apiLevel = level;
      const keys = await start();
      expect(await Promise.all(sealed.map((text) => keys.open('slices', text)))).toEqual(texts);
    }
  },
);
