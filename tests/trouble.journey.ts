/*
 * Puts the app into one trouble after the other and checks that it names the cause and shows the
 * true state of the lamps. The trouble comes from the simulated server (cloud), from the simulated
 * building inside the page, or from the browser's own storage. Most steps follow one pattern: wait
 * until all is well or stored, cause the trouble, act, then wait for the words and for the lamp's
 * state. The restarts show what outlives the running page, so what they rely on has to be stored
 * first.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {journey} from './app';
import {controlsOf, openHome, until, untilShines} from './home';
import {untilStored} from './stored';

const {account} = site();
const REFUSED = /status of (409|500)/;
/**
 * "status of 4" stands for every status that begins with 4, such as 401 or 409.
 */
const SERVER_GONE = /ERR_CONNECTION_REFUSED|WebSocket|status of 4/;

journey(
  'a lamp that the server refuses to change says why, and goes back',
  {scenario: 'site', size: 'small', locale: 'ru-RU', expectedErrors: REFUSED},
  async (app) => {
    const {page, cloud, see, shoot} = app;
    await page.getByRole('textbox').first().fill(account.email);
    await page.getByRole('textbox').nth(1).fill(account.password);
    await app.press('Войти');
    await app.press('Отдельно', 'tab');
    const lamp = controlsOf(app, 'Entrance 1');
    await lamp.isReady();
    // The two orders are used up one after the other: the tap gets the late answer, the slide gets
    // the refusal.
    cloud.order({endpoint: 'lightCtrlRequest', answer: 'late', ms: 1500, times: 1});
    const error = 'The lamp is being serviced.';
    cloud.order({endpoint: 'lightCtrlRequest', answer: 'refuse', error, ms: 1500, times: 1});
    await lamp.tap();
    // Read at once, without waiting: the answer takes 1.5 s, and until then the lamp must already
    // show as on and running.
    expect(await lamp.shown()).toMatchObject({isOn: true, isRunning: true});
    // The first change has to be settled before the slide, so that 100 is the level to go back to.
    await lamp.untilShown(true, 100);
    await lamp.slide(40);
    await see('The lamp is being serviced.');
    await shoot('trouble-refused');
    // The slide asked for 40; after the refusal the lamp is on at 100 again.
    await lamp.untilShown(true, 100);
    await page.getByRole('button', {name: 'Entrance 1, The lamp is being serviced.', exact: true}).waitFor();
  },
);

journey('an offline gateway is named before anything is sent', {scenario: 'site'}, async (app) => {
  const {page, see, shoot} = app;
  await openHome(app, 'Group', account);
  const card = controlsOf(app, 'Workshop');
  await card.toggle.scrollIntoViewIfNeeded();
  await card.tap();
  // The pattern covers the whole text, so the counts must be exactly one gateway, and that one
  // offline.
  await see(/^Total gateways: 1, Online: 0, Offline: 1$/);
  await shoot('trouble-gateway-group');
  // The tap has changed nothing: the card is still off.
  await card.untilShown(false, 100);
  await app.press('Single', 'tab');
  await page.getByRole('textbox').fill('workshop');
  const lamp = controlsOf(app, 'Workshop 1');
  // Both conditions must hold for the same element, so this waits for the slider itself to be
  // marked as disabled.
  await lamp.slider.and(page.locator('[aria-disabled]')).waitFor();
  await shoot('trouble-gateway-light');
});

journey(
  'without the server the stored lights stay, and say why they do not obey',
  {scenario: 'site', expectedErrors: SERVER_GONE},
  async (app) => {
    const {page, cloud, see, shoot} = app;
    await openHome(app, 'Single', account);
    await controlsOf(app, 'Entrance 1').isReady();
    // After the restart there is no server to load from, so the lights must be on disk before it
    // closes.
    await untilStored(page);
    await cloud.close();
    await app.restart();
    await app.press('Single', 'tab');
    await see('Network link error');
    await page.getByRole('textbox').fill('showroom 3');
    const lamp = controlsOf(app, 'Showroom 3');
    // The search has to narrow the list to one switch before the tap, or the list could still move
    // under it.
    await until(() => page.getByRole('switch').count(), 1);
    await lamp.tap();
    await page.getByRole('button', {name: /^Showroom 3, Network link error/}).waitFor();
    await lamp.untilShown(false, 100);
    await shoot('trouble-server-gone');
  },
);

journey('without Bluetooth the phone says so', {scenario: 'furnished'}, async (app) => {
  const {page, see, shoot} = app;
  await openHome(app, 'Single');
  const lamp = controlsOf(app, 'A4:C1:38:00:10:01');
  await lamp.isReady();
  // Switched off only once the lamp is ready, so the message comes from the change and not from
  // the start.
  await page.evaluate(() => globalThis.simulator?.building.setPhone({bluetooth: false}));
  await see('Please open the bluetooth switch of the system first');
  await shoot('trouble-bluetooth');
  await page.evaluate(() => globalThis.simulator?.building.setPhone({bluetooth: true}));
  await app.press('Single', 'tab');
  await lamp.isReady();
  await lamp.tap();
  await untilShines(app, {'A4:C1:38:00:10:01': [100]});
});

journey(
  'a lamp without power says so, alone and in its group, also after a restart',
  {scenario: 'furnished'},
  async (app) => {
    const {page, see, shoot} = app;
    const [name, other] = ['A4:C1:38:00:10:01', 'A4:C1:38:00:10:02'];
    await openHome(app, 'Single');
    const lamp = controlsOf(app, name);
    await lamp.isReady();
    // Nothing tells the app of the lost power; it finds out by the tap that follows.
    await page.evaluate(() => globalThis.simulator?.building.change(1, {isPowered: false}));
    await lamp.tap();
    await page.getByRole('button', {name: `${name}, Device offline`, exact: true}).waitFor();
    await lamp.untilShown(false, 100);
    await shoot('trouble-dead-lamp');
    await app.press('Group', 'tab');
    await controlsOf(app, 'Meeting room').tap();
    await see('Device offline');
    await shoot('trouble-dead-member');
    // The member that still has power must obey, and the group counts as on although one lamp is
    // silent.
    await untilShines(app, {[other]: [100, 100]});
    await controlsOf(app, 'Meeting room').untilShown(true, 100);
    await app.restart();
    await app.press('Single', 'tab');
    await page.getByRole('button', {name: `${name}, Device offline`, exact: true}).waitFor();
    await controlsOf(app, other).untilShown(true, 100);
  },
);

/** Runs before the page does. While `isFull` is set, the browser notes changes and has no room to carry them out. */
function fillUp() {
  // The browser's own method is kept, since the replacement below hands on to it whatever it lets
  // through.
  const put = IDBObjectStore.prototype.put;
  IDBObjectStore.prototype.put = function (value, key) {
    // Only the app's main store is full, and notes under "deviceChanges" still get in. The flag is
    // in localStorage, so it outlives a restart.
    if (localStorage.isFull && this.transaction.db.name === 'keyValueStore' && key !== 'deviceChanges') {
      throw new DOMException('The disk is full.', 'QuotaExceededError');
    }
    // The store must be passed on as "this"; the browser's method fails without it.
    return put.call(this, value, key);
  };
}

journey(
  'a network that was made on a full phone is there after a restart, and stays',
  {size: 'small', expectedErrors: /not stored|cannot be carried out/},
  async (app) => {
    const {page, press, see, shoot} = app;
    // Such a script runs from the next page load on, hence the restart right after it.
    await page.addInitScript(fillUp);
    await app.restart();
    await press('Serverless mode');
    await press('Confirm');
    await press('Device', 'tab');
    // All that came before must be on disk, so that only the new mesh meets the lack of room.
    await untilStored(page);
    await page.evaluate(() => Object.assign(localStorage, {isFull: 'yes'}));
    await press('Add mesh');
    await press('SAVE');
    await see('Claim device');
    await see('What you have changed is not stored yet');
    await shoot('trouble-full');
    await press('OK');
    // The name is read before the restart, to look for the very same network afterwards.
    const name = await page.getByRole('button', {name: /^Switch mesh/}).getAttribute('aria-label');

    // The disk is still full here, so the network can only come from the changes noted.
    await app.restart();
    await press('Device', 'tab');
    await page.getByRole('button', {name: String(name)}).waitFor();
    await page.evaluate(() => localStorage.removeItem('isFull'));
    // Now there is room to carry the changes out, and the network must survive that too.
    await app.restart();
    await press('Device', 'tab');
    await page.getByRole('button', {name: String(name)}).waitFor();
  },
);

/** A backup brings along what the app has stored, but not the key to it. */
const loseKey = () =>
  new Promise((resolve) => {
    // The promise waits for the deletion to succeed, so the restart cannot overtake it.
    indexedDB.deleteDatabase('keyStore').onsuccess = resolve;
  });

journey(
  'a phone that has lost the key to its networks says so, and where they can be had',
  {size: 'small'},
  async (app) => {
    const {page, press, see, shoot} = app;
    await press('Serverless mode');
    await press('Confirm');
    await press('Device', 'tab');
    await press('Add mesh');
    await press('SAVE');
    await see('Claim device');
    // The networks must be on disk before the key goes, or nothing unreadable would be left to
    // report.
    await untilStored(page);
    await page.evaluate(loseKey);
    await app.restart();
    const words = 'The networks stored here cannot be read on this phone';
    await see(words);
    await shoot('trouble-key');
    // The message must not be shown just once: it is expected after a second restart, and again in
    // serverless mode.
    await app.restart();
    await untilStored(page);
    await see(words);
    await press('Serverless mode');
    await press('Confirm');
    await press('Device', 'tab');
    await see(words);
    await shoot('trouble-key-local');
    // The lost key must not stop the phone from taking on a new mesh.
    await press('Add mesh');
    await press('SAVE');
    await see('Claim device');
  },
);
