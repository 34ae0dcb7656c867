/*
 * Checks that `document` turns to the other package once the first one is stuck. The mocks share
 * `phone`, whose state carries over from call to call, so the order of the steps matters: fail to
 * open, cancel, then pick.
 */
import {expect, test, vi} from 'vitest';
import {pickers} from './index.ts';

const coded = (code: string) => Object.assign(new Error(code), {code});

/**
 * Vitest lifts `vi.mock` above the imports, so the state that the factories use is lifted too.
 */
const phone = vi.hoisted(() => ({isOpen: false, picked: '', copies: [] as string[]}));
vi.mock('expo-document-picker', () => ({
  /** What could not be opened counts as open from then on. */
  async getDocumentAsync() {
    if (phone.isOpen) throw coded('ERR_PICKING_IN_PROGRESS');
    phone.isOpen = true;
    throw coded('ERR_ACTIVITY_NOT_FOUND');
  },
}));
vi.mock('expo-image-picker', () => ({}));
vi.mock('expo-file-system', () => ({
  File: class File {
    constructor(public uri: string) {}
    get name() {
      return this.uri.split('/').at(-1);
    }
    async copy({uri}: File) {
      phone.copies.push(`${this.uri} to ${uri}`);
    }
    static async pickFileAsync() {
      if (!phone.picked) throw coded('ERR_PICKER_CANCELLED');
      return new File(phone.picked);
    }
  },
}));
vi.mock('../files', () => ({files: {folders: {cache: '/cache'}}}));

test('a file can be picked though the phone could not open the list of files before', async () => {
  // This code is not the one that leads to the other package, so the error reaches the caller.
  await expect(pickers.document()).rejects.toThrow();
  expect(await pickers.document()).toBeUndefined();
  phone.picked = 'content://files/lamp.bin';
  expect(await pickers.document()).toEqual({path: '/cache/picked', name: 'lamp.bin'});
  expect(phone.copies).toEqual(['content://files/lamp.bin to file:///cache/picked']);
});
