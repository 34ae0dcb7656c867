import {big, join, ofText, readBig} from './bytes';
import {cmac, encrypt, k1, k2, k3, open, s1, seal} from './ciphers';

export interface NetworkMessage {
  isControl: boolean;
  ttl: number;
  seq: number;
  src: number;
  dst: number;
  /** lower transport PDU */
  pdu: Uint8Array;
}

/** Everything that follows from the key of a network. */
export function networkKeys(netKey: Uint8Array) {
  const label = join(ofText('id128'), [1]);
  return {
    ...k2(netKey, Uint8Array.of(0)),
    networkId: k3(netKey),
    identityKey: k1(netKey, s1(ofText('nkik')), label),
    beaconKey: k1(netKey, s1(ofText('nkbk')), label),
  };
}
export type NetworkKeys = ReturnType<typeof networkKeys>;
type Credentials = Pick<NetworkKeys, 'nid' | 'encryptionKey' | 'privacyKey'>;

/** What secures a message: between nodes, or between a phone and its proxy alone. */
type Purpose = 'network' | 'proxy';
const HEADER = 6;
const checkSize = (isControl: boolean) => (isControl ? 8 : 4);

const nonceOf = (purpose: Purpose, header: Uint8Array, ivIndex: number) =>
  purpose === 'network'
    ? join([0], header, [0, 0], big(ivIndex, 4))
    : join([3, 0], header.subarray(1), [0, 0], big(ivIndex, 4));

/** Hides the header, or shows it again. */
function veil(privacyKey: Uint8Array, ivIndex: number, header: Uint8Array, sealed: Uint8Array): Uint8Array {
  const pad = encrypt(privacyKey, join(new Uint8Array(5), big(ivIndex, 4), sealed.subarray(0, 7)));
  return header.map((octet, index) => octet ^ pad[index]);
}

export function sealNetwork(
  {nid, encryptionKey, privacyKey}: Credentials,
  ivIndex: number,
  {isControl, ttl, seq, src, dst, pdu}: NetworkMessage,
  purpose: Purpose = 'network',
): Uint8Array {
  const header = join([(isControl ? 0x80 : 0) | ttl], big(seq, 3), big(src, 2));
  const sealed = seal(encryptionKey, nonceOf(purpose, header, ivIndex), join(big(dst, 2), pdu), checkSize(isControl));
  return join([((ivIndex & 1) << 7) | nid], veil(privacyKey, ivIndex, header, sealed), sealed);
}

/** The index that a PDU was sent with: the present one, or the one before. */
export const indexOf = (bytes: Uint8Array, ivIndex: number) =>
  bytes[0] >> 7 === (ivIndex & 1) ? ivIndex : ivIndex - 1;

/** Nothing when it belongs to another network or was changed on the way. */
export function openNetwork(
  {nid, encryptionKey, privacyKey}: Credentials,
  ownIndex: number,
  bytes: Uint8Array,
  purpose: Purpose = 'network',
): NetworkMessage | undefined {
  const ivIndex = indexOf(bytes, ownIndex);
  if ((bytes[0] & 0x7f) !== nid || bytes.length < 14 || ivIndex < 0) return undefined;
  const sealed = bytes.subarray(1 + HEADER);
  const header = veil(privacyKey, ivIndex, bytes.subarray(1, 1 + HEADER), sealed);
  const isControl = header[0] > 0x7f;
  const plain = open(encryptionKey, nonceOf(purpose, header, ivIndex), sealed, checkSize(isControl));
  if (!plain) return undefined;
  return {
    isControl,
    ttl: header[0] & 0x7f,
    seq: readBig(header, 1, 3),
    src: readBig(header, 4, 2),
    dst: readBig(plain, 0, 2),
    pdu: plain.slice(2),
  };
}

/** Secure network beacon: it tells who has the key of the network which IV index holds. */
export function beaconOf({networkId, beaconKey}: NetworkKeys, ivIndex: number, flags = 0): Uint8Array {
  const told = join([flags], networkId, big(ivIndex, 4));
  return join([1], told, cmac(beaconKey, told).subarray(0, 8));
}

// Service data of advertisements.

export const offerOfNetwork = ({networkId}: NetworkKeys) => join([0], networkId);

/** Names one node to those who have the key of its network. */
export function offerOfNode({identityKey}: NetworkKeys, random: Uint8Array, address: number): Uint8Array {
  const hash = encrypt(identityKey, join(new Uint8Array(6), random, big(address, 2))).subarray(-8);
  return join([1], hash, random);
}

export const offerOfNewcomer = (deviceUuid: Uint8Array, oobInformation = 0) => join(deviceUuid, big(oobInformation, 2));
