/*
 * Runs the storage of the node's account against real file calls and a small peer node, for which
 * an account is a config file that names its seed. Every createRepository() begins with fresh
 * flags, as after a start of the app, while the entered seed belongs to the module and outlives
 * it.
 */
import {afterEach, beforeEach, expect, test} from 'vitest';
import 'fake-indexeddb/auto';
import {files} from '../../platform/files';
import type {PeerNode} from '../../platform/peerNode/types';
import {platform} from '../services/peerNode';
import {createRepository, enteredSeed, enterSeed} from './repository';

const folder = `${files.folders.external}/textileRepo`;
const settings = `${folder}/config`;
const {textile} = platform;

beforeEach(() => {
  platform.textile = {
    isInitialized: (where) => files.exists(`${where}/config`),
    async initialize(where, seed) {
      // Fails before anything is written, so the old folder comes back through the catch in
      // replaceAccount.
      if (seed === 'bad') throw new Error('no such account');
      await files.makeFolder(where);
      await files.write(`${where}/config`, `{"account":"${seed}"}`);
    },
  } as Partial<PeerNode> as PeerNode;
});
afterEach(async () => {
  platform.textile = textile;
  await files.remove(folder);
});

const enter = (seed: string) => {
  enterSeed(seed);
  return createRepository().takeSeed();
};

test.each([
  ['is half written', () => files.write(settings, '{"acc')],
  ['is no record', () => files.write(settings, '7')],
  ['is gone', () => files.remove(settings)],
])('settings of the node that are broken come back from their copy: one that %s', async (_, damage) => {
  await enter('ann');
  await damage();
  // A new repository, since mend looks at the settings once per instance. The copy it needs was
  // made by takeSeed.
  await createRepository().mend();
  expect(await files.readText(settings)).toBe('{"account":"ann"}');
});

test('another account takes the place of the old one only when it is there', async () => {
  await enter('ann');
  await files.write(`${folder}/keys`, 'secret');
  await expect(enter('bad')).rejects.toThrow('no such account');
  expect(await files.readText(`${folder}/keys`)).toBe('secret');
  await enter('bob');
  expect([await files.exists(`${folder}/keys`), await files.readText(settings)]).toEqual([false, '{"account":"bob"}']);
  expect(enteredSeed()).toBeUndefined();
});

test('an account that was on its way out when the app ended comes back', async () => {
  await enter('ann');
  await files.move(folder, `${folder}.old`);
  // Stands for a new account that never got its config: isInitialized is false, so restore drops
  // this folder and moves the old one back.
  await files.makeFolder(folder);
  await createRepository().restore();
  expect(await files.readText(settings)).toBe('{"account":"ann"}');
});
