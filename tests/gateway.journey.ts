/*
 * Claims a gateway with an account and sets up its Wi-Fi, Ethernet and server. The journeys work
 * the app's pages, then compare what these say with the gateway in the simulated building or with
 * the nodes in the cloud. `openSettings` does the login, the new network and the claim for two of
 * them; the journey with a code does these steps itself, as it has to change the gateway before
 * claiming it.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {until} from './home';
import {typeEverywhere} from './typing';

const {account} = site();
const GATEWAY = 'A4:C1:38:00:20:0A';

/**
 * Reads the gateway itself, not the page. Without a simulator all three fields are undefined, so a
 * comparison fails instead of throwing here.
 */
const gatewayOf = ({page}: App) =>
  page.evaluate((mac) => {
    const {server, uplinks} = globalThis.simulator?.building.device(mac) ?? {};
    return {server, wifi: uplinks?.WIFI, ethernet: uplinks?.ETH};
  }, GATEWAY);

/** Claims the gateway under a cloud login, and goes on to its settings. */
async function openSettings({page, press, see}: App) {
  await page.getByRole('textbox').first().fill(account.email);
  await page.locator('input[type=password]').fill(account.password);
  await page.getByRole('button', {name: /^(Login|Войти|Вход)/}).click();
  await press(/^(Device|Устройств.)$/, 'tab');
  await press(/^More$/);
  await press('Add mesh', 'menuitem');
  await press('SAVE');
  // Several buttons can bear this label; the last one is meant, here and in the claim by code.
  await page.getByRole('button', {name: 'Claim device', exact: true}).last().click();
  await page.getByRole('checkbox', {name: new RegExp(GATEWAY)}).click();
  await press('Confirm');
  await see(/^Gateway added successfully/);
  await press('Confirm');
  await see('Config ETH');
}

journey('a claimed gateway learns its server and joins the Wi-Fi', {scenario: 'fresh'}, async (app) => {
  const {page, press, see, shoot} = app;
  await openSettings(app);
  await see('Initializing gateway configure');
  await shoot('gateway-begins');
  await see('Success');
  await see('192.168.7.31 Connected');
  await shoot('gateway-settings');

  await press(/^Config WIFI/);
  // No network moves under the finger while the phone links again.
  const office = page.getByRole('button', {name: /^Vorenta Office/});
  // Measured while the link stands, to be compared when the notice is on the page.
  const before = await office.boundingBox();
  const setPower = (isPowered: boolean) =>
    page.evaluate(([mac, is]) => globalThis.simulator?.building.change(mac, {isPowered: is}), [
      GATEWAY,
      isPowered,
    ] as const);
  const notice = page.getByText('Reconnecting', {exact: true}).last();
  await setPower(false);
  await notice.waitFor();
  // A notice that pushed the list down by 40 would change y by 40, and a finger on its way would
  // meet another network.
  expect(await office.boundingBox()).toEqual(before);
  await setPower(true);
  // The link has to be back before a network is chosen, as the gateway must be reached for it.
  await notice.waitFor({state: 'detached'});
  await press(/^Vorenta Office/);
  await shoot('gateway-wifi');
  await page.getByRole('textbox', {name: 'Password'}).fill('darkness');
  await press('Save');
  await see('WIFI password error');
  await shoot('gateway-wifi-refused');
  await press('OK');
  // The refusal leaves the password field open, so the second try starts right there.
  await page.getByRole('textbox', {name: 'Password'}).fill('lighthouse');
  await press('Save');
  await see('Connected: Vorenta Office');
  await shoot('gateway-wifi-joined');
  await press('OK');
  await press('Back');
  await see('192.168.7.57 Connected');
  // Compares only these two fields; the gateway may hold more about its Wi-Fi.
  expect(await gatewayOf(app)).toMatchObject({wifi: {SSID: 'Vorenta Office', Passwd: 'lighthouse'}});

  await press(/^Config ETH/);
  await press('Config ETH', 'switch');
  // Off alone is not enough: while the switch is busy, the change is still on its way.
  await page.locator('[role=switch][aria-label="Config ETH"][aria-checked=false]:not([aria-busy])').waitFor();
  await shoot('gateway-ethernet-off');
  await press('Back');
  // With Ethernet off only the Wi-Fi address may remain. The pattern lets in zero-width spaces
  // between the digits.
  await until(() => page.getByText(/^[\d.\u200B]+ Connected$/).count(), 1);

  await press(/^Server domain/);
  const other = page.getByRole('radio').last();
  // The shown name contains zero-width spaces, which have to go before it is compared with the
  // server that the gateway reports.
  const domain = (await other.textContent())?.replaceAll('\u200B', '');
  await other.click();
  await see('Server domain setted');
  await shoot('gateway-domain');
  expect((await gatewayOf(app)).server).toBe(`https://${domain}`);

  await press('Back');
  await press(/^Online, /);
});

journey(
  'a gateway of another server is claimed by its code, and reports to this one',
  {scenario: 'fresh'},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    await page.getByRole('textbox').first().fill(account.email);
    await page.locator('input[type=password]').fill(account.password);
    await press('Login');
    await press('Device', 'tab');
    await press('More');
    await press('Add mesh', 'menuitem');
    await press('SAVE');
    // Done before the claim: the gateway must already belong to another server when the app first
    // meets it, and its code must be in view when the scanner opens.
    await page.evaluate((mac) => {
      globalThis.simulator?.building.change(mac, {server: 'https://old.example'});
      globalThis.simulator?.showCode(mac);
    }, GATEWAY);
    await page.getByRole('button', {name: 'Claim device', exact: true}).last().click();
    await press('QR code');
    await see('BLE-GATEWAY-00200A');
    await press('Claim');
    await see('Setting server domain');
    await shoot('gateway-moves');
    await page.getByText(/^Gateway added successfully/).waitFor({timeout: 90_000});
    expect((await gatewayOf(app)).server).toBe('https://cloud.vorenta.example');
    // Exactly one entry: moving to this server must not enter the gateway twice.
    expect(cloud.state.nodes.filter(({macAddress}) => macAddress === GATEWAY)).toHaveLength(1);
  },
);

journey(
  'a gateway gets an address of its own by the keyboard of a small phone',
  {scenario: 'fresh', size: 'small'},
  async (app) => {
    const {press, see} = app;
    await openSettings(app);
    await see('192.168.7.31 Connected');
    await press(/^Config ETH/);
    // Turns the automatic assignment off, which leaves the address to be typed by hand.
    await press('Automatic IP assignment', 'switch');
    expect(await typeEverywhere(app, 'ConfigEth')).toBeGreaterThan(3);
  },
);
