import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {macsOf} from './home';

const {account} = site();

async function login({page, press}: App) {
  await page.getByRole('textbox', {name: 'Email address'}).fill(account.email);
  await page.getByRole('textbox', {name: 'Password'}).fill(account.password);
  await press('Login');
}

journey('a lamp is updated from its page, and shows its new version', {scenario: 'site'}, async (app) => {
  const {page, press, see, shoot} = app;
  await login(app);
  await press('Device', 'tab');
  await page.getByRole('button', {name: /^QM_.*Café 1/}).click();
  await press('Device');
  await press('Upgrade', 'menuitem');
  await see('0.2.1.0(Can upgrade) -->');
  await shoot('update-offer');
  await press('Start OTA');
  await see(/LIGHT_PROXY V0.2.1.0-V0.2.3.0: 5\d%/);
  await shoot('update-run');
  await see('OTA successful');
  await shoot('update-done');
  await press('Cancel');
  await page.getByText('0.2.3.0').nth(1).waitFor();
  const [mac = ''] = macsOf(app, ['Café 1']);
  await page.waitForFunction(
    (lamp) => globalThis.simulator?.building.device(lamp).images?.LIGHT_PROXY === '0.2.3.0',
    mac,
  );
});
