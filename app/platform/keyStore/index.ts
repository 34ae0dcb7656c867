import {AESEncryptionKey, AESSealedData, aesDecryptAsync, aesEncryptAsync} from 'expo-crypto';
import {getItemAsync, setItemAsync} from 'expo-secure-store';
import {phoneSystem} from '../phoneSystem';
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

/**
 * What Android itself seals the keys with. A second one, "….2", takes the place of one that is refused for good: then all
 * is refused that goes with the same service, new keys too.
 */
const serviceOf = (name: string) => (name.includes('.') ? name : 'key_v1');

/** Keys that the phone will have after a restart as well. */
const known = new Map<string, AESEncryptionKey>();
/** The last use of each. */
const turns = new Map<string, Promise<unknown>>();

async function find(name: string): Promise<AESEncryptionKey | undefined> {
  if (known.has(name)) return known.get(name);
  const keychainService = serviceOf(name);
  const isKept = await phoneSystem?.keepKey(name, keychainService);
  const text = await getItemAsync(name, {keychainService});
  if (!text) return undefined;
  missing.delete(name);
  const key = await AESEncryptionKey.import(text, 'base64');
  if (isKept !== false) known.set(name, key);
  return key;
}

async function make(name: string): Promise<void> {
  if (performance.now() - (missing.get(name) ?? Number.NEGATIVE_INFINITY) < LOST_AFTER_MS)
    throw new Error(`The key ${name} cannot be had now.`);
  const key = await AESEncryptionKey.generate();
  await setItemAsync(name, await key.encoded('base64'), {keychainService: serviceOf(name)});
}

/** Nothing may be sealed with a key that is gone after a restart. */
async function findToSeal(name: string): Promise<AESEncryptionKey> {
  if (!(await find(name))) {
    await make(name);
    await find(name);
  }
  const key = known.get(name);
  if (!key) throw new Error(`The phone has no room for the key ${name}.`);
  return key;
}

/** One after the other, so that two first uses do not make two keys. A key that the phone never tells holds up no other. */
function inTurn<T>(name: string, work: (name: string) => Promise<T>): Promise<T> {
  const result = (turns.get(name) ?? Promise.resolve()).then(() => work(name));
  turns.set(
    name,
    result.catch(() => undefined),
  );
  return result;
}

export const keyStore: KeyStore = {
  async seal(keyName, text) {
    const key = await inTurn(keyName, findToSeal);
    const sealed = await aesEncryptAsync(new TextEncoder().encode(text), key);
    return sealed.combined('base64');
  },
  async open(keyName, sealed) {
    const key = await inTurn(keyName, find);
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
