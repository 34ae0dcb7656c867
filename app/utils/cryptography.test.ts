/*
 * Checks that keys, nonces, data and additional data may be given as text or as bytes with equal
 * results, and that what was sealed opens again.
 */
import {createHash} from 'node:crypto';
import {expect, test} from 'vitest';
import {cryptography as crypto} from './cryptography';

const KEY = 'sixteen letters!';
const codes = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

test('texts and bytes mean the same', () => {
  const sealed = crypto.encryptAesCcm(KEY, 'nonce of 12!', 'message', 4, 'more');
  expect(crypto.encryptAesCcm(codes(KEY), codes('nonce of 12!'), codes('message'), 4, codes('more'))).toEqual(sealed);
  const open = (aad: string) => crypto.decryptAesCcm(KEY, 'nonce of 12!', sealed.data, sealed.tag ?? [], 4, aad);
  expect(open('more')).toEqual(codes('message'));
  // The additional data is covered by the tag, so other data must not open the message.
  expect(() => open('less')).toThrow();
  expect(crypto.decryptAesCbc(KEY, KEY, crypto.encryptAesCbc(KEY, KEY, 'message'))).toEqual(codes('message'));
  // A letter counts as one byte, 0xe9 here, not as its two bytes in UTF-8.
  expect(Buffer.from(crypto.sha256('é')).toString('hex')).toBe(
    createHash('sha256').update(Uint8Array.of(0xe9)).digest('hex'),
  );
});
