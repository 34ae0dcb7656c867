import {expect, test, vi} from 'vitest';
import {createPhoneStack} from '../../../simulator/radio/phoneStack';
import {VorentaController} from '../../cloud/vorenta';
import {pass, startApp} from '../../runtime/testPhone';
import {sampleDriver} from '../../store/device/sampleMesh';
import {ordersOf} from '.';
import {overAnyWay} from './anyWay';
import type {Outcome} from './types';

test.each([
  ['soon, as a page shows that nobody hears them', true, 3000],
  ['after a while', false, 15_000],
])('whoever is linked to a lamp in the garden can switch those in the house %s', async (_, isWatched, ms) => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  await pass(10_000);
  const garden = app.device().connectMeshAddress ?? 0;
  const lamps = app.mesh().b_virtual_screens.map(({a}) => a);
  const press = (address: number, o: 0 | 1) =>
    VorentaController.changeNodePower({...app.home(), node: {...app.node(address), o}});
  expect(lamps).toContain(garden);
  const house = [1, 2, 3].filter((address) => address !== garden);
  for (const address of lamps) app.building.change(address, {place: address === garden ? 0 : 5});
  const leave = isWatched ? ordersOf(app.driver()).watch() : undefined;
  await pass(60_000);
  const done = press(house[0], 1);
  await pass(ms);
  expect([await done, app.building.device(house[0]).isOn, app.shown]).toEqual([true, true, []]);
  const next = press(house[1], 1);
  await pass(2000);
  expect([await next, app.building.device(house[1]).isOn]).toEqual([true, true]);
  leave?.();
});

test('a lamp that answers late, while another way to it is looked for, is not given up', async () => {
  let isHeard = false;
  const reach = async () => {
    isHeard = true;
    return false;
  };
  const give = vi.fn(async (): Promise<Outcome[]> => [isHeard ? 'obeyed' : 'silent']);
  const press = overAnyWay(sampleDriver({reach}), give, () => !isHeard && give.mock.calls.length > 0);
  const lamp = {address: 1, isOn: true, send: () => undefined};
  expect(await press({address: 1, lamps: [lamp], messages: [lamp.send]})).toEqual(['obeyed']);
});
