/*
 * Runs DeviceLink against the simulated building and checks what a page would notice: the state of
 * the link and how its promises end. `findLamp` starts a link and lets time pass until the lamp is
 * listed; the tests then order faults, begin some work and move the clock with `pass`. Timers run
 * only as the clock is moved, so connecting and asking are begun first, wrapped in `ends`, and
 * their outcomes are read afterwards: undefined for success, a text for an error.
 */
import {expect, test, vi} from 'vitest';
import type {Fault} from '../../../simulator/building/building';
import {provide} from '../../platform/backing';
import {DeviceLink} from './link';
import type {LinkOptions} from './linkState';
import {ends, openBuilding, pass} from './testBuilding';
import {linkUses} from './uses';

const LAMP = 'A4:C1:38:00:10:01';

/**
 * `more` is spread last, so it can replace the MAC too. When nobody is listed within the 6000 ms,
 * `id` is undefined.
 */
async function findLamp(more: Partial<LinkOptions> = {}) {
  const {building} = openBuilding('furnished');
  const link = new DeviceLink({use: linkUses.reset, mac: LAMP, ...more});
  link.start();
  await pass(6000);
  return {building, link, id: link.state.peripherals[0]?.id};
}

test('a sleeping lamp is woken, listed alone and ticked, and let go when the page closes', async () => {
  const {building, link, id} = await findLamp();
  expect(link.state).toMatchObject({mode: 'scanned', isScanning: false, refreshing: false});
  expect(link.state.peripherals).toMatchObject([{name: 'BLE-LIGHT-001001', isSelected: true}]);
  // The beacon is meant for one MAC, so the neighbouring lamp has to sleep on.
  expect(building.isAwake(building.device('A4:C1:38:00:10:02'))).toBe(false);
  const connected = ends(link.connect(id));
  await pass(1000);
  expect([connected, link.state.connectedId]).toEqual([[undefined], id]);
  // This question is still open when the link closes. It must end once all the same, and no timer
  // may outlive the page.
  const asked = ends(link.conversation.ask(id, 'MeshAddrGet', {}));
  link.close();
  await pass(10_000);
  expect(asked).toHaveLength(1);
  expect(vi.getTimerCount()).toBe(0);
});

test('a lamp that does not say what it offers keeps nobody waiting', async () => {
  const {building, link, id} = await findLamp();
  // The lookup of what the lamp offers is lost three times: the first connect must end with an
  // error by itself, and the next one must succeed.
  building.order({kind: 'lost', of: 'discover', times: 3});
  const first = ends(link.connect(id));
  await pass(20_000);
  expect(first).toEqual([expect.stringMatching(/^The device accepts no connection/)]);
  const next = ends(link.connect(id));
  await pass(10_000);
  expect(next).toEqual([undefined]);
  link.close();
});

test('a scan that finds nobody ends, and says so', async () => {
  const {link} = await findLamp({mac: 'A4:C1:38:99:99:99'});
  // After 6000 ms the waking is over and the scan runs; 7000 ms later its time is up too.
  expect(link.state).toMatchObject({mode: 'scan', isScanning: true});
  await pass(7000);
  expect(link.state).toMatchObject({mode: 'scanError', isScanning: false, peripherals: []});
  link.close();
});

test('the first failed connection is tried again, the second tells the user why', async () => {
  const {building, link, id} = await findLamp();
  building.order({kind: 'refused', of: 'connect', times: 1});
  const first = ends(link.connect(id));
  await pass(1000);
  expect(first).toEqual([undefined]);
  await link.release();
  // One refusal is hidden by the second attempt. Two use up both, so the error reaches the caller
  // and the listed lamp must not be left as connecting.
  building.order({kind: 'refused', of: 'connect', times: 2});
  const second = ends(link.connect(id));
  await pass(1000);
  expect(second).toEqual([expect.stringMatching(/^The device accepts no connection/)]);
  expect(link.state).toMatchObject({connectedId: '', peripherals: [{connected: false, connecting: false}]});
  link.close();
});

const answer = expect.objectContaining({MsgType: 'MeshAddrGetAck', UnicastAddress: 1, GroupAddress: [0xc001]});
const late = 'getInfoFromPeripheral timeout';

// A row holds the end of the test's name, the faults ordered together for the first question, and
// what that question ends with.
test.each<[string, Omit<Fault, 'of'>[], unknown]>([
  ['comes whole', [], answer],
  ['comes twice', [{kind: 'twice'}], answer],
  ...[1, 2, 7, 64].map((bytes): [string, Omit<Fault, 'of'>[], unknown] => [
    `comes in pieces of ${bytes}`,
    [{kind: 'split', bytes}],
    answer,
  ]),
  ['breaks off', [{kind: 'split'}, {kind: 'dropped'}], late],
  ['comes after its time', [{kind: 'late', ms: 8000}], late],
  ['never comes', [{kind: 'unanswered'}], late],
  ['never comes, as the question was lost', [{kind: 'lost'}], late],
])('a question whose answer %s ends once, and the next one has its own answer', async (_, faults, expected) => {
  const heard = vi.fn();
  const {building, link, id} = await findLamp({heard});
  const ask = async () => {
    await Promise.all([link.connect(id), pass(1000)]);
    const asked = ends(link.conversation.ask(id, 'MeshAddrGet', {}));
    // Long enough for the question's time to run out and for an answer that is 8000 ms late to
    // arrive, so both lie behind when the outcome is read.
    await pass(9000);
    return asked;
  };
  for (const fault of faults) building.order({...fault, of: 'MeshAddrGet'});
  expect(await ask()).toEqual([expected]);
  building.endFaults();
  // The second answer comes in pieces on purpose: if the beginning of a broken first answer were
  // still kept, these pieces would be joined to it and never make a message.
  building.order({kind: 'split', of: 'MeshAddrGet'});
  expect(await ask()).toEqual([answer]);
  // A second copy or a late answer has nobody waiting for it and may turn up here, but no more
  // than once.
  expect(heard.mock.calls.length).toBeLessThanOrEqual(1);
  link.close();
});

test('a phone that cannot wake devices still finds those awake, one that may not use Bluetooth says so', async () => {
  const silent = vi.fn(() => Promise.reject(new Error('This phone cannot advertise.')));
  const {building} = openBuilding('furnished');
  building.startBeacon(LAMP);
  provide({advertiser: {start: silent}});
  const link = new DeviceLink({use: linkUses.gatewayReset, mac: LAMP});
  link.start();
  // Less than the 2000 ms that a woken device is given: the failed beacon is caught and ends the
  // waiting, so the scan begins without them.
  await pass(1000);
  expect(silent).toHaveBeenCalled();
  expect(link.state.peripherals).toHaveLength(1);
  link.close();

  building.setPhone({permission: false, consents: false});
  const other = new DeviceLink({use: linkUses.gatewayList});
  // Called directly, without `start`: the refusal must end the refresh before any scan begins.
  await other.refreshPeripherals();
  expect(other.state).toMatchObject({mode: 'forbidden', refreshing: false, isScanning: false});
  other.close();
});

test('a lamp that fell asleep while the user was reading is woken again', async () => {
  const {link, id} = await findLamp();
  // A device counts as awake for 20 s after it was last heard, so after 60 s the link may not rely
  // on that any more.
  await pass(60_000);
  const connected = ends(link.connect(id));
  await pass(10_000);
  expect([connected, link.state.connectedId]).toEqual([[undefined], id]);
  link.close();
});
