/*
 * Checks the rules that callers of files rely on, against a small tree that is built anew before
 * each test: what belongs to a folder, the order of appends, whole trees on copy and move, and
 * failures that leave everything as it was.
 */
import 'fake-indexeddb/auto';
import {beforeEach, expect, test} from 'vitest';
import {files} from '.';

const base = `${files.folders.documents}/test`;

beforeEach(async () => {
  await files.remove(base);
  await files.makeFolder(`${base}/a/b`);
  await files.write(`${base}/a/one.txt`, 'eins');
  // These two bytes are no valid UTF-8, so a detour through text would change them.
  await files.write(`${base}/a/b/two.bin`, Uint8Array.of(0, 255));
  // "0" is the character right after "/", so this name sorts directly behind all that is in "a/".
  // A range that reaches one too far would list, move or remove it too.
  await files.write(`${base}/a0`, 'a name that follows the folder in order');
});

test('a folder lists what is in it, not what is further down or beside it', async () => {
  expect((await files.list(`${base}/a`)).sort()).toEqual(['b', 'one.txt']);
  expect((await files.list(base)).sort()).toEqual(['a', 'a0']);
  expect(await files.stat(`${base}/a`)).toMatchObject({isFolder: true, size: 0});
  expect(await files.stat(`${base}/a/b/two.bin`)).toMatchObject({isFolder: false, size: 2});
});

test('texts are appended in order, also by calls that overlap', async () => {
  // All three calls start before one has finished; if two read the same old content, one text
  // would be lost.
  await Promise.all(['1', 'ä', '3'].map((text) => files.append(`${base}/log`, text)));
  expect(await files.readText(`${base}/log`)).toBe('1ä3');
  // Sizes are bytes: "ä" takes two in UTF-8, the digits one each.
  expect((await files.stat(`${base}/log`)).size).toBe(4);
});

test('moving and copying take the whole tree along', async () => {
  await files.copy(`${base}/a`, `${base}/copy`);
  await files.move(`${base}/a`, `${base}/moved`);
  expect(await files.exists(`${base}/a/one.txt`)).toBe(false);
  for (const place of ['copy', 'moved']) {
    expect(await files.readText(`${base}/${place}/one.txt`)).toBe('eins');
    expect([...(await files.readBytes(`${base}/${place}/b/two.bin`))]).toEqual([0, 255]);
  }
  // A file may replace a file, unlike a folder, which needs a free place.
  await files.move(`${base}/copy/one.txt`, `${base}/a0`);
  expect(await files.readText(`${base}/a0`)).toBe('eins');
  await files.remove(`${base}/copy`);
  expect(await files.exists(`${base}/copy/b/two.bin`)).toBe(false);
});

test.each([
  ['writing into a missing folder', () => files.write(`${base}/none/x`, '')],
  ['writing over a folder', () => files.write(`${base}/a`, '')],
  ['a folder in the place of a file', () => files.makeFolder(`${base}/a0`)],
  ['a folder below a file', () => files.makeFolder(`${base}/a0/x`)],
  ['reading what is not there', () => files.readText(`${base}/none`)],
  ['listing what is not there', () => files.list(`${base}/none`)],
  ['moving a folder onto another one', () => files.move(`${base}/a/b`, `${base}/a`)],
  ['moving a folder into itself', () => files.move(`${base}/a`, `${base}/a/b/c`)],
])('%s fails and changes nothing', async (_, attempt) => {
  await expect(attempt()).rejects.toThrow();
  expect(await files.readText(`${base}/a/one.txt`)).toBe('eins');
  // Also shows that no "none" folder was made on the way to a failure.
  expect((await files.list(base)).sort()).toEqual(['a', 'a0']);
});
