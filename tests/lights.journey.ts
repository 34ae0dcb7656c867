import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {controlsOf, macsOf, openHome, untilShines} from './home';

const {account} = site();

/** Five channels, in no group. */
const LAMP = 'A4:C1:38:00:10:05';

const isBlinking = (app: App, mac: string) =>
  app.page.waitForFunction((key) => (globalThis.simulator?.building.device(key).blinksUntil ?? 0) > Date.now(), mac);

async function useLamp(app: App, name: string, mac: string, channels: number) {
  const {isReady, tap, slide, shown, untilShown, slider} = controlsOf(app, name);
  const all = (level: number) => ({[mac]: Array<number>(channels).fill(level)});
  await isReady();
  await tap();
  await untilShines(app, all(100));
  await slide(35);
  expect(await shown()).toMatchObject({isOn: true, level: 35});
  await app.see('35%');
  await untilShines(app, all(35));
  await slider.press('ArrowLeft');
  await untilShines(app, all(34));
  await app.press(`${name}, Light will blink`);
  await isBlinking(app, mac);
  await tap();
  await untilShines(app, all(0));
  await untilShown(false, 34);
}

journey('a light is switched, dimmed and found over Bluetooth', {scenario: 'furnished'}, async (app) => {
  await openHome(app, 'Single');
  await useLamp(app, LAMP, LAMP, 5);
  await app.shoot('lights-local');
});

journey('a light is switched, dimmed and found over the cloud', {scenario: 'site'}, async (app) => {
  await openHome(app, 'Single', account);
  const [mac] = macsOf(app, ['Entrance 5']);
  await useLamp(app, 'Entrance 5', mac, 3);
  await app.shoot('lights-cloud');
});
