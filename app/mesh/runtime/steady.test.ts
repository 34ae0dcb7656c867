/*
 * Runs the app against a simulated building of a hundred lamps and checks that the last choice,
 * the state shown in the store and the state of the lamps agree although messages go wrong. Each
 * test starts the same building, injects its trouble into it, presses lamps as a page would and
 * lets time pass. It then compares the app's view with the building's own devices, which are the
 * truth here.
 */
import {expect, test} from 'vitest';
import {nextRandom} from '../../../simulator/building/random';
import {createScenario} from '../../../simulator/building/scenarios';
import {VorentaController} from '../../cloud/vorenta';
import {pass, type RunningApp, startApp} from './testPhone';

const LAMPS = 100;
const all = Array.from({length: LAMPS}, (_, index) => index + 1);

async function startHundred(seed = 1) {
  const {building} = createScenario('thousand');
  // Building and mesh are cut to the same lamps, one by position and the other by address. This
  // relies on the first hundred devices having the addresses 1 to 100.
  const app = await startApp('thousand', {
    state: {...building, seed, devices: building.devices.slice(0, LAMPS)},
    prepare: (mesh) => {
      mesh.b_virtual_screens = mesh.b_virtual_screens.filter(({a}) => a <= LAMPS);
    },
  });
  await pass(12_000);
  return app;
}

/** As a page does it: the lamp is told, and shows its new state at once. */
function press({actions, device, driver, node}: RunningApp, address: number, isOn: boolean, level?: number) {
  const {connected} = device();
  const lamp = node(address);
  const wish = {...lamp, o: isOn ? 1 : 0, l: level ?? lamp.l} as const;
  // Without a level the lamp keeps the one it has and is merely switched; with a level the
  // brightness command is sent instead.
  const command = level === undefined ? 'changeNodePower' : 'changeNodeBrightness';
  VorentaController[command]({actions, connected, meshModule: driver(), node: wish});
  actions.addMeshNodesOnline([{macAddress: lamp.m, isOn}]);
  actions.saveMeshNode(wish);
}

test('with a fifth of the messages going wrong, every lamp ends as it was chosen last, and none is shown otherwise', async () => {
  const app = await startHundred();
  // Three kinds of trouble at 5 % each and the late messages at another 5 % make up the fifth in
  // the title.
  for (const kind of ['lost', 'unanswered', 'twice'] as const) app.building.order({kind, chance: 0.05});
  // Whatever is asked or told in the meantime is answered first.
  app.building.order({kind: 'late', chance: 0.05, ms: 1500});

  const chosen = new Map<number, boolean>();
  const jumps: string[] = [];
  // A wrong state is noted even if it lasts for a single change of the store, so a brief flicker
  // back to an old answer fails the test too.
  app.store.subscribe(() => {
    for (const [address, isOn] of chosen) {
      if (app.online(address)?.isOn !== isOn) jumps.push(`${address} at ${Date.now()}`);
    }
  });
  const dice = {seed: 42};
  for (let presses = 0; presses < 2000; presses++) {
    const address = 1 + Math.floor(nextRandom(dice) * LAMPS);
    const level = 1 + Math.floor(nextRandom(dice) * 100);
    // A lamp can be dimmed only while it is lit. A lit lamp therefore stays on with a chance of
    // 0.5 + 0.5 × 0.6 = 0.8, a dark one is lit with 0.6.
    const isDimmed = chosen.get(address) && nextRandom(dice) < 0.5;
    const isOn = isDimmed || nextRandom(dice) < 0.6;
    // The old choice is taken out first, since press changes the store and the subscriber would
    // report the new state as a jump.
    chosen.delete(address);
    press(app, address, isOn, isDimmed ? level : undefined);
    chosen.set(address, isOn);
    await pass(nextRandom(dice) * 1500);
  }
  await pass(5000);
  expect(jumps).toEqual([]);
  const lit = all.filter((address) => chosen.get(address));
  expect(all.filter((address) => app.online(address)?.isOn)).toEqual(lit);
  const shining = all.filter((address) => app.building.device(address).isOn);
  expect(shining).toEqual(lit);
  const brightness = (address: number) => Math.max(...app.building.device(address).levels);
  expect(shining.map(brightness)).toEqual(shining.map((address) => app.node(address).l));
}, 60_000);

test('ten dead lamps do not hold up the others', async () => {
  const app = await startHundred();
  const intervalMs = app.stack.getCommandsQueueIntervalMs();
  const dead = all.slice(0, 10);
  for (const address of dead) app.building.change(address, {isPowered: false});
  for (const address of dead) press(app, address, true);
  // One interval for each dead lamp lets their first commands leave, so that what follows competes
  // with the questions about them.
  await pass(dead.length * intervalMs);
  // All the while the dead ones are asked what became of them.
  for (const address of all.slice(10, 40)) {
    press(app, address, true);
    await pass(intervalMs);
    expect(app.building.device(address).isOn, String(address)).toBe(true);
    await pass(70);
  }
});

test('a lamp that does not obey is named, and shown as it is', async () => {
  const app = await startHundred();
  app.building.order({kind: 'refused', mac: app.node(7).m});
  press(app, 7, true);
  press(app, 8, true);
  await pass(10_000);
  expect([7, 8].map((address) => app.online(address)?.isOn)).toEqual([false, true]);
  // The list must match in length as well, so lamp 8 may not cause a message.
  expect(app.shown).toMatchObject([{text1: app.node(7).n, text2: 'Timeout, please try again'}]);
});
