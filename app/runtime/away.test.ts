// Somebody takes the phone out of the pocket, presses, and puts it back.

import {expect, test, vi} from 'vitest';
import {createPhoneStack} from '../../simulator/radio/phoneStack';
import {VorentaController} from '../cloud/vorenta';
import {isKnownOn} from '../common/onlineQueries';
import {editionOf} from '../configs/editions';
import {buildWith} from '../configs/testBuild';
import {takeRadio} from '../mesh/holdRadio';
import {fakePhone} from '../store/storage/fakePhone';
import {debounced} from '../utils/debounced';
import {sleepMs} from '../utils/timing';
import {startClaiming} from './claims/testClaims';
import {createResetAndClaim} from './resets/resetAndClaim';
import {pass, type RunningApp, startApp} from './testPhone';
import {letTimersStandStill} from './testStandstill';

type App = Pick<RunningApp, 'building' | 'home' | 'mesh' | 'node'>;

const move = ({building}: App, isInReach: boolean) => {
  for (const {mac} of building.state.devices) building.change(mac, {isInReach});
};
/**
 * 100 seconds out of reach cost the phone its link. No time passes after the return, so the
 * caller's press comes before there is a new one.
 */
async function walkAwayAndBack(app: App) {
  move(app, false);
  await pass(100_000);
  move(app, true);
}
const pressLamp = (app: App) => VorentaController.changeNodePower({...app.home(), node: {...app.node(1), o: 1}});
/** It waits for the next one. */
const pressStep = (app: App) => debounced(() => void pressLamp(app), {quietMs: 500})();
const pressGroup = (app: App) =>
  VorentaController.changeGroupPower({...app.home(), group: {...app.mesh().b_screen_groups[1], onOff: 1}});

// Each row names what is pressed and what the phone goes through before. The last one lets no time
// pass, so that the press falls into the start itself.
test.each([
  ['linked', pressLamp, () => pass(12_000)],
  ['linked, by a step of the slider', pressStep, () => pass(12_000)],
  ['without a link', pressLamp, walkAwayAndBack],
  ['without a link, for a group', pressGroup, walkAwayAndBack],
  ['that has just started', pressLamp, () => undefined],
])('a press reaches the lamps from a phone %s, though another app is in front at once', async (_, press, live) => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  letTimersStandStill();
  await live(app);
  // Not awaited, so the app is left while the press is still on its way.
  void press(app);
  app.go('background');
  await pass(15_000);
  expect(app.building.device(1).isOn).toBe(true);
  // Others may want the lamp that the phone was linked to.
  await pass(20_000);
  // 15 and 20 seconds make 35, which is past the 30 for which away.ts keeps a link.
  expect(app.device().connected).toBe(false);
});

test('a page that claims keeps no lamp for itself while another app is in front', async () => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  letTimersStandStill();
  await pass(12_000);
  // Which lamp holds the link is not settled by the test, so it is looked up by the address that
  // the store names.
  const {mac} = app.building.device(app.device().connectMeshAddress ?? 0);
  const isLinked = () => app.stack.central.isConnected(mac);
  // Only the radio is taken and no claim is started, so closeLink finds nothing under way that
  // would spare the link.
  const page = takeRadio({actions: app.actions, driver: app.driver(), newcomer: ''});
  await pass(1000);
  // The link has to stand while the page is open, or its absence later would prove nothing.
  expect(await isLinked()).toBe(true);
  app.go('background');
  await pass(60_000);
  expect(await isLinked()).toBe(false);
  page.giveBack();
});

const dimGroup = (app: App) =>
  VorentaController.changeGroupBrightness({
    ...app.home(),
    group: {...app.mesh().b_screen_groups[1], onOff: 1, level: 30},
  });

// The number is the time between the loss of the lamps and the press: with 0 the phone has not
// noticed yet, after 20 seconds the link is gone.
test.each([
  ['the link is thought alive', pressLamp, 0],
  ['the link is thought alive, for a group', dimGroup, 0],
  ['there is no link', pressLamp, 20_000],
])(
  'a press that no lamp hears is told of when the app is back, and the control shows the truth: %s',
  async (_, press, ms) => {
    const app = await startApp('furnished', {stackIn: createPhoneStack});
    letTimersStandStill();
    await pass(12_000);
    const shows = () => [
      app.mesh().b_screen_groups[1].level,
      ...[1, 2, 3].flatMap((address) => [app.node(address).l, isKnownOn(app.node(address), app.online(address))]),
    ];
    // Taken while all is well, so the comparison at the end fails if the press leaves a trace in
    // what is shown.
    const before = shows();
    move(app, false);
    await pass(ms);
    void press(app);
    await pass(300);
    app.go('background');
    await pass(60_000);
    // Counts what was told before the return, so that the slice holds only what comes with it:
    // exactly one message.
    const told = app.shown.length;
    app.go('active');
    await pass(100);
    expect(app.shown.slice(told)).toMatchObject([{text2: 'Not yet connected, can be retried later'}]);
    expect(app.shown[told].text1).toContain(app.node(1).n);
    expect(shows()).toEqual(before);
  },
);

test('a press that waited for a link is forgotten when the phone has slept meanwhile', async () => {
  const app = await startApp();
  move(app, false);
  await pass(40_000);
  void pressLamp(app);
  await pass(1000);
  app.go('background');
  // Only the time of day jumps, as when a phone sleeps. uptime counts such a jump, so on the
  // return more than KEEP_LINK_MS have passed, and closeLink forgets the waiting order.
  vi.setSystemTime(Date.now() + 600_000);
  move(app, true);
  app.go('active');
  await pass(12_000);
  // Without this check, a lamp that stayed dark for want of a link would pass as well.
  expect(app.device().connected).toBe(true);
  expect(app.building.device(1).isOn).toBe(false);
});

test('the next start knows which lamps were on, until they tell', async () => {
  const app = await startApp();
  await pass(12_000);
  app.building.change(2, {isOn: true});
  app.go('active');
  await pass(3000);
  // With nothing awaited, rest notes the states after one look of 250 ms, so the second that
  // follows is enough before the end.
  app.go('background');
  await pass(1000);
  app.end();
  const after = await startApp('furnished', {state: app.building.snapshot(), storage: app.storage});
  expect([1, 2].map((address) => isKnownOn(after.node(address), after.online(address)))).toEqual([false, true]);
  // What was noted holds only until the lamps answer: this one goes off, and the app has to follow
  // it once linked.
  after.building.change(2, {isOn: false});
  await pass(12_000);
  expect(isKnownOn(after.node(2), after.online(2))).toBe(false);
});

test('the next start knows which light strings were on', async () => {
  buildWith(editionOf('orvik'));
  const {actions, node, go, end, storage} = await startApp('strings');
  // The report is put straight into the store, without a string that sends it.
  actions.addMeshNodesOnline([{macAddress: node(2).m, isOn: true}]);
  go('background');
  await pass(1000);
  end();
  const after = await startApp('strings', {storage});
  expect([1, 2].map((address) => after.node(address).wasOn)).toEqual([undefined, true]);
});

test('a claim goes on though the user looks at another app for a minute', async () => {
  const app = await startClaiming();
  letTimersStandStill();
  const mac = 'A4:C1:38:00:10:10';
  const own = {...app.context, mac, btMac: mac, autoGatewaySetServerDomain: false};
  const page = createResetAndClaim({...own, serverAddress: () => '', told: () => undefined});
  await pass(12_000);
  const ended = page.run();
  // After one second the claim is under way. The minute that follows is longer than the 30 seconds
  // that an idle link is kept.
  await pass(1000);
  app.go('background');
  await pass(60_000);
  app.go('active');
  // Checked before ended is awaited and with no time passed since the return, so the device must
  // have joined while the app was in the background.
  expect(app.building.device(mac).membership).toBeDefined();
  expect(await ended).toEqual({result: 'done'});
  page.close();
});

test('an edit is stored though the phone is slow and the app is ended from behind another one', async () => {
  const phone = fakePhone();
  let isSlow = false;
  // isSlow is read when before runs, so the app can start quickly and find the phone slow later.
  const storage = {...phone, start: () => phone.start({before: () => isSlow && sleepMs(2000)})};
  const app = await startApp('furnished', {storage});
  letTimersStandStill();
  await pass(20_000);
  isSlow = true;
  app.actions.saveMeshNode({m: app.node(1).m, n: 'Desk'});
  // Follows the edit at once, so the slow storing has to be finished from the background.
  app.go('background');
  await pass(60_000);
  app.end();
  // Starts from the same phone without the delay, so it reads what the ended app really stored.
  expect((await startApp('furnished', {storage: phone})).node(1).n).toBe('Desk');
});
