/*
 * Plays power cuts, lost packets and walks out of reach against the simulated building, and
 * compares them with what the app says of its light strings. Power is cut in the building itself,
 * so the app has to find out by what it hears or misses. Each test opens a view with
 * `lampsOnView.begin()`, lets time go by with `pass`, and closes the view with the function that
 * `begin` gave.
 */
import {expect, test} from 'vitest';
import {pass, startStrings} from '../../app/effects/testStrings';
import {lampsOnView} from '../../app/mesh/lampsOnView';
import {startMeshRuntime} from '../../app/runtime';
import {createControl} from '../../app/screens/scenes/Home/homeControl';
import {createPhoneStack} from './phoneStack';
import {openGarden} from './testGarden';
import {lose} from './testHome';

test('a light string that has lost its power is offline after a while, and back when it has answered anybody', async () => {
  const app = await startStrings({stackIn: createPhoneStack});
  const leave = lampsOnView.begin();
  const online = () => [1, 2, 3].map((address) => app.online(address)?.isOnline);
  expect(online()).toEqual([true, true, true]);
  app.building.change(2, {isPowered: false});
  await pass(60_000);
  expect(online()).toEqual([true, false, true]);
  app.building.change(2, {isPowered: true});
  // 0x0182 is opcode 8201 with its lowest octet first, and 0xffff addresses all nodes, so string 2
  // answers a question that was not put to it alone.
  app.stack.sendCommand(0x0182, 0xffff, [], -1, -1, false);
  await pass(500);
  leave();
  expect(online()).toEqual([true, true, true]);
});

test('a light string that has lost its power is missed after the next login too', async () => {
  let login = () => {};
  const app = await startStrings({
    stackIn: createPhoneStack,
    run(...parts) {
      let runtime = startMeshRuntime(...parts);
      login = () => {
        runtime.end();
        runtime = startMeshRuntime(...parts);
      };
      // Reads `runtime` when called, so it ends the one that the last login started, not the
      // first.
      return {end: () => runtime.end()};
    },
  });
  login();
  const leave = lampsOnView.begin();
  await pass(30_000);
  app.building.change(2, {isPowered: false});
  await pass(60_000);
  leave();
  expect([1, 2, 3].map((address) => app.online(address)?.isOnline)).toEqual([true, false, true]);
});

test('no light string is called offline because messages are lost', async () => {
  const app = await startStrings({stackIn: createPhoneStack});
  const leave = lampsOnView.begin();
  lose(app.building);
  const missing = new Set<number>();
  for (let seconds = 0; seconds < 1800; seconds++) {
    await pass(1000);
    // Gathered over half an hour, so a string that is offline at one look and back at the next
    // still fails the test.
    for (const address of [1, 2, 3]) if (!app.online(address)?.isOnline) missing.add(address);
  }
  leave();
  expect([...missing]).toEqual([]);
});

test('whoever comes back to ten light strings soon sees them all, though a tenth of the packets is lost', async () => {
  const {building, device, online, strings} = await openGarden();
  const leave = lampsOnView.begin();
  for (let walk = 0; walk < 12; walk++) {
    building.setPhone({place: 9});
    await pass(40_000);
    building.setPhone({place: 0});
    while (!device().connected) await pass(100);
    await pass(18_000);
    expect(strings.filter((address) => !online(address)?.isOnline)).toEqual([]);
  }
  leave();
});

test('a string whose answer was lost does not pass for slow because it says later on that it is there', async () => {
  const {building, actions, group, node, store, shown} = await startStrings({stackIn: createPhoneStack});
  const control = createControl(store.getState);
  actions.selectMeshGroup(group('Trees'));
  actions.selectMeshNode(node(2));
  const leave = lampsOnView.begin();
  for (const isOn of [true, false, true]) {
    // The node drops these answers after it has carried out the command, so the string does switch
    // although its answer is missing.
    building.order({kind: 'unanswered', mac: building.device(2).mac, times: 6});
    control.changePower(isOn);
    await pass(15_000);
  }
  building.change(2, {isPowered: false});
  control.changePower(false);
  await pass(10_000);
  leave();
  // Arrays have to match in length too, so the three presses before the power cut may not have
  // left a message.
  expect(shown).toMatchObject([{text2: 'Device offline'}]);
});
