/*
 * Checks the ciphers of `own.ts` in three ways: CCM against published vectors, all three
 * algorithms against Node's OpenSSL at chosen lengths, and the two modes with a tag against
 * altered input. Keys and messages are runs of counted bytes, so each run of the tests sees the
 * same input and a failure can be repeated.
 */
import {createCipheriv} from 'node:crypto';
import {expect, test} from 'vitest';
import {ciphers} from './own';
import type {CipherName} from './types';

const hex = (text: string) => Uint8Array.from(Buffer.from(text, 'hex'));
/**
 * An undefined part counts as empty, so the tag that cbc does not have can be passed like the
 * others.
 */
const toHex = (...parts: (Uint8Array | undefined)[]) =>
  Buffer.concat(parts.map((part) => part ?? Buffer.alloc(0))).toString('hex');
/**
 * Values wrap at 256, as the array keeps bytes: `counting(5000, 3)` goes from 3 to 255 and on with
 * 0.
 */
const counting = (length: number, first = 0) => Uint8Array.from({length}, (_, i) => first + i);

test.each([
  // RFC 3610, packet vectors 1 and 2
  [
    'c0',
    '00000003020100a0a1a2a3a4a5',
    8,
    '08',
    23,
    8,
    '588c979a61c663d2f066d0c2c0f989806d5f6b61dac38417e8d12cfdf926e0',
  ],
  [
    'c0',
    '00000004030201a0a1a2a3a4a5',
    8,
    '08',
    24,
    8,
    '72c91a36e135f8cf291ca894085c87e3cc15c439c9e43a3ba091d56e10400916',
  ],
  // NIST SP 800-38C, examples 1 and 2
  ['40', '10111213141516', 8, '20', 4, 4, '7162015b4dac255d'],
  ['40', '1011121314151617', 16, '20', 16, 6, 'd2a1f0e051ea5f62081a7792073d593d1fc64fbfaccd'],
])('CCM gives the published answer: key %s, nonce %s', (key, iv, aadLength, first, length, authTagLength, sealed) => {
  // The table gives only the first byte of key and message: `c0` stands for the key c0 to cf, and
  // the message starting at 08 goes on where the 8 additional bytes 00 to 07 end.
  const options = {
    algorithm: 'aes-128-ccm' as const,
    key: counting(16, Number.parseInt(key, 16)),
    iv: hex(iv),
    aad: counting(aadLength),
    authTagLength,
  };
  const plain = counting(length, Number.parseInt(first, 16));
  const {data, tag} = ciphers.encrypt(options, plain);
  // The published answer is ciphertext and tag in one: 23 + 8 = 31 bytes in the first row.
  expect(toHex(data, tag)).toBe(sealed);
  expect(ciphers.decrypt(options, data, tag)).toEqual(plain);
});

test.each<[CipherName, number, number]>([
  ['aes-128-ccm', 12, 4],
  ['aes-128-gcm', 12, 4],
  ['aes-128-gcm', 12, 16],
  ['aes-128-cbc', 16, 0],
])(
  '%s with a nonce of %i and a tag of %i bytes agrees with OpenSSL at every length around a block',
  (algorithm, ivLength, authTagLength) => {
    // A tag length of 0 in the table means that there is no tag, and is left undefined so that the
    // check of tag lengths does not meet it.
    const options = {
      algorithm,
      key: counting(16, 7),
      iv: counting(ivLength, 90),
      authTagLength: authTagLength || undefined,
    };
    // Lengths just below, at and above one and two blocks, where padding and the last partial
    // block change: with cbc 15 bytes give 16, but 16 give 32.
    for (const length of [0, 1, 15, 16, 17, 31, 32, 33, 5000]) {
      const plain = counting(length, 3);
      const openSsl = createCipheriv(algorithm as 'aes-128-gcm', options.key, options.iv, {
        authTagLength: authTagLength as 4,
      });
      const expected = toHex(openSsl.update(plain), openSsl.final(), authTagLength ? openSsl.getAuthTag() : undefined);
      const {data, tag} = ciphers.encrypt(options, plain);
      expect(toHex(data, tag)).toBe(expected);
      expect(toHex(ciphers.decrypt(options, data, tag))).toBe(toHex(plain));
    }
  },
);

test.each<CipherName>(['aes-128-gcm', 'aes-128-ccm'])(
  '%s refuses a changed, shortened or missing tag, and changed data',
  (algorithm) => {
    const options = {algorithm, key: counting(16), iv: counting(12), authTagLength: 4, aad: counting(3)};
    const {data, tag = counting(0)} = ciphers.encrypt(options, counting(20));
    // Flips the lowest bit of the first byte and keeps the length, so that the comparison itself
    // must notice it.
    const changed = (bytes: Uint8Array) => bytes.map((byte, i) => (i ? byte : byte ^ 1));
    // Each attempt differs from the sealed message in one thing. An empty tag and none at all are
    // separate cases: the first fails in the comparison, the second before it.
    for (const attempt of [
      () => ciphers.decrypt(options, data, changed(tag)),
      () => ciphers.decrypt(options, data, tag.slice(0, 3)),
      () => ciphers.decrypt(options, data, counting(0)),
      () => ciphers.decrypt(options, data),
      () => ciphers.decrypt(options, changed(data), tag),
      () => ciphers.decrypt({...options, aad: counting(2)}, data, tag),
      () => ciphers.decrypt({...options, key: counting(16, 1)}, data, tag),
    ]) {
      expect(attempt).toThrow();
    }
  },
);
