/*
 * Carries out Bluetooth work through one BleManager of react-native-ble-plx, and turns its
 * devices, states and base64 values into the types of ./types. A scan runs through `scans`, which
 * shares the phone's one scan among its listeners. A link runs through `scans.connecting`, then
 * `turns`, then `attempts`: the first may silence the scan, the second lets later scans wait, the
 * third tries again while the package still holds the link before. Reading, writing and the like
 * go straight to the manager and need a link that stands.
 */
import {
  type BleError,
  BleErrorCode,
  BleManager,
  type ConnectionOptions,
  ConnectionPriority,
  type Device,
  ScanMode,
  State,
} from 'react-native-ble-plx';
import {fromBase64, toBase64} from '../base64';
import {device as phone} from '../device';
import {phoneSystem} from '../phoneSystem';
import {createAttempts} from './attempts';
import {MESH_BEACON, MESH_MESSAGE, partOf} from './scanRecord';
import {createScans} from './scans';
import {createTurns} from './turns';
import type {AdapterState, BleCentral, Peripheral} from './types';

const ignore = () => undefined;
const turns = createTurns();

/**
 * Stays undefined until `manager()` is first called, so the relaunch hook below has nothing to
 * destroy when Bluetooth was never used.
 */
let made: BleManager | undefined;
/** Made at the first use: it asks the phone for its radio. */
function manager(): BleManager {
  made ??= new BleManager();
  return made;
}
// Links and scans would stay with the process, which has room for few.
phone.beforeRelaunch(() => made?.destroy());

const states: Partial<Record<State, AdapterState>> = {
  [State.PoweredOn]: 'on',
  [State.PoweredOff]: 'off',
  [State.Unsupported]: 'unsupported',
};
/**
 * States missing from the table, such as an app without permission or a radio that is resetting,
 * come out as 'unknown'.
 */
const stateOf = (state: State): AdapterState => states[state] ?? 'unknown';

/** Android API levels */
const TELLS_CONNECTABLE_SINCE = 26;
const ASKS_TO_ENABLE_SINCE = 31;

function meshPartsOf({rawScanRecord}: Device): Pick<Peripheral, 'meshBeacon' | 'meshMessage'> {
  if (!rawScanRecord) return {};
  const record = fromBase64(rawScanRecord);
  return {meshBeacon: partOf(record, MESH_BEACON), meshMessage: partOf(record, MESH_MESSAGE)};
}

/**
 * The name in the advertisement goes before the one the phone knows. Without a measured signal the
 * strength is minus infinity, which sorts behind every real value.
 */
const peripheralOf = (device: Device): Peripheral => ({
  id: device.id,
  name: device.localName ?? device.name,
  rssi: device.rssi ?? Number.NEGATIVE_INFINITY,
  manufacturerData: device.manufacturerData ? fromBase64(device.manufacturerData) : undefined,
  serviceUuids: device.serviceUUIDs ?? undefined,
  ...meshPartsOf(device),
  serviceData: Object.fromEntries(
    Object.entries(device.serviceData ?? {}).map(([uuid, data]) => [uuid, fromBase64(data)]),
  ),
  // Older phones do not know, and the package says no.
  isConnectable: phone.facts.apiLevel < TELLS_CONNECTABLE_SINCE ? undefined : (device.isConnectable ?? undefined),
});

const scans = createScans({
  start(services, {began, found, failed}) {
    // Taken before the scan is asked for: it settles when the links and ends begun so far are
    // through, and later ones do not hold it back. `began` waits for it, as the package's own
    // promise does not tell when the scan had its turn.
    const turn = turns.next();
    manager()
      .startDeviceScan(services ?? null, {scanMode: ScanMode.LowLatency}, (error, device) => {
        if (error) failed(error);
        else if (device) found(peripheralOf(device));
      })
      .then(() => turn.then(began), failed);
  },
  stop: () => void manager().stopDeviceScan().catch(ignore),
});

const attempts = createAttempts(
  (id, options: ConnectionOptions) => manager().connectToDevice(id, options),
  (id) => manager().cancelDeviceConnection(id),
);

export const bleCentral: BleCentral = {
  state: async () => stateOf(await manager().state()),
  onState(handler) {
    // With `true` the package reports the present state first, as `onState` promises.
    const subscription = manager().onStateChange((state) => handler(stateOf(state)), true);
    return () => subscription.remove();
  },
  // At level 30 the package switches the radio on; from 31 on the user is asked. No `phoneSystem`
  // counts as a no, and the call rejects.
  async enable() {
    // Newer phones ask the user, which the package cannot.
    if (phone.facts.apiLevel < ASKS_TO_ENABLE_SINCE) await manager().enable();
    else if (!(await phoneSystem?.askForBluetooth())) throw new Error('Bluetooth stays off.');
  },
  scan: scans.scan,
  async connect(id, {timeoutMs, refreshGatt} = {}) {
    const options = {timeout: timeoutMs, refreshGatt: refreshGatt ? ('OnConnected' as const) : undefined};
    // The link is begun inside the callback, after `scans.connecting` has halted the scan if it
    // has to. Begun outside, it would start while the phone still listens.
    await scans.connecting(id, () => turns.connecting(attempts.connect(id, options)));
  },
  async disconnect(id) {
    // Both are told before the package is: a `connect` still under way then stops trying, and its
    // failure does not make the next link a quiet one.
    scans.giveUp(id);
    attempts.giveUp(id);
    // No answer counts as still linked, so `turns` keeps looking until its time is up and does not
    // let a scan count as begun too early.
    const isLinked = async () => (await phoneSystem?.isLinked(id)) ?? true;
    await turns.disconnecting(manager().cancelDeviceConnection(id), isLinked).catch((error: BleError) => {
      // A link that is already gone is what the caller wanted; other errors are passed on.
      if (error.errorCode !== BleErrorCode.DeviceNotConnected) throw error;
    });
  },
  isConnected: (id) => manager().isDeviceConnected(id),
  onDisconnected(id, handler) {
    const subscription = manager().onDeviceDisconnected(id, () => handler());
    return () => subscription.remove();
  },
  async discover(id) {
    // The package can list services and characteristics only after this has ended. If one of the
    // lists fails, the whole call rejects.
    await manager().discoverAllServicesAndCharacteristicsForDevice(id);
    const services = await manager().servicesForDevice(id);
    return Promise.all(
      services.map(async ({uuid}) => ({
        service: uuid,
        characteristics: (await manager().characteristicsForDevice(id, uuid)).map(
          (characteristic) => characteristic.uuid,
        ),
      })),
    );
  },
  requestMtu: async (id, mtu) => (await manager().requestMTUForDevice(id, mtu)).mtu,
  async requestHighPriority(id) {
    await manager().requestConnectionPriorityForDevice(id, ConnectionPriority.High);
  },
  async write(id, service, characteristic, data, withResponse) {
    const how = withResponse
      ? 'writeCharacteristicWithResponseForDevice'
      : 'writeCharacteristicWithoutResponseForDevice';
    await manager()[how](id, service, characteristic, toBase64(data));
  },
  async read(id, service, characteristic) {
    const {value} = await manager().readCharacteristicForDevice(id, service, characteristic);
    return fromBase64(value ?? '');
  },
  monitor(id, service, characteristic, received, failed) {
    // The end that was asked for is reported like a failure.
    let isOver = false;
    const subscription = manager().monitorCharacteristicForDevice(id, service, characteristic, (error, answer) => {
      if (isOver) return;
      if (error) failed?.(error);
      else if (answer?.value) received(fromBase64(answer.value));
    });
    // The flag is set before the subscription is removed, so an error that the removal brings
    // about no longer reaches `failed`.
    return () => {
      isOver = true;
      subscription.remove();
    };
  },
};
