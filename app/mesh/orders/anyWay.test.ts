/*
 * Presses lamps that the phone cannot hear over its present link, and checks what becomes of the
 * press. Each press is started without being awaited, since it ends only while `pass` lets time go
 * by; its outcome is read afterwards. The first two tests drive a whole app and also expect it to
 * show no message, while the last works on a bare home and measures times and scans.
 */
import {expect, test} from 'vitest';
import {createPhoneStack} from '../../../simulator/radio/phoneStack';
import {openHome, timeOf} from '../../../simulator/radio/testHome';
import {VorentaController} from '../../cloud/vorenta';
import {pass, startApp} from '../../runtime/testPhone';
import {ordersOf} from '.';

test.each([
  ['soon, as a page shows that nobody hears them', true, 3000],
  ['after a while', false, 15_000],
])('whoever is linked to a lamp in the garden can switch those in the house %s', async (_, isWatched, ms) => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  await pass(10_000);
  // The phone picks its link itself, so whichever lamp it took becomes the garden, and two of 1 to
  // 3 at least remain for the house.
  const garden = app.device().connectMeshAddress ?? 0;
  const lamps = app.mesh().b_virtual_screens.map(({a}) => a);
  const press = (address: number, o: 0 | 1) =>
    VorentaController.changeNodePower({...app.home(), node: {...app.node(address), o}});
  expect(lamps).toContain(garden);
  const house = [1, 2, 3].filter((address) => address !== garden);
  for (const address of lamps) app.building.change(address, {place: address === garden ? 0 : 5});
  // With lamps on view the search may begin before any press, hence 3 s instead of 15 s.
  const leave = isWatched ? ordersOf(app.driver()).watch() : undefined;
  await pass(60_000);
  const done = press(house[0], 1);
  await pass(ms);
  expect([await done, app.building.device(house[0]).isOn, app.shown]).toEqual([true, true, []]);
  // By now the link should lead into the house, so 2 s must do.
  const next = press(house[1], 1);
  await pass(2000);
  expect([await next, app.building.device(house[1]).isOn]).toEqual([true, true]);
  leave?.();
});

test('a lamp that is back while another way to it is looked for is told again, and not given up', async () => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  await pass(20_000);
  const lamp = [1, 2, 3].find((address) => address !== app.device().connectMeshAddress) ?? 0;
  app.building.change(lamp, {isInReach: false});
  const done = VorentaController.changeNodePower({...app.home(), node: {...app.node(lamp), o: 1}});
  await pass(2500);
  app.building.change(lamp, {isInReach: true});
  await pass(3000);
  expect([await done, app.building.device(lamp).isOn, app.shown]).toEqual([true, true, []]);
});

test('a lamp without power holds up no press on another, and costs one short search each time', async () => {
  const home = await openHome(8);
  // Never the linked lamp, as its loss would end the link too.
  const dead = home.device().connectMeshAddress === 3 ? 4 : 3;
  const linkedTo = home.device().connectMeshAddress;
  home.building.change(dead, {isPowered: false});
  const scans: number[] = [];
  const {scan} = home.stack.central;
  // Wrapped only once the home is open, so the scan for the first link is not counted.
  home.stack.central.scan = (listener) => {
    const since = Date.now();
    const end = scan(listener);
    return () => {
      scans.push(Date.now() - since);
      end();
    };
  };
  const presses = 5;
  for (let count = 0; count < presses; count++) {
    const givenUp = timeOf(home.press(dead, true));
    await pass(1500);
    expect(await timeOf(home.press(7, count % 2 === 0))).toBeLessThan(1000);
    expect(await givenUp).toBeLessThan(5000);
    await pass(10_000);
  }
  // Five presses may cost ten scans at most.
  expect([Math.max(...scans) < 3000, scans.length <= 2 * presses]).toEqual([true, true]);
  expect(home.device().connectMeshAddress).toBe(linkedTo);
});
