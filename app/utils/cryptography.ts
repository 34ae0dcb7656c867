/*
 * Offers AES and digests over the platform's ciphers, turning every text into bytes just before
 * the call. Two factories fix the algorithm for the authenticated modes, CCM and GCM; CBC shares
 * one builder of parameters for both directions.
 */
import {ciphers} from '../platform/ciphers';
import type {CipherName} from '../platform/ciphers/types';
import {type Bytes, bytesOf} from './quickCrypto';

const sealer =
  (algorithm: CipherName) =>
  (key: Bytes, iv: Bytes, data: Bytes, authTagLength: number, aad: Bytes = []) =>
    ciphers.encrypt({algorithm, key: bytesOf(key), iv: bytesOf(iv), authTagLength, aad: bytesOf(aad)}, bytesOf(data));

/**
 * Tag length and additional data must be those used for sealing. The tag comes apart from the
 * data, as sealing returns it.
 */
const opener =
  (algorithm: CipherName) =>
  (key: Bytes, iv: Bytes, data: Bytes, tag: Bytes, authTagLength: number, aad: Bytes = []) =>
    ciphers.decrypt(
      {algorithm, key: bytesOf(key), iv: bytesOf(iv), authTagLength, aad: bytesOf(aad)},
      bytesOf(data),
      bytesOf(tag),
    );

/**
 * AES-128 takes a key of 16 bytes, and CBC an `iv` of 16.
 */
const cbc = (key: Bytes, iv: Bytes) => ({algorithm: 'aes-128-cbc' as const, key: bytesOf(key), iv: bytesOf(iv)});
/**
 * CBC makes no tag, so the data alone is handed back.
 */
const encryptAesCbc = (key: Bytes, iv: Bytes, data: Bytes) => ciphers.encrypt(cbc(key, iv), bytesOf(data)).data;
const decryptAesCbc = (key: Bytes, iv: Bytes, data: Bytes) => ciphers.decrypt(cbc(key, iv), bytesOf(data));

/** Ciphers and digests that take texts as well as bytes. */
export const cryptography = {
  encryptAesCcm: sealer('aes-128-ccm'),
  decryptAesCcm: opener('aes-128-ccm'),
  encryptAesGcm: sealer('aes-128-gcm'),
  decryptAesGcm: opener('aes-128-gcm'),
  encryptAesCbc,
  decryptAesCbc,
  encryptAES: encryptAesCbc,
  decryptAES: decryptAesCbc,
  md5: (data: Bytes) => ciphers.md5(bytesOf(data)),
  sha256: (data: Bytes) => ciphers.sha256(bytesOf(data)),
};
