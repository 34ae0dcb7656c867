import {createScans} from '../../../app/platform/bleCentral/scans';
import type {AdapterState, BleCentral, Peripheral} from '../../../app/platform/bleCentral/types';
import {uptime} from '../../../app/platform/uptime';
import type {Building} from '../building';
import {type Device, isGone} from '../device';
import {maintenanceNameOf} from '../identity';
import type {Advertisement, GattConnection, GattServer} from './gatt';
import {createScanRadio, TICK_MS} from './scanRadio';

const CONNECT_MS = 300;
const STEP_MS = 100;
/** It takes phones so long to forget what a device offers. */
const REFRESH_MS = 1000;
/** after which a phone gives up by itself */
const NO_ANSWER_MS = 30_000;
const ANSWER_MS = 20;
const BEACON_EVERY_MS = 10_000;
const DEFAULT_MTU = 23;
/** octets of a packet that the link takes for itself */
const PACKET_HEAD = 3;
const DROPPED_MS = 300;
/** A phone hears of the end of a link only when it has missed the device for so long. */
const SILENT_MS = 5000;
/** And it waits so long for a device to confirm that the link is over. */
const ENDING_MS = 10_000;
/** What is under way over a link fails first, and then the phone tells of its end. */
const TOLD_MS = 30;
const CONSENT_MS = 300;
/** what devices name when they wait for a direct connection */
const MAINTENANCE_SERVICE = '0000cdab-0000-1000-8000-00805f9b34fb';

type Connecting = NonNullable<Parameters<BleCentral['connect']>[1]>;

interface Connection extends GattConnection {
  mtu: number;
  servers: GattServer[];
  monitors: Set<{characteristic: string; received(data: Uint8Array): void; failed?(error: Error): void}>;
  /** The device has been without power since: it knows nothing of the link, which the phone has not missed yet. */
  isForgotten?: boolean;
}

/** Services that the phone has seen of devices. It does not ask for them again, even when the app has started anew. */
const memories = new WeakMap<Building, Map<string, GattServer['services']>>();

const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
const linkLost = () => new Error('The link to the device was lost.');

/** Direct connections to devices. Each of `serversOf` gives one part of what a device offers, or nothing. */
export function createBleCentral(
  building: Building,
  ...serversOf: ((device: Device) => GattServer | undefined)[]
): BleCentral {
  const remembered = memories.get(building) ?? new Map<string, GattServer['services']>();
  memories.set(building, remembered);
  const {connections: held} = building;
  const connections = new Map<string, Connection>();
  /** connections under way */
  const attempts = new Map<string, object>();
  const dropHandlers = new Map<string, Set<() => void>>();
  /** when the phone has given up waiting for a device to confirm the end of its link */
  let endedBy = 0;
  const isBusy = () => attempts.size > 0 || uptime() < endedBy;

  const serversAt = (device: Device) => serversOf.flatMap((serverOf) => serverOf(device) ?? []);
  const nameAlone = (device: Device): Advertisement | undefined =>
    building.isAwake(device)
      ? {name: maintenanceNameOf(device), serviceData: {[MAINTENANCE_SERVICE]: new Uint8Array()}}
      : undefined;
  function advertisements(device: Device): Advertisement[] {
    const isTaken = held.has(device.mac) && held.get(device.mac) !== connections.get(device.mac);
    if (!building.isReachable(device) || isTaken) return [];
    const servers = serversAt(device);
    if (!servers.length) return [nameAlone(device) ?? []].flat();
    return servers.flatMap((server) => (server.advertisement ? server.advertisement() : nameAlone(device)) ?? []);
  }
  /** Phones tell nobody here that he is not permitted to use it. */
  const adapterState = (): AdapterState => (building.state.phone.bluetooth ? 'on' : 'off');
  const mayUse = () => building.state.phone.bluetooth && building.state.phone.permission;

  function forget(id: string, connection: Connection) {
    if (held.get(id) === connection) held.delete(id);
    for (const server of connection.servers) server.closed?.(connection);
  }
  function close(id: string) {
    const connection = connections.get(id);
    if (!connection) return;
    connections.delete(id);
    forget(id, connection);
    for (const {failed} of connection.monitors) failed?.(linkLost());
    setTimeout(() => {
      if (connections.has(id)) return;
      for (const handler of dropHandlers.get(id) ?? []) handler();
    }, TOLD_MS);
  }

  function connected(id: string): Connection {
    const connection = connections.get(id);
    if (!connection) throw linkLost();
    return connection;
  }

  const isSilent = (id: string) =>
    connections.get(id)?.isForgotten || isGone(building.device(id)) || !building.isPhoneNear(building.device(id));
  building.listen(() => {
    for (const [id, connection] of connections) {
      if (!building.device(id).isPowered && !connection.isForgotten) {
        connection.isForgotten = true;
        forget(id, connection);
      }
      if (building.isReachable(building.device(id))) continue;
      if (mayUse() && isSilent(id)) {
        setTimeout(() => isSilent(id) && connection.drop(), SILENT_MS);
      } else close(id);
    }
  });

  /** The part of the device that has this characteristic. The phone uses none but those that it remembers. */
  function serverWith(id: string, characteristic: string): GattServer {
    const isIn = (services: GattServer['services'] = []) =>
      services.some(({characteristics}) => characteristics.includes(characteristic));
    const found = connected(id).servers.find(({services}) => isIn(services));
    if (!found || !isIn(remembered.get(id))) throw new Error('The device has no such characteristic.');
    return found;
  }

  const describe = (device: Device, {name, serviceData}: Advertisement): Peripheral => ({
    id: device.mac,
    name,
    rssi: device.rssi,
    serviceUuids: Object.keys(serviceData),
    serviceData,
    isConnectable: serversAt(device).length > 0,
  });

  /** Devices that seldom advertise do so each at its own time. */
  const isInAir = ({mac}: Device, {everyMs = 0}: Advertisement) =>
    !everyMs || (uptime() + Number.parseInt(mac.slice(-2), 16) * TICK_MS) % everyMs < TICK_MS;
  let beaconAt = 0;
  const beaconsOf = (device: Device): Peripheral[] =>
    (building.isReachable(device) ? serversAt(device) : []).flatMap(({beacon}) => {
      const meshBeacon = beacon?.();
      return meshBeacon ? {id: device.mac, name: null, rssi: device.rssi, isConnectable: false, meshBeacon} : [];
    });
  const messagesOf = (device: Device): Peripheral[] =>
    (building.isReachable(device) ? serversAt(device) : []).flatMap(({message}) => {
      const meshMessage = message?.();
      return meshMessage ? {id: device.mac, name: null, rssi: device.rssi, isConnectable: false, meshMessage} : [];
    });
  const heard = () => {
    const isBeaconDue = uptime() >= beaconAt;
    if (isBeaconDue) beaconAt = uptime() + BEACON_EVERY_MS;
    return building.state.devices.flatMap((device) => [
      ...advertisements(device)
        .filter((advertisement) => isInAir(device, advertisement))
        .map((advertisement) => describe(device, advertisement)),
      ...(isBeaconDue ? beaconsOf(device) : []),
      ...messagesOf(device),
    ]);
  };

  const scanRadio = createScanRadio(building, mayUse, isBusy, heard);
  const scans = createScans(scanRadio);

  async function connect(id: string, {refreshGatt, timeoutMs = NO_ANSWER_MS}: Connecting = {}): Promise<void> {
    // Phones hold one link to a device, and end it for the next one.
    close(id);
    const attempt = {};
    attempts.set(id, attempt);
    const device = building.find(id);
    const takesConnection = () => device !== undefined && advertisements(device).length > 0;
    const [least, most] = building.state.phone.connectMs ?? [CONNECT_MS, CONNECT_MS];
    const connectMs = least + (least < most ? building.random() * (most - least) : 0);
    // The phone goes on until the device can be connected, and begins when other links have ended or come about.
    let tried = 0;
    const goOn = async (ms: number) => {
      await pause(ms);
      if (attempts.get(id) !== attempt) throw new Error('The connection was given up.');
    };
    for (let ms = 0; ms < timeoutMs && (tried < connectMs || !takesConnection()); ms += STEP_MS) {
      const [first] = attempts.keys();
      if (uptime() >= endedBy && first === id) tried += STEP_MS;
      await goOn(STEP_MS);
    }
    const servers = device && tried >= connectMs && takesConnection() ? serversAt(device) : [];
    const isRefused = () =>
      device &&
      (building.strike('refused', device, 'connect') ||
        (scanRadio.isOn() && building.strike('refused', device, 'scanning')));
    if (!device || !servers.length || isRefused()) {
      attempts.delete(id);
      throw new Error('The device does not answer.');
    }
    if (refreshGatt) {
      await goOn(REFRESH_MS);
      remembered.delete(id);
    }
    attempts.delete(id);
    const monitors: Connection['monitors'] = new Set();
    const connection: Connection = {
      servers,
      mtu: DEFAULT_MTU,
      monitors,
      drop: () => {
        if (connections.get(id) === connection) close(id);
      },
      notify: (characteristic, data) => {
        if (isSilent(id)) return;
        const packet = data.slice(0, connection.mtu - PACKET_HEAD);
        for (const monitor of monitors) if (monitor.characteristic === characteristic) monitor.received(packet);
      },
    };
    connections.set(id, connection);
    held.set(id, connection);
    for (const server of servers) server.opened?.(connection);
    const dropped = building.strike('dropped', device, 'connect');
    if (dropped) setTimeout(connection.drop, dropped.ms ?? DROPPED_MS);
  }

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
      // The user has to read the question.
      await pause(CONSENT_MS);
      if (!building.state.phone.consents) throw new Error('Bluetooth stays off.');
      building.setPhone({bluetooth: true});
    },
    scan: scans.scan,

    connect: (id, options) => scans.connecting(id, () => connect(id, options)),
    async disconnect(id) {
      scans.giveUp(id);
      attempts.delete(id);
      if (connections.has(id) && isSilent(id)) endedBy = uptime() + ENDING_MS;
      close(id);
    },
    isConnected: async (id) => connections.has(id),
    onDisconnected(id, handler) {
      const handlers = dropHandlers.get(id) ?? new Set();
      dropHandlers.set(id, handlers.add(handler));
      return () => handlers.delete(handler);
    },
    async discover(id) {
      const {servers} = connected(id);
      if (building.strike('lost', building.device(id), 'discover')) await new Promise(() => undefined);
      if (building.strike('dropped', building.device(id), 'discover')) close(id);
      connected(id);
      const services = remembered.get(id) ?? servers.flatMap((server) => server.services);
      remembered.set(id, services);
      return services;
    },
    async requestMtu(id, mtu) {
      const connection = connected(id);
      if (building.strike('refused', building.device(id), 'mtu'))
        throw new Error('The device keeps the size of packets.');
      const offered = Math.max(...connection.servers.map((server) => server.mtu ?? DEFAULT_MTU));
      connection.mtu = Math.min(mtu, offered);
      return connection.mtu;
    },
    async requestHighPriority(id) {
      connected(id);
    },
    async write(id, _service, characteristic, data) {
      await pause(building.state.phone.writeMs ?? ANSWER_MS);
      const connection = connected(id);
      if (isSilent(id)) return;
      // What is too long is cut off without a word.
      serverWith(id, characteristic).write(characteristic, data.slice(0, connection.mtu - PACKET_HEAD), connection);
    },
    async read(id, _service, characteristic) {
      return serverWith(id, characteristic).read?.(characteristic) ?? new Uint8Array();
    },
    monitor(id, _service, characteristic, received, failed) {
      const connection = connected(id);
      const monitor = {characteristic, received, failed};
      connection.monitors.add(monitor);
      serverWith(id, characteristic).monitored?.(characteristic, connection);
      return () => connection.monitors.delete(monitor);
    },
  };
}
