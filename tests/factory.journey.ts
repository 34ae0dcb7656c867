/*
 * Plays the factory pages of one edition: testing finished lamps, and writing and reading their
 * NFC tags. Codes and tags are put before the phone through the simulator in the page, the app is
 * worked by its buttons, and the outcome is read on the page or in the cloud's list of test
 * results. The journeys log in first and take the MACs of their lamps by name.
 */
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {enterLogin, macsOf, until} from './home';

const {account} = site();

const login = (app: App) => enterLogin(app, account);

/**
 * The code is shown before the scanner opens, so that it is there to be read at once.
 */
async function scan({page, press}: App, mac: string) {
  await page.evaluate((shown) => globalThis.simulator?.showCode(shown), mac);
  await press('Scan QR code');
}

const holdTo = ({page}: App, mac?: string) => page.evaluate((held) => globalThis.simulator?.holdTo(held), mac);

journey(
  'a finished lamp passes its test, and one that went into the wrong group fails',
  {scenario: 'site', edition: 'tvorenta'},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    await login(app);
    await press('Factory test device');
    const [good = '', bad = ''] = macsOf(app, ['Café 1', 'Café 2']);
    const serialOf = (mac: string) => mac.replaceAll(':', '');
    const test = async (mac: string) => {
      await scan(app, mac);
      // The label holds the last six digits of the serial: A4:C1:38:00:10:03 would be found by
      // 001003.
      await page.getByRole('checkbox', {name: new RegExp(serialOf(mac).slice(-6))}).click();
      await press('Start test');
    };
    await test(good);
    await see('Confirm pass test');
    await shoot('factory-pass');
    await press('Confirm pass test');
    await see('Uploaded');
    // Empties the groups in the lamp alone. The server still counts it as a member, so it no
    // longer reacts as the test expects.
    await page.evaluate((mac) => {
      const {membership} = globalThis.simulator?.building.device(mac) ?? {};
      if (membership) membership.groups = {};
    }, bad);
    await test(bad);
    await see('light state mismatch');
    await shoot('factory-fail');
    await until(
      async () => cloud.state.testResults,
      [
        {sn: serialOf(good), result: 'pass', testDetail: {error: ''}},
        {sn: serialOf(bad), result: 'fail', testDetail: {error: 'light state mismatch'}},
      ],
    );
  },
);

journey(
  'a lamp gets its tag in the factory, and tells by it which one it is',
  {scenario: 'site', edition: 'tvorenta'},
  async (app) => {
    const {press, see, shoot} = app;
    await login(app);
    await press('Factory write NFC');
    const [mac = ''] = macsOf(app, ['Café 1']);
    await scan(app, mac);
    await see('Please tap the device to write NFC');
    await shoot('factory-tag');
    await holdTo(app, mac);
    await see('Info writed');
    await shoot('factory-tag-written');
    // Takes the phone away from the lamp, so that holding it there again below is a new contact.
    await holdTo(app);
    await press('Back');
    await press('Inquiry device');
    await press('NFC');
    await holdTo(app, mac);
    await see(mac);
  },
);
