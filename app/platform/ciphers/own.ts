/*
 * Encrypts and decrypts whole messages with the library's AES, after `check` has looked at key and
 * tag length. Cbc goes straight to the library, while gcm and ccm pass through `seal` and
 * `unveil`. Decrypting these two unveils the bytes first, seals them again and gives them out only
 * if the tags agree. Nothing is kept between calls.
 */
import {cbc, gcm} from '@noble/ciphers/aes.js';
import {equalBytes} from '@noble/ciphers/utils.js';
import {hmac} from '@noble/hashes/hmac.js';
import {md5, sha1} from '@noble/hashes/legacy.js';
import {sha256} from '@noble/hashes/sha2.js';
import {ccmSeal, ccmUnveil} from './ccm';
import type {CipherOptions, Ciphers} from './types';

const nothing = new Uint8Array(0);

function seal({algorithm, key, iv, authTagLength = 16, aad = nothing}: CipherOptions, plain: Uint8Array) {
  if (algorithm === 'aes-128-ccm') return ccmSeal(key, iv, plain, aad, authTagLength);
  const sealed = gcm(key, iv, aad).encrypt(plain);
  // The library appends a tag of 16 bytes; a shorter one is its beginning, so a length of 4 keeps
  // the first four.
  return {data: sealed.slice(0, -16), tag: sealed.slice(-16).slice(0, authTagLength)};
}

/** Counter modes: enciphering the ciphertext gives the plain bytes. */
function unveil({algorithm, key, iv}: CipherOptions, data: Uint8Array): Uint8Array {
  // The additional data is left out, as it changes only the tag. The last 16 bytes are a tag over
  // the wrong text and are cut off.
  return algorithm === 'aes-128-ccm' ? ccmUnveil(key, iv, data) : gcm(key, iv).encrypt(data).slice(0, -16);
}

/**
 * The library also takes keys of 24 and 32 bytes, which would silently give another cipher than
 * the name says.
 */
function check({key, algorithm, authTagLength = 16}: CipherOptions) {
  if (key.length !== 16) throw new Error(`The key of ${algorithm} has 16 bytes, not ${key.length}.`);
  if (algorithm !== 'aes-128-cbc' && (authTagLength < 4 || authTagLength > 16)) {
    throw new Error('A tag has 4 to 16 bytes.');
  }
}

export const ciphers: Ciphers = {
  encrypt(options, plain) {
    check(options);
    return options.algorithm === 'aes-128-cbc'
      ? {data: cbc(options.key, options.iv).encrypt(plain)}
      : seal(options, plain);
  },
  decrypt(options, data, tag) {
    check(options);
    if (options.algorithm === 'aes-128-cbc') return cbc(options.key, options.iv).decrypt(data);
    // Tags may be shorter than the library's, so the message is sealed once more and the tags compared.
    const plain = unveil(options, data);
    // Tags of different length are unequal too, so 3 bytes of a 4-byte tag are refused.
    if (!tag || !equalBytes(seal(options, plain).tag, tag))
      throw new Error('The message was changed, or the key is wrong.');
    return plain;
  },
  md5,
  sha256,
  hmacSha1: (key, data) => hmac(sha1, key, data),
};
