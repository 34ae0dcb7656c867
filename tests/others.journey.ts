/*
 * Checks that the page and the lamps agree when things change outside the app: somebody else
 * switches, lamps fall silent, Bluetooth is forbidden or the app is put aside. The simulator
 * causes the change, `controlsOf` presses and reads a lamp on the page, and `untilShines` looks at
 * the light itself. So each side is checked on its own.
 */
import {expect} from 'vitest';
import {type App, journey} from './app';
import {controlsOf, openHome, untilLinked, untilShines} from './home';

/**
 * Brings all devices into reach or out of it. The wait comes first because a journey may begin
 * with this call, and without a simulator the optional calls would silently do nothing.
 */
const move = async ({page}: App, isInReach: boolean) => {
  await page.waitForFunction(() => !!globalThis.simulator);
  await page.evaluate((value) => {
    const {building} = globalThis.simulator ?? {};
    for (const {mac} of building?.state.devices ?? []) building?.change(mac, {isInReach: value});
  }, isInReach);
};

journey(
  'what somebody else switches shows by itself, on its group too, and when the app is back from behind another one',
  {scenario: 'furnished'},
  async (app) => {
    const {page, press} = app;
    const name = 'A4:C1:38:00:10:01';
    const elsewhere = (isOn: boolean) =>
      page.evaluate((value) => globalThis.simulator?.building.change(1, {isOn: value}), isOn);
    await openHome(app, 'Single');
    await untilLinked(app, 1);
    const lamp = controlsOf(app, name);
    await elsewhere(true);
    await lamp.untilShown(true, 100);
    await press('Group', 'tab');
    const group = controlsOf(app, 'Meeting room');
    // The group is never pressed: it has to follow its lamp, on and off.
    await group.untilShown(true, 100);
    await elsewhere(false);
    await group.untilShown(false, 100);

    await page.evaluate(() => globalThis.simulator?.putAside(true));
    // Changed while the app is behind another one, so the group can catch up only after the
    // return.
    await elsewhere(true);
    await page.evaluate(() => globalThis.simulator?.putAside(false));
    await group.untilShown(true, 100);
    await press('Single', 'tab');
    await lamp.tap();
    // The tap meets a lamp that is shown as on, hence 0. Had the page kept the old state, the same
    // tap would have meant on.
    await untilShines(app, {[name]: [0]});
  },
);

journey(
  'a press before the first link is carried out, and nothing is called offline',
  {scenario: 'furnished'},
  async (app) => {
    const {page} = app;
    const name = 'A4:C1:38:00:10:01';
    // Before the page is opened, so that no link can exist at the first press.
    await move(app, false);
    await openHome(app, 'Single');
    const other = 'A4:C1:38:00:10:02';
    await controlsOf(app, other).tap();
    // A press without a link shows as busy, not as failed.
    await page.getByRole('switch', {name: other, exact: true}).and(page.locator('[aria-busy=true]')).waitFor();
    await app.shoot('others-before-link');
    // On a slow machine the picture takes longer than a press waits for a link.
    const lamp = controlsOf(app, name);
    await lamp.tap();
    await move(app, true);
    // The press was made out of reach and is not repeated; it has to be kept until the lamps
    // return.
    await untilShines(app, {[name]: [100]});
    await lamp.untilShown(true, 100);
  },
);

journey(
  'after a start lamps show as they were left, and a press means what it shows',
  {scenario: 'furnished'},
  async (app) => {
    const {page} = app;
    const name = 'A4:C1:38:00:10:01';
    await openHome(app, 'Single');
    await untilLinked(app, 1);
    const lamp = controlsOf(app, name);
    await lamp.tap();
    await lamp.untilShown(true, 100);
    await page.evaluate(() => globalThis.simulator?.putAside(true));
    await page.waitForTimeout(1000);
    // Out of reach before the restart, so what the page shows afterwards cannot have come from the
    // lamps.
    await move(app, false);
    await app.restart();
    await openHome(app, 'Single');
    await lamp.untilShown(true, 100);
    await app.shoot('others-as-left');
    await lamp.tap();
    await move(app, true);
    // The page showed the lamp as on when it was pressed, so the press means off, even though the
    // link comes later.
    await untilShines(app, {[name]: [0]});
    await lamp.untilShown(false, 100);
  },
);

journey(
  'who has forbidden Bluetooth reads so where devices are claimed, and is led to the switch',
  {scenario: 'furnished'},
  async (app) => {
    const {page, press, see, shoot} = app;
    await press('Device', 'tab');
    await page.evaluate(() => globalThis.simulator?.building.setPhone({permission: false, consents: false}));
    await app.restart();
    await press('Device', 'tab');
    await press('Claim device');
    await see('Please allow nearby devices in APP permission of phone settings');
    await shoot('others-forbidden');
    await press('Setting');
    // The user comes back from the page of the system.
    await page.evaluate(() => {
      globalThis.simulator?.putAside(true);
      globalThis.simulator?.putAside(false);
    });
    // The devices have to appear on the return alone, without another press on the claim.
    await page.getByRole('checkbox', {name: /A4:C1:38:00:10:10/}).waitFor();
  },
);

journey('who walks through a building loses no press', {scenario: 'furnished'}, async (app) => {
  const {page} = app;
  // Has room for one digit: 2 gives an address that ends in 02.
  const mac = (address: number) => `A4:C1:38:00:10:0${address}`;
  await openHome(app, 'Single');
  await untilLinked(app, 1);
  // The lamps behind the user fall silent one after another, the one that his phone is linked to first.
  for (const [behind, ahead] of [
    [[5, 6], 1],
    [[3, 4], 2],
  ] as const) {
    await page.evaluate((addresses) => {
      for (const address of addresses) globalThis.simulator?.building.change(address, {isInReach: false});
    }, behind);
    // Lamps silenced in the first round stay silent, so in the second one only 1 and 2 are left of
    // the six.
    const lamp = controlsOf(app, mac(ahead));
    await lamp.tap();
    // The lamp with address 2 is expected with two values, the one with address 1 with a single
    // one.
    await untilShines(app, {[mac(ahead)]: ahead === 1 ? [100] : [100, 100]});
    await lamp.untilShown(true, 100);
  }
});

journey(
  'after a logout the phone leaves the lamps to others, and says nothing of them',
  {scenario: 'furnished'},
  async (app) => {
    const {page, press} = app;
    const name = 'A4:C1:38:00:10:01';
    await openHome(app, 'Single');
    await untilLinked(app, 1);
    // The state of the lamp is known before the logout, so the phone really had something to do
    // with it.
    await controlsOf(app, name).untilShown(false, 100);
    await press('Set', 'tab');
    await press('Login again');
    await page.getByRole('button', {name: 'Login', exact: true}).waitFor();
    // A lamp takes one phone at a time.
    await page.evaluate(async () => {
      const {building, occupy} = globalThis.simulator ?? {};
      building?.startBeacon('BLE_DEVICE_ADV_ALL');
      const members = building?.state.devices.filter(({membership}) => membership) ?? [];
      // Each lamp is taken before the next, and Bluetooth goes off only after the last.
      for (const {mac} of members) await occupy?.(mac);
      building?.setPhone({bluetooth: false, consents: false});
    });
    // That nothing appears cannot be waited for, so the page gets three seconds in which a message
    // could come.
    await page.waitForTimeout(3000);
    await app.shoot('others-logged-out');
    expect(await page.getByText(/Bluetooth|nearby|location/i).count()).toBe(0);

    await page.evaluate(() => globalThis.simulator?.building.setPhone({bluetooth: true, consents: true}));
    await press('Serverless mode');
    await press('Confirm');
    await openHome(app, 'Single');
    const lamp = controlsOf(app, name);
    await lamp.tap();
    // The silence must not last: once the user is back in the mode without a server, the phone
    // links and switches again.
    await untilShines(app, {[name]: [100]});
  },
);
