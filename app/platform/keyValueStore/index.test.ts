/*
 * Tests the store of keys and values on an IndexedDB in memory: lasting entries, overlapping
 * writes and calls for several keys.
 */
import 'fake-indexeddb/auto';
import {beforeEach, expect, test, vi} from 'vitest';
import {keyValueStore} from '.';

// The tests share one database, and `getAllKeys` would find what others left.
beforeEach(() => keyValueStore.clear());

test('entries of several megabytes outlive the page', async () => {
  const large = 'ключ🔑'.repeat(500_000);
  await keyValueStore.setItem('deviceNdata1', large);
  // The new module remembers nothing, so the text must come from the database.
  vi.resetModules();
  const afterRestart = (await import('.')).keyValueStore;
  expect((await afterRestart.getItem('deviceNdata1')) === large).toBe(true);
});

test('of writes that overlap the last one stays', async () => {
  // None waits for the one before: the order of the calls must decide.
  await Promise.all(['a', 'b', 'c'].map((text) => keyValueStore.setItem('key', text)));
  expect(await keyValueStore.getItem('key')).toBe('c');
  await Promise.all([keyValueStore.setItem('key', 'd'), keyValueStore.removeItem('key')]);
  expect(await keyValueStore.getItem('key')).toBeNull();
});

test('several keys come in the order asked for, missing ones as null', async () => {
  await keyValueStore.setItem('b', '2');
  // An empty text is a value and must not come back as null.
  await keyValueStore.setItem('a', '');
  expect(await keyValueStore.multiGet(['b', 'none', 'a'])).toEqual([
    ['b', '2'],
    ['none', null],
    ['a', ''],
  ]);
  await keyValueStore.multiRemove(['a', 'none']);
  expect(await keyValueStore.getAllKeys()).toEqual(['b']);
});
