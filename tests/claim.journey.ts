import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {enterLogin, untilLinked} from './home';

const {account} = site();

const macOf = (number: number) => `A4:C1:38:00:20:0${number}`;
const LISTED = [1, 2, 3, 4, 5].map(macOf);
const CODED = macOf(6);
const TAPPED = macOf(8);
const GATEWAY = 'A4:C1:38:00:20:0A';
const ALL = [...LISTED, CODED, TAPPED];

const openClaim = ({page}: App) => page.getByRole('button', {name: 'Claim device', exact: true}).last().click();

const showCode = ({page}: App, mac?: string) => page.evaluate((shown) => globalThis.simulator?.showCode(shown), mac);
const holdTo = ({page}: App, mac?: string) => page.evaluate((held) => globalThis.simulator?.holdTo(held), mac);

const members = ({page}: App) =>
  page.evaluate(() =>
    (globalThis.simulator?.building.state.devices ?? []).flatMap(({mac, membership}) =>
      membership ? {mac, netKey: membership.netKey, address: membership.address, elements: membership.elementCnt} : [],
    ),
  );

const areMembers = (macs: readonly string[]) => {
  const joined = globalThis.simulator?.building.state.devices.filter(({membership}) => membership) ?? [];
  return joined.length === macs.length && joined.every(({mac}) => macs.includes(mac));
};

/** Waits until these devices and no others are in a mesh, which is the same for all, and at addresses of their own. */
async function expectMembers(app: App, macs: readonly string[]) {
  await app.page.waitForFunction(areMembers, macs);
  const joined = await members(app);
  expect(new Set(joined.map(({netKey}) => netKey)).size).toBe(1);
  const addresses = joined.flatMap(({address, elements}) => Array.from({length: elements}, (_, i) => address + i));
  expect(new Set(addresses).size).toBe(addresses.length);
}

/** Ticks them in the list of what is in reach, which stays open. */
async function claimByList({page, press}: App, macs: readonly string[]) {
  for (const mac of macs) await page.getByRole('checkbox', {name: new RegExp(mac)}).click();
  await press('Confirm');
}

async function claimByCode(app: App, mac: string) {
  const {page, press, see} = app;
  await press('QR code');
  await page.evaluate(() => globalThis.simulator?.camera.show('https://example.org'));
  await see('Invalid QR code');
  await showCode(app);
  await openClaim(app);
  await press('QR code');
  await showCode(app, mac);
  await press('Claim');
  await app.shoot('claim-code');
  await app.see('Claim successfully');
  await showCode(app);
}

async function claimByTag(app: App, mac: string) {
  const {page, press, see} = app;
  await openClaim(app);
  await press('NFC');
  await see('Please bring the back of your phone closer to the device');
  await page.evaluate(() => globalThis.simulator?.nfc.hold({id: '0102030405060708', bytes: new Uint8Array(1024)}));
  await see('Failed, please tap the device again');
  await app.shoot('claim-foreign-tag');
  await holdTo(app, mac);
  await expectMembers(app, ALL);
  await see('Claim successfully');
  await holdTo(app);
  await page.getByRole('button', {name: 'Cancel', exact: true}).last().click();
  await press('Back');
}

async function claimInAllWays(app: App) {
  await openClaim(app);
  await claimByList(app, LISTED);
  await app.see('Claiming, please wait a moment');
  await app.shoot('claim-run');
  await app.see('Claim successfully');
  await expectMembers(app, LISTED);
  await claimByCode(app, CODED);
  await expectMembers(app, [...LISTED, CODED]);
  await claimByTag(app, TAPPED);
  await app.see('7');
  await app.shoot('claim-done');
}

journey('lamps are claimed by list, code and tag without an account', {scenario: 'fresh'}, async (app) => {
  const {press} = app;
  await press('Serverless mode');
  await press('Confirm');
  await press('Device', 'tab');
  await press('Add mesh');
  await press('SAVE');
  await claimInAllWays(app);
});

journey('the server knows whatever is claimed with an account', {scenario: 'fresh', size: 'small'}, async (app) => {
  const {press, see} = app;
  await enterLogin(app, account);
  await press('Device', 'tab');
  await press('More');
  await press('Add mesh', 'menuitem');
  await press('SAVE');
  await claimInAllWays(app);

  await openClaim(app);
  await claimByList(app, [GATEWAY]);
  await see(/^Gateway added successfully/);
  await app.shoot('claim-gateway');
  await press('Confirm');
  await see('Gateway setting');
  await app.shoot('claim-gateway-setting');
  const joined = (await members(app)).map(({mac, address}) => [mac, address]).sort();
  const {nodes} = app.cloud.state;
  const registered = nodes.filter(({macAddress}) => [...ALL, GATEWAY].includes(macAddress));
  expect(registered.map(({macAddress, address}) => [macAddress, address]).sort()).toEqual(joined);
});

journey('whoever opens "Claim device" at once finds what is there', {scenario: 'furnished'}, async ({page, press}) => {
  await press('Device', 'tab');
  // No finger is as quick; the phone is still on its way into its mesh.
  const button = page.getByRole('button', {name: 'Claim device', exact: true}).last();
  await button.waitFor();
  // A button hears nothing in the moment in which it is drawn.
  await page.waitForTimeout(50);
  await button.dispatchEvent('click');
  await page
    .getByRole('checkbox', {name: /^QM_T7/})
    .first()
    .waitFor();
});

journey('a lamp that was released joins again', {scenario: 'furnished'}, async (app) => {
  const {press, page, see} = app;
  await press('Device', 'tab');
  const [{mac, address}, ...others] = await members(app);
  // Until the phone is in the mesh again, lamps are only forgotten.
  await untilLinked(app, address);
  await press('Select');
  await press(new RegExp(mac), 'checkbox');
  await press('Delete');
  await page.getByRole('alertdialog').getByRole('button', {name: 'Delete'}).click();
  await expectMembers(
    app,
    others.map((member) => member.mac),
  );
  await openClaim(app);
  await claimByList(app, [mac]);
  await see('Modify name');
  const again = (await members(app)).find((member) => member.mac === mac);
  expect(again?.address).toBeGreaterThan(address);
});
