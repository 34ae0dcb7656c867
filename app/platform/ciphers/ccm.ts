import {cbc, ctr} from '@noble/ciphers/aes.js';
import {concatBytes} from '@noble/ciphers/utils.js';

// AES-CCM by RFC 3610. The counter mode is the library's; its keystream block 0 covers the tag, the following ones the
// message.

/** Number of bytes that hold the message length: what the nonce leaves of the 15. */
const lengthBytes = (nonce: Uint8Array) => 15 - nonce.length;

function block(flags: number, nonce: Uint8Array, tail: number): Uint8Array {
  const result = new Uint8Array(16);
  result[0] = flags;
  result.set(nonce, 1);
  // big-endian
  for (let i = 15, rest = tail; i > nonce.length; i--, rest = Math.floor(rest / 256)) result[i] = rest % 256;
  return result;
}

const filled = (data: Uint8Array) => concatBytes(data, new Uint8Array(-data.length & 15));

function mac(key: Uint8Array, nonce: Uint8Array, plain: Uint8Array, aad: Uint8Array, tagLength: number): Uint8Array {
  const flags = (aad.length ? 0x40 : 0) | (((tagLength - 2) / 2) << 3) | (lengthBytes(nonce) - 1);
  const head = aad.length ? filled(concatBytes(Uint8Array.of(aad.length >> 8, aad.length & 255), aad)) : aad;
  const chained = cbc(key, new Uint8Array(16), {disablePadding: true}).encrypt(
    concatBytes(block(flags, nonce, plain.length), head, filled(plain)),
  );
  return chained.subarray(-16);
}

function check(nonce: Uint8Array, length: number, aad: Uint8Array, tagLength: number) {
  if (nonce.length < 7 || nonce.length > 13) throw new Error('The nonce of CCM has 7 to 13 bytes.');
  if (length >= 256 ** lengthBytes(nonce)) throw new Error('The message is too long for this nonce.');
  if (aad.length >= 0xff00) throw new Error('The additional data is too long.');
  if (tagLength < 4 || tagLength > 16 || tagLength % 2) throw new Error('The tag of CCM has 4, 6, ... or 16 bytes.');
}

export function ccmSeal(
  key: Uint8Array,
  nonce: Uint8Array,
  plain: Uint8Array,
  aad: Uint8Array,
  tagLength: number,
): {data: Uint8Array; tag: Uint8Array} {
  check(nonce, plain.length, aad, tagLength);
  const sealed = ctr(key, block(lengthBytes(nonce) - 1, nonce, 0)).encrypt(
    concatBytes(mac(key, nonce, plain, aad, tagLength), plain),
  );
  return {data: sealed.slice(16), tag: sealed.slice(0, tagLength)};
}

/** Plain bytes, not yet verified: seal them again and compare the tags. */
export function ccmUnveil(key: Uint8Array, nonce: Uint8Array, data: Uint8Array): Uint8Array {
  return ctr(key, block(lengthBytes(nonce) - 1, nonce, 0))
    .encrypt(concatBytes(new Uint8Array(16), data))
    .slice(16);
}
