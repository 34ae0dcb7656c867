/*
 * Drives the Device tab in a browser page and checks how mesh networks and devices are added,
 * renamed, found and removed. Each journey gets an app with `press`, `see` and `shoot` for what a
 * user does and reads, while `globalThis.simulator` inside the page gives access to the simulated
 * building. The steps of a journey build on each other: a network that is saved early is the one
 * that is switched to or deleted later. The account journey also reads the state of the cloud and
 * then closes it, so its second half runs without a server.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {cutTexts} from './cutTexts';
import {enterLogin, swipe} from './home';

const {account} = site();
/**
 * What the browser reports once the journey has closed the cloud itself: refused requests and
 * broken sockets.
 */
const SERVER_GONE = /ERR_CONNECTION_REFUSED|WebSocket/;

/**
 * The role matters in the second press, as "Add mesh" is also a plain button while there is no
 * network yet.
 */
const choose = async ({press}: App, entry: string) => {
  await press('More');
  await press(entry, 'menuitem');
};

/**
 * Serves the dialogs for a new and for a renamed network alike, as both have this field and this
 * button. It does not wait for an outcome, so callers go on with `openNow` or `see`.
 */
const saveName = async ({page, press}: App, name: string) => {
  const field = page.getByRole('textbox', {name: 'Name', exact: true});
  // It selects what stands in it when it gets the focus, and not a moment later.
  await field.click();
  await field.fill(name);
  await press('SAVE');
};

/**
 * The switch button carries the name of the open network in its label, so its appearance proves
 * that this network is open now.
 */
const openNow = ({page}: App, name: string) => page.getByRole('button', {name: `Switch mesh, ${name}`}).waitFor();

journey('a second tap on the way back does not leave the tab', {scenario: 'furnished'}, async ({page, press}) => {
  await press('Device', 'tab');
  await press('QM_T7_D1LX, A4:C1:38:00:10:02');
  const button = page.getByRole('button', {name: 'Back', exact: true});
  // The page takes no touches right after it has opened.
  await button.hover();
  // Measured once, before the first tap: the button may be gone afterwards, and the second tap has
  // to land on the same spot. A box at x 8 that is 40 wide is hit at 28.
  const back = await button.boundingBox();
  if (!back) throw new Error('There is no way back.');
  const tap = () => page.mouse.click(back.x + back.width / 2, back.y + back.height / 2);
  await tap();
  await page.waitForTimeout(60);
  await tap();
  await page.getByRole('tab', {name: 'Device', exact: true, selected: true}).waitFor();
  // The wait above ends as soon as the tab is selected. Half a second more lets a late effect of
  // the second tap show before the selected tab is read again.
  await page.waitForTimeout(500);
  expect(await page.getByRole('tab', {selected: true}).getAttribute('aria-label')).toBe('Device');
});

journey('networks are made, renamed, switched and deleted without an account', {}, async (app) => {
  const {press, see, shoot} = app;
  await press('Serverless mode');
  await press('Confirm');
  await press('Device', 'tab');
  await press('Add mesh');
  // Saved under whatever name the dialog offers; the rename below gives it one that the journey
  // knows.
  await press('SAVE');
  await see('Claim device');
  await choose(app, 'Rename mesh');
  await saveName(app, 'Harbour house');
  await openNow(app, 'Harbour house');
  await choose(app, 'Add mesh');
  // The name is taken, so the dialog stays open, and the next `saveName` fills the same field.
  await saveName(app, 'Harbour house');
  await see('Name existed!');
  await saveName(app, 'Annex');
  await openNow(app, 'Annex');
  await shoot('devices-new-network');

  await press('Switch mesh, Annex');
  await press('Harbour house', 'menuitem');
  await openNow(app, 'Harbour house');
  // Deletes the network that is open, so the remaining one, Annex, has to take its place, also
  // after a restart.
  await choose(app, 'Delete mesh');
  await press('Confirm');
  await openNow(app, 'Annex');
  await app.restart();
  await press('Device', 'tab');
  await openNow(app, 'Annex');
});

journey(
  "networks of an account are the server's, and stay when it is gone",
  {scenario: 'site', expectedErrors: SERVER_GONE},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    // Read anew at each call, as the cloud changes its state while the journey runs.
    const names = () => cloud.state.networks.map(({name}) => name);
    await enterLogin(app, account);
    await press('Device', 'tab');
    await openNow(app, 'Ground floor');
    await shoot('devices-cloud');
    await choose(app, 'Delete mesh');
    await see('Please delete "gateway" of this mesh first');
    // Ground floor cannot be deleted while it has its gateway, so a network without devices serves
    // for the steps that follow.
    await choose(app, 'Add mesh');
    await saveName(app, 'Cellar');
    await openNow(app, 'Cellar');
    await choose(app, 'Rename mesh');
    await saveName(app, 'Vault');
    await openNow(app, 'Vault');
    // `openNow` shows only what the phone displays; this asks the server whether it has the new
    // name too.
    expect(names()).toContain('Vault');

    await cloud.close();
    await choose(app, 'Rename mesh');
    await saveName(app, 'Attic');
    await see(/^Network link error/);
    await shoot('devices-server-gone');
    // The failed rename leaves its dialog open. The network keeps the name Vault, by which it is
    // found below.
    await press('CANCEL');
    await choose(app, 'Delete mesh');
    await press('Confirm');
    // Of two toasts in one moment only the latter can be read.
    await see(/^(Fail|Network link error)/);
    await press('Switch mesh, Vault');
    // This floor was not opened while the server was there, unlike Ground floor, whose lamps can
    // still be listed afterwards.
    await press('First floor', 'menuitem');
    await press('Refresh');
    await shoot('devices-unread');
    await press('Switch mesh, First floor');
    await press('Ground floor', 'menuitem');
    await see('Café 5');
    await page.getByRole('textbox', {name: 'Please enter device name'}).fill('STAIRCASE 4');
    await page.getByText('Café 5').waitFor({state: 'hidden'});
    // The server is still closed, so the lamp that shows after the restart can only come from what
    // the phone has stored.
    await app.restart();
    await press('Device', 'tab');
    await see('Café 5');
    await shoot('devices-stored');
  },
);

journey('a lamp blinks, and is released to be claimed again', {scenario: 'furnished'}, async (app) => {
  const {page, press, see, shoot} = app;
  const lamp = 'A4:C1:38:00:10:03';
  // Both checks run inside the page, where `lamp` does not exist; that is why they take the MAC as
  // an argument.
  const hasBlinked = (mac: string) => !!globalThis.simulator?.building.device(mac).blinksUntil;
  const isFree = (mac: string) => !globalThis.simulator?.building.device(mac).membership;
  await press('Device', 'tab');
  await see('Current mesh');
  await press(`BLINK, ${lamp}`);
  await page.waitForFunction(hasBlinked, lamp);

  await press('Select');
  await press('Delete');
  await see('Please choose one or more devices');
  await press(new RegExp(lamp), 'checkbox');
  await press('Delete');
  // Cancelling keeps the tick: the next press opens the dialog again without another choice.
  await press('Cancel');
  await press('Delete');
  // Looked for inside the dialog, as the page behind it has a Delete button as well.
  await page.getByRole('alertdialog').getByRole('button', {name: 'Delete'}).click();
  await see('Removing');
  await shoot('devices-removing');
  await see('Uninstall successfully');
  // The message is the app's word; this asks the lamp itself whether it has left the network.
  await page.waitForFunction(isFree, lamp);
  await page.getByText(lamp).waitFor({state: 'hidden'});
});

journey('a lamp without power is deleted, and its row says so in its place', {scenario: 'furnished'}, async (app) => {
  const {page, press, see, shoot} = app;
  const lamp = 'A4:C1:38:00:10:03';
  await press('Device', 'tab');
  // Without power the lamp cannot answer, so the removal is still going on when the row is
  // measured.
  await page.evaluate((mac) => globalThis.simulator?.building.change(mac, {isPowered: false}), lamp);
  await swipe(app, lamp, 'Delete');
  await page.getByRole('alertdialog').getByRole('button', {name: 'Delete'}).click();
  await see('Removing');
  // It would have been drawn aside again by then.
  await page.waitForTimeout(500);
  // A row that is still swiped aside would start left of the screen, at x below 0. A row that is
  // missing gives undefined and fails as well.
  expect((await page.getByText(/^Removing/).boundingBox())?.x).toBeGreaterThan(0);
  await shoot('devices-removing-dead');
});

journey(
  'a code is read: a gateway needs a login, a lamp joins',
  {scenario: 'fresh', size: 'small', locale: 'ru-RU', font: 'wide'},
  async (app) => {
    const {page, press, see, shoot} = app;
    const show = (mac?: string) => page.evaluate((shown) => globalThis.simulator?.showCode(shown), mac);
    const scan = async (mac: string) => {
      await page.getByRole('button', {name: 'Привязать устройство', exact: true}).first().click();
      await press('QR-код');
      await see(/^Наведите рамку/);
      await show(mac);
      // A device that the phone has heard already is not looked for.
      await page.getByText(/^Наведите рамку/).waitFor({state: 'hidden'});
      // The code is taken away only after the hint has gone, which shows that it was read.
      await show();
    };
    await press('Режим без сервера');
    await press('Подтвердить');
    await press('Устройство', 'tab');
    await press('Добавить mesh-сеть');
    await see('СОХРАНИТЬ');
    expect(await cutTexts(page)).toEqual([]);
    await press('СОХРАНИТЬ');
    // Serverless mode has no account, so the gateway is refused, while the lamp below joins by the
    // same way.
    await scan('A4:C1:38:00:20:0A');
    await see('Чтобы привязать шлюз, войдите в аккаунт');
    await shoot('devices-gateway-refused');

    const lamp = 'A4:C1:38:00:20:02';
    await scan(lamp);
    await press('Привязать');
    await see(lamp);
    await shoot('devices-by-code');
  },
);
