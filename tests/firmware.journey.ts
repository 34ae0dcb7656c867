/*
 * Updates the firmware of lamps and light strings and checks what the app shows against what the
 * simulated devices hold. Lamps get versions from a store on the network, strings get an image
 * from a picked file. The journeys break something on the way, such as the internet, the power or
 * a device's consent, then mend it and try again. Order counts: a fault is set before or during
 * the run it should hit, and is lifted before the retry.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {enterLogin, macsOf, until} from './home';
import {outOfReach} from './outOfReach';
import {uncover} from './routes';

const {account} = site();

/** A device is woken, takes its image, starts again and is woken once more; a busy machine is slow. */
const RUN_MS = 90_000;

const login = (app: App) => enterLogin(app, account);

/**
 * The wait for the chooser starts before the press that opens it, otherwise the event could pass
 * unheard. The image is built in memory, so no file has to lie on the disk.
 */
async function pickFirmware({page, press, see}: App) {
  const chooser = page.waitForEvent('filechooser');
  await press('Any ver');
  const image = Buffer.from([0x26, 0x80, 0, 0, 0x37, 0x31, 0, 0]);
  await (await chooser).setFiles({name: 'string.bin', mimeType: 'application/octet-stream', buffer: image});
  await see('New version found, update now');
}

/** The store of images, which has an address of its own. */
const STORE = /^http:\/\/firmware\./;

/**
 * The aborted requests to the store leave this error in the browser, so the journey announces it.
 */
const inCellar = {scenario: 'site', expectedErrors: /ERR_INTERNET_DISCONNECTED/};

journey(
  'a lamp is updated from its page once the internet is back, and shows its new version',
  inCellar,
  async (app) => {
    const {page, press, see, shoot} = app;
    // Set before the login, so that no early request gets through. Only the store is cut off; the
    // login still reaches the cloud.
    await page.route(STORE, (route) => route.abort('internetdisconnected'));
    await login(app);
    await press('Device', 'tab');
    await page.getByRole('button', {name: /^QM_.*Café 1/}).click();
    await press('More');
    await press('Upgrade', 'menuitem');
    await see('Can not get versions from server, please check the network of your phone');
    // Without an answer from the store no version may be called the latest.
    expect(await page.getByText(/Latest/).count()).toBe(0);
    await shoot('update-no-internet');
    await page.unroute(STORE);
    // The page does not have to be left: once the store can be reached, this asks for the versions
    // again.
    await press('Refresh');
    await see('0.2.1.0(Can upgrade) -->');
    await shoot('update-offer');
    await press('Start OTA');
    await see(/LIGHT_PROXY V0.2.1.0-V0.2.3.0: \d+%/);
    await shoot('update-run');
    await page.getByText('OTA successful').waitFor({timeout: RUN_MS});
    await shoot('update-done');
    await press('Cancel');
    // The second match is awaited, so the version has to stand in two places; a single one does
    // not do.
    await page.getByText('0.2.3.0').nth(1).waitFor();
    const [mac = ''] = macsOf(app, ['Café 1']);
    // The page has shown the new version; this makes sure that the lamp holds the image too.
    await page.waitForFunction(
      (lamp) => globalThis.simulator?.building.device(lamp).images?.LIGHT_PROXY === '0.2.3.0',
      mac,
    );

    // Nor need anybody wait until the lamp has started again.
    await press('Back');
    await page.getByRole('button', {name: /^QM_.*Café 2/}).click();
    await press('More');
    await press('Upgrade', 'menuitem');
    await press('Start OTA');
    // Matches as soon as the transfer has ended. The new version has to show after Cancel, without
    // waiting for the success message as above.
    await page.getByText(/^OTA end/).waitFor({timeout: RUN_MS});
    await press('Cancel');
    await page.getByText('0.2.3.0').nth(1).waitFor();
  },
);

journey(
  'two lamps are updated by their codes; the one that lost its power half way comes next',
  {scenario: 'site', edition: 'tvorenta'},
  async (app) => {
    const {page, press, see, shoot} = app;
    await login(app);
    await press('Update firmware');
    await see('Scan device’s QR code');
    await shoot('updates-empty');
    const [first = '', second = ''] = macsOf(app, ['Café 1', 'Café 2']);
    for (const mac of [first, second]) {
      await press('Scan QR code');
      await page.evaluate((shown) => globalThis.simulator?.showCode(shown), mac);
      await page.getByRole('checkbox', {name: new RegExp(mac.replaceAll(':', '').slice(-6))}).waitFor();
      // The next code is shown only when this lamp has its row and the update could start; a code
      // that is swapped too early might be missed.
      await page.getByRole('button', {name: 'Start OTA', exact: true}).and(page.locator(':enabled')).waitFor();
    }
    await press('Get version');
    await until(() => page.getByText('0.2.1.0(Can upgrade) -->').count(), 2);
    await shoot('updates-versions');
    // Four versions stand there in the end, two for each lamp, so places 0 and 2 are the first
    // choice of either lamp. The other two are left as they are.
    for (const place of [0, 2]) {
      await page.getByRole('button', {name: 'Select version'}).nth(place).click();
      await press('0.2.3.0');
    }
    await press('Start OTA');
    await press('Delta OTA');
    // `evaluate` carries a single argument into the page, hence the pair; `as const` keeps the
    // text and the boolean apart in its type.
    const change = (mac: string, isPowered: boolean) =>
      page.evaluate(([lamp, power]) => globalThis.simulator?.building.change(lamp, {isPowered: power}), [
        mac,
        isPowered,
      ] as const);
    const tick = (mac: string) => page.getByRole('checkbox', {name: new RegExp(mac.replaceAll(':', '').slice(-6))});
    // The first one starts again while the second one gets its image.
    await page.getByText(/^OTA end, device is rebooting/).waitFor({timeout: RUN_MS});
    // Matches 30 to 99 %, so the power goes while the image of the second lamp is well under way.
    await see(/LIGHT_PROXY V0.2.1.0-V0.2.3.0: [3-9]\d%/);
    await shoot('updates-run');
    await change(second, false);
    await see('OTA failed, please try again near the device');
    // A lamp that is done loses its tick. So the retry takes the second one alone and counts 1 /
    // 1, where this run counts 1 / 2.
    await tick(first)
      .and(page.getByRole('checkbox', {checked: false}))
      .waitFor({timeout: RUN_MS});
    await see('OTA successful: 1 / 2');
    await shoot('updates-failed');
    const upright = page.viewportSize();
    // Turns the phone on its side. The layout follows a little later, so the list of controls out
    // of reach is asked for until it is empty.
    await page.setViewportSize({width: 640, height: 360});
    await until(() => outOfReach(page), []);
    await shoot('updates-failed-lying');
    if (upright) await page.setViewportSize(upright);
    await change(second, true);
    await press('Try again');
    await see('OTA successful: 1 / 1', RUN_MS);
    await until(() => page.getByText('0.2.3.0(Latest) -->').count(), 4);
    await shoot('updates-done');
  },
);

journey('light strings from the factory get new firmware, and each tells how it went', {}, async (app) => {
  const {page, press, see, shoot} = app;
  const macs = ['02', '03', '04'].map((last) => `A4:C1:38:00:72:${last}`);
  // Only the query is replaced, the address of the running app stays. The query picks another
  // scenario and edition than the journey began with.
  await page.goto(new URL('?gallery=routes&scenario=newStrings&edition=orvik&stack=chip', page.url()).href);
  await press('FactoryMode');
  await until(() => page.getByText(/^#\d+ A4:/).count(), 3);
  await shoot('factory-mode');
  await press('Device version update');
  await uncover(app);
  await pickFirmware(app);
  await press('Select all', 'checkbox');
  // The second string refuses its image until `endFaults` is called, so this run ends with two
  // successes and one failure.
  await page.evaluate((mac) => globalThis.simulator?.building.order({kind: 'refused', of: 'firmware', mac}), macs[1]);
  await press('New version found, update now');
  await see(/^ [1-9]\d?%$/);
  await shoot('factory-update-run');
  await page.getByText('Some update failed').waitFor({timeout: RUN_MS});
  await until(() => page.getByText(/success$/).count(), 2);
  await until(() => page.getByText(/failure$/).count(), 1);
  await until(() => page.getByText('71', {exact: true}).count(), 2);
  await shoot('factory-update-failed');
  await page.evaluate(() => globalThis.simulator?.building.endFaults());
  // Nothing is ticked again: the string that failed is still chosen.
  await press('New version found, update now');
  await see(/^ [1-9]\d?%$/);
  // The two strings that were done before keep their mark while the third one gets its image.
  await until(() => page.getByText(/success$/).count(), 2);
  await page.getByText('Update successfully').waitFor({timeout: RUN_MS});
  await until(() => page.getByText('71', {exact: true}).count(), 3);
});

journey('ten light strings get the firmware of a picked file, but for two without power', {}, async (app) => {
  const {page, press, see, shoot} = app;
  // Counts in hexadecimal, as MACs do: index 0 gives an ending of 01, index 9 gives 0A.
  const strings = Array.from(
    {length: 10},
    (_, index) => `A4:C1:38:00:51:${(index + 1).toString(16).padStart(2, '0').toUpperCase()}`,
  );
  // The fourth and the fifth string, which end in 04 and 05.
  const dead = strings.slice(3, 5);
  await page.goto(new URL('?gallery=routes&scenario=tenStrings&edition=orvik&stack=chip', page.url()).href);
  await press('DeviceVersionUpdate');
  await uncover(app);
  await see('Upgrade');
  await shoot('mesh-update');
  await pickFirmware(app);
  await shoot('mesh-update-file');
  await press('Select all', 'checkbox');
  const power = (isPowered: boolean) =>
    page.evaluate(
      ([macs, on]) => {
        for (const mac of macs) globalThis.simulator?.building.change(mac, {isPowered: on});
      },
      [dead, isPowered] as const,
    );
  // Cut off only after all have been ticked, so the app sets out to update ten and two of them do
  // not answer.
  await power(false);
  await press('New version found, update now');
  await see(/^Waiting, \d+%|^Waiting.* \d+%$/);
  await shoot('mesh-update-run');
  await page.getByText('Some update failed').waitFor({timeout: RUN_MS});
  await shoot('mesh-update-failed');
  // Keeps the order of `strings`, so the result can be compared place by place with a list made
  // from it.
  const versions = () =>
    page.evaluate((macs) => macs.map((mac) => globalThis.simulator?.building.device(mac).version), strings);
  await until(
    versions,
    strings.map((mac) => (dead.includes(mac) ? '60' : '71')),
  );
  const ticked = page.getByRole('checkbox', {checked: true});
  // Just the strings that failed stay ticked, so the next press goes to these two once they have
  // power again.
  await until(() => ticked.count(), dead.length);
  await power(true);
  await press('New version found, update now');
  await page.getByText('Update successfully').waitFor({timeout: RUN_MS});
  await until(
    versions,
    strings.map(() => '71'),
  );
});
