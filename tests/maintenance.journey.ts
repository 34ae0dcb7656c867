import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {cutTexts} from './cutTexts';
import {macsOf} from './home';

const {account} = site();

const showCode = ({page}: App, mac?: string) => page.evaluate((shown) => globalThis.simulator?.showCode(shown), mac);
const holdTo = ({page}: App, mac?: string) => page.evaluate((held) => globalThis.simulator?.holdTo(held), mac);

journey('a device tells by code and tag whose it is', {scenario: 'site'}, async (app) => {
  const {page, press, see, shoot} = app;
  await page.getByRole('textbox', {name: 'Email address'}).fill(account.email);
  await page.getByRole('textbox', {name: 'Password'}).fill(account.password);
  await press('Login');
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

journey('a lamp prints into its log for as long as that is open', {scenario: 'furnished'}, async (app) => {
  const {page, press, see, shoot} = app;
  const lamp = 'A4:C1:38:00:10:01';
  await press('Device', 'tab');
  await page.getByRole('button', {name: new RegExp(`^QM_.*${lamp}`)}).click();
  await press('More');
  await press('Log', 'menuitem');
  await see('Scanning');
  await see(/^\[3 s\] level/);
  await shoot('device-log');
  await page.getByRole('button', {name: 'Share', exact: true}).waitFor();
  await press('Cancel');
  await page.waitForFunction((mac) => globalThis.simulator?.building.device(mac).isPrinting === false, lamp);
});
