import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {cutTexts} from './cutTexts';
import {onPage} from './hearing';
import {enterLogin, macsOf, until, untilLinked} from './home';

const {account} = site();

async function rename({page, press}: App, name: string) {
  await press('Edit, Name');
  const field = page.getByRole('textbox', {name: 'Name', exact: true});
  await field.click();
  await field.fill(name);
  await press('SAVE');
}

const openDevice = ({page}: App, name: string) => page.getByRole('button', {name: new RegExp(`^QM_.*${name}`)}).click();

const blinks = ({page}: App, mac: string) =>
  page.waitForFunction((lamp) => !!globalThis.simulator?.building.device(lamp).blinksUntil, mac);

journey(
  'a lamp tells of itself over Bluetooth, gets a name, blinks, and is reset',
  {scenario: 'furnished'},
  async (app) => {
    const {page, press, see, shoot} = app;
    const lamp = 'A4:C1:38:00:10:01';
    await press('Device', 'tab');
    await untilLinked(app, 1);
    // What is asked without a link is read when it is back.
    await page.evaluate(() => globalThis.simulator?.dropLink());
    await openDevice(app, lamp);
    await see('Dimmer info');
    await see('230V');
    await see('Power up level');
    await see('0.2.3.0');
    await shoot('device-info');
    await rename(app, 'Desk');
    await see('Desk');
    await press('Back');
    await press('BLINK, Desk');
    await blinks(app, lamp);
    await openDevice(app, 'Desk');
    await press('More');
    await press('Reboot', 'menuitem');
    await press('Confirm');
    await see('Restart Command Sent Successfully');
    await press('More');
    await press('Reset', 'menuitem');
    await press('Reset');
    await page.getByText('Dimmer info').waitFor({state: 'detached'});
    await until(() => page.getByText('Desk').count(), 0);
    await see('Current mesh');
  },
);

journey(
  'a lamp tells of itself through the cloud, and of a server that is gone',
  {scenario: 'site', expectedErrors: /ERR_CONNECTION_REFUSED|WebSocket/},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    await enterLogin(app, account);
    await press('Device', 'tab');
    const [mac = ''] = macsOf(app, ['Café 1']);
    await page.getByRole('button', {name: /^QM_.*Café 1/}).click();
    await see('230V');
    await see('Power up level');
    await shoot('device-info-cloud');
    await rename(app, 'Counter');
    await see('Counter');
    await until(async () => cloud.state.nodes.find(({macAddress}) => macAddress === mac)?.name, 'Counter');
    await press('Back');
    await press('BLINK, Counter');
    await blinks(app, mac);
    await page.getByRole('button', {name: /^QM_.*Counter/}).click();
    await see('230V');
    await cloud.close();
    await press('Refresh, Dynamic');
    await see(/^Network link error/);
    await see('230V');
    await shoot('device-info-server-gone');
    await rename(app, 'Bar');
    await see(/^Update light on server failed/);
    await see('Counter');
  },
);

journey(
  'every word has its room on a small phone',
  {scenario: 'furnished', size: 'small', locale: 'ru-RU', font: 'wide'},
  async (app) => {
    const {page, press, see, shoot} = app;
    await press('Устройство', 'tab');
    await openDevice(app, 'A4:C1:38:00:10:05');
    await see('230V');
    await see('0.2.3.0');
    await shoot('device-info-ru');
    expect(await cutTexts(page)).toEqual([]);
  },
);

journey('a long name ends within its own row', {scenario: 'furnished'}, async (app) => {
  const {page, press} = app;
  await press('Device', 'tab');
  await openDevice(app, 'A4:C1:38:00:10:02');
  await rename(app, 'Treppenhausbeleuchtung im Obergeschoss neben Tür 2');
  await press('Back');
  await page.getByText('Dimmer info').waitFor({state: 'detached'});
  const boxOf = async (text: string | RegExp) => {
    const box = await page.getByText(text).filter({visible: true}).boundingBox();
    return box ?? {y: 0, height: 0};
  };
  const name = await boxOf(/^Treppenhaus/);
  expect(name.y + name.height).toBeLessThan((await boxOf(onPage('A4:C1:38:00:10:01'))).y);
});
