import {ecb} from '@noble/ciphers/aes.js';
import {big, isSame, join, ofText} from './bytes';

const BLOCK = 16;
const ZERO = new Uint8Array(BLOCK);

/** AES-128 of one block after another, each for itself. */
export const encrypt = (key: Uint8Array, blocks: Uint8Array) => ecb(key, {disablePadding: true}).encrypt(blocks);

const xor = (a: Uint8Array, b: Uint8Array) => a.map((octet, index) => octet ^ b[index]);

/** Each block is mixed with what became of the one before. */
function chain(key: Uint8Array, blocks: Uint8Array): Uint8Array {
  let state = ZERO;
  for (let at = 0; at < blocks.length; at += BLOCK) state = encrypt(key, xor(state, blocks.subarray(at, at + BLOCK)));
  return state;
}

/** The block times x in the field of CMAC. */
function double(block: Uint8Array): Uint8Array {
  const shifted = block.map((octet, index) => (octet << 1) | ((block[index + 1] ?? 0) >> 7));
  if (block[0] & 0x80) shifted[BLOCK - 1] ^= 0x87;
  return shifted;
}

export function cmac(key: Uint8Array, message: Uint8Array): Uint8Array {
  const isFull = message.length > 0 && message.length % BLOCK === 0;
  const blocks = new Uint8Array(Math.max(1, Math.ceil(message.length / BLOCK)) * BLOCK);
  blocks.set(message);
  if (!isFull) blocks[message.length] = 0x80;
  const once = double(encrypt(key, ZERO));
  const last = blocks.subarray(-BLOCK);
  last.set(xor(last, isFull ? once : double(once)));
  return chain(key, blocks);
}

const LENGTH_OCTETS = 2;

/** Message and check value under the key stream; the check value has the first block of it. */
function mask(key: Uint8Array, nonce: Uint8Array, message: Uint8Array, check: Uint8Array): [Uint8Array, Uint8Array] {
  const count = 1 + Math.ceil(message.length / BLOCK);
  const counters = join(
    ...Array.from({length: count}, (_, index) => join([LENGTH_OCTETS - 1], nonce, big(index, LENGTH_OCTETS))),
  );
  const stream = encrypt(key, counters);
  return [xor(message, stream.subarray(BLOCK)), xor(check, stream)];
}

function checkOf(key: Uint8Array, nonce: Uint8Array, message: Uint8Array, size: number): Uint8Array {
  const flags = ((size - 2) / 2) * 8 + LENGTH_OCTETS - 1;
  const padding = new Uint8Array((BLOCK - (message.length % BLOCK)) % BLOCK);
  return chain(key, join([flags], nonce, big(message.length, LENGTH_OCTETS), message, padding)).slice(0, size);
}

/** AES-CCM with a nonce of 13 octets; the check value of so many octets stands behind the message. */
export const seal = (key: Uint8Array, nonce: Uint8Array, message: Uint8Array, checkSize: number) =>
  join(...mask(key, nonce, message, checkOf(key, nonce, message, checkSize)));

/** Nothing when the check value is not that of the message. */
export function open(key: Uint8Array, nonce: Uint8Array, sealed: Uint8Array, checkSize: number) {
  if (sealed.length < checkSize) return undefined;
  const end = sealed.length - checkSize;
  const [message, check] = mask(key, nonce, sealed.subarray(0, end), sealed.subarray(end));
  return isSame(check, checkOf(key, nonce, message, checkSize)) ? message : undefined;
}

// The derivation functions of the mesh standard, under its names.

export const s1 = (message: Uint8Array) => cmac(ZERO, message);
export const k1 = (n: Uint8Array, salt: Uint8Array, p: Uint8Array) => cmac(cmac(salt, n), p);

export function k2(n: Uint8Array, p: Uint8Array) {
  const t = cmac(s1(ofText('smk2')), n);
  const t1 = cmac(t, join(p, [1]));
  const encryptionKey = cmac(t, join(t1, p, [2]));
  return {nid: t1[BLOCK - 1] & 0x7f, encryptionKey, privacyKey: cmac(t, join(encryptionKey, p, [3]))};
}

export const k3 = (n: Uint8Array) => cmac(cmac(s1(ofText('smk3')), n), join(ofText('id64'), [1])).slice(-8);
export const k4 = (n: Uint8Array) => cmac(cmac(s1(ofText('smk4')), n), join(ofText('id6'), [1]))[BLOCK - 1] & 0x3f;
