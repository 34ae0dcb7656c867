import {beforeEach, expect, test, vi} from 'vitest';

const phone = vi.hoisted(() => ({items: new Map<string, string>(), isOut: false, made: 0}));

vi.mock('expo-secure-store', () => ({
  getItemAsync: async (name: string) => (phone.isOut ? null : (phone.items.get(name) ?? null)),
  setItemAsync: async (name: string, text: string) => void phone.items.set(name, text),
}));
vi.mock('expo-crypto', () => {
  const keyOf = (text: string) => ({text, encoded: async () => text});
  return {
    AESEncryptionKey: {generate: async () => keyOf(`key ${++phone.made}`), import: async (text: string) => keyOf(text)},
    AESSealedData: {fromCombined: (bytes: Uint8Array) => new TextDecoder().decode(bytes)},
    aesEncryptAsync: async (bytes: Uint8Array, {text}: {text: string}) => ({
      combined: async () => btoa(`${text}|${new TextDecoder().decode(bytes)}`),
    }),
    aesDecryptAsync: async (sealed: string, {text}: {text: string}) => {
      if (!sealed.startsWith(`${text}|`)) throw new Error('another key');
      return new TextEncoder().encode(sealed.slice(text.length + 1));
    },
  };
});

/** The app as it starts anew. */
async function start() {
  vi.resetModules();
  return (await import('./index.ts')).keyStore;
}

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

test('a key that the phone cannot get at for a moment is not replaced, one that stays away is', async () => {
  const sealed = await (await start()).seal('slices', 'the keys of all lamps');
  phone.isOut = true;
  const keys = await start();
  await expect(keys.open('slices', sealed)).rejects.toThrow('lost');
  await expect(keys.seal('slices', '')).rejects.toThrow('now');
  phone.isOut = false;
  expect(await keys.open('slices', sealed)).toBe('the keys of all lamps');

  phone.items.clear();
  const later = await start();
  await expect(later.open('slices', sealed)).rejects.toThrow('lost');
  await expect(later.seal('slices', '')).rejects.toThrow('now');
  vi.advanceTimersByTime(16_000);
  expect(await later.open('slices', await later.seal('slices', 'new'))).toBe('new');
});

test('texts that nobody has sealed do not hold up the first key', async () => {
  phone.items.clear();
  const keys = await start();
  await expect(keys.open('slices', '{"ndata":[]}')).rejects.toThrow('lost');
  expect(await keys.seal('slices', 'text')).toBeTruthy();
});
