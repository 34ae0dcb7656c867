/*
 * Checks that a download is handed over only if its length equals the size the store reports, and
 * that its file is gone afterwards. The real store code runs on a scripted HTTP answer and a map
 * that plays the file system.
 */
import {expect, test} from 'vitest';
import {answerOf} from '../../cloud/scriptedServer';
import {provide} from '../../platform/backing';
import {openFirmwareStore} from './store';

const access = {endpoint: 'https://region.example', accessKeyId: 'id', accessKeySecret: 'secret'};

test.each([
  [7, '7/7 bytes'],
  [8, 'Incorrect downloaded size: 7/8'],
  [0, 'Incorrect downloaded size: 7/0'],
])('an image counts as loaded when it is as long as the store says: %i bytes', async (size, expected) => {
  const held = new Map<string, Uint8Array>();
  provide({
    http: async (_, {method} = {}) => ({
      ...answerOf({}),
      header: () => String(size),
      // The body has 7 bytes whatever the header says, so a reported size of 8 looks like a
      // download cut short.
      bytes: async () => new Uint8Array(method === 'HEAD' ? 0 : 7),
    }),
    files: {
      write: async (path, content) => void held.set(path, content as Uint8Array),
      // The source stays in the map after a move, which is why names ending in .part are left out
      // of the last check.
      move: async (from, to) => void held.set(to, held.get(from) ?? new Uint8Array()),
      readBytes: async (path) => held.get(path) ?? new Uint8Array(),
      remove: async (path) => void held.delete(path),
    },
  });
  const loaded = openFirmwareStore(access, 'firmware').load('bld/PROXY_V1.0.bin');
  const outcome = await loaded.then(
    ({length}) => `${length}/${size} bytes`,
    ({message}) => message,
  );
  expect(outcome).toBe(expected);
  expect([...held.keys()].filter((path) => !path.endsWith('.part'))).toEqual([]);
});
