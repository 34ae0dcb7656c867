import {join, readBig} from './bytes';

const SET_TYPE = 0;
const ADD = 1;
const REMOVE = 2;
const STATUS = 3;
const ACCEPT = 0;
const REJECT = 1;

/** Which messages a proxy hands on to its phone: at first none. `room`: how many addresses it can hold. */
export function createProxyFilter(room: number) {
  let type = ACCEPT;
  const addresses = new Set<number>();
  const add = (address: number) => {
    if (addresses.size < room) addresses.add(address);
  };

  return {
    passes: (dst: number) => addresses.has(dst) === (type === ACCEPT),
    /** The phone has sent something under this address. */
    heardFrom(src: number) {
      if (type === ACCEPT) add(src);
      else addresses.delete(src);
    },
    /** Gives the answer, nothing to what it does not know. */
    configure(message: Uint8Array): Uint8Array | undefined {
      const [opcode] = message;
      if (opcode === SET_TYPE && message.length === 2 && message[1] <= REJECT) {
        type = message[1];
        addresses.clear();
      } else if (opcode === ADD || opcode === REMOVE) {
        for (let at = 1; at + 1 < message.length; at += 2) {
          const address = readBig(message, at, 2);
          if (opcode === ADD) add(address);
          else addresses.delete(address);
        }
      } else {
        return undefined;
      }
      return join([STATUS, type], [addresses.size >> 8, addresses.size & 0xff]);
    },
  };
}
