/*
 * Plays a user's presses on a garden of ten strings over the simulated radio and checks that the
 * strings end up as asked and that only those really away are named. A test opens a garden,
 * chooses a group or one string, presses through the app's own controls and then lets simulated
 * time pass. What the strings do is read from the building, not from what the app believes, and
 * the toasts tell what the user would read. The trouble differs from test to test: lost packets, a
 * slow relay, strings without power, or a phone that moves.
 */
import {expect, test, vi} from 'vitest';
import {newGroupState} from '../../app/common/newGroup';
import type {MeshGroup} from '../../app/common/records';
import {pass} from '../../app/effects/testStrings';
import {ordersOf} from '../../app/mesh/orders';
import {INTERVAL_MS} from '../../app/mesh/stack/queue';
import {startApp} from '../../app/runtime/testPhone';
import {createControl} from '../../app/screens/scenes/Home/homeControl';
import {createPhoneStack} from './phoneStack';
import {type Garden, loseTenth, openGarden, timesUntil} from './testGarden';
import {hideBehindRelay} from './testHome';

const PRESSES = 40;
/** percent, and what strings make of it */
const levels = [
  [50, 49],
  [100, 255],
];
const RED = {h: 0, s: 1, v: 1};

/**
 * Presses once and returns the check whether a string obeyed. Turns 0 and 1 ask for different
 * states, so in a row of alternating presses the old state cannot pass for the new one: dimmed to
 * 50 percent a string must show 49, and at the next press 255.
 */
type Press = (garden: Garden, turn: number) => (address: number) => boolean;
const presses: Record<string, Press> = {
  switched({control, building}, turn) {
    control.changePower(turn === 0);
    return (address) => building.device(address).isOn === (turn === 0);
  },
  dimmed({control, string}, turn) {
    control.changeBrightness(levels[turn][0]);
    return (address) => string(address).brightness === levels[turn][1];
  },
  'given an effect'({control, string}, turn) {
    control.changeScene(1 + turn, RED);
    return (address) => string(address).scene === 1 + turn;
  },
  'put into a scene'({control, string, scene, meant}, turn) {
    const [b, brightness] = levels[turn];
    void control.playProgram(scene(meant(), () => ({b, m: 1 + turn})));
    return (address) => string(address).scene === 1 + turn && string(address).brightness === brightness;
  },
};

// Four kinds of press on three choices, the last of them a single string, make twelve tests.
test.each(
  Object.entries(presses).flatMap(([how, press]) =>
    [['Trees'], ['Hedge'], ['Trees', 5]].map((where) => [how, where.join(' '), press, where] as const),
  ),
)('no string is left behind that is %s, though a tenth of the packets is lost: %s', async (_, _where, press, where) => {
  const garden = await openGarden();
  garden.choose(...(where as [string, number?]));
  for (let count = 0; count < PRESSES; count++) {
    const isDone = press(garden, count % 2);
    expect(await timesUntil(garden.meant(), isDone, 5000)).not.toContain(undefined);
    // The pauses run through all tenths of a second below one, out of order: 0, 700, 400, 100, 800
    // and so on. The next press thus meets the repeats of the last one at different moments.
    await pass(((count * 7) % 10) * 100);
  }
  expect(garden.toasts()).toEqual([]);
});

const RELINKED_MS = 15_000;

test.each(Object.entries(presses))(
  'half of the strings are behind an old lamp that passes on two messages a second, and all are %s',
  async (_, press) => {
    const garden = await openGarden({trouble: hideBehindRelay});
    garden.choose('Trees');
    await pass(RELINKED_MS);
    for (let count = 0; count < 6; count++) {
      expect(await timesUntil(garden.strings, press(garden, count % 2), 10_000)).not.toContain(undefined);
      await pass(5000);
    }
    const dead = 9;
    // String 9 loses its power only after six good rounds. The list must then hold its name alone:
    // strings that merely answer late behind the old lamp may not be named with it.
    garden.building.change(dead, {isPowered: false});
    press(garden, 0);
    await pass(60_000);
    expect(garden.toasts()).toEqual([`${garden.node(dead).n}: Device offline`]);
  },
);

test('a phone that was in the pocket for long takes no string behind an old lamp for offline', async () => {
  const garden = await openGarden({trouble: hideBehindRelay});
  garden.choose('Trees');
  await pass(RELINKED_MS);
  for (const press of Object.values(presses)) {
    // Each kind of press comes after 15 minutes in the background and 3 s back in the foreground.
    // The toasts are checked once at the end, so a false alarm after any of the four presses fails
    // the test.
    garden.go('background');
    await pass(900_000);
    garden.go('active');
    await pass(3000);
    expect(await timesUntil(garden.strings, press(garden, 0), 10_000)).not.toContain(undefined);
    await pass(30_000);
  }
  expect(garden.toasts()).toEqual([]);
});

test('whoever presses in the moment in which the app starts does not read that strings behind an old lamp are offline', async () => {
  const {building, storage, stack, end} = await openGarden({trouble: hideBehindRelay});
  // The first app is ended and a second one started on the same building state, storage and notes
  // of the stack, as when the same phone opens the app again. No time passes between the start and
  // the press.
  end();
  const app = await startApp('tenStrings', {
    state: building.state,
    storage,
    stackIn: (b) => createPhoneStack(b, stack.notes),
  });
  app.actions.selectMeshGroup(app.mesh().b_screen_groups.find(({name}) => name === 'Trees'));
  createControl(app.store.getState).changePower(true);
  await pass(60_000);
  expect(building.state.devices.every(({isOn}) => isOn)).toBe(true);
  expect(app.shown.filter(({text2}) => text2?.includes('offline'))).toEqual([]);
});

/** Turns all on and dims them right after. Gives those that stay dark. */
async function lightUp({control, strings, building}: Garden): Promise<number[]> {
  control.changePower(true);
  await pass(500);
  control.changeBrightness(50);
  await pass(10_000);
  return strings.filter((address) => !building.device(address).isOn);
}

// Of about two hundred such presses one leaves a string dark: too much of what was said last is lost.
test('strings that stand in a row, and pass messages on, are switched on though they are dimmed right after', async () => {
  const garden = await openGarden({
    trouble(building) {
      // Three devices share a place: indexes 0 to 2 stand at 0, 3 to 5 at 1, 6 to 8 at 2, and
      // index 9 at 3. A message from place 0 reaches place 1 after 10 ms; with idle relays at
      // their usual pace it takes 110 ms to place 2 and 210 ms to place 3.
      for (const [index, device] of building.state.devices.entries()) device.place = Math.floor(index / 3);
      loseTenth(building);
    },
  });
  garden.choose('Trees');
  await pass(RELINKED_MS);
  for (let count = 0; count < 20; count++) {
    garden.control.changePower(false);
    await pass(10_000);
    expect(await lightUp(garden)).toEqual([]);
  }
  expect(garden.toasts()).toEqual([]);
});

test('where an old lamp holds messages up, a string that misses ON hears it again though all are dimmed right after', async () => {
  const garden = await openGarden({trouble: hideBehindRelay});
  garden.choose('Trees');
  await pass(RELINKED_MS);
  garden.control.changePower(false);
  // The wait lets OFF and its repeats run out. Otherwise the single loss ordered next could hit
  // one of them instead of the ON that string 3 is meant to miss.
  await pass(15_000);
  garden.building.order({kind: 'lost', of: 'air', times: 1, mac: garden.building.device(3).mac});
  expect(await lightUp(garden)).toEqual([]);
});

test('ten strings change their scene within 0.2 s, the first within 0.5 s', async () => {
  const garden = await openGarden({trouble: () => undefined});
  garden.choose('Trees');
  const firsts: number[] = [];
  for (const turn of [0, 1, 0, 1, 0]) {
    const isDone = presses['put into a scene'](garden, turn);
    // A string that does not obey in time has undefined here. `Math.max` then gives NaN, which is
    // not less than 200, so the test fails in spite of the cast.
    const times = (await timesUntil(garden.strings, isDone, 5000)) as number[];
    firsts.push(Math.min(...times));
    expect(Math.max(...times) - Math.min(...times)).toBeLessThan(200);
    await pass(3000);
  }
  // A press may come right after a question who is there, and then waits for its turn.
  const [slowest, ...others] = firsts.sort((one, other) => other - one);
  expect(Math.max(...others)).toBeLessThan(500);
  expect(slowest).toBeLessThan(500 + INTERVAL_MS);
});

test('a string that was without power obeys with its group as soon as it is back, and is named while it is away', async () => {
  const garden = await openGarden();
  const {control, building, string, node, toasts} = garden;
  garden.choose('Trees');
  // The link is left out: without its power the phone would lose its way to all strings, and this
  // test is about one string alone.
  const [lost] = garden.strings.filter((address) => address !== garden.device().connectMeshAddress);
  building.change(lost, {isPowered: false});
  control.changeScene(1, RED);
  await pass(60_000);
  expect(toasts()).toEqual([`${node(lost).n}: Device offline`]);
  building.change(lost, {isPowered: true});
  await pass(1000);
  control.changeScene(2, RED);
  await pass(5000);
  // The count of toasts is still 1, so the string is not named again once it is back.
  expect([string(lost).scene, toasts().length]).toEqual([2, 1]);
});

test.each([
  [1000, 1],
  [1000, 2],
  [2500, 3],
  [2500, 4],
])('a string that gets its power %i ms after a press on its group obeys as well, garden %i', async (ms, seed) => {
  const {control, building, string, strings, choose, device, driver, toasts} = await openGarden({seed});
  const end = ordersOf(driver()).watch();
  choose('Trees');
  control.changePower(true);
  await pass(6000);
  const [lost] = strings.filter((address) => address !== device().connectMeshAddress);
  building.change(lost, {isPowered: false});
  // The string has been dark for 90 s when the press comes, and gets its power only `ms` after it.
  // It must still take the effect, and no toast may appear: the loss alone is no reason to name
  // it, and it is back soon after the press.
  await pass(90_000);
  control.changeScene(1, RED);
  await pass(ms);
  building.change(lost, {isPowered: true});
  await pass(8000);
  end();
  expect([string(lost).scene, toasts()]).toEqual([1, []]);
});

test('the phone keeps its link though the string that it has heard last loses its power', async () => {
  const {control, building, choose, device, strings, stack, toasts} = await openGarden({trouble: () => undefined});
  const [far] = strings.filter((address) => address !== device().connectMeshAddress);
  // Pressing this string alone makes it the one heard last, and it is not the one that carries the
  // link.
  choose('Trees', far);
  control.changePower(true);
  await pass(3000);
  building.change(far, {isPowered: false});
  let ends = 0;
  stack.addListener('deviceStatusLogout', () => ends++);
  control.changePower(false);
  await pass(20_000);
  // No logout in 20 s shows that the link was kept; the one toast is for the string without power.
  expect([ends, toasts().length]).toEqual([0, 1]);
});

test.each([1, 2, 3])('a string that loses its power with the link is soon named, garden %i', async (seed) => {
  const {control, building, choose, device, node, toasts} = await openGarden({seed});
  choose('Trees');
  const link = device().connectMeshAddress ?? 0;
  building.change(link, {isPowered: false});
  await pass(1000);
  control.changeScene(1, RED);
  await pass(18_000);
  // Asks only that the name is among the toasts, since the link took the way to the other strings
  // with it.
  expect(toasts()).toContain(`${node(link).n}: Device offline`);
});

test.each([
  ['comes whole over the next one', () => undefined],
  ['is not lost when somebody presses again meanwhile', ({control}: Garden) => control.changePower(true)],
])('a scene that went into a dead link %s', async (_, pressAgain) => {
  const garden = await openGarden();
  const {control, building, string, strings} = garden;
  garden.choose('Trees');
  const link = garden.device().connectMeshAddress ?? 0;
  // The scene is sent with no pause after the power is cut, so it goes into a link that the phone
  // still believes in. 2.5 s later the second case presses ON, which must not replace the scene.
  // The dead string is left out of the check.
  building.change(link, {isPowered: false});
  void control.playProgram(garden.scene(strings, () => ({b: 50, m: 2})));
  await pass(2500);
  pressAgain(garden);
  await pass(30_000);
  const others = strings.filter((address) => address !== link);
  expect(others.map((address) => [string(address).scene, string(address).brightness])).toEqual(
    others.map(() => [2, 49]),
  );
});

test('strings that were dimmed are there: nobody looks for another way to them at the next press', async () => {
  const {control, choose, driver} = await openGarden({trouble: () => undefined});
  // Watched from before the first press, so neither the first dimming nor the one 10 s later may
  // call `reach`.
  const reach = vi.spyOn(driver(), 'reach');
  choose('Trees');
  for (const percent of [20, 60]) {
    control.changeBrightness(percent);
    await pass(10_000);
  }
  expect(reach).not.toHaveBeenCalled();
});

test('a string that only another phone knows stays as it is when all that this one knows are pressed', async () => {
  const unknown = 10;
  const {control, building, string, strings, choose} = await openGarden({
    prepare(mesh) {
      // Removes the record from this phone's mesh only. The string itself stays in the building,
      // so it can hear whatever is sent to all.
      mesh.b_virtual_screens = mesh.b_virtual_screens.filter(({a}) => a !== unknown);
    },
  });
  const lookOf = (address: number) => [
    building.device(address).isOn,
    string(address).brightness,
    string(address).scene,
  ];
  // Read before any press. The unknown string comes last in the list below and is compared with
  // this, while the others must be on, at 49 and with scene 3.
  const before = lookOf(unknown);
  const known = strings.filter((address) => address !== unknown);
  choose('Trees');
  control.changeBrightness(50);
  await pass(5000);
  control.changeScene(3, RED);
  await pass(5000);
  expect([...known, unknown].map(lookOf)).toEqual([...known.map(() => [true, 49, 3]), before]);
});

test('nothing is taken to hold messages up because one that names many strings goes out in pieces', async () => {
  const {control, stack, choose} = await openGarden({
    prepare(mesh) {
      // With one string unknown the phone has nine to name, which makes the message long enough to
      // go out in pieces.
      mesh.b_virtual_screens = mesh.b_virtual_screens.filter(({a}) => a !== 10);
    },
  });
  choose('Trees');
  for (let count = 0; count < PRESSES; count++) {
    control.changePower(count % 2 === 0);
    await pass(5000);
    // The optional call does not let a stack without `messageMs` pass: undefined is not 0.
    expect(stack.messageMs?.()).toBe(0);
  }
});

test('a group of nobody says so', async () => {
  const {control, actions, choose, toasts, scene} = await openGarden();
  actions.saveMeshGroup({name: 'Empty', group_address: 0xc006, ...newGroupState()} as MeshGroup);
  choose('Empty');
  control.changePower(true);
  await control.playProgram(scene([], () => ({})));
  // One toast for the switch and one for the scene: both have to notice that there is nobody to
  // tell.
  expect(toasts()).toEqual(Array(2).fill('No device in this group'));
});

test('whoever walks to strings out of hearing presses them there, and reads of those that he has left', async () => {
  const {control, building, strings, choose, toasts} = await openGarden();
  // Strings 1 to 5 stand at place 1 and 6 to 10 at place 4. Nobody is at 2 or 3, and messages stop
  // at the first empty place, so neither half can pass anything on to the other.
  for (const address of strings) building.change(address, {place: address > 5 ? 4 : 1});
  building.setPhone({place: 0});
  await pass(90_000);
  building.setPhone({place: 5});
  choose('Trees', 8);
  control.changePower(true);
  const isOn = (address: number) => building.device(address).isOn;
  expect(await timesUntil([8], isOn, 8000)).not.toContain(undefined);
  choose('Trees');
  control.changePower(true);
  expect(await timesUntil([6, 7, 8, 9, 10], isOn, 8000)).not.toContain(undefined);
  await pass(40_000);
  // Five strings are out of hearing, yet the user reads a single message about them.
  expect(toasts().filter((text) => text.endsWith('offline'))).toHaveLength(1);
});

test('whoever looks at his strings sees them soon after he is back with them, however long he was away', async () => {
  const {building, driver, device} = await openGarden();
  const end = ordersOf(driver()).watch();
  building.setPhone({place: 9});
  await pass(300_000);
  for (let turn = 0; turn < 5; turn++) {
    building.setPhone({place: 0});
    await pass(15_000);
    expect(device().connected).toBe(true);
    building.setPhone({place: 9});
    // The time away grows from 50 to 62 s in steps of 3 s, so that the return does not meet the
    // phone's search at the same moment each time.
    await pass(50_000 + turn * 3000);
  }
  end();
});

test('the newest effect stays, though the one before to all strings was still being said again', async () => {
  const {driver, string, node, strings} = await openGarden({trouble: () => undefined});
  const {t: type} = node(2);
  const show = (meshAddress: number, meshAddresses: number[], scene: number) =>
    driver().changeScene({meshAddress, meshAddresses, scene, type, color: '#ff0000'});
  // Moves the newer effect through the time in which the older one may be repeated, from 50 to 950
  // ms in steps of 50. After 4 s string 2 must show 6: a late repeat of 5 would have overwritten
  // it.
  for (let ms = 50; ms < 1000; ms += 50) {
    // Strings that take colours otherwise hear a message of their own.
    void show(0xffff, [2], 5);
    void show(0xffff, [1, 3, 4, 5, 6, 7, 8, 9, 10], 5);
    await pass(ms);
    void show(2, [2], 6);
    await pass(4000);
    expect(strings.map((address) => string(address).scene)).toEqual([5, 6, 5, 5, 5, 5, 5, 5, 5, 5]);
  }
});

test.each<[string, Press, (garden: Garden) => void]>([
  ['an effect, and one is switched on', presses['given an effect'], ({control}) => control.changePower(true)],
  ['an effect, and one gets another', presses['given an effect'], ({control}) => control.changeScene(5, RED)],
  ['a level, and one gets another', presses.dimmed, ({control}) => control.changeBrightness(20)],
  ['ON and OFF, and one gets an effect', presses.switched, ({control}) => control.changeScene(5, RED)],
])('all strings get %s right after: the others miss nothing', async (_, press, pressOne) => {
  const garden = await openGarden();
  const others = garden.strings.filter((address) => address !== 5);
  for (let count = 0; count < 20; count++) {
    garden.choose('Trees');
    const isDone = press(garden, count % 2);
    // After 250 ms the order to all may still be due for repeats. The order to string 5 may
    // replace it for that string only; the check made by the first press still holds for the other
    // nine.
    await pass(250);
    garden.choose('Trees', 5);
    pressOne(garden);
    await pass(5000);
    expect(others.filter((address) => !isDone(address))).toEqual([]);
  }
});

test('strings that another phone was heard to switch are not told again', async () => {
  const {control, building, driver, strings, choose, toasts} = await openGarden({trouble: () => undefined});
  choose('Trees');
  control.changePower(true);
  await pass(450);
  // The strings are switched off directly in the building, with no message on the air, so
  // `overruled` is what tells the app. Were ON still repeated after that, some strings would be on
  // again after the 8 s.
  for (const address of strings) building.change(address, {isOn: false});
  ordersOf(driver()).overruled(strings);
  await pass(8000);
  expect(strings.map((address) => building.device(address).isOn)).toEqual(strings.map(() => false));
  expect(toasts()).toEqual([]);
});
