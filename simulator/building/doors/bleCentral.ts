import type {AdapterState, BleCentral, Peripheral} from '../../../app/platform/bleCentral/types';
import type {Building} from '../building';
import type {Device} from '../device';
import {maintenanceNameOf} from '../identity';
import type {GattConnection, GattServer} from './gatt';

const TICK_MS = 300;
const CONNECT_MS = 300;
const ANSWER_MS = 20;
const DEFAULT_MTU = 23;

interface Connection extends GattConnection {
  server: GattServer;
  monitors: Set<{characteristic: string; received(data: Uint8Array): void; failed?(error: Error): void}>;
}

const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
const linkLost = () => new Error('The link to the device was lost.');

/** Direct connections to woken devices. `serverOf`: what a device offers, nothing for one that takes no connection. */
export function createBleCentral(building: Building, serverOf: (device: Device) => GattServer | undefined): BleCentral {
  const connections = new Map<string, Connection>();
  const dropHandlers = new Map<string, Set<() => void>>();
  let scan: ReturnType<typeof setInterval> | undefined;

  const isOffered = (device: Device) => building.isReachable(device) && building.isAwake(device);
  const adapterState = (): AdapterState => {
    const {bluetooth, permission} = building.state.phone;
    if (!permission) return 'unauthorized';
    return bluetooth ? 'on' : 'off';
  };

  function close(id: string) {
    const connection = connections.get(id);
    if (!connection) return;
    connections.delete(id);
    connection.server.closed?.();
    for (const {failed} of connection.monitors) failed?.(linkLost());
    for (const handler of dropHandlers.get(id) ?? []) handler();
  }

  function connected(id: string): Connection {
    const connection = connections.get(id);
    if (!connection) throw linkLost();
    return connection;
  }

  building.listen(() => {
    for (const id of [...connections.keys()]) if (!building.isReachable(building.device(id))) close(id);
  });

  const describe = (device: Device): Peripheral => ({
    id: device.mac,
    name: maintenanceNameOf(device),
    rssi: device.rssi,
    isConnectable: serverOf(device) !== undefined,
  });

  return {
    state: async () => adapterState(),
    onState(handler) {
      let told = adapterState();
      handler(told);
      return building.listen(() => {
        if (told === adapterState()) return;
        told = adapterState();
        handler(told);
      });
    },
    async enable() {
      if (!building.state.phone.consents) throw new Error('Bluetooth stays off.');
      building.setPhone({bluetooth: true});
    },
    startScan({allowDuplicates, began}, found, failed) {
      clearInterval(scan);
      if (adapterState() !== 'on') return failed(new Error('Bluetooth is off or not permitted.'));
      began?.();
      const seen = new Set<string>();
      scan = setInterval(() => {
        for (const device of building.state.devices.filter(isOffered)) {
          if (seen.has(device.mac) && !allowDuplicates) continue;
          seen.add(device.mac);
          found(describe(device));
        }
      }, TICK_MS);
    },
    stopScan: () => clearInterval(scan),

    async connect(id) {
      await pause(CONNECT_MS);
      const device = building.find(id);
      const server = device && isOffered(device) ? serverOf(device) : undefined;
      if (!device || !server || building.strike('refused', device, 'connect')) {
        throw new Error('The device does not answer.');
      }
      const monitors: Connection['monitors'] = new Set();
      connections.set(id, {
        server,
        monitors,
        drop: () => close(id),
        notify: (characteristic, data) => {
          for (const monitor of monitors) if (monitor.characteristic === characteristic) monitor.received(data);
        },
      });
    },
    disconnect: async (id) => close(id),
    isConnected: async (id) => connections.has(id),
    onDisconnected(id, handler) {
      const handlers = dropHandlers.get(id) ?? new Set();
      dropHandlers.set(id, handlers.add(handler));
      return () => handlers.delete(handler);
    },
    discover: async (id) => connected(id).server.services,
    requestMtu: async (id, mtu) => Math.min(mtu, connected(id).server.mtu ?? DEFAULT_MTU),
    async requestHighPriority(id) {
      connected(id);
    },
    async write(id, _service, characteristic, data) {
      await pause(ANSWER_MS);
      const connection = connected(id);
      connection.server.write(characteristic, data, connection);
    },
    read: async (id, _service, characteristic) => connected(id).server.read?.(characteristic) ?? new Uint8Array(),
    monitor(id, _service, characteristic, received, failed) {
      const {monitors} = connected(id);
      const monitor = {characteristic, received, failed};
      monitors.add(monitor);
      return () => monitors.delete(monitor);
    },
  };
}
