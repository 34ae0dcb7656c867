/*
 * Runs the whole app against a simulated building and checks when the phone looks for its mesh,
 * holds the link and lets go of it. Each test starts its own app, changes the building, the phone
 * or the app state, lets time go by with pass, and then reads the store or what the user was
 * shown. The waiting times are chosen around the limits in connection.ts, so a change to those
 * constants can make a test fail or prove nothing. Tests about restraint also count searches and
 * beacons through watch, which has to be set up before the time that it measures.
 */
import {describe, expect, test} from 'vitest';
import {wakeDevice} from '../mesh/deviceLink/wake';
import {takeRadio} from '../mesh/holdRadio';
import {linkRest} from '../mesh/linkRest';
import {ordersOf} from '../mesh/orders';
import {pass, type RunningApp, startApp} from './testPhone';

/**
 * The mesh addresses of the simulated lamps, also the order in which the first test expects their
 * states.
 */
const lamps = [1, 2, 3, 4, 5, 6];

test('the phone joins its mesh by itself and learns who is on', async () => {
  const app = await startApp();
  app.building.change(2, {isOn: true});
  await pass(8000);
  expect(app.device()).toMatchObject({connected: true, meshModuleServiceConnected: true});
  expect(lamps.map((address) => app.online(address)?.isOn)).toEqual([false, true, false, false, false, false]);
  // Lamps sleep again when nobody wakes them any more.
  await pass(40_000);
  expect(app.building.isAwake(app.building.device(1))).toBe(false);
});

// The two checks put the limit between 10 s and 20 s after the link is lost: a short gap must not
// make the lamps look offline.
test('lamps count as offline when the link does not come back', async () => {
  const app = await startApp();
  await pass(8000);
  app.building.setPhone({bluetooth: false, consents: false});
  // A set folds six equal answers into one, so a single lamp that differs, or is not known at all,
  // makes the comparison fail.
  const areOnline = () => new Set(lamps.map((address) => app.online(address)?.isOnline));
  await pass(10_000);
  expect(areOnline()).toEqual(new Set([true]));
  await pass(10_000);
  expect(areOnline()).toEqual(new Set([false]));
});

describe('the phone comes back', () => {
  type Change = (app: RunningApp) => unknown;
  const refused = {consents: false};
  // Each row holds a name, how the link is lost and what brings it back. After a mere drop nothing
  // has to happen, as the phone returns by itself.
  test.each<[string, Change, Change]>([
    ['after a drop', ({stack}) => stack.dropLink(), () => undefined],
    [
      'when Bluetooth is on again',
      ({building}) => building.setPhone({bluetooth: false, ...refused}),
      ({building}) => building.setPhone({bluetooth: true}),
    ],
    [
      'when it may use Bluetooth again',
      ({building}) => building.setPhone({permission: false, ...refused}),
      ({building}) => building.setPhone({permission: true}),
    ],
  ])('%s, and tells at most once what is missing', async (_, lose, regain) => {
    const app = await startApp();
    await pass(8000);
    lose(app);
    // Longer than the 30 s of eager search, so the phone has slowed down by the time the cause is
    // gone. Being back within 8 s then shows that the change itself starts a new search, as the
    // next regular one may be up to a minute away.
    await pass(60_000);
    expect(app.shown.length).toBeLessThanOrEqual(1);
    regain(app);
    await pass(8000);
    expect(app.device().connected).toBe(true);
  });

  test('when location is switched on, which the user is asked for', async () => {
    const app = await startApp();
    app.building.setPhone({location: false});
    await pass(8000);
    expect(app.alerts).toHaveLength(1);
    app.alerts[0].press('Confirm');
    await pass(8000);
    expect(app.device()).toMatchObject({connected: true, systemLocationEnabled: true});
  });

  test('when a page that woke a device by itself gives the radio back', async () => {
    const app = await startApp();
    const move = (isInReach: boolean) => {
      for (const {mac} of app.building.state.devices) app.building.change(mac, {isInReach});
    };
    move(false);
    await pass(10_000);
    const radio = takeRadio({actions: app.actions, driver: app.driver()});
    // wakeDevice waits by means of pass, so that the time of the simulation moves on while it
    // works.
    await wakeDevice(app.node(1).m, async (ms) => void (await pass(ms)));
    move(true);
    // The lamps are in reach again for a whole minute, yet nothing may connect, because the page
    // still holds the radio.
    await pass(60_000);
    expect(app.device().connected).toBe(false);
    radio.giveBack();
    await pass(8000);
    expect(app.device().connected).toBe(true);
  });

  test('from the background, and reads what has changed without it', async () => {
    const app = await startApp();
    await pass(12_000);
    app.go('background');
    app.building.change(3, {isOn: true});
    // Shorter than the time after which the app in the background gives up its link, which a test
    // below puts between 20 s and 31 s.
    await pass(20_000);
    app.go('active');
    await pass(3000);
    expect(app.online(3)?.isOn).toBe(true);
  });
});

describe('the phone is left alone', () => {
  /** Watches the radio: how long the phone looked for lamps and bore another name, in ms. */
  function watch({building, stack}: RunningApp) {
    // The originals are called without their object, so they must not rely on this.
    const {startBeacon, endBeacon} = building;
    let begun = 0;
    // The object goes on changing after it was returned. Whoever compares two moments needs a copy
    // or has to take out the number.
    const seen = {beacons: 0, advertisedMs: 0, searches: 0, isAdvertising: false};
    building.startBeacon = (name) => {
      begun = Date.now();
      seen.beacons++;
      seen.isAdvertising = true;
      startBeacon(name);
    };
    building.endBeacon = (name) => {
      // Time is added only when a beacon ends; one that is still on is missing from the sum.
      seen.advertisedMs += Date.now() - begun;
      seen.isAdvertising = false;
      endBeacon(name);
    };
    const {autoConnect} = stack;
    stack.autoConnect = (...args) => {
      seen.searches++;
      autoConnect(...args);
    };
    return seen;
  }
  const leaveBuilding = ({building}: RunningApp, isInReach = false) => {
    for (const {mac} of building.state.devices) building.change(mac, {isInReach});
  };

  // Roughly 30 s of eager search come first, then a look of 10 s every 60 s. The 600 s thus bring
  // about 10 more searches, below the 20 allowed, and the beacon is on for about 30 + 10 * 10 =
  // 130 s, below 150 s.
  test('far from every lamp it looks for one eagerly at first, then seldom, and at once when one is wanted', async () => {
    const app = await startApp();
    const seen = watch(app);
    leaveBuilding(app);
    await pass(40_000);
    const first = {...seen};
    await pass(600_000);
    expect(first.searches).toBeGreaterThan(5);
    expect(seen.searches - first.searches).toBeLessThan(20);
    expect(seen.advertisedMs).toBeLessThan(150_000);
    leaveBuilding(app, true);
    const orders = ordersOf(app.driver());
    expect(orders.isLinkDue()).toBe(true);
    // Not awaited, since the test itself has to move the time on. A link within 2 s can hardly be
    // due to the regular search, which comes once a minute.
    void orders.give({address: 1, lamps: [], messages: []});
    await pass(2000);
    expect(app.device().connected).toBe(true);
  });

  test('while another app is in front: no search, no beacon, and after a moment no link', async () => {
    const app = await startApp();
    const seen = watch(app);
    leaveBuilding(app);
    await pass(2000);
    expect(seen.isAdvertising).toBe(true);
    app.go('background');
    await pass(300);
    // Taken 300 ms after the change, so that a search just under way does not count as a new one.
    const {searches} = seen;
    await pass(100_000);
    expect(seen).toMatchObject({isAdvertising: false, searches});

    leaveBuilding(app, true);
    app.go('active');
    await pass(2000);
    expect(app.device().connected).toBe(true);
    app.go('background');
    await pass(20_000);
    expect(app.device().connected).toBe(true);
    // Makes 31 s in the background altogether, just past the limit, while the check before it lies
    // well within.
    await pass(11_000);
    expect(app.device().connected).toBe(false);
  });

  test('while the server does the work, until somebody needs a link after all', async () => {
    // Begins before the app starts, so that not even the first search takes place.
    const end = linkRest.begin();
    const app = await startApp();
    const seen = watch(app);
    await pass(20_000);
    expect([seen.searches, seen.beacons]).toEqual([0, 0]);
    void ordersOf(app.driver()).give({address: 1, lamps: [], messages: []});
    await pass(2000);
    expect(app.device().connected).toBe(true);
    app.stack.dropLink();
    // The wish for a link lasts 30 s. 42 s after the order it is over, so the second drop is not
    // followed by a new link until the rest ends.
    await pass(40_000);
    app.stack.dropLink();
    await pass(5000);
    expect(app.device().connected).toBe(false);
    end();
    await pass(2000);
    expect(app.device().connected).toBe(true);
  });

  test('without Bluetooth nothing is tried', async () => {
    const app = await startApp();
    app.building.setPhone({bluetooth: false, consents: false});
    await pass(100);
    // Watches only after 100 ms, so what was under way when Bluetooth went off is not counted.
    const seen = watch(app);
    await pass(100_000);
    expect([seen.searches, seen.beacons, app.shown]).toEqual([0, 0, []]);
  });
});
