import {
  type BleError,
  BleErrorCode,
  BleManager,
  ConnectionPriority,
  type Device,
  ScanMode,
  State,
} from 'react-native-ble-plx';
import {fromBase64, toBase64} from '../base64';
import type {AdapterState, BleCentral, Peripheral} from './types';

let made: BleManager | undefined;
/** Made at the first use: it asks the phone for its radio. */
function manager(): BleManager {
  made ??= new BleManager();
  return made;
}

const states: Partial<Record<State, AdapterState>> = {
  [State.PoweredOn]: 'on',
  [State.PoweredOff]: 'off',
  [State.Unauthorized]: 'unauthorized',
  [State.Unsupported]: 'unsupported',
};
const stateOf = (state: State): AdapterState => states[state] ?? 'unknown';

const peripheralOf = (device: Device): Peripheral => ({
  id: device.id,
  name: device.localName ?? device.name,
  rssi: device.rssi ?? Number.NEGATIVE_INFINITY,
  manufacturerData: device.manufacturerData ? fromBase64(device.manufacturerData) : undefined,
  serviceUuids: device.serviceUUIDs ?? undefined,
  serviceData: Object.fromEntries(
    Object.entries(device.serviceData ?? {}).map(([uuid, data]) => [uuid, fromBase64(data)]),
  ),
  isConnectable: device.isConnectable ?? undefined,
});

export const bleCentral: BleCentral = {
  state: async () => stateOf(await manager().state()),
  onState(handler) {
    const subscription = manager().onStateChange((state) => handler(stateOf(state)), true);
    return () => subscription.remove();
  },
  async enable() {
    await manager().enable();
  },
  startScan({serviceUuids, allowDuplicates, lowLatency}, found, failed) {
    const options = {allowDuplicates, scanMode: lowLatency ? ScanMode.LowLatency : ScanMode.Balanced};
    manager()
      .startDeviceScan(serviceUuids ?? null, options, (error, device) => {
        if (error) failed(error);
        else if (device) found(peripheralOf(device));
      })
      .catch(failed);
  },
  stopScan: () => void manager().stopDeviceScan(),
  async connect(id, {timeoutMs} = {}) {
    await manager().connectToDevice(id, {timeout: timeoutMs});
  },
  async disconnect(id) {
    await manager()
      .cancelDeviceConnection(id)
      .catch((error: BleError) => {
        if (error.errorCode !== BleErrorCode.DeviceNotConnected) throw error;
      });
  },
  isConnected: (id) => manager().isDeviceConnected(id),
  onDisconnected(id, handler) {
    const subscription = manager().onDeviceDisconnected(id, () => handler());
    return () => subscription.remove();
  },
  async discover(id) {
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
    const subscription = manager().monitorCharacteristicForDevice(id, service, characteristic, (error, answer) => {
      if (error) failed?.(error);
      else if (answer?.value) received(fromBase64(answer.value));
    });
    return () => subscription.remove();
  },
};
