// Somebody near by sends whatever the phone can hear, and damage finds its way to the phone's own store.

import {type App, journey} from './app';
import {controlsOf, untilLinked, untilShines} from './home';
import {untilStored} from './stored';

/**
 * Fits numbers of one digit: 5 gives an address that ends in 05, while 10 would give three digits
 * in the last part.
 */
const macOf = (number: number) => `A4:C1:38:00:10:0${number}`;
/** The seventh is a sensor, which goes by another name. */
const MEMBERS = [1, 2, 3, 4, 5, 6, 7].map(macOf);
/**
 * The lamp with five channels, as the five levels checked below show.
 */
const LAMP = macOf(5);
/**
 * Each value is sent once in place of a whole advertisement and once in each field of one. The
 * last cannot be turned into a string: its toString is no function, so trying throws.
 */
const RUBBISH: unknown[] = [undefined, null, 5, 'x', {}, [], {toString: 1}];

/** Advertisements: members of the network as if they were new, a crowd, and what is no advertisement at all. */
const strangers = [
  ...MEMBERS.map((macAddress) => ({
    productUUID: 1,
    macAddress,
    deviceName: `BLE-LIGHT-01${macAddress.replaceAll(':', '').slice(-6)}`,
  })),
  ...Array.from({length: 500}, (_, i) => ({
    productUUID: 1,
    macAddress: `66:66:66:66:${`${Math.floor(i / 100)}`.padStart(2, '0')}:${`${i % 100}`.padStart(2, '0')}`,
    deviceName: `BLE-LIGHT-0166${i}${'x'.repeat(i * 10)}`,
  })),
  ...RUBBISH,
  ...RUBBISH.flatMap((value) => [
    {productUUID: 1, macAddress: value, deviceName: 'BLE-LIGHT-01666666'},
    {productUUID: 1, macAddress: '66:66:66:66:66:66', deviceName: value},
    {
      productUUID: 1,
      macAddress: '66:66:66:66:66:66',
      deviceName: 'BLE-LIGHT-01666666',
      version: value,
      dhmKey: value,
      meshAddress: value,
    },
  ]),
];

async function seeAllMembers({page, see}: App) {
  await see('〒0007');
  // The first six are buttons named by their address. The seventh was awaited above by the name it
  // goes by.
  for (const mac of MEMBERS.slice(0, -1)) {
    await page
      .getByRole('button', {name: new RegExp(mac)})
      .first()
      .waitFor();
  }
}

journey('whatever strangers send, the network keeps its lamps and their keys', {scenario: 'furnished'}, async (app) => {
  const {page, press, see, shoot} = app;
  await press('Device', 'tab');
  await seeAllMembers(app);
  await page.evaluate(
    (told) => Object.assign(globalThis.simulator?.building.state ?? {}, {strangers: told}),
    strangers,
  );
  // The strangers are put into the building before this page opens, so its search meets all of
  // them from the start.
  await press('Claim device');
  await page
    .getByRole('checkbox', {name: /66:66:66:66/})
    .first()
    .waitFor();
  await shoot('strangers-claim');

  const showCode = (code?: string) => page.evaluate((shown) => globalThis.simulator?.camera.show(shown), code);
  const openClaim = () => page.getByRole('button', {name: 'Claim device', exact: true}).last().click();
  // The first is no JSON at all. The second is well formed and names a lamp that is already a
  // member, so it has to be turned down for what it contains.
  for (const code of ['x'.repeat(500), '{"nodes":[{"m":"A4:C1:38:00:10:01","e":1e9}]}']) {
    await press('QR code');
    await showCode(code);
    await see('Invalid QR code');
    // The code is taken from the camera before the page opens again, or the next round would begin
    // with the old one in view.
    await showCode();
    await page.getByText('Invalid QR code').waitFor({state: 'hidden'});
    await openClaim();
  }
  await press('NFC');
  // Two tags of 1024 equal bytes, one all 0x00 and one all 0xff. The bytes are made in the page,
  // so only the number has to be handed over.
  for (const byte of [0x00, 0xff]) {
    const tag = {id: '0102030405060708', byte};
    await page.evaluate(
      ({id, byte}) => globalThis.simulator?.nfc.hold({id, bytes: new Uint8Array(1024).fill(byte)}),
      tag,
    );
    await see('Failed, please tap the device again');
  }
  // The tag is taken away before the dialog is left, so that it is not read again.
  await page.evaluate(() => globalThis.simulator?.nfc.hold(undefined));
  await page.getByRole('button', {name: 'Cancel', exact: true}).last().click();
  await press('Back');

  // As soon as the phone is in its mesh again, the lamps answer.
  await seeAllMembers(app);
  await shoot('strangers-gone');
  // From here on the app has to work with what it kept while the strangers were sending.
  await app.restart();
  await press('Single', 'tab');
  const lamp = controlsOf(app, LAMP);
  await lamp.isReady();
  await lamp.tap();
  await untilShines(app, {[LAMP]: [100, 100, 100, 100, 100]});
  // Only whoever has its key can take a lamp out of the network.
  await press('Device', 'tab');
  await press('Select');
  await press(new RegExp(LAMP), 'checkbox');
  await press('Delete');
  await page.getByRole('alertdialog').getByRole('button', {name: 'Delete'}).click();
  // Asks the simulated lamp, not the list: a lamp that is merely hidden from the list would still
  // have its membership.
  await page.waitForFunction((mac) => !globalThis.simulator?.building.device(mac).membership, LAMP);
});

journey(
  'a network whose record is damaged is named, with the ways to have it again',
  {scenario: 'furnished'},
  async (app) => {
    const {page, press, see, shoot} = app;
    await press('Device', 'tab');
    await seeAllMembers(app);
    // With the link it has stored the last for a while.
    await untilLinked(app, 1);
    // The damage must be the last write, as a record that the app stores afterwards would replace
    // it with a good one.
    await untilStored(page);
    await page.evaluate(
      () =>
        new Promise((resolve) => {
          const request = indexedDB.open('keyValueStore');
          request.onsuccess = () => {
            const change = request.result.transaction('entries', 'readwrite');
            // Puts a plain string where the record of the network belongs. Its key stays, so the
            // app still finds an entry there.
            change.objectStore('entries').put('damaged', 'deviceNdata1');
            // Waits for the whole transaction, since a reload after the request alone could come
            // before the change is kept.
            change.oncomplete = resolve;
          };
        }),
    );
    // The app read its record before the damage, so it has to start again to meet it.
    await page.reload();
    await page.getByRole('alertdialog', {name: 'Office: This network cannot be read on this phone'}).waitFor();
    await shoot('damaged-alert');
    await press('OK');
    // The same words must remain on the page after the alert is closed.
    await see('Office: This network cannot be read on this phone');
    await shoot('damaged-home');
  },
);
