// How all keys of a mesh follow from the few that it shares. Names of the functions are those of the Mesh Profile.

import {cmac, ecb} from '@noble/ciphers/aes.js';
import {concatBytes, utf8ToBytes} from '@noble/ciphers/utils.js';

const ZEROS = new Uint8Array(16);

export const aesCmac = (key: Uint8Array, data: Uint8Array): Uint8Array => cmac(data, key);
/** One block, without chaining. */
export const aesBlock = (key: Uint8Array, block: Uint8Array): Uint8Array =>
  ecb(key, {disablePadding: true}).encrypt(block);

export const s1 = (data: Uint8Array): Uint8Array => aesCmac(ZEROS, data);
const named = (text: string) => s1(utf8ToBytes(text));

export const k1 = (n: Uint8Array, salt: Uint8Array, p: Uint8Array): Uint8Array => aesCmac(aesCmac(salt, n), p);

export function k2(n: Uint8Array, p: Uint8Array): {nid: number; encryptionKey: Uint8Array; privacyKey: Uint8Array} {
  const t = aesCmac(named('smk2'), n);
  const t1 = aesCmac(t, concatBytes(p, Uint8Array.of(1)));
  const encryptionKey = aesCmac(t, concatBytes(t1, p, Uint8Array.of(2)));
  const privacyKey = aesCmac(t, concatBytes(encryptionKey, p, Uint8Array.of(3)));
  return {nid: t1[15] & 0x7f, encryptionKey, privacyKey};
}

export const k3 = (n: Uint8Array): Uint8Array =>
  aesCmac(aesCmac(named('smk3'), n), concatBytes(utf8ToBytes('id64'), Uint8Array.of(1))).slice(8);

export const k4 = (n: Uint8Array): number =>
  aesCmac(aesCmac(named('smk4'), n), concatBytes(utf8ToBytes('id6'), Uint8Array.of(1)))[15] & 0x3f;

const ID128 = concatBytes(utf8ToBytes('id128'), Uint8Array.of(1));

/** What follows from the key of a network. */
export interface NetworkKeys {
  netKey: Uint8Array;
  /** seven bits that tell a receiver which key to try */
  nid: number;
  encryptionKey: Uint8Array;
  privacyKey: Uint8Array;
  networkId: Uint8Array;
  identityKey: Uint8Array;
  beaconKey: Uint8Array;
}

export const networkKeys = (netKey: Uint8Array): NetworkKeys => ({
  netKey,
  ...k2(netKey, Uint8Array.of(0)),
  networkId: k3(netKey),
  identityKey: k1(netKey, named('nkik'), ID128),
  beaconKey: k1(netKey, named('nkbk'), ID128),
});

/** A key that access messages are secured with; `aid` is absent for the key of a device. */
export interface AccessKey {
  key: Uint8Array;
  aid?: number;
}

export const applicationKey = (key: Uint8Array): AccessKey => ({key, aid: k4(key)});
