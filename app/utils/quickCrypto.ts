import {ciphers} from '../platform/ciphers';
import type {CipherName} from '../platform/ciphers/types';
import {random} from '../platform/random';

/** A text gives the low byte of each character's code. */
export type Bytes = string | ArrayLike<number>;

interface CipherRequest {
  algorithm?: CipherName;
  key: Bytes;
  /** the first 12 bytes of the key when it is missing */
  iv?: Bytes;
  options?: {authTagLength: number};
  aad?: Bytes;
}

export const bytesOf = (source: Bytes): Uint8Array =>
  typeof source === 'string'
    ? Uint8Array.from(source, (character) => character.charCodeAt(0))
    : Uint8Array.from(source);

function optionsOf({algorithm = 'aes-128-gcm', key, iv, options, aad}: CipherRequest) {
  if (!key?.length) throw new Error('A cipher needs a key.');
  const keyBytes = bytesOf(key);
  return {
    algorithm,
    key: keyBytes,
    iv: iv ? bytesOf(iv) : keyBytes.slice(0, 12),
    authTagLength: options?.authTagLength ?? 4,
    aad: aad === undefined ? undefined : bytesOf(aad),
  };
}

/** Without `authTag` when its length is 0. */
export async function quickCrypto({
  utf8text,
  ...request
}: CipherRequest & {utf8text: Bytes}): Promise<{ciphertext: number[]; authTag?: number[]}> {
  const options = optionsOf(request);
  const {data, tag} = ciphers.encrypt(options, bytesOf(utf8text));
  const ciphertext = Array.from(data);
  return options.authTagLength && tag ? {ciphertext, authTag: Array.from(tag)} : {ciphertext};
}

/** Rejects when tag, key or vector do not fit. */
export async function quickDerypto({
  ciphertext,
  authTag,
  ...request
}: CipherRequest & {ciphertext: Bytes; authTag?: Bytes}): Promise<number[]> {
  const options = optionsOf(request);
  if (options.algorithm !== 'aes-128-cbc' && !authTag?.length) throw new Error('The tag is missing.');
  const tag = authTag === undefined ? undefined : bytesOf(authTag);
  return Array.from(ciphers.decrypt(options, bytesOf(ciphertext), tag));
}

export const getRandomBytes = (n = 16): number[] => Array.from(random.bytes(n));
