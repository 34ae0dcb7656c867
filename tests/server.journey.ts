// What the user sees when something else answers than the server.

import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {journey} from './app';
import {controlsOf, macsOf, openHome, until, untilShines} from './home';

const {account} = site();
const FAILURES = /status of (403|500|511)/;

journey(
  'a group that is not switched goes back, and says why',
  {scenario: 'site', expectedErrors: FAILURES},
  async (app) => {
    const {page, cloud, see, shoot} = app;
    await openHome(app, 'Group', account);
    const {isReady, tap, shown, untilShown} = controlsOf(app, 'Entrance');
    await isReady();
    const endpoint = 'dispGroupScreenCTRL';
    // Each order serves one request, so the four taps below meet the four answers in this
    // sequence. The reasons further down must keep the same order.
    cloud.order({endpoint, answer: 'silent', times: 1});
    cloud.order({endpoint, answer: 'refuse', error: 'The gateway is being serviced.', times: 1});
    cloud.order({endpoint, answer: 'rubbish', times: 1});
    cloud.order({endpoint, answer: 'rubbish', status: 511, times: 1});
    const reasons = [
      'Network link error【404】',
      'The gateway is being serviced.',
      'Network link error',
      /^Network link error【511】 Welcome Your room number: Please read .{1,40}…$/,
    ];
    for (const [place, reason] of reasons.entries()) {
      await tap();
      // Only the silent answer leaves the request open long enough to catch the switch on and
      // still running.
      if (!place) expect(await shown()).toMatchObject({isOn: true, isRunning: true});
      await see(reason);
      // Each tap starts from off again, so this has to be reached before the next one; otherwise
      // that tap would switch the other way.
      await untilShown(false, 100);
    }
    await shoot('server-hotel');
    const toast = page.getByRole('alert').filter({hasText: '511'});
    await toast.click();
    await toast.waitFor({state: 'detached'});
  },
);

journey(
  'over Bluetooth lamps obey whatever the server does',
  {scenario: 'site', stored: {localPersistence: {forceBtDimming: true}}, expectedErrors: FAILURES},
  async (app) => {
    await openHome(app, 'Single', account);
    const {isReady, tap, untilShown} = controlsOf(app, 'Lamp 1');
    await isReady();
    const [mac] = macsOf(app, ['Lamp 1']);
    // The orders name neither an endpoint nor a number of times, so the last one is ended before
    // the next begins. The lamp goes on, off, on and off with the four answers.
    for (const [place, answer] of (['silent', 'refuse', 'rubbish', 'forbidden'] as const).entries()) {
      app.cloud.endOrders();
      app.cloud.order({answer});
      const isOn = place % 2 === 0;
      await tap();
      // Looks at the simulated lamp itself, as the control alone could show a wish that was never
      // carried out.
      await untilShines(app, {[mac]: [isOn ? 100 : 0]});
      await untilShown(isOn, 100);
    }
  },
);

journey('lamps are out of reach while their gateway has no power', {scenario: 'site'}, async (app) => {
  const {page, cloud, see, shoot} = app;
  await openHome(app, 'Group', account);
  const {isReady, tap, untilShown} = controlsOf(app, 'Entrance');
  await isReady();
  const [lamp] = macsOf(app, ['Entrance 1']);
  await tap();
  await untilShines(app, {[lamp]: [100]});
  await untilShown(true, 100);

  // The gateway is found by the network it shares with the lamp, and its power is then changed in
  // the building by its address.
  const ground = cloud.state.nodes.find(({macAddress}) => macAddress === lamp)?.networkId;
  const gateway = cloud.state.nodes.find(({type, networkId}) => type === 'gateway' && networkId === ground);
  const setPower = (isPowered: boolean) =>
    page.evaluate(
      ([mac, power]) => globalThis.simulator?.building.change(String(mac), {isPowered: Boolean(power)}),
      [gateway?.macAddress, isPowered],
    );
  // The text of the page runs together without blanks, so with all lamps in reach it contains
  // "All6Online6".
  const untilOnline = (count: number) =>
    page.waitForFunction((text) => document.body.textContent?.includes(text), `All6Online${count}`);
  await untilOnline(6);
  const {projectId = 0} = cloud.state.accounts.find(({email}) => email === account.email) ?? {};
  // The power is cut only once the cloud reports the project as heard, since the counts afterwards
  // have to change without a reload.
  await until(() => cloud.isHeard(projectId), true);
  await setPower(false);
  await untilOnline(0);
  await shoot('server-no-gateway');
  // This tap must change nothing: the group still shows on at 100.
  await tap();
  await see(/^Total gateways: 1, Online: 0, Offline: 1$/);
  await untilShown(true, 100);
  await setPower(true);
  await untilOnline(6);
  // Had the tap without power been kept for later, this one would switch the lamp on again instead
  // of off.
  await tap();
  await untilShines(app, {[lamp]: [0]});
});
