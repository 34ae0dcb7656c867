/*
 * Runs the key store on an IndexedDB in memory. That outlives `vi.resetModules()`, so a fresh
 * import acts as a restart.
 */
import 'fake-indexeddb/auto';
import {expect, test, vi} from 'vitest';
import {fromBase64, toBase64} from '../base64';
import {keyStore} from '.';

test('opens what it sealed, also after a restart', async () => {
  const text = JSON.stringify({key: 'ü🔑'.repeat(100_000)});
  // the first two uses at once must not make two keys
  const [sealed, other] = await Promise.all([keyStore.seal('slices', text), keyStore.seal('slices', 'other')]);
  // Decoded first, as base64 would hide a readable text from the search.
  expect(atob(sealed).includes('key":')).toBe(false);
  vi.resetModules();
  const afterRestart = (await import('.')).keyStore;
  expect((await afterRestart.open('slices', sealed)) === text).toBe(true);
  expect(await afterRestart.open('slices', other)).toBe('other');
});

test('rejects a changed text, another key and a lost key', async () => {
  const sealed = await keyStore.seal('one', 'secret');
  // Makes the key "two", so that opening with it fails by the wrong key and not by a missing one.
  await keyStore.seal('two', 'secret');
  const changed = fromBase64(sealed);
  // Behind 12 bytes of IV and 6 of "secret", byte 20 lies in the tag.
  changed[20] ^= 1;
  await expect(keyStore.open('one', toBase64(changed))).rejects.toThrow();
  await expect(keyStore.open('two', sealed)).rejects.toThrow();
  await expect(keyStore.open('never made', sealed)).rejects.toThrow('lost');
});
