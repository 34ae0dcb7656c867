/*
 * Plays the two ways of finding out about a device: inquiry by code or tag, and the log that a
 * device prints. What the user does goes through the pages, while the surroundings (a code in
 * view, a tag at hand, a rate of printing) are changed in the simulator through `page.evaluate`.
 * The log journey compares two counts: how many lines the simulated device has printed, and the
 * number of the last line that can be seen.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {cutTexts} from './cutTexts';
import {enterLogin, macsOf, until} from './home';

const {account} = site();

/**
 * The callback runs inside the page and cannot reach variables of the test, so `mac` is handed
 * over as an argument. Without a simulator in the page the call does nothing.
 */
const showCode = ({page}: App, mac?: string) => page.evaluate((shown) => globalThis.simulator?.showCode(shown), mac);
const holdTo = ({page}: App, mac?: string) => page.evaluate((held) => globalThis.simulator?.holdTo(held), mac);

journey('a device tells by code and tag whose it is', {scenario: 'site'}, async (app) => {
  const {press, see, shoot} = app;
  await enterLogin(app, account);
  await press('Set', 'tab');
  await press('Inquiry device');
  const [first = '', second = ''] = macsOf(app, ['Café 1', 'Café 2']);
  await showCode(app, first);
  await press('QR code');
  await see(first);
  await see(account.email);
  await shoot('inquiry');
  await press('NFC');
  await see('Let your phone tap the device to inquiry');
  // Another device than the one shown as a code, so an answer left from the first inquiry cannot
  // satisfy the next check.
  await holdTo(app, second);
  await see(second);
  await see(account.email);
});

journey(
  'without an account the phone knows the devices of its own networks',
  {scenario: 'furnished', size: 'small', locale: 'ru-RU', font: 'wide'},
  async (app) => {
    const {page, press, see, shoot} = app;
    const lamp = 'A4:C1:38:00:10:01';
    await press('Настройки', 'tab');
    await press('Проверка устройства');
    await showCode(app, lamp);
    await press('QR-код');
    await see(lamp);
    await shoot('inquiry-ru');
    expect(await cutTexts(page)).toEqual([]);
  },
);

journey('a log follows a busy lamp until the user scrolls back', {scenario: 'furnished'}, async (app) => {
  const {page, press, see, shoot} = app;
  const lamp = 'A4:C1:38:00:10:01';
  const print = (printRate: number) =>
    page.evaluate(([mac, rate]) => globalThis.simulator?.building.change(mac, {printRate: rate}), [
      lamp,
      printRate,
    ] as const);
  // Printing stops before the log is opened, else lines could come before the empty page is seen.
  await print(0);
  await press('Device', 'tab');
  await page.getByRole('button', {name: new RegExp(`^QM_.*${lamp}`)}).click();
  await press('More');
  await press('Log', 'menuitem');
  await see('Waiting until the device prints something');
  await shoot('device-log-empty');
  await print(5000);
  /** number of the last line in sight */
  const last = () =>
    page.evaluate(() => {
      // Takes the number out of lines such as "[12] level" and drops those that begin below the
      // window. With 7 and 8 in sight and 9 below the edge, the result is 8.
      const lines = [...document.querySelectorAll('[dir]')].flatMap((line) => {
        const [, number] = line.textContent?.match(/^\[(\d+)\] level/) ?? [];
        return number && line.getBoundingClientRect().top < innerHeight ? Number(number) : [];
      });
      // Without a line this is -Infinity, which no comparison with a count mistakes for progress.
      return Math.max(...lines);
    });
  const untilPrinted = (lines: number) =>
    page.waitForFunction(([mac, count]) => (globalThis.simulator?.building.device(mac).printed ?? 0) > count, [
      lamp,
      lines,
    ] as const);
  await untilPrinted(50_000);
  // Slower, but not zero: the checks below need lines that keep coming.
  await print(50);
  await until(async () => (await last()) > 50_000, true);
  await shoot('device-log');
  /** points from the end */
  const scrollTo = (points: number) =>
    page.evaluate((top) => {
      let list = [...document.querySelectorAll('[dir]')].find((line) => /^\[\d+\] level/.test(line.textContent ?? ''));
      // Climbs from a line of the log to the nearest ancestor that scrolls. If there is none,
      // `list` ends as undefined and nothing is moved.
      while (list && !/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement ?? undefined;
      if (list) list.scrollTop = top;
    }, points);
  await scrollTo(300);
  await untilPrinted((await last()) + 50);
  const held = await last();
  await untilPrinted(held + 200);
  // If `held` is 60000, the device has printed more than 60200 lines by now, and 60000 must still
  // be the last in sight.
  expect(await last()).toBe(held);
  await scrollTo(0);
  await until(async () => (await last()) > held + 200, true);
  await page.getByRole('button', {name: 'Share', exact: true}).waitFor();
  await press('Cancel');
  // Closing the log must stop the printing in the device too. The strict `false` keeps a missing
  // simulator from passing.
  await page.waitForFunction((mac) => globalThis.simulator?.building.device(mac).isPrinting === false, lamp);
});
