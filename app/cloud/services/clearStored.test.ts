/*
 * Fills a simulated IndexedDB with a user and four networks, clears it, and compares what is left.
 * The simulation has to be loaded before the storage that uses it.
 */
import 'fake-indexeddb/auto';
import {expect, it} from 'vitest';
import {storageService} from '../../store/storageService';
import {clearStored} from './clearStored';

const mesh = (id: number, fields = {}) => ({id, c_client_config: {user_mesh_pwd: `key${id}`}, ...fields});

// Only network 1 goes: 3 has a cloudId too, but also a lamp key of its own.
it('leaves the networks and lamps whose keys no server has, and the numbers used in the others', async () => {
  const joinedOffline = mesh(3, {cloudId: 6, b_virtual_screens: [{m: 'AA', a: 2, s: 1, k: 'only here'}]});
  await storageService.setItem('user', {secret: {}});
  await storageService.setItem('device', {
    guid: 'G',
    current: 2,
    ndata: [mesh(0), mesh(1, {cloudId: 5, appServerAddr: 's', meshSnoOfApp: 900}), mesh(2, {sn: 'S'}), joinedOffline],
  });
  await clearStored();
  expect(await storageService.getItem('user')).toBeUndefined();
  // The number 900 survives under server address and cloudId.
  expect(await storageService.getItem('device')).toEqual({
    guid: 'G',
    current: 0,
    ndata: [mesh(0), mesh(2, {sn: 'S'}), joinedOffline],
    formerSnos: expect.objectContaining({'s/5': 900}),
  });
});
