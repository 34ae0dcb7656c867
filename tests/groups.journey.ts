/*
 * Takes one group of lamps through switching, dimming, channel shares and transition time, once
 * over Bluetooth and once over the cloud, and then tries the limit on the sum of its channels. The
 * journeys give useGroup the MACs and channel counts of the lamps; it works the controls and
 * compares what the simulated lamps emit with what shine works out. The last journey alters the
 * group in the state of the cloud before it opens the home.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {controlsOf, macsOf, openHome, until, untilShines} from './home';

const {account} = site();

/** Each lamp gets the shares of its own channels. */
const shine = (level: number, shares: number[], lamps: [string, number][]) =>
  Object.fromEntries(
    lamps.map(([mac, channels]) => [
      mac,
      channels === 1 ? [level] : shares.slice(0, channels).map((share) => Math.trunc((share * level) / 100)),
    ]),
  );

/**
 * Ends with the group off, but with level 60 and transition time 250 kept, which the cloud journey
 * checks afterwards.
 */
async function useGroup(app: App, name: string, lamps: [string, number][]) {
  const {page, press} = app;
  const {tap, slide, untilShown} = controlsOf(app, name);
  const full = [100, 100, 100, 100, 100];
  await tap();
  await untilShines(app, shine(100, full, lamps));
  await slide(63);
  await untilShines(app, shine(63, full, lamps));
  for (let i = 0; i < 3; i++) await press(`${name} −`);
  await untilShines(app, shine(60, full, lamps));
  await untilShown(true, 60);

  const card = page.getByRole('button', {name: /^Channel, /});
  await card.first().click();
  const second = controlsOf(app, 'Channel 2');
  await second.slide(50);
  // Read back, since slide may stop beside 50 after its five small corrections. With 50, a lamp of
  // two channels at level 60 gives [60, 30], and one of a single channel stays at [60].
  const shares = [100, Number(await second.slider.getAttribute('aria-valuenow')), 100, 100, 100];
  await untilShines(app, shine(60, shares, lamps));
  await page.getByRole('textbox', {name: 'Transition time'}).fill('250ms');
  expect(await page.getByRole('textbox', {name: 'Transition time'}).inputValue()).toBe('250');
  await app.shoot(`channels-${name}`);
  await press('Cancel');
  await tap();
  await untilShines(app, shine(0, shares, lamps));
  await untilShown(false, 60);
}

journey('a group acts as one over Bluetooth', {scenario: 'furnished'}, async (app) => {
  await openHome(app, 'Group');
  // A count of 0 is falsy, so this waits until lamp 1 has heard somebody.
  await app.page.waitForFunction(
    () => Object.keys(globalThis.simulator?.building.device(1).membership?.heard ?? {}).length,
  );
  await useGroup(app, 'Meeting room', [
    ['A4:C1:38:00:10:01', 1],
    ['A4:C1:38:00:10:02', 2],
  ]);
});

journey('a group acts as one over the cloud', {scenario: 'site'}, async (app) => {
  await openHome(app, 'Group', account);
  const macs = macsOf(app, ['Entrance 1', 'Entrance 4', 'Entrance 6']);
  await useGroup(app, 'Entrance', [
    [macs[0], 1],
    [macs[1], 2],
    [macs[2], 4],
  ]);
  const group = app.cloud.state.groups.find(({name}) => name === 'Entrance');
  expect(group).toMatchObject({onOff: false, level: 60, transitionTime: 250});
});

journey('the channels of a group keep to the limit of their sum', {scenario: 'site'}, async (app) => {
  const group = app.cloud.state.groups.find(({name}) => name === 'Entrance');
  if (!group) throw new Error('The site has no such group.');
  group.chnCfg = {chn: [60, 60, 60, 60], chnMaxLimit: [100, 100, 100, 100], chnSumLimit: 250};
  await openHome(app, 'Group', account);
  await app.page
    .getByRole('button', {name: /^Channel, /})
    .first()
    .click();
  const [first, second] = ['Channel 1', 'Channel 2'].map((name) => controlsOf(app, name));
  // Four channels at 60 make 240, so 10 are left under 250: the first stops at 70, not at 90.
  await first.slide(90);
  await app.see('Percent sum can not exceed 250%');
  await app.shoot('channels-limit');
  expect(await first.slider.getAttribute('aria-valuenow')).toBe('70');
  // Now 90 + 20 + 60 + 60 make 230, which fits.
  await second.slide(20);
  await first.slide(90);
  expect(await first.slider.getAttribute('aria-valuenow')).toBe('90');
  await app.press('Cancel');
  await until(async () => group.chnCfg.chn, [90, 20, 60, 60]);
});
