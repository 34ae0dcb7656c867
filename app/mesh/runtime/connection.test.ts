/*
 * Runs the app against a simulated building and checks that the phone gets into its mesh and back
 * into it after each kind of loss. Every test starts its own app, changes the building or the
 * phone, lets time go by with `pass`, and then looks at the state the app holds. The order of
 * changes and waits is what is tested, so moving a wait changes the meaning.
 */
import {describe, expect, test} from 'vitest';
import {wakeDevice} from '../deviceLink/wake';
import {takeRadio} from '../holdRadio';
import {pass, type RunningApp, startApp} from './testPhone';

const lamps = [1, 2, 3, 4, 5, 6];

test('the phone joins its mesh by itself and learns who is on', async () => {
  const app = await startApp();
  app.building.change(2, {isOn: true});
  await pass(8000);
  expect(app.device()).toMatchObject({connected: true, meshModuleServiceConnected: true});
  // Lamp 2 was switched on before the app had connected, so its state has to be learned
  // afterwards.
  expect(lamps.map((address) => app.online(address)?.isOn)).toEqual([false, true, false, false, false, false]);
  // Lamps sleep again when nobody wakes them any more.
  await pass(40_000);
  expect(app.building.isAwake(app.building.device(1))).toBe(false);
});

describe('the phone comes back', () => {
  type Change = (app: RunningApp) => unknown;
  const refused = {consents: false};
  // Each case gives a way to lose the connection and a way to regain it. After a drop the second
  // does nothing: the app must return unaided.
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
    // Long enough for many tries, so that a message repeated with each try would exceed the limit
    // of one.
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
    // Nothing else in the test switches location on again; the connection below hangs on this
    // press.
    app.alerts[0].press('Confirm');
    await pass(8000);
    expect(app.device()).toMatchObject({connected: true, systemLocationEnabled: true});
  });

  test('when a page that woke a device by itself gives the radio back', async () => {
    const app = await startApp();
    const move = (isInReach: boolean) => {
      for (const {mac} of app.building.state.devices) app.building.change(mac, {isInReach});
    };
    // All devices leave reach first, so that the app is still without a connection when the radio
    // is taken.
    move(false);
    await pass(10_000);
    const radio = takeRadio({actions: app.actions, driver: app.driver()});
    // The wait handed over moves the test's time on; `void` drops the result of `pass`.
    await wakeDevice(app.node(1).m, async (ms) => void (await pass(ms)));
    move(true);
    // Lamps are in reach for a whole minute, yet the app must stay unconnected while the radio is
    // held. Only giving it back may change that.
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
    // Changed between leaving and returning, so the state read before is out of date. Three
    // seconds must do, against the eight that connecting gets elsewhere.
    app.building.change(3, {isOn: true});
    app.go('active');
    await pass(3000);
    expect(app.online(3)?.isOn).toBe(true);
  });
});
