/*
 * Runs the app's own controllers against a simulated building and compares three things: what a
 * lamp really does (`shines`), what the app shows of it (`shows`, `online`, `shown`), and which
 * orders went out (`told`). A test sets a fault or changes the building, presses, lets time go by
 * with `pass`, and only then awaits the result of the press. Changes made through `app.building`
 * bypass the phone, which can learn of them only by asking or by being told. Some tests reach past
 * the controllers to `ordersOf(app.driver())`, to open a view with `watch` or to hand in orders
 * directly. The function that `watch` returns ends that view.
 */
import {expect, test, vi} from 'vitest';
import type {Fault} from '../../../simulator/building/building';
import {VorentaController} from '../../cloud/vorenta';
import {getNodesInGroup} from '../../common/groupQueries';
import type {MeshNode} from '../../common/records';
import {pass, type RunningApp, type SimulatedStack, startApp} from '../../runtime/testPhone';
import {meshOpcodes} from '../opcodes';
import {vorentaPackets} from '../packets/vorenta';
import {ordersOf} from '.';

const {changeGroupPower, changeNodeBrightness, changeNodePower} = VorentaController;
/**
 * Counting and losing are both tied to this one opcode, so questions to lamps neither appear in
 * `told` nor are swallowed by `lost`.
 */
const ORDER = vorentaPackets.VD_NODE_LEVELS_SET.opcode;

/**
 * Gives the app back without letting time pass, for tests that press before there is a link. The
 * stack is wrapped here, ahead of any press, so `told` also holds the orders of the first seconds.
 */
async function startHome(...start: Parameters<typeof startApp<SimulatedStack>>) {
  const app = await startApp(...start);
  const told: number[] = [];
  const {home, stack} = app;
  const {sendCommand} = stack;
  // The address is noted before the command is handed on, so an order that the building then loses
  // counts as told too.
  stack.sendCommand = (...args) => {
    if (args[0] === ORDER) told.push(args[1]);
    sendCommand(...args);
  };
  return {
    ...app,
    /** addresses of the commands that went out */
    told,
    // The record is read at the moment of the press, so the level saved by then goes along and
    // only the switch is replaced.
    press: (address: number, isOn: boolean) =>
      changeNodePower({...home(), node: {...app.node(address), o: isOn ? 1 : 0}}),
    dim: (address: number, l: number) => changeNodeBrightness({...home(), node: {...app.node(address), o: 1, l}}),
    // A group name that is missing from the chosen home throws, as a press on nothing would make
    // some expectations hold for no reason.
    pressGroup(name: string, level: number) {
      const group = app.mesh().b_screen_groups.find((each) => each.name === name);
      if (!group) throw new Error(`There is no group ${name}.`);
      return changeGroupPower({...home(), group: {...group, onOff: 1, level}});
    },
    // Strikes the next orders to this one lamp. Its answers and the questions to it stay untouched
    // unless a test adds a fault for those.
    lost: (address: number, times: number, kind: Fault['kind'] = 'lost') =>
      app.building.order({kind, times, of: ORDER, mac: app.building.device(address).mac}),
    // A lamp that is off counts as 0 whatever levels it keeps. Of several channels only the first
    // is given, so a test about the others has to read `levels` itself.
    shines: (address: number) => {
      const {isOn, levels} = app.building.device(address);
      return isOn ? levels[0] : 0;
    },
    // Whether it is on comes from the online state, the level from the saved record. A saved level
    // of 80 therefore still gives 0 while the lamp is taken for off or has no online entry.
    shows: (address: number) => (app.online(address)?.isOn ? app.node(address).l : 0),
  };
}

/**
 * The twelve seconds let the link come up and the first round of questions end, so that what a
 * test sees afterwards comes from its own steps.
 */
async function openHome(...start: Parameters<typeof startApp<SimulatedStack>>) {
  const app = await startHome(...start);
  await pass(12_000);
  return app;
}

test('a lamp without power is said to be out of reach, also when nobody has pressed it, until it answers', async () => {
  const app = await openHome();
  app.building.change(1, {isPowered: false});
  const done = app.press(1, true);
  await pass(4000);
  expect(await done).toBe(false);
  expect(app.shown).toMatchObject([{text1: app.node(1).n, text2: 'Device offline'}]);
  expect(app.online(1)).toMatchObject({isOn: false, isOnline: false, isSilent: true});

  // The two lamps change places: 1 can answer again and 2 falls silent, though nobody has pressed
  // 2.
  app.building.change(2, {isPowered: false});
  app.building.change(1, {isPowered: true});
  app.go('active');
  await pass(4000);
  expect([1, 2, 3].map((address) => app.online(address)?.isSilent)).toEqual([false, true, false]);
  // Still the one text from the press: lamp 2 is marked silent without a word, as nobody waits for
  // it.
  expect(app.shown).toHaveLength(1);
});

test('whom the server controls the phone neither asks nor takes for lost', async () => {
  const app = await startApp('gatewayOffline', {
    prepare: (_, entries) => {
      entries.user = {secret: {token: 'T'}};
    },
  });
  await pass(12_000);
  expect(app.device().connected).toBe(true);
  // Looks for `undefined` and not for `false`, since a lamp that was asked and has answered would
  // carry `false`. The link is up, so a missing link does not explain the result.
  expect(app.device().meshOnline.filter(({isSilent}) => isSilent !== undefined)).toEqual([]);
});

test('a group obeys without its dead lamp, which is named; one that has missed the message gets the same level', async () => {
  const app = await openHome();
  app.building.change(1, {isPowered: false});
  // Lamp 2 is alive but misses five orders, while lamp 1 hears nothing at all. The one has to end
  // at 80, the other has to be named without making the whole press fail.
  app.lost(2, 5);
  const done = app.pressGroup('Meeting room', 80);
  await pass(6000);
  expect(await done).toBe(true);
  // The last value is the saved level of the dead lamp: it stays at 100 and does not take over the
  // 80 that it never heard.
  expect([app.shines(2), app.shows(2), app.shows(1), app.node(1).l]).toEqual([80, 80, 0, 100]);
  expect(app.shown).toMatchObject([{text1: app.node(1).n, text2: 'Device offline'}]);
});

test('who walks away from a room that is on reads nothing of its dead lamp when the link has gone', async () => {
  const app = await openHome();
  app.building.change(1, {isPowered: false});
  void app.press(1, true);
  await pass(6000);
  // The first press has its own text about the dead lamp. Only what comes after this count is
  // judged.
  const {length: before} = app.shown;
  // Power and link go in the very callback of the finished press, so no time lies between its
  // success and the loss. What is still open for the dead lamp then has 40 seconds in which it
  // could wrongly speak up.
  const done = app.pressGroup('Meeting room', 80).then((isDone) => {
    for (const {membership} of app.building.state.devices)
      if (membership) app.building.change(membership.address, {isPowered: false});
    app.stack.dropLink();
    return isDone;
  });
  await pass(40_000);
  expect(await done).toBe(true);
  expect(app.shown.slice(before)).toEqual([]);
});

test('lamps are not said to be out of reach after the driver was stopped in the middle of a press', async () => {
  const app = await openHome();
  // The view stays open until after the driver has stopped, so there is still a reason to ask
  // these lamps during the minute that follows.
  const endView = ordersOf(app.driver()).watch([1, 2, 3]);
  void app.press(1, false);
  await pass(10);
  app.end();
  await pass(60_000);
  endView();
  expect(app.device().meshOnline.filter(({isSilent}) => isSilent)).toEqual([]);
});

test('a lamp whose channels are not known is asked soon after another phone has told it a level', async () => {
  const app = await openHome('thousand', {
    prepare(mesh) {
      for (const node of mesh.b_virtual_screens) Object.assign(node, {c: undefined, cl: undefined});
    },
  });
  const endView = ordersOf(app.driver()).watch([1, 2, 3, 4, 5, 6, 7]);
  await pass(30_000);
  // The opposite of what is shown now, so that the expectation cannot be met by a state that was
  // there before.
  const isOn = !app.online(1)?.isOn;
  app.building.change(1, {isOn});
  // The report has to lead to the new state within one second. The building was changed
  // separately, as the report only says what another phone has sent.
  app.stack.report('lampsToldByOthers', {address: 1, levels: [isOn ? 50 : 0]});
  await pass(1000);
  endView();
  expect(app.online(1)?.isOn).toBe(isOn);
});

test('a large group is done when all are on, and who has missed its level is shown as it is afterwards', async () => {
  const app = await openHome('thousand');
  const floor = app.mesh().b_screen_groups.find(({name}) => name === 'Floor 1')?.group_address ?? 0;
  // One member of the floor is enough; the first that the building lists is taken.
  const [last = 0] = app.building.state.devices.flatMap(({membership}) =>
    membership?.groups[floor] ? [membership.address] : [],
  );
  app.pressGroup('Floor 1', 80);
  await pass(40_000);
  // From here on this lamp stays at the 80 of the first press, while the others go to 40.
  app.lost(last, 99);
  let isDone = false;
  app.pressGroup('Floor 1', 40).then(() => {
    isDone = true;
  });
  await pass(5000);
  // Five seconds lie beyond the three after which a group of more than ten no longer waits for its
  // last lamps. The flag shows that the press has ended by then, which awaiting it would not.
  expect([isDone, app.shows(last)]).toEqual([true, 80]);
  await pass(40_000);
  expect([app.shines(last), app.shows(last)]).toEqual([80, 80]);
});

// With two orders lost, a later one still brings the lamp to 85 and nothing is shown. With nine
// refused it stays at 49, the press gives `false`, and the lamp is named once.
test.each<[string, Fault['kind'], number, number, boolean]>([
  ['is told again', 'lost', 2, 85, true],
  ['is shown as it is', 'refused', 9, 49, false],
])('a lamp that has not heard of its new level %s', async (_, kind, times, level, isDone) => {
  const app = await openHome();
  // Gives the lamp a level of its own first. As it is on before and after, only the level can tell
  // whether the second order was heard.
  app.dim(1, 49);
  await pass(2000);
  app.lost(1, times, kind);
  const done = app.dim(1, 85);
  await pass(4000);
  expect(await done).toBe(isDone);
  expect([app.shines(1), app.shows(1)]).toEqual([level, level]);
  expect(app.shown.map(({text1}) => text1)).toEqual(isDone ? [] : [app.node(1).n]);
});

test('a lamp that has missed a press is told again, also when it was asked late as answers stood in line', async () => {
  const app = await openHome();
  app.press(1, true);
  await pass(5000);
  app.lost(1, 1);
  // Order and first question are both lost, so silence alone must not be read as obedience or as a
  // dead lamp.
  app.building.order({kind: 'lost', times: 1, of: meshOpcodes.G_ONOFF_GET, mac: app.building.device(1).mac});
  // Makes the stack claim that answers stand in line for five seconds, which is why the test waits
  // ten.
  Object.assign(app.stack, {lineMs: () => 5000});
  const done = app.press(1, false);
  await pass(10_000);
  expect([await done, app.shines(1), app.shown]).toEqual([true, 0, []]);
});

// Lost orders count as told: two missed and one heard make three. The row without a loss shows
// that a lamp which has answered is not told a second time.
test.each([
  [0, 1],
  [2, 3],
])(
  'a lamp that has never told a level, and misses its first one %i times, is told it %i times',
  async (lost, times) => {
    const app = await openHome();
    app.building.change(1, {isOn: true});
    app.lost(1, lost);
    const done = app.dim(1, 30);
    await pass(5000);
    // Comparing the whole list also checks the addresses: each order went to lamp 1 itself.
    expect([await done, app.shines(1), app.shows(1), app.told]).toEqual([true, 30, 30, Array(times).fill(1)]);
  },
);

test('a lamp that has missed how its channels share an unchanged level is told again', async () => {
  const app = await openHome();
  app.dim(2, 80);
  await pass(5000);
  app.lost(2, 2);
  // The level stays at 80 and only the shares change, so the first channel looks right even if the
  // order was missed. The second gives it away: 50 percent of 80 is 40.
  const done = changeNodeBrightness({...app.home(), node: {...app.node(2), o: 1, cl: [100, 50]}});
  await pass(5000);
  expect([await done, app.building.device(2).levels]).toEqual([true, [80, 40]]);
});

test('what another phone has told a lamp since holds: the lamp is not told the older command again', async () => {
  const app = await openHome();
  app.building.change(1, {isOn: true});
  // Late answers leave the order unsettled while somebody else sets the lamp, which is the moment
  // at which telling it again would undo his level.
  app.building.order({kind: 'late', of: meshOpcodes.G_ONOFF_GET, ms: 1000, times: 2});
  const done = app.dim(1, 80);
  await pass(1000);
  const before = app.told.length;
  app.building.change(1, {levels: [20]});
  ordersOf(app.driver()).toldByOthers(1, [1]);
  await pass(8000);
  // No order has gone out since the other phone spoke, and the press still counts as done although
  // the lamp ends at 20 and not at 80.
  expect([await done, app.told.length - before, app.shines(1), app.shows(1)]).toEqual([true, 0, 20, 20]);
});

test('how others dim a lamp shows also after one of them was faster than its answer', async () => {
  const app = await openHome();
  app.building.change(1, {isOn: true});
  const end = ordersOf(app.driver()).watch();
  // An answer takes 2.4 seconds, but the other level is set 250 ms after the order, so it
  // overtakes the answer. The later change to 20 shows whether this lamp is still asked for its
  // level once answers are quick again.
  app.building.order({kind: 'late', of: meshOpcodes.G_LEVEL_GET, ms: 2400, times: 9});
  app.dim(1, 77);
  await pass(250);
  app.building.change(1, {levels: [65]});
  await pass(10_000);
  app.building.endFaults();
  app.building.change(1, {levels: [20]});
  await pass(15_000);
  expect(app.shows(1)).toBe(20);
  end();
});

/** Another phone, or a hand on the wall. */
const elsewhere = (app: RunningApp, address: number, isOn: boolean) => app.building.change(address, {isOn});

test('what somebody else does after an order has ended stands, and shows; what a server says lights no lamp', async () => {
  const app = await openHome();
  const done = app.press(1, true);
  const end = ordersOf(app.driver()).watch();
  await pass(1000);
  expect(await done).toBe(true);
  elsewhere(app, 1, false);
  // Puts a state into the store that the lamp does not have. It has to be put right by asking:
  // lamp 2 is never told anything, as the set of addresses below shows.
  app.actions.addMeshNodesOnline([{macAddress: app.node(2).m, isOn: true}]);
  await pass(8000);
  expect([1, 2].map(app.shines)).toEqual([0, 0]);
  expect([1, 2].map(app.shows)).toEqual([0, 0]);
  // A set, because lamp 1 may be told more than once; what matters is who was told.
  expect(new Set(app.told)).toEqual(new Set([1]));
  end();
});

// The saved record disagrees with what others set: the first lamp is saved at 50 and burns at 100.
// The second has shares of 100 and 50, so channels at 60 and 30 mean a level of 60.
test.each<[string, number, number[], Partial<MeshNode>]>([
  ['that was off here, at a level that it was never told', 1, [100], {l: 50}],
  ['whose channels differ', 2, [60, 30], {l: 100, cl: [100, 50]}],
])('how others have set a lamp %s shows as soon as somebody looks', async (_, address, levels, record) => {
  const app = await openHome('furnished', {
    prepare: (mesh) => {
      mesh.b_virtual_screens = mesh.b_virtual_screens.map((node) => (node.a === address ? {...node, ...record} : node));
    },
  });
  const end = ordersOf(app.driver()).watch();
  app.building.change(address, {isOn: true, levels});
  await pass(9000);
  expect(app.shows(address)).toBe(levels[0]);
  const done = app.press(address, false);
  await pass(1000);
  // Somebody switches it on again at half the level, after this phone has switched it off: 100
  // becomes 50, and 60 with 30 becomes 30 with 15. The press to off still counts as done.
  app.building.change(address, {isOn: true, levels: levels.map((level) => level / 2)});
  await pass(9000);
  end();
  expect([await done, app.shows(address)]).toEqual([true, levels[0] / 2]);
});

test('a lamp that others have dimmed while the app was closed is shown so', async () => {
  const app = await openHome();
  app.press(1, true);
  await pass(4000);
  app.dim(1, 49);
  await pass(4000);
  app.end();
  app.building.change(1, {levels: [20]});
  // The second app gets the building as it is now and the storage as the first one left it, so a
  // saved 49 meets a lamp at 20.
  const after = await openHome('furnished', {state: app.building.snapshot(), storage: app.storage});
  expect([after.shines(1), after.shows(1)]).toEqual([20, 20]);
});

test('a lamp keeps its new level though the app is closed before it has answered', async () => {
  const app = await openHome();
  // The lamp hears the order and only its answer fails to come, as its 49 in the second run shows.
  app.building.order({kind: 'unanswered'});
  app.dim(1, 49);
  await pass(300);
  app.go('background');
  await pass(500);
  app.end();
  const after = await openHome('furnished', {state: app.building.snapshot(), storage: app.storage});
  expect([after.shines(1), after.node(1).l]).toEqual([49, 49]);
});

test('while a page shows lamps, what others do to them shows within seconds, and dead ones are not asked all the time', async () => {
  const app = await openHome();
  app.building.change(3, {isPowered: false});
  const end = ordersOf(app.driver()).watch();
  await pass(10_000);
  expect(app.online(3)?.isSilent).toBe(true);
  const {sendCommand} = app.stack;
  let questions = 0;
  // Counts whatever is sent from here on, to any address, so repeated questions to the dead lamp 3
  // use up the same allowance as those to the others.
  app.stack.sendCommand = (...args) => {
    questions++;
    sendCommand(...args);
  };
  elsewhere(app, 1, true);
  elsewhere(app, 2, true);
  await pass(5000);
  elsewhere(app, 2, false);
  app.building.change(3, {isPowered: true});
  await pass(5000);
  expect([1, 2].map((address) => app.online(address)?.isOn)).toEqual([true, false]);
  expect(app.online(3)?.isSilent).toBe(false);
  expect(questions).toBeLessThan(16);
  end();
  await pass(4000);
  // The four seconds before let open questions run out. From here on, with no view left, a single
  // one would be too many.
  questions = 0;
  await pass(60_000);
  expect(questions).toBe(0);
});

test('of many lamps those are asked that can be seen', async () => {
  const app = await startApp('thousand');
  await pass(12_000);
  // These are places in the list and not addresses. Only the near one is watched, so the change to
  // the far one has to stay unnoticed.
  const [near, far] = [5, 900].map((place) => app.mesh().b_virtual_screens[place].a);
  const end = ordersOf(app.driver()).watch([near]);
  await pass(4000);
  for (const address of [near, far]) elsewhere(app, address, !app.building.device(address).isOn);
  await pass(5000);
  const shown = (address: number) => app.online(address)?.isOn === app.building.device(address).isOn;
  expect([near, far].map(shown)).toEqual([true, false]);
  end();
});

test('whoever scrolls back to rows sees soon what has changed meanwhile', async () => {
  const app = await startApp('thousand');
  await pass(12_000);
  const rows = app
    .mesh()
    .b_virtual_screens.slice(0, 10)
    .map(({a}) => a);
  // Looks at the rows once and leaves, so that they are well known when somebody comes back.
  // Questions are recorded only after that.
  const scrollAway = ordersOf(app.driver()).watch(rows);
  await pass(15_000);
  scrollAway();
  await pass(10_000);
  const asked: number[] = [];
  const {sendCommand} = app.stack;
  app.stack.sendCommand = (...args) => {
    asked.push(args[1]);
    sendCommand(...args);
  };
  const end = ordersOf(app.driver()).watch(rows);
  await pass(6000);
  // Holds in both directions: each of the ten rows was asked by its own address, and nobody else
  // was.
  expect(new Set(asked)).toEqual(new Set(rows));
  end();
});

test('in a large house the rooms on view are asked together, and so show within seconds what others do', async () => {
  const app = await startApp('thousand');
  await pass(12_000);
  const [near, far] = ['Floor 1', 'Floor 9'].map((name) => {
    const group = app.mesh().b_screen_groups.find((each) => each.name === name);
    const members = getNodesInGroup({group, nodesFetched: app.mesh().b_virtual_screens}).slice(0, 8);
    return {address: group?.group_address ?? 0, lamps: () => members.map(({a}) => a)};
  });
  // It has never heard of the group.
  const [deaf, lit] = near.lamps();
  const {membership} = app.building.device(deaf);
  // Without its groups the lamp ignores a question to the group, but still answers one to itself.
  // It must not be taken for silent because of that.
  if (membership) membership.groups = {};
  const end = ordersOf(app.driver()).watch([near]);
  await pass(20_000);
  const {sendCommand} = app.stack;
  let questions = 0;
  app.stack.sendCommand = (...args) => {
    questions++;
    sendCommand(...args);
  };
  for (const address of [lit, far.lamps()[0]]) elsewhere(app, address, !app.building.device(address).isOn);
  await pass(6000);
  const shown = (address: number) => app.online(address)?.isOn === app.building.device(address).isOn;
  expect([lit, far.lamps()[0]].map(shown)).toEqual([true, false]);
  expect(app.online(deaf)?.isSilent).toBeFalsy();
  // Asking the eight lamps of the room one by one would already take eight questions in a single
  // round.
  expect(questions).toBeLessThan(8);
  end();
});

test('presses as the link drops, and before the first one, wait for it; without Bluetooth they are given up with a word', async () => {
  const app = await startHome();
  const early = app.press(4, true);
  await pass(3000);
  expect([await early, app.shines(4)]).toEqual([true, 100]);

  app.stack.dropLink();
  // Pressed right after the drop. The second press follows once the app itself knows that it has
  // no link, so both ways into the queue are covered.
  const done = [app.press(1, true)];
  await pass(0);
  expect(app.device().connected).toBe(false);
  done.push(app.press(2, true));
  await pass(4000);
  expect([await Promise.all(done), app.shines(1), app.shines(2)]).toEqual([[true, true], 100, 100]);

  app.stack.dropLink();
  const given = app.press(3, true);
  app.building.setPhone({bluetooth: false, consents: false});
  await pass(10);
  // The third press was already waiting when Bluetooth went, the fourth comes after that and is
  // refused without any time passing.
  expect([await given, await app.press(4, true), app.shines(3)]).toEqual([false, false, 0]);
  const text2 = 'Not yet connected, can be retried later';
  // The waiting press names its lamp in the first text. The one refused at once has only the
  // reason, in the place of the name.
  expect(app.shown.slice(-2)).toMatchObject([{text1: app.node(3).n, text2}, {text1: text2}]);
});

test('whoever presses where no lamp is near reads soon what he waits for, and later that it has not come', async () => {
  const app = await openHome();
  app.building.setPhone({place: 9});
  app.stack.dropLink();
  const done = app.press(1, true);
  await pass(2500);
  const text1 = app.node(1).n;
  expect(app.shown).toMatchObject([{text1, text2: 'Connecting, please wait'}]);
  await pass(13_000);
  expect(await done).toBe(false);
  const text2 = 'Not yet connected, can be retried later\nIf another phone is connected to it, close the app there.';
  expect(app.shown.slice(1)).toMatchObject([{text1, text2}]);
});

test('who walks through a building is heard, though the link falls silent for seconds before it ends', async () => {
  const app = await openHome();
  const nearest = () => app.device().connectMeshAddress ?? 0;
  const passed = [];
  for (const address of [1, 2]) {
    passed.push(nearest());
    // The lamp that carries the link goes out of reach, yet nothing reports an end. The app has to
    // conclude it from silence and change to another lamp within the 4.5 seconds.
    app.building.change(nearest(), {isInReach: false});
    const done = app.press(address, true);
    await pass(4500);
    expect([await done, app.shines(address), nearest() === passed.at(-1)]).toEqual([true, 100, false]);
  }
  expect(app.shown).toEqual([]);
});

test('who puts the app aside right after a press reads of no failure later', async () => {
  const app = await openHome();
  app.building.order({kind: 'unanswered', times: 99});
  const done = app.press(1, true);
  await pass(500);
  // Ends what is still open while its answers are missing. The press is awaited without more time,
  // so it has to be settled by this call.
  ordersOf(app.driver()).forget();
  expect([await done, app.shines(1), app.shown]).toEqual([true, 100, []]);
});

test.each<[string, (app: RunningApp) => void]>([
  [
    'another network is opened',
    (app) => {
      app.driver().netKey = 'another network!';
      app.stack.dropLink();
    },
  ],
  ['the user logs out', (app) => app.end()],
])(
  'when %s, what waits reaches no lamp and is told at once, and lamps that were told have not failed',
  async (_, leave) => {
    const app = await openHome();
    const ends = [1, 2, 3, 4, 5].map((address) => app.press(address, true));
    await pass(100);
    leave(app);
    await pass(500);
    // A tenth of a second is enough for the first order only. The other four are still in the
    // queue and must not go out after leaving, so their presses give `false`, while the one
    // already sent gives `true`.
    expect(app.told).toEqual([1]);
    expect(await Promise.all(ends)).toEqual([true, ...Array(4).fill(false)]);
  },
);

test('dead lamps do not hold up the others, and presses use every turn of the air', async () => {
  const app = await openHome();
  for (const address of [1, 2]) app.building.change(address, {isPowered: false});
  for (const address of [1, 2]) app.press(address, true);
  const intervalMs = app.stack.getCommandsQueueIntervalMs();
  // One turn for each of the two orders to the dead lamps, so the queue is free when the timed
  // presses begin.
  await pass(2 * intervalMs);
  // All the while the dead ones are asked what became of them.
  for (const isOn of [true, false, true]) {
    for (const address of [3, 4, 5]) {
      app.press(address, isOn);
      // Exactly one turn for each press. If a question to a dead lamp took it, the lamp would not
      // yet have changed.
      await pass(intervalMs);
      expect(app.shines(address) > 0, String(address)).toBe(isOn);
    }
  }
});

test('a message that never goes out keeps no other waiting', async () => {
  const app = await openHome();
  const orders = ordersOf(app.driver());
  const lamp = (address: number, send: () => unknown) => ({
    address,
    lamps: [{address, isOn: true, send}],
    messages: [send],
  });
  // This promise never settles, so a queue that waited for a message to finish would stand still
  // here.
  void orders.give(lamp(1, () => new Promise(() => undefined)));
  const sent = vi.fn();
  void orders.give(lamp(2, sent));
  await pass(5000);
  expect(sent).toHaveBeenCalled();
});

test('a level that somebody else sets shows, though the lamp was silent for a while when the app came back', async () => {
  const app = await openHome();
  app.building.change(1, {isOn: true});
  const {mac} = app.building.device(1);
  // Only the question for the level is lost, so the lamp seems to be one that does not tell its
  // level.
  app.building.order({kind: 'lost', mac, of: meshOpcodes.G_LEVEL_GET});
  for (let times = 0; times < 4; times++) {
    app.go('active');
    await pass(5000);
  }
  app.building.endFaults();
  app.building.change(1, {levels: [37]});
  const end = ordersOf(app.driver()).watch();
  await pass(70_000);
  end();
  // The field stays unset: the silence of those seconds has not been saved as a lasting trait of
  // the lamp, and so 37 could be read.
  expect([app.shows(1), app.node(1).tellsLevel]).toEqual([37, undefined]);
});
