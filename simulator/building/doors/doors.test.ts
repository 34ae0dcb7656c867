/*
 * Runs the phone's simulated radios against a building on a fake clock: waking, connecting and
 * losing a device, refusals without permission, and a tag in the NFC field. Calls that wait on
 * timers are started together with a step of the clock, as they would never settle otherwise.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {createBuilding} from '../building';
import {createScenario} from '../scenarios';
import {createAdvertiser} from './advertiser';
import {createBleCentral} from './bleCentral';
import type {GattServer} from './gatt';
import {createNfc} from './nfc';
import {createPermissions} from './permissions';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const SERVICE = '0000fff0-0000-1000-8000-00805f9b34fb';
const CHARACTERISTIC = '0000fff1-0000-1000-8000-00805f9b34fb';

/** Says everything back. */
const echo: GattServer = {
  services: [{service: SERVICE, characteristics: [CHARACTERISTIC]}],
  mtu: 200,
  write: (characteristic, data, {notify}) => notify(characteristic, data),
};

test('a device that its beacon has woken can be found and spoken to, until it goes', async () => {
  const building = createBuilding(createScenario('fresh').building);
  const central = createBleCentral(building, () => echo);
  const advertiser = createAdvertiser(building);
  const [{mac}] = building.state.devices;
  const found: (string | null)[] = [];
  const scan = () => central.scan({found: ({name}) => found.push(name), failed: vi.fn()});
  const endScan = scan();
  await pass(1000);
  expect(found).toEqual([]);
  // The device is not awake yet, so the attempt goes on to its limit of 900 ms, which the 1000 ms
  // passed beside it cover.
  await expect(Promise.all([central.connect(mac, {timeoutMs: 900}), pass(1000)])).rejects.toThrow('does not answer');

  // Upper case on purpose: the service is compared without regard to case.
  await advertiser.start({name: mac, serviceUuids: ['0000180D-0000-1000-8000-00805F9B34FB']});
  await pass(1000);
  expect(new Set(found)).toEqual(new Set([`BLE-LIGHT-${mac.replaceAll(':', '').slice(-6)}`]));
  endScan();
  await Promise.all([central.connect(mac), pass(1000)]);
  // The smaller side wins: 500 asked, 200 offered by the echo.
  expect(await central.requestMtu(mac, 500)).toBe(200);
  // Has to come before monitor and write, which refuse characteristics that the phone does not
  // remember.
  await central.discover(mac);

  const [received, failed, dropped] = [vi.fn(), vi.fn(), vi.fn()];
  central.monitor(mac, SERVICE, CHARACTERISTIC, received, failed);
  central.onDisconnected(mac, dropped);
  await Promise.all([central.write(mac, SERVICE, CHARACTERISTIC, Uint8Array.of(1, 2), true), pass(100)]);
  expect(received).toHaveBeenCalledWith(Uint8Array.of(1, 2));
  building.change(mac, {isInReach: false});
  // The link drops after 5000 ms of silence and the handlers hear of it 30 ms later, so 5100
  // covers both.
  await pass(5100);
  expect([failed.mock.calls.length, dropped.mock.calls.length, await central.isConnected(mac)]).toEqual([1, 1, false]);
});

test('without the permission nothing is found or advertised, and the user decides', async () => {
  const building = createBuilding(createScenario('fresh').building);
  building.setPhone({permission: false, consents: false});
  const central = createBleCentral(building, () => echo);
  const failed = vi.fn();
  central.scan({found: vi.fn(), failed});
  expect(failed).toHaveBeenCalled();
  await expect(createAdvertiser(building).start({name: 'phone'})).rejects.toThrow('code 2');
  const permissions = createPermissions(building);
  expect(await permissions.request('bluetoothScan')).toBe(false);
  building.setPhone({consents: true});
  expect(await permissions.requestMultiple(['bluetoothScan'])).toEqual({bluetoothScan: true});
  // The state follows Bluetooth alone; a missing permission would not show here.
  expect(await central.state()).toBe('on');
});

test('a tag is read and written while it is held to the phone', async () => {
  const nfc = createNfc();
  const found = vi.fn();
  nfc.discover({found, missing: vi.fn(), disabled: vi.fn(), failed: vi.fn(), promptNeeded: vi.fn()});
  const tag = {id: 'E004015012345678', bytes: new Uint8Array(16)};
  nfc.hold(tag);
  expect(found).toHaveBeenCalledWith({id: tag.id});
  await nfc.write(tag, 1, Uint8Array.of(1, 2, 3, 4, 5));
  // Block 1 begins at byte 4. Five bytes take two whole blocks, 4 to 11, and the rest of the
  // second is filled with zeros.
  expect(await nfc.read(tag, 0, 16)).toEqual(Uint8Array.of(0, 0, 0, 0, 1, 2, 3, 4, 5, 0, 0, 0, 0, 0, 0, 0));
  // Block 3 begins at 12 and five bytes round up to 8, so the end would be 20 of 16.
  await expect(nfc.write(tag, 3, new Uint8Array(5))).rejects.toThrow('Beyond');
  nfc.hold();
  await expect(nfc.read(tag, 0)).rejects.toThrow('out of reach');
});
