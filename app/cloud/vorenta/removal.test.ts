/*
 * Removes lamps with a phone that speaks to them through its own radio stack, and compares what
 * the user reads with what is true in the building. The app is started and given time to link;
 * then a fault, a power cut or a lost link is set up and the removal runs while the test lets time
 * pass. At the end a lamp's membership in the building and its record on the phone are read
 * separately, since either can outlast the other.
 */
import {expect, test} from 'vitest';
import type {Fault} from '../../../simulator/building/building';
import {createPhoneStack} from '../../../simulator/radio/phoneStack';
import {meshOpcodes} from '../../mesh/opcodes';
import {ordersOf} from '../../mesh/orders';
import {pass, startApp} from '../../runtime/testPhone';
import {delMeshNodes} from './removal';

const {NODE_RESET} = meshOpcodes;
const LAMP = 3;

/** A phone that speaks to lamps itself, and is linked to them. */
async function start(...how: Parameters<typeof startApp>) {
  // The caller's options come last, so a test can start from earlier storage and building state
  // and still get this stack.
  const app = await startApp(how[0], {stackIn: createPhoneStack, ...how[1]});
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(10_000);
  return app;
}
type App = Awaited<ReturnType<typeof start>>;

function remove(app: App, addresses: number[], isAlwaysResolve: boolean) {
  const {actions, node} = app;
  const {connected, connectMeshAddress, meshModule} = app.device();
  if (!meshModule) throw new Error('There is no driver.');
  const nodes = addresses.map(node);
  // `mayTellLater` lets lamps that the server knows leave without a login.
  return delMeshNodes({actions, nodes, connected, connectMeshAddress, meshModule, isAlwaysResolve, mayTellLater: true});
}

/** without the name of the lamp */
const lastText = ({shown}: App) => shown.at(-1)?.text2 || shown.at(-1)?.text1;
const isMember = ({building}: App, mac: string) => !!building.device(mac).membership;
const isOnRecord = ({mesh}: App, mac: string) => mesh().b_virtual_screens.some(({m}) => m === mac);

// A row holds the fault, whether the user insists, and the final text. A reset that is lost once
// or goes unanswered must still end in success; only one that is lost for good fails.
test.each<[Fault | undefined, boolean, string]>([
  [undefined, false, 'Uninstall successfully'],
  [{kind: 'lost', times: 1}, false, 'Uninstall successfully'],
  [{kind: 'unanswered'}, false, 'Uninstall successfully'],
  [{kind: 'late', ms: 9000}, true, 'Uninstall successfully'],
  [{kind: 'lost'}, false, 'Remove failed'],
])('when its reset is %j, what the user reads of a lamp is true, and stays true', async (fault, insists, text) => {
  const app = await start();
  const {m} = app.node(LAMP);
  if (fault) app.building.order({...fault, of: NODE_RESET, mac: m});
  let isOver = false;
  void remove(app, [LAMP], insists).then(() => {
    isOver = true;
  });
  while (!isOver) {
    // Looked at every 100 ms: until the removal is over no outcome may show, not even briefly.
    // Before the first text there is nothing to read, which passes too.
    expect(lastText(app) ?? 'Removing').toMatch('Removing');
    await pass(100);
  }
  expect(lastText(app)).toBe(text);
  const isLeft = text === 'Remove failed';
  // Checked twice, so that neither a late answer nor a later try can make the text untrue within
  // the minute that follows.
  for (const ms of [500, 60_000]) {
    await pass(ms);
    expect([isMember(app, m), isOnRecord(app, m)]).toEqual([isLeft, isLeft]);
  }
});

test('a lamp that is removed while the phone is still looking for the mesh is told to leave', async () => {
  const app = await start();
  const {m} = app.node(LAMP);
  app.driver().idleMode({disconnect: true});
  await pass(50);
  expect(app.device().connected).toBe(false);
  // Insisting without a link makes the removal wait for one first. Otherwise the record would go
  // while the lamp stayed a member.
  void remove(app, [LAMP], true);
  await pass(20_000);
  expect([lastText(app), isMember(app, m)]).toEqual(['Uninstall successfully', false]);
});

test('of several lamps those that are there leave, whoever else is without power', async () => {
  const app = await start();
  const lamps = [1, 2, 3, 4, 5].map((address) => app.node(address).m);
  const [, dead] = lamps;
  app.building.change(dead, {isPowered: false});
  let isOver = false;
  void remove(app, [1, 2, 3, 4, 5], false).then(() => {
    isOver = true;
  });
  while (!isOver) await pass(100);
  expect(app.shown.at(-1)?.text1).toBe('Some uninstall failed');
  await pass(1000);
  // Lamp 2 has no power, and as nobody insists it keeps its record along with its membership. Its
  // failure must not stop the turns of the others.
  expect(lamps.filter((mac) => isMember(app, mac))).toEqual([dead]);
  expect(lamps.filter((mac) => isOnRecord(app, mac))).toEqual([dead]);
});

test('a lamp that answers and stays keeps its record and key, also over a restart, until it has left', async () => {
  const before = await start();
  const {m, k} = before.node(LAMP);
  // With all other devices off, only the lamp in question is left to link to.
  for (const {mac} of before.building.state.devices) if (mac !== m) before.building.change(mac, {isPowered: false});
  before.building.order({kind: 'refused', of: 'leaving'});
  await pass(20_000);
  const done = remove(before, [LAMP], true);
  await pass(30_000);
  // Even with insistence the first refusal to leave removes nothing: the user is asked to switch
  // the lamp off and on, and the record stays for another try.
  expect(await done).toEqual([]);
  expect(lastText(before)).toMatch('Switch it off and on, then remove it again');
  before.end();

  // The new app gets the old one's storage and the building as it was left, so the key checked
  // next can only come from what was stored.
  const app = await start('furnished', {storage: before.storage, state: before.building.snapshot()});
  expect(app.node(LAMP).k).toBe(k);
  app.building.endFaults();
  void remove(app, [LAMP], true);
  await pass(10_000);
  expect([isMember(app, m), isOnRecord(app, m)]).toEqual([false, false]);
});

test.each(['the phone links itself anew', 'a page asks for the lamps'])(
  'a lamp that was deleted while it had no power is back, and leaves as soon as %s',
  async (event) => {
    const app = await start();
    const {m} = app.node(LAMP);
    app.building.change(m, {isPowered: false});
    void remove(app, [LAMP], true);
    await pass(40_000);
    // The record goes although the lamp heard nothing. Its key is handed to the driver beforehand,
    // marked as belonging to a lamp that is to leave.
    expect([isOnRecord(app, m), lastText(app)]).toEqual([false, expect.stringMatching('did not answer')]);
    app.building.change(m, {isPowered: true});
    if (event.startsWith('a page')) ordersOf(app.driver()).watch();
    else app.driver().idleMode({disconnect: true});
    await pass(30_000);
    // No second removal is asked for: the event alone has to bring the reset to the lamp, whose
    // record is long gone.
    expect(isMember(app, m)).toBe(false);
  },
);
