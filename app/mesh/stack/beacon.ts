// What nodes tell of their network without being asked, and how they show up while they wait for a connection.

import {concatBytes, equalBytes} from '@noble/ciphers/utils.js';
import {u16be, writeFields} from '../packets/fields';
import {aesBlock, aesCmac, type NetworkKeys} from './derive';

const SECURE_NETWORK = 1;
const BEACON_LENGTH = 22;

export interface NetworkBeacon {
  isKeyRefresh: boolean;
  /** The index tells the next one; until the update ends everybody still sends with the one before. */
  isIvUpdate: boolean;
  ivIndex: number;
}

/** Nothing for a beacon of another network or kind, or one that is made up. */
export function readBeacon(data: Uint8Array, {networkId, beaconKey}: NetworkKeys): NetworkBeacon | undefined {
  if (data.length !== BEACON_LENGTH || data[0] !== SECURE_NETWORK) return undefined;
  const told = data.subarray(1, 14);
  if (!equalBytes(data.subarray(2, 10), networkId)) return undefined;
  if (!equalBytes(aesCmac(beaconKey, told).subarray(0, 8), data.subarray(14))) return undefined;
  return {
    isKeyRefresh: (data[1] & 1) !== 0,
    isIvUpdate: (data[1] & 2) !== 0,
    ivIndex: new DataView(data.buffer, data.byteOffset).getUint32(10),
  };
}

const NETWORK_ID = 0;
const NODE_IDENTITY = 1;

/** Whether the service data of an advertiser names this network. */
export const isOfNetwork = (data: Uint8Array, {networkId}: NetworkKeys): boolean =>
  data[0] === NETWORK_ID && equalBytes(data.subarray(1), networkId);

/** Whether it names this node: only members of its network can tell. */
export function isNode(data: Uint8Array, address: number, {identityKey}: NetworkKeys): boolean {
  if (data[0] !== NODE_IDENTITY || data.length !== 17) return false;
  const random = data.subarray(9);
  const block = concatBytes(new Uint8Array(6), random, Uint8Array.from(writeFields({address: u16be}, {address})));
  return equalBytes(aesBlock(identityKey, block).subarray(8), data.subarray(1, 9));
}
