// How whole PDUs travel over a GATT connection, whose packets may be shorter.

import {concatBytes} from '@noble/ciphers/utils.js';
import {uptime} from '../../platform/uptime';

export const proxyTypes = {network: 0, beacon: 1, configuration: 2, provisioning: 3} as const;

const WHOLE = 0;
const FIRST = 1;
const MIDDLE = 2;
const LAST = 3;
/** octets of a packet that a write itself needs */
const WRITE_HEAD = 3;
/** Nothing longer travels this way; whoever sends more wants to fill the memory. */
const LONGEST = 256;
/** What has not come whole by then belongs to a link or a message that has ended. */
const WHOLE_MS = 20_000;

/** Cut for the MTU that the connection has agreed on. */
export function cut(type: number, pdu: Uint8Array, mtu: number): Uint8Array[] {
  const room = mtu - WRITE_HEAD - 1;
  const count = Math.max(1, Math.ceil(pdu.length / room));
  return Array.from({length: count}, (_, i) => {
    const place = count === 1 ? WHOLE : i === 0 ? FIRST : i === count - 1 ? LAST : MIDDLE;
    return concatBytes(Uint8Array.of((place << 6) | type), pdu.subarray(i * room, (i + 1) * room));
  });
}

/** Puts the pieces together again; one that fits nothing drops what was there. */
export function createJoiner(received: (type: number, pdu: Uint8Array) => void) {
  let type = -1;
  let parts: Uint8Array[] = [];
  let begun = 0;

  return (data: Uint8Array): void => {
    if (!data.length) return;
    const place = data[0] >> 6;
    const part = data.subarray(1);
    if (place === WHOLE || place === FIRST) {
      type = data[0] & 0x3f;
      parts = [];
      begun = uptime();
    } else if (type !== (data[0] & 0x3f) || uptime() - begun > WHOLE_MS) {
      type = -1;
      return;
    }
    parts.push(part);
    if (parts.reduce((sum, {length}) => sum + length, 0) > LONGEST) {
      type = -1;
      return;
    }
    if (place !== WHOLE && place !== LAST) return;
    const whole = type;
    type = -1;
    received(whole, concatBytes(...parts));
  };
}
