/*
 * Takes a lamp of several channels through switching, dimming, blinking, channel shares and a new
 * name, over Bluetooth with five channels and over the cloud with three. useLamp works the
 * controls and checks what the simulated lamp emits; all spells out one level for the whole lamp.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {controlsOf, macsOf, openHome, untilShines} from './home';

const {account} = site();

/** Five channels, in no group. */
const LAMP = 'A4:C1:38:00:10:05';

const isBlinking = (app: App, mac: string) =>
  app.page.waitForFunction((key) => (globalThis.simulator?.building.device(key).blinksUntil ?? 0) > Date.now(), mac);

/**
 * Needs at least two channels, and leaves the lamp off, named Desk, with level 80 kept.
 */
async function useLamp(app: App, name: string, mac: string, channels: number) {
  const {isReady, tap, slide, shown, slider} = controlsOf(app, name);
  const all = (level: number) => ({[mac]: Array<number>(channels).fill(level)});
  await isReady();
  await tap();
  await untilShines(app, all(100));
  await slide(35);
  // Read once, without waiting: the controls must tell the level as soon as the knob is let go.
  expect(await shown()).toMatchObject({isOn: true, level: 35});
  await app.see('35%');
  await untilShines(app, all(35));
  await slider.press('ArrowLeft');
  await untilShines(app, all(34));
  await app.press(`${name}, Light will blink`);
  await isBlinking(app, mac);

  await app.press(name);
  const [second, brightness] = ['Channel 2', 'Brightness'].map((label) => controlsOf(app, label));
  await second.slide(50);
  await brightness.slide(80);
  // Channel 2 has a share of 50, so at brightness 80 it gives 40 and the others 80.
  await untilShines(app, {[mac]: [80, 40, ...Array<number>(channels - 2).fill(80)]});
  await app.shoot(`light-channels-${channels}`);
  await app.press('Properties');
  await app.see(mac);
  await app.shoot(`light-properties-${channels}`);
  await app.page.getByRole('textbox', {name: 'Name', exact: true}).fill('Desk');
  await app.press('Save');
  const desk = controlsOf(app, 'Desk');
  await desk.untilShown(true, 80);
  await desk.tap();
  await untilShines(app, all(0));
  await desk.untilShown(false, 80);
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
