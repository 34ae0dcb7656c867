// The phone's Bluetooth, as the packages for it speak with it: texts in base64, events by name. Behind it is whatever
// building the phone stands in.

import type {Advertiser} from '../../../app/platform/advertiser/types';
import type {BleCentral, Peripheral} from '../../../app/platform/bleCentral/types';
import {later} from './clock';
import {nothing} from './engine';
import {keepKey} from './storage';

/**
 * Translates the calls of the Bluetooth package into calls of the building in `air`, and what
 * happens there into events sent through `emit`. `enter` has to come first: until then `state`
 * reports the radio as off, and whatever goes through `inReach` throws. Each call of `radio` keeps
 * its own monitors and links, while `air`, `scans` and `tasks` belong to the whole module.
 * `phoneSystem` uses the same building for advertising and for asking about links.
 */
interface Air {
  central: BleCentral;
  advertiser: Advertiser;
}
/** of the threads that such a task goes through */
const ENDING_MS = 5;

type Emit = (event: string, payload: unknown) => void;

let air: Air | undefined;
/** Puts the phone into a building. */
export function enter(building: Air): void {
  air = building;
}
const inReach = (): Air => {
  if (!air) throw new Error('Nothing is in reach.');
  return air;
};

/**
 * btoa takes one character for each byte: the bytes 1 and 2 become "AQI=", and `decode` turns that
 * back into them.
 */
const encode = (bytes: Uint8Array) => btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
const decode = (text: string) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));

const deviceOf = ({id, name, rssi, isConnectable, serviceUuids, serviceData = {}}: Peripheral) => ({
  id,
  name,
  rssi,
  isConnectable,
  localName: name,
  serviceUUIDs: serviceUuids ?? null,
  serviceData: Object.fromEntries(Object.entries(serviceData).map(([uuid, bytes]) => [uuid, encode(bytes)])),
});

const codes = {cancelled: 2, connectionFailed: 200, notConnected: 205, scanFailed: 600};
/** The package packs its errors into a text. */
const refusal = (code: keyof typeof codes, reason: string) =>
  new Error(
    JSON.stringify({errorCode: codes[code], attErrorCode: null, iosErrorCode: null, androidErrorCode: null, reason}),
  );

/** scans that the phone has begun and not ended: more than one goes on until the app ends */
export const scans = {running: 0, most: 0};

export function radio(emit: Emit): object {
  // By transaction: `stop` ends the listening in the building, and `end` rejects the promise that
  // the package holds.
  const monitors = new Map<string, {stop(): void; end(): void}>();
  // Ids are never taken out, so connecting to a device again adds no second listener for its
  // disconnection.
  const watched = new Set<string>();
  // Links that are still being made. `cancelDeviceConnection` needs them, because the building may
  // not call them connected yet.
  const connecting = new Set<string>();
  /** links that the package has been told to end, and has not begun to */
  const ending = new Set<string>();
  let endScan: (() => void) | undefined;

  function watch(id: string): void {
    if (watched.has(id)) return;
    watched.add(id);
    inReach().central.onDisconnected(id, () => emit('DisconnectionEvent', [null, {id}]));
  }

  const names = ['ScanEvent', 'ReadEvent', 'StateChangeEvent', 'DisconnectionEvent', 'RestoreStateEvent'];
  return {
    ...Object.fromEntries(names.map((name) => [name, name])),
    addListener: nothing,
    removeListeners: nothing,
    createClient: nothing,
    destroyClient: async () => undefined,
    enable: async () => undefined,
    state: async () => (air ? 'PoweredOn' : 'PoweredOff'),
    async startDeviceScan(serviceUuids: string[] | null) {
      scans.running++;
      scans.most = Math.max(scans.most, scans.running);
      // Only the latest scan can be ended. After two starts and one stop, `running` is 1 and
      // `most` is 2, which shows the scan left over.
      endScan = inReach().central.scan({
        services: serviceUuids ?? undefined,
        found: (found) => emit('ScanEvent', [null, deviceOf(found)]),
        // The error comes first in the payload and the device second, so a failed scan sends its
        // packed text and null.
        failed: ({message}) => emit('ScanEvent', [refusal('scanFailed', message).message, null]),
      });
    },
    async stopDeviceScan() {
      // A stop without a scan must not take the count below 0, or the next start would go
      // unnoticed.
      scans.running = Math.max(0, scans.running - 1);
      endScan?.();
    },
    // For 5 ms after a cancel this says true whatever the building says, so asking at once does
    // not show the link as gone.
    isDeviceConnected: async (id: string) => ending.has(id) || inReach().central.isConnected(id),
    async connectToDevice(id: string, {refreshGatt, timeout}: {refreshGatt?: string; timeout?: number}) {
      // Comes before the connecting, so that a break during it is announced too.
      watch(id);
      connecting.add(id);
      const options = {refreshGatt: refreshGatt === 'OnConnected', timeoutMs: timeout};
      // A failure of the building reaches the package as code 200 with the reason in its text.
      // Either way the id leaves `connecting`.
      await inReach()
        .central.connect(id, options)
        .catch(({message}) => {
          throw refusal('connectionFailed', message);
        })
        .finally(() => connecting.delete(id));
      return {id};
    },
    async cancelDeviceConnection(id: string) {
      const {central} = inReach();
      // A link that is still being made can be cancelled as well. Only when there is neither that
      // nor a finished one is the call refused, with code 205.
      if (!connecting.has(id) && !(await central.isConnected(id)))
        throw refusal('notConnected', 'There is no connection.');
      await central.disconnect(id);
      // Marked only once the building has let go, so a disconnect that fails leaves no mark. The
      // mark is removed by the phone's clock, and stays while no time passes.
      ending.add(id);
      later(() => ending.delete(id), ENDING_MS);
      return {id};
    },
    requestMTUForDevice: async (id: string, mtu: number) => ({id, mtu: await inReach().central.requestMtu(id, mtu)}),
    requestConnectionPriorityForDevice: async (id: string) => ({id}),
    discoverAllServicesAndCharacteristicsForDevice: async (id: string) => ({id}),
    servicesForDevice: async (id: string) =>
      (await inReach().central.discover(id)).map(({service}) => ({uuid: service})),
    async characteristicsForDevice(id: string, uuid: string) {
      const found = (await inReach().central.discover(id)).find(({service}) => service === uuid);
      // A service that the device does not have gives an empty list and no error.
      return (found?.characteristics ?? []).map((characteristic) => ({uuid: characteristic}));
    },
    async readCharacteristicForDevice(id: string, service: string, characteristic: string) {
      return {value: encode(await inReach().central.read(id, service, characteristic))};
    },
    async writeCharacteristicForDevice(id: string, service: string, uuid: string, value: string, response: boolean) {
      await inReach().central.write(id, service, uuid, decode(value), response);
      return {uuid};
    },
    monitorCharacteristicForDevice(id: string, service: string, uuid: string, transaction: string) {
      const stop = inReach().central.monitor(id, service, uuid, (bytes) =>
        emit('ReadEvent', [null, {uuid, value: encode(bytes)}, transaction]),
      );
      // Never resolves: it stays open while the monitor runs, and `cancelTransaction` rejects it
      // with code 2. If the building refuses to monitor, the call has thrown before this line and
      // nothing is kept.
      return new Promise<void>((_, reject) => {
        monitors.set(transaction, {stop, end: () => reject(refusal('cancelled', 'It was ended.'))});
      });
    },
    async cancelTransaction(transaction: string) {
      const monitor = monitors.get(transaction);
      // Taken out first, so cancelling the same transaction again finds nothing and does nothing.
      monitors.delete(transaction);
      monitor?.stop();
      monitor?.end();
    },
  };
}

/** how often the app has asked to go on behind another one */
export const tasks = {begun: 0, ended: 0};

export const phoneSystem = {
  keepKey,
  startAdvertising: (advertisement: Parameters<Advertiser['start']>[0]) => inReach().advertiser.start(advertisement),
  // Without a building there is nothing to stop, so this does not throw as `startAdvertising`
  // does.
  stopAdvertising: async () => air?.advertiser.stop(),
  isLocationOn: async () => true,
  isLinked: (address: string) => inReach().central.isConnected(address),
  askForBluetooth: async () => true,
  askForLocation: async () => true,
  readPicture: async () => ({width: 1, height: 1, brightness: new Uint8Array(1)}),
  // The global is looked up at the call and is then the clock's own timer, so the wait counts in
  // the phone's time.
  wait: (ms: number) => new Promise((resolve) => setTimeout(resolve, ms)),
  // The count serves as the number of the task, 1 for the first. `endTask` does not look at it and
  // just counts.
  beginTask: async () => ++tasks.begun,
  endTask: async () => void tasks.ended++,
};
