// A server whose answers are wrong: another kind of value in one field after the other, or far too much of it.

import {site} from '../simulator/building/site';
import {type Rubbish, rubbish} from '../simulator/cloud/spoil';
import {type App, journey} from './app';
import {controlsOf, macsOf, openHome, untilShines} from './home';

const {account} = site();
/** In each round one field in so many is wrong. */
const ROUNDS = 2;

const PAGES: [tab: string, inside: string[]][] = [
  ['Dimming', ['Area', 'Group', 'Single']],
  ['Device', []],
  ['Set', []],
];

/** Opens what is one tap away. A page that could not be drawn would say that it is sorry. */
async function lookAround({page, press}: App) {
  for (const [tab, inside] of PAGES) {
    await press(tab, 'tab');
    for (const title of inside) {
      const shown = page.getByRole('tab', {name: title, exact: true});
      if (await shown.count()) await shown.click();
    }
    await page.waitForTimeout(150);
    if (await page.getByText(/^Sorry/).count()) throw new Error(`The page ${tab} could not be drawn.`);
  }
}

journey(
  'whatever the server answers, every page opens and every network stays',
  {scenario: 'site', expectedErrors: /status of 4/},
  async (app) => {
    const {page, cloud, see, press} = app;
    await openHome(app, 'Single', account);
    await controlsOf(app, 'Entrance 1').isReady();
    for (const kind of Object.keys(rubbish) as Rubbish[]) {
      for (let place = 0; place < ROUNDS; place++) {
        cloud.endOrders();
        cloud.order({answer: 'spoilt', kind, each: ROUNDS, place});
        await app.restart();
        await page.getByRole('tab', {name: 'Device', exact: true}).waitFor();
        await lookAround(app);
      }
      await press('Dimming', 'tab');
      await app.shoot(`wrong-answers-${kind}`);
    }
    cloud.endOrders();
    await app.restart();
    await press('Device', 'tab');
    await page.getByRole('button', {name: /^Switch mesh/}).click();
    for (const {name} of cloud.state.networks.slice(0, 3)) await see(name);
    await app.shoot('wrong-answers-over');
    await app.restart();
    await openHome(app, 'Single');
    const lamp = controlsOf(app, 'Entrance 1');
    await lamp.isReady();
    await lamp.tap();
    await untilShines(app, {[macsOf(app, ['Entrance 1'])[0]]: [100]});
  },
);
