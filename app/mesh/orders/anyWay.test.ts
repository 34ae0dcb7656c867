import {expect, test} from 'vitest';
import {createPhoneStack} from '../../../simulator/radio/phoneStack';
import {VorentaController} from '../../cloud/vorenta';
import {pass, startApp} from '../../runtime/testPhone';

test('whoever is linked to a lamp in the garden can switch those in the house', async () => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  await pass(10_000);
  const garden = app.device().connectMeshAddress ?? 0;
  const lamps = app.mesh().b_virtual_screens.map(({a}) => a);
  const press = (address: number, o: 0 | 1) =>
    VorentaController.changeNodePower({...app.home(), node: {...app.node(address), o}});
  expect(lamps).toContain(garden);
  const house = [1, 2, 3].filter((address) => address !== garden);
  for (const address of lamps) app.building.change(address, {place: address === garden ? 0 : 5});
  await pass(60_000);
  const done = press(house[0], 1);
  await pass(15_000);
  expect([await done, app.building.device(house[0]).isOn, app.shown]).toEqual([true, true, []]);
  const next = press(house[1], 1);
  await pass(2000);
  expect([await next, app.building.device(house[1]).isOn]).toEqual([true, true]);
});
