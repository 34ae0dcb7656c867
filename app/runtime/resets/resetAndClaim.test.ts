/*
 * Runs the page that resets a device and claims it, against a simulated building and cloud. Tests
 * open a page with openPage(), order a fault in the building or a refusal of the server, and start
 * run(). They then compare three views that must agree: the records of the app, the membership
 * that the device holds, and the nodes the server knows. Closing the page matters, as it ends the
 * test's use of the radio before another page opens. Ends of the app, closed pages and logouts in
 * the middle of a claim are played too.
 */
import {expect, test, vi} from 'vitest';
import type {Fault} from '../../../simulator/building/building';
import {createBleCentral} from '../../../simulator/building/doors/bleCentral';
import {flexModule, gateway} from '../../../simulator/building/furniture';
import {createMaintenance} from '../../../simulator/building/maintenance';
import {createRadio} from '../../../simulator/radio';
import {meshOpcodes} from '../../mesh/opcodes';
import {provide} from '../../platform/backing';
import {uptime} from '../../platform/uptime';
import {endLogin} from '../../shell/endLogin';
import {type Claiming, endProcess, expectAllKnown, startClaiming} from '../claims/testClaims';
import {openSite} from '../claims/testSite';
import {pass} from '../testPhone';
import {createResetAndClaim, type ResetAndClaimOptions, type ResetOutcome} from './resetAndClaim';

const LAMP = 'A4:C1:38:00:10:10';

/**
 * Opens the page for LAMP unless a test names another device. An explicit undefined in more counts
 * as well, since the spread copies it over the default.
 */
async function openPage({context}: Pick<Claiming, 'context'>, more: Partial<ResetAndClaimOptions> = {}) {
  const told: string[] = [];
  const page = createResetAndClaim({
    ...context,
    mac: LAMP,
    btMac: LAMP,
    autoGatewaySetServerDomain: true,
    serverAddress: () => 'https://cloud.example:8080',
    told: (_, text) => text && told.push(text),
    ...more,
  });
  // The device may be the one that the phone is linked to, which is left alone first.
  await pass(12_000);
  const run = async () => {
    let outcome: ResetOutcome | undefined;
    // Not awaited, because the loop below has to let time go by for the run to get on.
    page.run().then((result) => {
      outcome = result;
    });
    // Stops after 120 s at the latest. The outcome is then undefined, which matches none of the
    // expected results.
    for (let seconds = 0; !outcome && seconds < 120; seconds++) await pass(1000);
    return outcome;
  };
  return {page, told, run};
}

const TRY_AGAIN = 'Add failed, please try again near the device';
const TIMEOUT = 'Timeout, please try again';
const NO_RESET = 'Reset device timeout, please close current dialog then try again';

// The kinds of fault differ in what the device does, and the texts in what the user can do. For
// FactoryReset an answer that is 7.5 s late ends like none at all, whereas a plain refusal asks
// the user to try again near the device.
test.each<[Omit<Fault, 'mac'>, string]>([
  [{kind: 'refused', of: 'connect', times: 2}, expect.stringMatching(/^The device accepts no connection/)],
  [{kind: 'lost', of: 'FactoryReset'}, NO_RESET],
  [{kind: 'unanswered', of: 'FactoryReset'}, NO_RESET],
  [{kind: 'late', of: 'FactoryReset', ms: 7500}, NO_RESET],
  [{kind: 'refused', of: 'FactoryReset'}, TRY_AGAIN],
  [{kind: 'refused', of: 'claim'}, TRY_AGAIN],
  [{kind: 'lost', of: 'claim'}, TIMEOUT],
  [{kind: 'unanswered', of: 'claim'}, TIMEOUT],
])('after %j the user knows why, and the next run finishes', async (fault, text) => {
  const app = await startClaiming();
  const {page, run} = await openPage(app);
  app.building.order({...fault, mac: LAMP});
  expect(await run()).toEqual({result: 'failed', text});
  // A failed run must leave no record behind, even where the answer to the claim was missing and
  // the lamp may have joined.
  expect(app.mesh().b_virtual_screens.some(({m}) => m === LAMP)).toBe(false);
  page.close();

  // The next page starts without the fault and has to cope with whatever state the first run left
  // in the lamp.
  app.building.endFaults();
  const again = await openPage(app);
  expect(await again.run()).toEqual({result: 'done'});
  again.page.close();
  // Lets work that is already due finish, before the radio is expected to be free.
  await pass(0);
  expect(app.device().meshConfiging).toBe(false);
  expectAllKnown(app);
});

// An unanswered reset was carried out and only the answer is missing, so it counts as done. A lost
// one never took effect, so the lamp is still a member and the run has failed.
test.each([
  ['unanswered', 'done'],
  ['lost', 'failed'],
] as const)('a reset of a member that is %s is %s, and the list says the same', async (kind, result) => {
  const app = await startClaiming();
  const {serverOf} = createRadio(app.building);
  // The replacement has to be in place before the page opens and looks for devices.
  provide({bleCentral: createBleCentral(app.building, (each) => createMaintenance(app.building, each), serverOf)});
  const {m: mac} = app.mesh().b_virtual_screens[3];
  // The device is given by its mesh MAC alone, as for a member that is on record.
  const {page, run} = await openPage(app, {mac, btMac: undefined});
  app.building.order({kind, of: 'FactoryReset', mac});
  expect(await run()).toMatchObject({result});
  const isListed = app.mesh().b_virtual_screens.some(({m}) => m === mac);
  // Both values are true after a failure and both false after success: list and lamp must not part
  // ways.
  expect([isListed, !!app.building.device(mac).membership]).toEqual(Array(2).fill(result === 'failed'));
  page.close();
});

const INQUIRE = 'Inquire device on server timeout';

// The step of the server that fails decides the text: a refusal shows what the server said or
// which step it was, an expired login says so, and silence ends in a timeout.
test.each([
  ['check', 'refused', 'no check'],
  ['check', 'forbidden', 'Login expired, please login again'],
  ['check', 'silent', INQUIRE],
  ['nodeAddress', 'refused', 'Can not request node address'],
  ['addNode', 'refused', 'no addNode'],
  ['addNode', 'silent', 'Add device on server failed, please try again'],
  ['addNode', 'forbidden', 'Login expired, please login again'],
] as const)('with a server whose "%s" is %s, the lamp stays out until the next run', async (work, refusal, text) => {
  const app = await startClaiming({isCloudLogin: true});
  const {page, run} = await openPage(app);
  app.cloud.refusals.set(work, refusal);
  expect(await run()).toEqual({result: 'failed', text});
  // Holds for addNode too: where the server does not take the lamp, it is released again.
  expect(app.building.device(LAMP).membership).toBeUndefined();
  expectAllKnown(app);
  app.cloud.refusals.clear();
  // It starts again when it has been released.
  await pass(4000);
  expect(await run()).toEqual({result: 'done'});
  // The record must carry the id of the node that the server has added last.
  expect(app.mesh().b_virtual_screens.find(({m}) => m === LAMP)?.id).toBe(app.cloud.nodes.at(-1)?.id);
  expectAllKnown(app);
  page.close();
});

const OTHER_LAMP = 'A4:C1:38:00:10:11';

test('an address that a lost lamp may have taken goes to no other', async () => {
  const app = await startClaiming();
  const {page, run} = await openPage(app);
  // The lamp joins, but the phone never hears of it, so it cannot know whether the address is in
  // use.
  app.building.order({kind: 'unanswered', of: 'claim', mac: LAMP});
  await run();
  page.close();
  const other = await openPage(app, {mac: OTHER_LAMP, btMac: OTHER_LAMP});
  expect(await other.run()).toEqual({result: 'done'});
  // Read from the lamps themselves, as the first one has no record. The second address has to be
  // higher, so the doubtful one is skipped.
  const taken = [LAMP, OTHER_LAMP].map((mac) => app.building.device(mac).membership?.address ?? 0);
  expect(taken[1]).toBeGreaterThan(taken[0]);
  other.page.close();
});

test('a lamp that neither the server takes nor the phone can release keeps its record and key', async () => {
  const app = await startClaiming({isCloudLogin: true});
  const {page, run} = await openPage(app);
  app.cloud.refusals.set('addNode', 'refused');
  // The command that should release the lamp gets lost. It stays a member, and without record and
  // key the phone could no longer reach it.
  app.building.order({kind: 'lost', of: meshOpcodes.NODE_RESET});
  expect(await run()).toEqual({result: 'failed', text: 'no addNode'});
  const {membership} = app.building.device(LAMP);
  const node = app.mesh().b_virtual_screens.find(({m}) => m === LAMP);
  // Address and key are those the lamp holds. The id is undefined, because the server has not
  // taken the node.
  expect([node?.a, node?.k, node?.id]).toEqual([membership?.address, membership?.deviceKey, undefined]);
  page.close();
});

test('whenever the app is ended during a run, the next one finishes it', async () => {
  // Ends the app at 25 moments, from 500 ms to 17,300 ms in steps of 700 ms, so that the cut falls
  // into different steps of the run.
  for (let ms = 500; ms < 18_000; ms += 700) {
    const app = await startClaiming();
    const {page} = await openPage(app);
    page.run();
    await pass(ms);
    endProcess(app);

    // The building as it is and the phone's storage are all that the next start gets.
    const after = await startClaiming({state: app.building.snapshot(), storage: app.storage});
    // After a late cut the lamp may be on record already, and then there is nothing left to run.
    if (!after.mesh().b_virtual_screens.some(({m}) => m === LAMP)) {
      const again = await openPage(after);
      // The moment stands on both sides only so that a failure shows which one it was.
      expect([ms, await again.run()]).toEqual([ms, {result: 'done'}]);
      again.page.close();
    }
    expectAllKnown(after);
    after.end();
  }
});

test('a page that closes during the claim leaves a lamp that is known, and the radio free', async () => {
  const app = await startClaiming({isCloudLogin: true});
  const {page, told} = await openPage(app);
  page.run();
  // Waits for the text and not for a fixed time, so the page closes during the claim however long
  // the reset took.
  while (!told.includes('Claiming, please wait a moment')) await pass(100);
  await pass(100);
  page.close();
  await pass(500);
  // The closed page does not cut off the claim: the radio is still taken after half a second, and
  // free two seconds later.
  expect(app.device().meshConfiging).toBe(true);
  await pass(2000);
  expect(app.device().meshConfiging).toBe(false);
  expect(app.mesh().b_virtual_screens.some(({m}) => m === LAMP)).toBe(true);
  expectAllKnown(app);
});

const GATEWAY = 'A4:C1:38:00:10:20';
const FLEX_MODULE = 'A4:C1:38:00:10:21';

test('a gateway learns its server and is claimed; a mesh has one, and only under a login', async () => {
  const app = await startClaiming({isCloudLogin: true});
  // The numbers are the ends of the MACs: 0x1020 is GATEWAY, 0x1021 is FLEX_MODULE.
  app.building.state.devices.push(gateway(0x1020), gateway(0x1022), flexModule(0x1021));
  // Shared by the pages of this test, so the reasons gather in the order in which the pages were
  // opened.
  const refused = vi.fn();
  const open = (mac: string, context = app.context) => openPage({context}, {mac, btMac: mac, refused});

  // Has to come before the gateway is claimed, since the reason expected is that the mesh has none
  // yet.
  (await open(FLEX_MODULE)).page.close();
  const {page, run} = await open(GATEWAY);
  expect(await run()).toEqual({result: 'gatewayClaimed'});
  // A page that has claimed its gateway does not start a second run.
  expect(await run()).toEqual({result: 'busy'});
  page.close();
  expect(app.building.device(GATEWAY).server).toBe('https://cloud.example');
  expect(app.mesh().gateways).toMatchObject([{m: GATEWAY, n: 'Gateway'}]);
  expectAllKnown(app);

  const other = await open('A4:C1:38:00:10:22');
  // The mesh has its gateway by now, so the page offers no device at all.
  expect(other.page.link.state.peripherals).toEqual([]);
  other.page.close();
  // Only the login is changed; the rest is read anew with each call to view().
  const withoutLogin = {...app.context, view: () => ({...app.context.view(), isCloudLogin: false})};
  (await open('A4:C1:38:00:10:22', withoutLogin)).page.close();
  expect(refused.mock.calls.flat()).toEqual(['flexModuleNeedsGateway', 'tooManyGateways', 'gatewayNeedsLogin']);
});

// The last column lists the ids that still wait to be deleted on the server. With an account and a
// willing server none is left; otherwise 5 has to be remembered.
test.each([
  ['with an account', true, '', []],
  ['with a server that refuses', true, 'refused', [5]],
  ['with a server that does not answer', true, 'silent', [5]],
  // The mesh was uploaded once.
  ['without an account', false, '', [5]],
] as const)(
  'a node that is only reset leaves the records, and the server learns of it now or later: %s',
  async (_, isCloudLogin, refusal, waiting) => {
    const app = await startClaiming({
      isCloudLogin,
      prepare(mesh) {
        mesh.cloudId = 7;
        // Ids equal the addresses here, so the node at address 5 is the one the server knows as 5.
        for (const node of mesh.b_virtual_screens) node.id = node.a;
      },
    });
    app.actions.saveGotDataFromServer(true);
    const mac = 'A4:C1:38:00:10:05';
    app.cloud.nodes.push({id: 5, macAddress: mac, unicastAddress: '0x0005'});
    if (refusal) app.cloud.refusals.set('deleteNode', refusal);
    // A server that does not answer is silent for the inquiry as well, not just for the deletion.
    if (refusal === 'silent') app.cloud.refusals.set('check', refusal);
    const {page, run} = await openPage(app, {mac, btMac: undefined});
    expect(await run()).toEqual({result: 'done'});
    page.close();
    expect(app.building.device(mac).membership).toBeUndefined();
    // The lamp and its record go at once, whatever the server says; only the deletion there may
    // come later.
    expect(app.mesh().b_virtual_screens.some(({m}) => m === mac)).toBe(false);
    expect(app.mesh().uploadDeleteNodeIds ?? []).toEqual(waiting);
    // Without an account there is no server to catch up with, so the id keeps waiting.
    if (!isCloudLogin) return;
    app.cloud.refusals.clear();
    // One that has refused is asked again when its data come anew.
    if (refusal === 'refused') for (const isThere of [false, true]) app.actions.saveGotDataFromServer(isThere);
    await pass(20_000);
    expect(app.mesh().uploadDeleteNodeIds ?? []).toEqual([]);
    // An empty waiting list alone could mean that the id was forgotten, so the server is looked at
    // too.
    expect(app.cloud.nodes.some(({id}) => id === 5)).toBe(false);
  },
);

test('a lamp that was reset without internet and then claimed by another phone stays in the network', async () => {
  const mac = 'A4:C1:38:00:10:05';
  const app = await startClaiming({
    isCloudLogin: true,
    prepare(mesh) {
      for (const node of mesh.b_virtual_screens) node.id = node.a;
    },
  });
  app.actions.saveGotDataFromServer(true);
  // Played as a phone without internet: the deletion cannot be sent and has to wait.
  for (const work of ['check', 'deleteNode', 'detail']) app.cloud.refusals.set(work, 'silent');
  const {page, run} = await openPage(app, {mac, btMac: undefined});
  expect(await run()).toEqual({result: 'done'});
  page.close();
  // The server now has the same MAC as a new node, while the phone still holds the deletion of the
  // old one.
  const anew = app.cloud.claimElsewhere(mac, 0x20, 5);
  app.cloud.refusals.clear();
  await pass(30_000);
  // The waiting deletion must end without touching the new node, and must not stay on the list
  // either.
  expect(app.cloud.nodes).toContain(anew);
  expect(app.mesh().uploadDeleteNodeIds).toEqual([]);
});

test('of several devices each is reset as what it is; one that does not answer stays ticked', async () => {
  const app = await startClaiming({isCloudLogin: true});
  const {building} = app;
  building.state.devices.push(gateway(0x1020), gateway(0x1022));
  building.startBeacon('BLE_DEVICE_ADV_ALL');
  // No device is named, so the user picks from the list; that is what the toggles below do.
  const {page, run} = await openPage(app, {mac: undefined, btMac: undefined, byHand: {}});
  const silent = 'A4:C1:38:00:10:22';
  for (const mac of [GATEWAY, silent, 'A4:C1:38:00:10:05']) page.link.toggleSelected(mac);
  building.order({kind: 'unanswered', of: 'FactoryReset', mac: silent});
  // The run as a whole is done although one gateway gave no answer. Only that one stays ticked, so
  // another run would take just it.
  expect(await run()).toEqual({result: 'done'});
  const ticked = page.link.state.peripherals.filter(({isSelected}) => isSelected);
  expect(ticked.map(({id}) => id)).toEqual([silent]);
  expect(building.device('A4:C1:38:00:10:05').membership).toBeUndefined();
  expect(building.device(GATEWAY).server).toBe('https://cloud.example');
  page.close();
});

test('a gateway that the user installs goes from its old server to this one, and joins at its reserved address', async () => {
  const app = await startClaiming({isCloudLogin: true});
  app.building.state.devices.push(gateway(0x1020, {server: 'https://old.example'}));
  const {page, run} = await openPage(app, {mac: GATEWAY, btMac: GATEWAY, byHand: {meshAddress: 77}});
  // By hand a device has to be ticked first: the run fails before toggleSelected() and succeeds
  // after it.
  expect(await run()).toMatchObject({result: 'failed'});
  page.link.toggleSelected(GATEWAY);
  expect(await run()).toEqual({result: 'gatewayClaimed'});
  expect(app.building.device(GATEWAY).server).toBe('https://cloud.example');
  // The address is the 77 given to the page, not the next free one.
  expect(app.mesh().gateways).toMatchObject([{m: GATEWAY, n: 'Gateway', a: 77}]);
  expectAllKnown(app);
  page.close();
});

test('whoever claims a device of another network by its code reads that it leaves that', async () => {
  const app = await openSite(2);
  const [stranger, fresh] = app.macs;
  const like = app.building.device(1).membership;
  // Copies the membership of a real member, so that its fields are complete, and changes network
  // key and address. The other lamp stays without a membership.
  if (like) app.building.device(stranger).membership = {...like, netKey: 'SOMEBODYELSE0000', address: 99};
  for (const mac of [stranger, fresh]) {
    const {page, told, run} = await openPage(app, {mac, btMac: mac});
    // The warning has to be there when the page has opened, before run(), and only for the device
    // of the other network.
    expect(told).toEqual(mac === stranger ? [expect.stringMatching(/^The device belongs to a mesh already/)] : []);
    // Taken after openPage(), whose own 12 s would otherwise count against the limit.
    const since = uptime();
    expect(await run()).toEqual({result: 'done'});
    // The phone remembers what a member has offered, and would look for a newcomer's service in vain first.
    expect(uptime() - since).toBeLessThan(13_000);
    page.close();
    await pass(1000);
  }
  expectAllKnown(app);
});

// At 0 ms the claim has just been announced, at 500 ms it is under way; the logout must lose the
// lamp in neither case.
test.each([0, 500])('a logout %i ms after a lamp has begun to join waits until the server knows it', async (ms) => {
  const app = await openSite(1, true);
  const [mac] = app.macs;
  const {page, told} = await openPage(app, {mac, btMac: mac});
  void page.run();
  while (!told.includes('Claiming, please wait a moment')) await pass(50);
  await pass(ms);
  page.close();
  // Not awaited, as the logout itself waits for the claim and needs the time that passes below.
  void endLogin(app.actions);
  await pass(30_000);
  // Both have to come true: the login is gone, and the lamp is still a member.
  expect([!!app.store.getState().user.secret, !!app.building.device(mac).membership]).toEqual([false, true]);
  expectAllKnown(app);
});
