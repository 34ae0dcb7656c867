import {expect} from 'vitest';
import type {Site} from '../simulator/building/site';
import {type App, LONGEST_MS} from './app';

/** On the page of the login. */
export async function enterLogin({page, press}: App, {email, password}: Site['account']) {
  await page.getByRole('textbox', {name: 'Email address'}).fill(email);
  await page.getByRole('textbox', {name: 'Password'}).fill(password);
  await press('Login');
}

/** Opens a page of the home, with a login under cloud control. */
export async function openHome(app: App, title: 'Area' | 'Group' | 'Single', account?: Site['account']) {
  if (account) await enterLogin(app, account);
  await app.press(title, 'tab');
  // Groups come before their lamps.
  if (account) await app.page.getByRole('progressbar', {name: 'Fetching data from server…'}).waitFor({state: 'hidden'});
}

const ready = ':not([aria-disabled])';

/** What a user does with the controls of a lamp or group, and what they show. */
export function controlsOf({page}: App, name: string) {
  const toggle = page.getByRole('switch', {name, exact: true});
  const slider = page.getByRole('slider', {name, exact: true});
  const shown = async () => ({
    isOn: (await toggle.getAttribute('aria-checked')) === 'true',
    level: Number(await slider.getAttribute('aria-valuenow')),
    isRunning: Boolean((await toggle.getAttribute('aria-busy')) ?? (await slider.getAttribute('aria-busy'))),
  });
  return {
    toggle,
    slider,
    /** until it can be used */
    isReady: () => slider.and(page.locator(ready)).waitFor(),
    tap: () => toggle.click(),
    /** Presses the knob and lets it go at the level. */
    async slide(level: number) {
      // What has just opened takes no touches for a moment.
      await slider.hover();
      const box = await slider.boundingBox();
      const now = Number(await slider.getAttribute('aria-valuenow'));
      if (!box) throw new Error(`The slider of ${name} cannot be seen.`);
      const knob = 24;
      const placeOf = (value: number) => box.x + knob / 2 + ((box.width - knob) * value) / 100;
      const y = box.y + box.height / 2;
      await page.mouse.move(placeOf(now), y);
      await page.mouse.down();
      await page.mouse.move(placeOf((now + level) / 2), y);
      let x = placeOf(level);
      await page.mouse.move(x, y);
      // A point may be more than a level. As a finger does, it goes on until the digits say what is wanted.
      for (let tries = 0; tries < 5; tries++) {
        const way = Math.sign(level - Number(await slider.getAttribute('aria-valuenow')));
        if (!way) break;
        x += way / 2;
        await page.mouse.move(x, y);
      }
      await page.mouse.up();
    },
    shown,
    /** Waits until nothing is under way any more, and it shows this. */
    untilShown: (isOn: boolean, level: number) => until(shown, {isOn, level, isRunning: false}),
  };
}

/** Draws the row aside and presses what lies behind it. */
export async function swipe({page}: App, row: string, action: string) {
  const found = page.getByText(row).filter({visible: true}).first();
  // Until the page has come to rest, the row is elsewhere.
  await found.hover();
  const box = await found.boundingBox();
  if (!box) throw new Error(`There is no row ${row}.`);
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  for (const way of [20, 50, 90]) await page.mouse.move(x - way, y);
  await page.mouse.up();
  await page.getByRole('button', {name: new RegExp(`${row}, ${action}|${action}, ${row}`)}).click();
}

/** Waits until it looks as wanted. */
export const until = async <T>(look: () => T | Promise<T>, wanted: T) => {
  const end = Date.now() + LONGEST_MS;
  let seen = await look();
  while (JSON.stringify(seen) !== JSON.stringify(wanted) && Date.now() < end) {
    await new Promise((resolve) => setTimeout(resolve, 100));
    seen = await look();
  }
  expect(seen).toEqual(wanted);
};

/** Waits until the lamps of the building shine so: percent of each channel, 0 when off. */
export const untilShines = ({page}: App, lamps: Record<string, number[]>) =>
  until(
    () =>
      page.evaluate(
        (macs) =>
          Object.fromEntries(
            macs.map((mac) => {
              const {isOn = false, levels = []} = globalThis.simulator?.building.device(mac) ?? {};
              return [mac, levels.map((level) => (isOn ? level : 0))];
            }),
          ),
        Object.keys(lamps),
      ),
    lamps,
  );

/** MACs by the names that the server knows. */
export const macsOf = ({cloud}: App, names: string[]) =>
  names.map((name) => cloud.state.nodes.find((node) => node.name === name)?.macAddress ?? '');

const isHeardBy = (address: number) =>
  Object.keys(globalThis.simulator?.building.device(address).membership?.heard ?? {}).length > 0;

/** Waits until the phone is in its mesh: the lamp has heard it. */
export const untilLinked = ({page}: App, address: number) => page.waitForFunction(isHeardBy, address);
