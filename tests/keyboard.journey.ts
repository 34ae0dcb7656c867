/*
 * Works the app with key presses alone and follows where the keyboard is: focused names the active
 * element by role and label, tabTo walks there with Tab, and has waits until the app itself has
 * moved it there. The three journeys switch and dim a lamp over the cloud, open and leave a device
 * in Russian, and claim and name a new lamp. Results are checked on the controls, by what has the
 * keyboard, or by what the simulated lamps emit.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {barriers} from './barriers';
import {controlsOf, macsOf, until, untilLinked, untilShines} from './home';

const {account} = site();

/** What has the keyboard, by role and name. */
const focused = ({page}: App) =>
  page.evaluate(() => {
    const {activeElement: at} = document;
    // An element without a role goes by its tag, so a text field is sought as INPUT; without a
    // label, the first 40 characters of its text stand for it.
    return `${at?.getAttribute('role') ?? at?.tagName} ${at?.getAttribute('aria-label') ?? at?.textContent?.slice(0, 40)}`;
  });

/** Waits until the keyboard is there. */
const has = (app: App, wanted: RegExp) => until(async () => wanted.test(await focused(app)), true);

const MOST_MS = 20_000;
const FADED_MS = 400;

/** Presses the Tab key until it is there, or has come; gives what was passed on the way. */
async function tabTo(app: App, wanted: RegExp, key = 'Tab') {
  const passed = new Set<string>();
  // A page before this one can be reached until it has faded away, and no hand is quicker.
  await app.page.waitForTimeout(FADED_MS);
  // Looks before it presses, so a target that has the keyboard already takes no press. A page
  // still loading is walked round again until the time is up.
  for (const end = Date.now() + MOST_MS; Date.now() < end; await app.page.keyboard.press(key)) {
    const at = await focused(app);
    if (wanted.test(at)) return [...passed].join('\n');
    passed.add(at);
  }
  throw new Error(`${wanted} was not reached:\n${[...passed].join('\n')}`);
}

journey('lamps are switched and dimmed by keyboard alone', {scenario: 'site'}, async (app) => {
  const {page, shoot} = app;
  const {keyboard} = page;
  await tabTo(app, /^INPUT Email/);
  await keyboard.type(account.email);
  await tabTo(app, /^INPUT Password/);
  await keyboard.type(account.password);
  await keyboard.press('Enter');
  await tabTo(app, /^tab Single/);
  await keyboard.press('Space');
  const lamp = controlsOf(app, 'Entrance 1');
  await lamp.isReady();
  await tabTo(app, /^switch Entrance 1$/);
  await keyboard.press('Space');
  const [mac] = macsOf(app, ['Entrance 1']);
  await untilShines(app, {[mac]: [100]});
  await keyboard.press('Tab');
  expect(await focused(app)).toBe('slider Entrance 1');
  // The lowest level is not off: at 0 the lamp still counts as on.
  await keyboard.press('Home');
  await lamp.untilShown(true, 0);
  await keyboard.press('PageUp');
  await lamp.untilShown(true, 10);
  await keyboard.press('End');
  await lamp.untilShown(true, 100);
  await shoot('keyboard-lights');

  // The tabs come before the lamps in the order of the keyboard, so the walk goes backwards.
  await tabTo(app, /^tab Device$/, 'Shift+Tab');
  await keyboard.press('Space');
  await page.getByRole('heading', {name: 'Device'}).waitFor();
  await until(() => page.title(), 'Device · Vorenta');
  expect(await barriers(page)).toEqual([]);
});

journey(
  'a device is opened, left, and removed by keyboard alone',
  {scenario: 'furnished', locale: 'ru-RU'},
  async (app) => {
    const {page} = app;
    const {keyboard} = page;
    await page.getByRole('slider').first().waitFor();
    await tabTo(app, /^tab Устройство$/);
    await keyboard.press('Enter');
    expect(await page.evaluate(() => document.documentElement.lang)).toBe('ru-RU');
    const lamp = /^button QM.*A4:C1:38:00:10:02$/;
    // Without a walk through the home, which cannot be seen.
    expect(await tabTo(app, lamp)).not.toMatch(/slider|switch/);
    // Opening moves the keyboard to the heading of the page, and going back returns it to the row
    // it came from.
    await keyboard.press('Enter');
    await has(app, /^heading/);
    await tabTo(app, /^button Назад/);
    await keyboard.press('Enter');
    await has(app, lamp);
    // Its settings are read from the lamp itself.
    await untilLinked(app, 2);
    // A second down without an up between counts as a repeat, as from a key held down. That opens
    // the dialog, where Enter opened the page.
    await keyboard.down('Space');
    await keyboard.down('Space');
    await keyboard.up('Space');
    await page.getByRole('dialog', {name: 'A4:C1:38:00:10:02'}).waitFor();
    await has(app, /^button Отмена/);
    await keyboard.press('Enter');
    await has(app, lamp);
    await keyboard.press('Tab');
    await tabTo(app, /^button Удалить, A4:C1:38:00:10:02/);
    // Ends at the question; the device is not removed here.
    await keyboard.press('Enter');
    await page.getByRole('alertdialog').waitFor();
  },
);

const LAMP = 'A4:C1:38:00:20:02';

journey('a lamp is claimed, named and switched by keyboard alone', {scenario: 'fresh'}, async (app) => {
  const {page, see} = app;
  const {keyboard} = page;
  await tabTo(app, /^button Serverless/);
  await keyboard.press('Enter');
  await has(app, /^button Cancel/);
  // Cancel has the keyboard first, so Enter at once would not confirm.
  await tabTo(app, /^button Confirm/);
  await keyboard.press('Enter');
  await page.getByRole('tablist').waitFor();
  await tabTo(app, /^tab Device/);
  await keyboard.press('Enter');
  await tabTo(app, /^button Add mesh/);
  await keyboard.press('Enter');
  await has(app, /^INPUT/);
  await keyboard.press('Enter');
  await page.getByRole('button', {name: /^Switch mesh/}).waitFor();
  // The button that has opened the dialog is gone.
  await has(app, /^heading Device/);

  await tabTo(app, /^button Claim device/);
  await keyboard.press('Enter');
  await has(app, /^button Close/);
  await page.getByRole('checkbox', {name: new RegExp(LAMP)}).waitFor();
  await tabTo(app, new RegExp(`^checkbox .*${LAMP}`));
  await keyboard.press('Space');
  await tabTo(app, /^button Confirm/, 'Shift+Tab');
  await keyboard.press('Enter');
  await see('Claim successfully');
  await has(app, /^button Cancel/);
  await tabTo(app, /^INPUT Device Name/);
  await keyboard.press('Control+a');
  await keyboard.type('Desk');
  // Enter keeps the name and moves on to Confirm; Escape then closes the dialog, yet the lamp is
  // found as Desk below.
  await keyboard.press('Enter');
  await has(app, /^button Confirm/);
  await keyboard.press('Escape');
  await has(app, /^button Claim device/);

  await tabTo(app, /^tab Device/, 'Shift+Tab');
  // An arrow moves along the tabs and Enter opens the one reached, here that of the lamp controls.
  await keyboard.press('ArrowLeft');
  await keyboard.press('Enter');
  await controlsOf(app, 'Desk').isReady();
  await tabTo(app, /^switch Desk/);
  await keyboard.press('Space');
  await untilShines(app, {[LAMP]: [100, 100]});
});
