/*
 * Runs the scanner of createBleCentral against a simulated building on fake time. openPhone sets
 * up a building whose devices advertise and gives a listen helper that gathers the ids it hears.
 * The tests then move the clock with pass, and change power, reach, Bluetooth or app state between
 * the steps. The order of clearing a set and letting time pass matters: what is in the set
 * afterwards was heard in that last stretch.
 */
import {beforeEach, expect, test, vi} from 'vitest';
import {provide} from '../../../app/platform/backing';
import type {AppState} from '../../../app/platform/device/types';
import {uptime} from '../../../app/platform/uptime';
import {createRadio} from '../../radio';
import {createBuilding} from '../building';
import {createScenario} from '../scenarios';
import {createBleCentral} from './bleCentral';

/**
 * The Bluetooth service UUIDs for mesh provisioning (1827) and mesh proxy (1828): the first is
 * advertised by nodes outside a network, the second by nodes within one.
 */
const NEWCOMER = '00001827-0000-1000-8000-00805f9b34fb';
const MEMBER = '00001828-0000-1000-8000-00805f9b34fb';
const both = [NEWCOMER, MEMBER];

beforeEach(() => {
  // Has to run before openPhone, so that timers set while the building and the scanner are made
  // are fake ones too. Vitest calls the returned function after each test.
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

/** A building with members and newcomers. */
function openPhone() {
  const building = createBuilding(createScenario('furnished').building);
  building.startBeacon('BLE_DEVICE_ADV_ALL');
  const central = createBleCentral(building, createRadio(building).serverOf);
  const listen = (services?: string[], forMs?: number) => {
    // A set, since a device advertises again and again. Its size says how many devices were heard,
    // not how often.
    const heard = new Set<string>();
    const [over, failed] = [vi.fn(), vi.fn()];
    const end = central.scan({services, forMs, over, failed, found: ({id}) => heard.add(id)});
    return {heard, over, failed, end};
  };
  return {building, listen, ...central};
}
/**
 * The async form also lets promises settle between timers, which connect and the scanner's
 * callbacks may need.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

test('all that listen share one scan, and nobody takes it from another', async () => {
  const {building, listen} = openPhone();
  const macsOf = (isMember: boolean) =>
    new Set(building.state.devices.filter(({membership}) => !!membership === isMember).map(({mac}) => mac));
  const link = listen(both);
  const [members, newcomers] = [listen([MEMBER]), listen([NEWCOMER])];
  await pass(1500);
  expect([members.heard, newcomers.heard]).toEqual([macsOf(true), macsOf(false)]);
  // The listener for both services began first. Ending it must leave the scan running for the one
  // that remains, and the cleared set proves that it still hears.
  members.end();
  link.end();
  newcomers.heard.clear();
  await pass(1000);
  expect(newcomers.heard).toEqual(macsOf(false));
});

test('strangers are heard by whoever looks for new devices, though somebody else listens to everything', async () => {
  const {building, listen} = openPhone();
  const macAddress = '66:66:66:66:66:66';
  building.state.strangers = [{macAddress, deviceName: 'BLE-LIGHT-01666666'}];
  listen();
  const {heard} = listen([NEWCOMER]);
  await pass(1000);
  expect(heard).toContain(macAddress);
});

test('however many look for devices one after the other, nobody waits for the phone', async () => {
  const {listen} = openPhone();
  // Each round takes 1.4 s and asks for other services than the one before, so some 21 listeners
  // begin within 30 s.
  for (let n = 0; n < 60; n++) {
    const {heard, failed, end} = listen([[NEWCOMER], [MEMBER], undefined][n % 3]);
    await pass(1200);
    expect([n, heard.size > 0, failed.mock.calls.length]).toEqual([n, true, 0]);
    end();
    await pass(200);
  }
});

test('a page that stays open for long hears devices that come late', async () => {
  const {heard, failed} = openPhone().listen(both);
  for (const minutes of [11, 30]) {
    await pass(minutes * 60_000);
    heard.clear();
    await pass(3000);
    expect([minutes, heard.size > 0, failed.mock.calls.length]).toEqual([minutes, true, 0]);
  }
});

test('whoever begins to listen may hear first what was said lately', async () => {
  const {building, listen, scan} = openPhone();
  listen(both);
  await pass(5000);
  const gone = building.state.devices[0].mac;
  building.change(gone, {isPowered: false});
  await pass(2000);
  // As pass(0) moves no time on, what is found was heard before. The device fell silent 2 s ago: a
  // look back of 1.5 s misses it, one of 6 s finds it, and -1 puts the start into the future,
  // which leaves nothing.
  const known = async (ms: number) => {
    const macs = new Set<string>();
    const end = scan({services: [MEMBER], since: uptime() - ms, found: ({id}) => macs.add(id), failed: vi.fn()});
    await pass(0);
    end();
    return [macs.size > 0, macs.has(gone)];
  };
  expect([await known(1500), await known(6000), await known(-1)]).toEqual([
    [true, false],
    [true, true],
    [false, false],
  ]);
});

test('a phone that cannot connect while it listens does so at the second try, and hears on', async () => {
  const {building, listen, connect} = openPhone();
  building.order({kind: 'refused', of: 'scanning'});
  const {mac} = building.state.devices[0];
  const {heard} = listen(both);
  await pass(1500);
  // allSettled takes the expected rejection at once; otherwise it would count as unhandled while
  // time passes.
  const tried = Promise.allSettled([connect(mac)]);
  await pass(1000);
  const again = Promise.allSettled([connect(mac)]);
  await pass(1000);
  expect([...(await tried), ...(await again)].map(({status}) => status)).toEqual(['rejected', 'fulfilled']);
  heard.clear();
  await pass(1500);
  expect(heard.size).toBeGreaterThan(0);
});

test('while another app is in front the phone does not look, and whoever listens hears on afterwards', async () => {
  const handlers: ((state: AppState) => void)[] = [];
  const go = (state: AppState) => {
    for (const handler of handlers) handler(state);
  };
  // Must be in place before openPhone, so that handlers registered during the setup land in the
  // list that go calls.
  const takeBack = provide({
    device: {
      onAppState(handler) {
        handlers.push(handler);
        return () => undefined;
      },
    },
  });
  const {listen} = openPhone();
  takeBack();
  const {heard, over} = listen(undefined, 3000);
  await pass(1000);
  go('background');
  heard.clear();
  const late = listen();
  await pass(60_000);
  expect([heard.size, late.heard.size]).toEqual([0, 0]);
  go('active');
  await pass(1000);
  expect(Math.min(heard.size, late.heard.size)).toBeGreaterThan(0);
  expect(over).not.toHaveBeenCalled();
  // Of the 3 s asked for, 1 s passed before the background and 1 s after it. This brings the sum
  // to 3.5 s; the minute away does not count.
  await pass(1500);
  expect(over).toHaveBeenCalledTimes(1);
});

test('without Bluetooth every listener hears of it, and can begin again', async () => {
  const {building, listen} = openPhone();
  building.setPhone({bluetooth: false});
  expect(listen(both).failed).toHaveBeenCalledTimes(1);
  building.setPhone({bluetooth: true});
  const {heard} = listen(both);
  await pass(1000);
  expect(heard.size).toBeGreaterThan(0);
});

test('a scan that waits until the phone has given up a link has heard nobody yet, and that is no sign', async () => {
  const {building, listen, connect} = openPhone();
  const {mac} = building.state.devices[0];
  // Out of reach, the device keeps the attempt to connect open until its timeout of 8 s.
  building.change(mac, {isInReach: false});
  connect(mac, {timeoutMs: 8000}).catch(() => undefined);
  const {heard, over} = listen(both, 3000);
  await pass(7000);
  expect([heard.size, over.mock.calls.length]).toEqual([0, 0]);
  // Now at 10 s, the scan has run for about 2 s of its 3. Had they counted from the call, over
  // would have come at 3 s.
  await pass(3000);
  expect(heard.size).toBeGreaterThan(0);
  expect(over).not.toHaveBeenCalled();
  await pass(2000);
  expect(over).toHaveBeenCalledTimes(1);
});

test('a scan that began late counts from there', async () => {
  const {building, listen, connect} = openPhone();
  const {mac} = building.state.devices[0];
  building.change(mac, {isInReach: false});
  connect(mac, {timeoutMs: 9000}).catch(() => undefined);
  // The first round outlasts the 9 s of the attempt to connect, the other four follow 1.2 s apart.
  // The last listener thus begins at 14.5 s and stays until 44.5 s, more than 30 s after the first
  // scan could really begin.
  for (let n = 0; n < 5; n++) {
    const {end} = listen(both);
    await pass(n ? 1000 : 9500);
    end();
    await pass(200);
  }
  const {heard, failed} = listen(both);
  await pass(30_000);
  expect(failed).not.toHaveBeenCalled();
  expect(heard.size).toBeGreaterThan(0);
});
