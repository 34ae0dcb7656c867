import 'fake-indexeddb/auto';
import {expect, it} from 'vitest';
import {storageService} from '../../store/storageService';
import {clearStored} from './clearStored';

const mesh = (id: number, fields = {}) => ({id, c_client_config: {user_mesh_pwd: `key${id}`}, ...fields});

it('leaves the networks whose keys no server has', async () => {
  await storageService.setItem('user', {secret: {}});
  await storageService.setItem('device', {
    guid: 'G',
    current: 2,
    ndata: [mesh(0), mesh(1, {cloudId: 5}), mesh(2, {sn: 'S'})],
  });
  await clearStored();
  expect(await storageService.getItem('user')).toBeUndefined();
  expect(await storageService.getItem('device')).toEqual({guid: 'G', current: 0, ndata: [mesh(0), mesh(2, {sn: 'S'})]});
});
