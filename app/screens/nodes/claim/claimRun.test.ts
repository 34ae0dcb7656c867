/*
 * Runs whole claims against a simulated building, cloud and phone storage, with time moved on by
 * `pass`. A test scans, ticks and runs, then compares what the screen tells, what the app has on
 * record and what the devices hold themselves. A run that is to be disturbed is started without
 * being awaited, so that the test can stop it, cut the power, silence the server or fill the
 * storage at a chosen moment. Where the app ends, its storage and a snapshot of the building go on
 * to a second app, which has to make good what the first left undone.
 */
import {expect, test, vi} from 'vitest';
import {flexModule, gateway, lamp, sensor} from '../../../../simulator/building/furniture';
import {createPhoneStack} from '../../../../simulator/radio/phoneStack';
import {VorentaController} from '../../../cloud/vorenta';
import type {MeshNode} from '../../../common/records';
import {ordersOf} from '../../../mesh/orders';
import {type Claiming, endProcess, expectAllKnown, startClaiming} from '../../../runtime/claims/testClaims';
import {pass, startApp} from '../../../runtime/testPhone';
import {eventEmitter} from '../../../utils/eventEmitter';
import {openList} from '../testList';

const LAMP = 'A4:C1:38:00:10:10';
const OTHER_LAMP = 'A4:C1:38:00:10:11';

/** The server knows those that have been members for long. */
const start = (how: Parameters<typeof startClaiming>[0] = {}) =>
  startClaiming({
    // `how` is spread after this, so a test that brings its own `prepare` replaces it and has to
    // number the old members itself.
    prepare(mesh) {
      for (const node of mesh.b_virtual_screens) node.id = node.a;
    },
    ...how,
  });

const shownLast = ({shown}: Claiming) => shown.at(-1)?.text1;

test.each([false, true])(
  'with a login %s, fifty lamps join though a quarter of the claims fail and one lamp is dead',
  async (isCloudLogin) => {
    const app = await start({isCloudLogin});
    const {building} = app;
    // With the two lamps that the building has already, these 48 make the fifty.
    building.state.devices.push(...Array.from({length: 48}, (_, i) => lamp(0x3000 + i, (i % 5) + 1)));
    const list = openList(app);
    await list.scan();
    list.tick();
    expect(list.ticked()).toHaveLength(50);
    const dead = 'A4:C1:38:00:30:07';
    building.change(dead, {isPowered: false});
    building.order({kind: 'refused', of: 'claim', chance: 0.25});
    await list.run();
    // `toContain` rather than `toEqual`, because chance may use up the turns of other lamps too:
    // at one in four, three refusals in a row come about once in 64.
    expect(list.ticked()).toContain(dead);
    expect(app.shown.at(-1)).toMatchObject({text1: 'Some claim failed', text2: expect.stringContaining(dead)});
    expectAllKnown(app);

    building.endFaults();
    building.change(dead, {isPowered: true});
    // Nothing is ticked anew. A device that fails keeps its tick, so this run takes up just those
    // that the first has left.
    await list.run();
    expect(list.ticked()).toEqual([]);
    expect(shownLast(app)).toBe('Claim successfully');
    expect(building.state.devices.filter(({membership}) => !membership)).toEqual([]);
    expectAllKnown(app);
  },
);

test('a run ends where it is stopped, and leaves out what was unticked meanwhile', async () => {
  const app = await start();
  app.building.state.devices.push(...[1, 2, 3].map((number) => lamp(0x3000 + number, 1)));
  const list = openList(app);
  await list.scan();
  list.tick();
  const [first, second, third, ...others] = list.ticked();
  const run = list.list.config();
  await pass(100);
  // The page was closed and opened again.
  const anew = openList(app);
  expect(anew.ticked()).toEqual(list.ticked());
  // A second tick takes the first one away. `takeTurns` looks at the selection before each turn,
  // so the run that is already under way passes this lamp over.
  anew.tick(second);
  while (list.ticked().includes(first)) await pass(100);
  // Its claim has begun.
  await pass(1000);
  // Stopping does not break off a claim that the driver has begun. The third lamp still joins, and
  // `takeTurns` ends the run before the next one gets its turn.
  list.list.stopClaim();
  await pass(20_000);
  await run;
  expect(list.ticked()).toEqual(others);
  // The total is what was ticked at the start, including the lamp unticked since: with five lamps
  // in reach, two others are left and the text ends in "2 / 5".
  expect(shownLast(app)).toBe(`Claim successfully: 2 / ${others.length + 3}`);
  expect(app.building.device(second).membership).toBeUndefined();
  expect(app.building.device(third).membership).toBeDefined();
  expectAllKnown(app);
});

test('a lamp that the scan has heard just before it joined keeps its record and its key', async () => {
  const app = await start();
  const list = openList(app);
  // The search is deliberately not awaited: the lamps have to be ticked and claimed while it may
  // still report them as unclaimed.
  void list.list.refreshMeshNodes();
  while (!list.list.getNodes().length) await pass(100);
  list.tick();
  await list.run();
  await pass(16_000);
  expect(list.list.getNodes()).toEqual([]);
  expectAllKnown(app);
});

test.each([false, true])(
  'with a login %s, whenever the app is ended during a run, the next one finishes it',
  async (isCloudLogin) => {
    // Together with the two lamps of the building these make four.
    const fourLamps = [1, 2].map((number) => lamp(0x3000 + number, 1));
    // Ends the app at 15 different moments, from 100 ms to 7520 ms after the start of the run, so
    // that the cut falls into different steps of a claim.
    for (let ms = 100; ms < 8000; ms += 530) {
      const app = await start({isCloudLogin});
      // Each round gets copies, or a lamp that joined in one round could enter the next as a
      // member.
      app.building.state.devices.push(...structuredClone(fourLamps));
      const before = openList(app);
      await before.scan();
      before.tick();
      void before.list.config();
      await pass(ms);
      endProcess(app);
      // What the end of the driver has told the run is the last that it does.
      await pass(0);
      // Timers that the ended app has left behind would otherwise fire while the next app is at
      // work on the same cloud and storage.
      vi.clearAllTimers();

      const {cloud, storage} = app;
      const after = await start({isCloudLogin, cloud, storage, state: app.building.snapshot()});
      const list = openList(after);
      await list.scan();
      list.tick();
      // When the app has ended late, all lamps may be members already, and nothing is left to
      // tick.
      if (list.ticked().length) await list.run();
      // `ms` stands on both sides only so that a failure shows at which moment the app was ended.
      expect([ms, after.building.state.devices.filter(({membership}) => !membership)]).toEqual([ms, []]);
      expectAllKnown(after);
      after.end();
    }
  },
);

test('a lamp that the server hears of at the end of the run has not failed', async () => {
  const app = await start({isCloudLogin: true});
  const list = openList(app);
  await list.scan();
  list.tick(LAMP);
  app.cloud.refusals.set('addNode', 'silent');
  const run = list.list.config();
  while (!app.building.device(LAMP).membership) await pass(100);
  // It cannot be told to leave again.
  await pass(2000);
  app.building.change(LAMP, {isPowered: false});
  await pass(8000);
  // From here on the server answers again. `tellServer` can then register the lamp at the end of
  // the run, and `claimRun` drops the failure of a device that it finds registered, which turns
  // the result into a success.
  app.cloud.refusals.clear();
  await pass(60_000);
  await run;
  expect(list.failures()).toEqual({});
  expect(shownLast(app)).toBe('Claim successfully');
  expectAllKnown(app);
});

test('once a lamp counts as claimed its key is stored', async () => {
  const app = await start();
  const before = openList(app);
  await before.scan();
  before.tick(LAMP);
  void before.list.config();
  // Steps of one millisecond end the app right after the tick has gone. Longer ones would leave
  // time for a key that is stored too late, and the test would not notice.
  while (before.ticked().length) await pass(1);
  endProcess(app);

  const {storage, building} = app;
  const after = await start({storage, state: building.snapshot()});
  const {address: a, deviceKey: k} = building.device(LAMP).membership ?? {};
  expect(after.mesh().b_virtual_screens.find(({m}) => m === LAMP)).toMatchObject({a, k});
});

test('a lamp is registered once, whether or not the server tells its number there', async () => {
  const app = await start({isCloudLogin: true});
  app.cloud.refusals.set('addNode', 'wordless');
  const list = openList(app);
  await list.scan();
  const [first, second] = list.list.getNodes().map(({m}) => m);
  // Two runs, because each of them tells the server what it does not know yet: a first lamp that
  // still counted as unregistered could be added again by the second run.
  for (const mac of [first, second]) {
    list.tick(mac);
    await list.run();
  }
  expect(app.cloud.nodes.map(({macAddress}) => macAddress)).toEqual([first, second]);
});

test('a lamp that joins in the moment in which the app ends is there again as soon as it answers', async () => {
  const app = await start();
  const before = openList(app);
  await before.scan();
  before.tick(LAMP);
  void before.list.config();
  while (!app.building.device(LAMP).membership) await pass(1);
  endProcess(app);

  const {storage, building} = app;
  const after = await start({storage, state: building.snapshot()});
  // Nothing is scanned, ticked or claimed here. The second app has to recover the lamp by itself,
  // from what was stored before the first one ended.
  await pass(10_000);
  expectAllKnown(after);
});

test.each(['before', 'when'])(
  'a phone that is full %s a lamp joins says so, and the lamp stays outside',
  async (at) => {
    const app = await start();
    const list = openList(app);
    await list.scan();
    list.tick(LAMP);
    const run = list.list.config();
    // For "before" the loop is skipped and the storage is full before any time has passed in the
    // run. For "when" it fills up as soon as the record kept aside has a key.
    while (at === 'when' && !app.mesh().aside?.[0].k) await pass(1);
    app.storage.fill(true);
    await pass(30_000);
    await run;
    expect(list.failures()[LAMP]).toMatch('cannot store the key');
    expect(shownLast(app)).toBe('Claim failed');
    expect(app.building.device(LAMP).membership).toBeUndefined();
    app.storage.fill(false);
    expectAllKnown(app);
  },
);

test('a lamp whose registration the app has not lived to see is registered by the next run', async () => {
  const app = await start({isCloudLogin: true});
  const before = openList(app);
  await before.scan();
  before.tick(LAMP);
  app.cloud.refusals.set('addNode', 'silent');
  void before.list.config();
  await pass(3000);
  endProcess(app);

  app.cloud.refusals.clear();
  const {cloud, storage} = app;
  const after = await start({isCloudLogin: true, cloud, storage, state: app.building.snapshot()});
  const list = openList(after);
  await list.scan();
  // The first lamp is a member by now, so the scan no longer offers it and it cannot be ticked.
  // Only what a run does for members that the server does not know can still register it.
  expect(list.list.getNodes().map(({m}) => m)).toEqual([OTHER_LAMP]);
  // One that refuses is asked again by the next run.
  for (const refusal of ['refused', undefined] as const) {
    if (refusal) cloud.refusals.set('addNode', refusal);
    else cloud.refusals.clear();
    list.tick();
    await list.run();
    await list.scan();
  }
  expect(after.mesh().b_virtual_screens.find(({m}) => m === LAMP)?.id).toBeDefined();
  expect(cloud.nodes.map(({macAddress}) => macAddress)).toEqual(expect.arrayContaining([LAMP, OTHER_LAMP]));
});

/**
 * The ends follow the order of the names, not of the numbers: the second gateway is 22 and the
 * flex module 21, as in the devices added below.
 */
const [GATEWAY, SECOND, FLEX_MODULE, SENSOR] = ['20', '22', '21', '23'].map((end) => `A4:C1:38:00:10:${end}`);
// Lamps and sensors go first, then gateways, then flex modules, whatever the order of the ticks.
// The third row depends on that: a refusal is worth no further turn, so the flex module joins only
// if the gateway did before it. The text of a refusal is shown when all failures are refusals, as
// in the second row, where one gateway of two is left.
test.each([
  [true, [GATEWAY, LAMP], [LAMP, GATEWAY], 'Claim successfully'],
  [true, [GATEWAY, SECOND, FLEX_MODULE], [GATEWAY, FLEX_MODULE], 'Max gateways per mesh is 1'],
  [true, [FLEX_MODULE, GATEWAY], [GATEWAY, FLEX_MODULE], 'Claim successfully'],
  [true, [FLEX_MODULE, LAMP], [LAMP], 'Claim flex module need claim gateway first'],
  [false, [GATEWAY, LAMP], [LAMP], 'Claim gateway need login first'],
  [false, [SENSOR], [SENSOR], 'Claim successfully'],
])('with a login %s, of %j these join: %j', async (isCloudLogin, ticked, joined, text) => {
  const app = await start({isCloudLogin});
  app.building.state.devices.push(gateway(0x1020), gateway(0x1022), flexModule(0x1021), sensor(0x1023));
  const claimedGateways: string[] = [];
  const hear = (mac: string) => void claimedGateways.push(mac);
  eventEmitter.on('DeviceClaimedOneGateway', hear);
  const list = openList(app);
  await list.scan();
  list.tick(...ticked);
  await list.run();
  // The emitter is shared by all cases, so a listener left behind would go on listening during the
  // next ones.
  eventEmitter.off('DeviceClaimedOneGateway', hear);
  expect(shownLast(app)).toBe(text);
  const left = ticked.filter((mac) => !joined.includes(mac));
  expect(list.ticked()).toEqual(left);
  expect(Object.keys(list.failures())).toEqual(left);
  expect(claimedGateways).toEqual(joined.filter((mac) => mac === GATEWAY));
  expectAllKnown(app);
});

// A refusal concerns one device, so the next is asked about too and the run ends with its usual
// result. A server that stays silent ends the run at the first device: no result is told, and the
// text about the timeout remains the last one.
test.each([
  ['nodeAddress', 'refused', 2, [LAMP, OTHER_LAMP], 'Claim failed', 'no nodeAddress'],
  [
    'nodeAddress',
    'silent',
    2,
    [LAMP, OTHER_LAMP],
    'Inquire light on server timeout',
    'Inquire light on server timeout',
  ],
  ['addNode', 'refused', 1, [LAMP], 'Claim failed', 'no addNode'],
] as const)(
  'a server whose "%s" is %s keeps lamps out, and each says why',
  async (work, refusal, count, left, text, why) => {
    const app = await start({isCloudLogin: true});
    const list = openList(app);
    await list.scan();
    list.tick(...[LAMP, OTHER_LAMP].slice(0, count));
    app.cloud.refusals.set(work, refusal);
    await list.run();
    expect([list.ticked(), shownLast(app)]).toEqual([left, text]);
    expect(list.failures()[LAMP]).toBe(why);
    expectAllKnown(app);
  },
);

test('a server that takes its time is named, and nobody who cancels waits for it', async () => {
  const app = await start({isCloudLogin: true});
  const list = openList(app);
  await list.scan();
  list.tick(LAMP, OTHER_LAMP);
  app.cloud.refusals.set('nodeAddress', 'silent');
  const run = list.list.config();
  // The text comes after 2000 ms of silence, while the request itself is given up only after 9000
  // ms. At 2500 ms the run is therefore still waiting.
  await pass(2500);
  expect(shownLast(app)).toBe('Accessing server');
  list.list.stopClaim();
  await pass(200);
  expect([list.list.configing, list.ticked(), list.failures()]).toEqual([false, [LAMP, OTHER_LAMP], {}]);
  // Nor does its answer come as a surprise later.
  const {length} = app.shown;
  // Long enough for the request to run into its 9000 ms, so a late failure would have been shown
  // by now.
  await pass(20_000);
  await run;
  expect(app.shown).toHaveLength(length);
});

test.each(['silent', 'refused'] as const)(
  'who cancels while a server that is %s is asked about a new member reads that the run ends, and of no failure',
  async (refusal) => {
    const app = await start({isCloudLogin: true});
    const list = openList(app);
    await list.scan();
    list.tick(LAMP, OTHER_LAMP);
    app.cloud.refusals.set('addNode', 'silent');
    const run = list.list.config();
    while (!app.building.device(LAMP).membership) await pass(10);
    // The lamp is a member already at this point, so the refusal meets a claim that can only be
    // undone, not one that has yet to begin.
    if (refusal === 'refused') app.cloud.refusals.set('addNode', refusal);
    const {length} = app.shown;
    list.list.stopClaim();
    await pass(30_000);
    await run;
    expect(app.shown.slice(length).map(({text1}) => text1)).toEqual(['Stopping after this device']);
    // Once the run is stopping, `takeTurn` gives "stopped" in place of the reason why the device
    // stayed outside. No failure is noted, and the tick remains for the next run.
    expect([list.ticked(), list.failures()]).toEqual([[LAMP, OTHER_LAMP], {}]);
    expectAllKnown(app);
  },
);

test('a lamp that was claimed alone can be named at once', async () => {
  const app = await start();
  const list = openList(app);
  await list.scan();
  list.tick(LAMP);
  await list.run();
  // The window for the name opens only when a single device was ticked and has joined.
  expect(list.state()).toMatchObject({modalVisible: true, nodeName: LAMP});
  list.type({nodeName: 'Kitchen'});
  await list.list.saveEditDevice();
  expect(app.mesh().b_virtual_screens.find(({m}) => m === LAMP)?.n).toBe('Kitchen');
  expect(list.state().modalVisible).toBe(false);
});

const GROUP_OF_ALL = 0xc000;

test('new members listen to the group that stands for all where the driver has no address for them', async () => {
  const app = await start();
  // `Object.assign` changes the driver itself and gives it back, so `claimRun` and the claim read
  // the flag from the same object. It is reset after the run.
  const driver = Object.assign(app.driver(), {notDefaultAllGroupByGROUP_ADDRESS_MIN: true});
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  const list = openList(app);
  await list.scan();
  list.tick(LAMP);
  await list.run();
  driver.notDefaultAllGroupByGROUP_ADDRESS_MIN = false;
  const {groups = {}} = app.building.device(LAMP).membership ?? {};
  // Keys of an object are strings, so the group 0xc000 is found here as "49152".
  expect(Object.keys(groups)).toEqual([String(GROUP_OF_ALL)]);
  expect(app.mesh().b_virtual_screens.find(({m}) => m === LAMP)?.g).toEqual([GROUP_OF_ALL]);
});

/** By a phone that speaks to the lamps itself. */
async function claimOverRadio() {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  const device = app.building.device(LAMP);
  const list = openList(app);
  await list.scan();
  list.tick(LAMP);
  await list.run();
  return {app, device};
}

test('a lamp that loses its power right after its claim is online when it is back', async () => {
  const {app, device} = await claimOverRadio();
  // Nodes write down what they were told a second or two later.
  app.building.change(LAMP, {isPowered: false});
  expect(device.membership).toMatchObject({appKey: ''});
  const leave = ordersOf(app.driver()).watch();
  await pass(20_000);
  app.building.change(LAMP, {isPowered: true});
  // Only time passes once the power is back: no press and no second run helps the lamp, so the app
  // has to bring it online by itself.
  await pass(60_000);
  expect(app.online(device.membership?.address ?? 0)?.isOnline).toBe(true);
  leave();
});

test('a lamp that had no power for a moment after its claim shines at the first press', async () => {
  const {app, device} = await claimOverRadio();
  app.building.change(LAMP, {isPowered: false});
  await pass(1000);
  app.building.change(LAMP, {isPowered: true});
  await pass(2000);
  const node = app.mesh().b_virtual_screens.find(({m}) => m === LAMP) as MeshNode;
  // Not awaited yet, since time moves on only with `pass`: waiting here for an answer that takes
  // time would never end. What it gives is merged into the node before the lamp is switched.
  const known = VorentaController.tryChangeNodeCIfNeeded({...app.home(), node});
  await pass(6000);
  const done = VorentaController.changeNodePower({...app.home(), node: {...node, ...(await known), o: 1}});
  await pass(3000);
  // The app's own answer is not enough: the lamp itself has to be on after this one press.
  expect([await done, device.isOn]).toEqual([true, true]);
});
