// Gateways of the building hold a connection to the server that they were told, as real ones do.

import {io, type Socket} from 'socket.io-client';
import type {NetInfoEntry} from '../app/common/gatewayRecords';
import {uptime} from '../app/platform/uptime';
import type {Building} from './building/building';
import {type Device, kindOf} from './building/device';
import {createGateway, type MeshGateway} from './building/gateway';
import {uplinksOf} from './building/uplinks';
import {GATEWAYS, type GatewayAuth, type GatewayEvents, type ServerEvents, SOCKET_PATH} from './gatewayProtocol';

/**
 * How often the devices are looked at apart from changes, since `awayUntil` runs out by time
 * alone.
 */
const LOOK_MS = 1000;

/**
 * With `awayUntil` at 5000 a device is away at an uptime of 4999 and back at 5000.
 */
const isRunning = ({isPowered, awayUntil = 0}: Device) => isPowered && awayUntil <= uptime();
const isWorking = (device: Device) =>
  kindOf(device) === 'gateway' && isRunning(device) && Boolean(device.server && device.membership);

/**
 * Opens the link of one gateway and returns how to close it. Serial number and uplinks are read
 * once, here, and go along again whenever the socket reconnects by itself.
 */
function connect(building: Building, gateway: Device) {
  const {ETH, WIFI} = uplinksOf(gateway);
  const addresses = ({IP, Netmask, Gateway, DNS}: NetInfoEntry) => ({
    ip: IP,
    netmask: Netmask,
    gateway: Gateway,
    dns: DNS,
  });
  const auth: GatewayAuth = {
    sn: gateway.mac.replaceAll(':', ''),
    uplinks: {ethInfo: {...addresses(ETH), dhcp: ETH.DHCP}, wifiInfo: {...addresses(WIFI), ssid: WIFI.SSID}},
  };
  // `forceNew` gives each gateway a connection of its own; socket.io would otherwise share one
  // among sockets to the same server.
  const socket: Socket<ServerEvents, GatewayEvents> = io(gateway.server + GATEWAYS, {
    path: SOCKET_PATH,
    transports: ['websocket'],
    forceNew: true,
    auth,
  });
  // There is one only while the socket is connected. Whatever comes without it is dropped or
  // answered as a failure.
  let mesh: MeshGateway | undefined;
  const stop = () => {
    mesh?.stop();
    mesh = undefined;
  };
  // Each connection begins with a report of every node.
  socket.on('connect', () => {
    stop();
    mesh = createGateway(building, gateway, (reports) => socket.emit('report', reports));
  });
  socket.on('disconnect', stop);
  socket.on('send', (message, to) => mesh?.send(message, to));
  // `done` is called in each case: null stands for no answer, an error and a missing mesh alike.
  socket.on('ask', (message, to, done) => {
    Promise.resolve(mesh?.ask(message, to)).then(
      (params) => done(params ?? null),
      () => done(null),
    );
  });
  // Any result but `undefined` counts as success, so a missing mesh gives false.
  socket.on('setGroup', (to, deviceKey, group, isRemoved, done) => {
    Promise.resolve(mesh?.setGroup(to, deviceKey, group, isRemoved)).then(
      (result) => done(result !== undefined),
      () => done(false),
    );
  });
  // The server waits for no result here; the catch keeps a failure from becoming an unhandled
  // rejection.
  socket.on('release', (to, deviceKey) => {
    mesh?.release(to, deviceKey).catch(() => undefined);
  });
  return () => {
    stop();
    socket.disconnect();
  };
}

/** Returns how to end all connections. */
export function connectGateways(building: Building): () => void {
  // By MAC, with the server and network key that the link was opened for, to notice when the
  // device gets others.
  const links = new Map<string, {server?: string; netKey?: string; close(): void}>();

  function look() {
    for (const device of building.state.devices) {
      const link = links.get(device.mac);
      const isSame = link?.server === device.server && link?.netKey === device.membership?.netKey;
      // Closing comes before opening in the same pass: a gateway told another server loses its old
      // link here, is no longer in the map, and gets the new link just below.
      if (link && !(isWorking(device) && isSame)) {
        link.close();
        links.delete(device.mac);
      }
      if (isWorking(device) && !links.has(device.mac)) {
        const {server, membership} = device;
        links.set(device.mac, {server, netKey: membership?.netKey, close: connect(building, device)});
      }
    }
  }

  const stopListening = building.listen(look);
  // A gateway that restarts comes back by itself.
  const timer = setInterval(look, LOOK_MS);
  look();
  // Timer and listener end first, so that no later look opens a link again.
  return () => {
    clearInterval(timer);
    stopListening();
    for (const {close} of links.values()) close();
  };
}
