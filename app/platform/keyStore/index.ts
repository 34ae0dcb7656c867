import {AESEncryptionKey, AESSealedData, aesDecryptAsync, aesEncryptAsync} from 'expo-crypto';
import {getItemAsync, setItemAsync} from 'expo-secure-store';
import {bytesOfBase64, textOfUtf8} from './large';
import type {KeyStore} from './types';

/**
 * The phone says of a key that it cannot get at for a moment that there is none, and a new one would take its place for
 * ever, with all that was sealed. So one that something is sealed with must have been missing for so long, in ms.
 */
const LOST_AFTER_MS = 15_000;
/** Earlier versions of the app have left texts that nobody has sealed. */
const BASE64 = /^[A-Za-z\d+/]{20}/;
/** since when, by name; in running time, which no clock that is set shortens */
const missing = new Map<string, number>();

const known = new Map<string, AESEncryptionKey>();
let turn: Promise<unknown> = Promise.resolve();

async function find(name: string): Promise<AESEncryptionKey | undefined> {
  const text = known.has(name) ? null : await getItemAsync(name);
  if (text) known.set(name, await AESEncryptionKey.import(text, 'base64'));
  if (text) missing.delete(name);
  return known.get(name);
}

async function make(name: string): Promise<AESEncryptionKey> {
  if (performance.now() - (missing.get(name) ?? Number.NEGATIVE_INFINITY) < LOST_AFTER_MS)
    throw new Error(`The key ${name} cannot be had now.`);
  const key = await AESEncryptionKey.generate();
  await setItemAsync(name, await key.encoded('base64'));
  known.set(name, key);
  return key;
}

/** One after the other, so that two first uses do not make two keys. */
function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const result = turn.then(work);
  turn = result.catch(() => undefined);
  return result;
}

export const keyStore: KeyStore = {
  async seal(keyName, text) {
    const key = await inTurn(async () => (await find(keyName)) ?? make(keyName));
    const sealed = await aesEncryptAsync(new TextEncoder().encode(text), key);
    return sealed.combined('base64');
  },
  async open(keyName, sealed) {
    const key = await inTurn(() => find(keyName));
    if (!key) {
      if (BASE64.test(sealed) && !missing.has(keyName)) missing.set(keyName, performance.now());
      throw new Error(`The key ${keyName} is lost.`);
    }
    // Android takes bytes here, although the package's types allow base64.
    const data = AESSealedData.fromCombined(bytesOfBase64(sealed));
    // Phones before Android 10 put zeros behind it, as many as the seal has bytes.
    const length = data.combinedSize - data.ivSize - data.tagSize;
    return textOfUtf8((await aesDecryptAsync(data, key)).subarray(0, length));
  },
};
