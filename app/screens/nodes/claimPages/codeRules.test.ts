/*
 * Checks how a scanned code is read: tickByCode against a list that has been scanned, and
 * meaningOf against the meshes that the user has. Both must treat all spellings of an address
 * alike.
 */
import {expect, test} from 'vitest';
import {gateway} from '../../../../simulator/building/furniture';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {openList} from '../testList';
import {meaningOf, tickByCode} from './codeRules';

const FREE = 'A4:C1:38:00:10:10';

test('a code of a device in reach leaves it ticked, however often it is read; gateways are not ticked', async () => {
  const app = await startClaiming();
  app.building.state.devices.push(gateway(0x1020));
  const list = openList(app);
  await list.scan();
  // One address in three forms: with colons, with dashes in small letters, and with no separators.
  const codes = [FREE, FREE.replaceAll(':', '-').toLowerCase(), FREE.replaceAll(':', '')];
  for (const code of codes) expect(tickByCode(list.list, code)).toBe(true);
  expect(list.ticked()).toEqual([FREE]);
  // In turn a gateway in reach, a lamp that is a member already, and a text that holds no address.
  for (const code of ['A4C138001020', 'A4C138001001', 'nonsense']) expect(tickByCode(list.list, code)).toBe(false);
  expect(list.ticked()).toEqual([FREE]);
});

test('a member of a mesh is not reset, in whatever form its code is written', async () => {
  const {context} = await startClaiming();
  const owned = {kind: 'owned', meshName: 'Office', key: 'MeshNetworkAlreadyOwnThisDeviceMaybeYouNeedDeleteItFirst'};
  for (const code of ['a4-c1-38-00-10-01', ' A4C138001001 ']) expect(meaningOf(code, context)).toEqual(owned);
  expect(meaningOf(FREE, context)).toEqual({kind: 'free', mac: FREE});
  // Eleven digits, one short of an address.
  expect(meaningOf('A4C13800101', context)).toEqual({kind: 'invalid'});
  // The same view with its mesh made online, which a user without a login may not claim into.
  const online = () => {
    const view = context.view();
    return {...view, mesh: view.mesh && {...view.mesh, createType: 'onlineCreated' as const}};
  };
  expect(meaningOf(FREE, {view: online})).toEqual({kind: 'needsLogin'});
});
