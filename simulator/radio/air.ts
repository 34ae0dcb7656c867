import type {Building} from '../building/building';
import {type Device, isThere} from '../building/device';
import {type NetworkMessage, openNetwork, sealNetwork} from './networkLayer';
import {keysOf} from './node';
import {indexIn} from './transport';

const HOP_MS = 10;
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

/** Brings a PDU to every device around but the one that sends it. */
export function spread(
  building: Building,
  from: Device,
  pdu: Uint8Array,
  heard: (device: Device, message: NetworkMessage, pdu: Uint8Array) => void,
) {
  const read = createReader(pdu);
  setTimeout(() => {
    for (const device of building.state.devices) {
      if (device === from || !isThere(device)) continue;
      const message = read(device);
      if (!message || building.strike('lost', device, 'air')) continue;
      const arrive = () => heard(device, message, pdu);
      const late = building.strike('late', device, 'air');
      if (late) setTimeout(arrive, late.ms ?? LATE_MS);
      else arrive();
      if (building.strike('twice', device, 'air')) arrive();
    }
  }, HOP_MS);
}

/** The same message with one hop less to go; nothing when it has come far enough. */
export function passOn({membership}: Device, message: NetworkMessage, sentWith: number): Uint8Array | undefined {
  if (!membership || message.ttl < 2) return undefined;
  return sealNetwork(keysOf(membership.netKey), sentWith, {...message, ttl: message.ttl - 1});
}
