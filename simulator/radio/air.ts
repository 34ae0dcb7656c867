import {uptime} from '../../app/platform/uptime';
import type {Building} from '../building/building';
import {type Device, isThere} from '../building/device';
import {type NetworkMessage, openNetwork, sealNetwork} from './networkLayer';
import {keysOf} from './node';
import {indexIn} from './transport';

const HOP_MS = 10;
const RELAY_MS = 100;
/** So many messages may wait until a node passes them on; it drops what comes on top. */
const RELAY_ROOM = 100;
const LATE_MS = 1500;

/** Nodes open the same octets with the same keys: one does the work for all. */
function createReader(pdu: Uint8Array) {
  const opened = new Map<string, NetworkMessage | undefined>();
  return ({membership}: Device): NetworkMessage | undefined => {
    if (!membership) return undefined;
    const {netKey} = membership;
    const ivIndex = indexIn(membership);
    const key = `${ivIndex} ${netKey}`;
    if (!opened.has(key)) opened.set(key, openNetwork(keysOf(netKey), ivIndex, pdu));
    return opened.get(key);
  };
}

/** when the nodes at each place can pass on the next message */
const relays = new WeakMap<Building, Map<number, number>>();

/**
 * ms until a message from one place is heard at each other one: from place to place nodes pass it on, as long as there are
 * any, and as often as it may be. All but the first hop take their time, one message after the other.
 */
function waysFrom(building: Building, {place: start = 0, membership}: Device, ttl: number): Map<number, number> {
  const {devices, relayMs = RELAY_MS} = building.state;
  const ways = new Map([[start, HOP_MS]]);
  if (devices.every(({place = 0}) => place === start)) return ways;
  const busy = relays.get(building) ?? new Map<number, number>();
  relays.set(building, busy);
  const nodes = devices.filter((device) => isThere(device) && device.membership?.netKey === membership?.netKey);
  const places = new Set(nodes.map(({place = 0}) => place));
  for (const step of [1, -1]) {
    let ms = HOP_MS;
    for (let at = start + step, hops = 1; places.has(at) && hops <= ttl; at += step, hops++) {
      // The first step the sender's own radio carries.
      if (hops > 1) {
        const relay = at - step;
        const arrivesAt = uptime() + ms;
        const free = Math.max(arrivesAt, busy.get(relay) ?? 0) + relayMs;
        if (free > arrivesAt + (RELAY_ROOM + 1) * relayMs) break;
        busy.set(relay, free);
        ms = free - uptime();
      }
      ways.set(at, ms);
    }
  }
  return ways;
}

/** Brings a PDU to every device around but the one that sends it. */
export function spread(
  building: Building,
  from: Device,
  {ttl}: NetworkMessage,
  pdu: Uint8Array,
  heard: (device: Device, message: NetworkMessage, pdu: Uint8Array) => void,
) {
  const read = createReader(pdu);
  const hearAt = (at: number) => {
    for (const device of building.state.devices) {
      if (device === from || (device.place ?? 0) !== at || !isThere(device)) continue;
      const message = read(device);
      if (!message || building.strike('lost', device, 'air')) continue;
      const arrive = () => heard(device, message, pdu);
      const late = building.strike('late', device, 'air');
      if (late) setTimeout(arrive, late.ms ?? LATE_MS);
      else arrive();
      if (building.strike('twice', device, 'air')) arrive();
    }
  };
  for (const [place, ms] of waysFrom(building, from, ttl)) setTimeout(() => hearAt(place), ms);
}

/** The same message with one hop less to go; nothing when it has come far enough. */
export function passOn({membership}: Device, message: NetworkMessage, sentWith: number): Uint8Array | undefined {
  if (!membership || message.ttl < 2) return undefined;
  return sealNetwork(keysOf(membership.netKey), sentWith, {...message, ttl: message.ttl - 1});
}
