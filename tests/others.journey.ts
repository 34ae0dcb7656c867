import {journey} from './app';
import {controlsOf, openHome, untilLinked, untilShines} from './home';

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
    await group.untilShown(true, 100);
    await elsewhere(false);
    await group.untilShown(false, 100);

    await page.evaluate(() => globalThis.simulator?.putAside(true));
    await elsewhere(true);
    await page.evaluate(() => globalThis.simulator?.putAside(false));
    await group.untilShown(true, 100);
    await press('Single', 'tab');
    await lamp.tap();
    await untilShines(app, {[name]: [0]});
  },
);

journey(
  'a press before the first link is carried out, and nothing is called offline',
  {scenario: 'furnished'},
  async (app) => {
    const {page} = app;
    const name = 'A4:C1:38:00:10:01';
    await page.evaluate(() => {
      for (const {mac} of globalThis.simulator?.building.state.devices ?? []) {
        globalThis.simulator?.building.change(mac, {isInReach: false});
      }
    });
    await openHome(app, 'Single');
    const lamp = controlsOf(app, name);
    await lamp.tap();
    await page.getByRole('switch', {name, exact: true}).and(page.locator('[aria-busy=true]')).waitFor();
    await app.shoot('others-before-link');
    await page.evaluate(() => {
      for (const {mac} of globalThis.simulator?.building.state.devices ?? []) {
        globalThis.simulator?.building.change(mac, {isInReach: true});
      }
    });
    await untilShines(app, {[name]: [100]});
    await lamp.untilShown(true, 100);
  },
);
