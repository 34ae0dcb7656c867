import {AESEncryptionKey, AESSealedData, aesDecryptAsync, aesEncryptAsync} from 'expo-crypto';
import {getItemAsync, setItemAsync} from 'expo-secure-store';
import type {KeyStore} from './types';
import {textOfUtf8} from './utf8';

/** What a sealed text begins with: twelve random bytes, in base64. */
const NONCE_LETTERS = 16;

const known = new Map<string, AESEncryptionKey>();
let turn: Promise<unknown> = Promise.resolve();

async function find(name: string): Promise<AESEncryptionKey | undefined> {
  const text = known.has(name) ? null : await getItemAsync(name);
  if (text) known.set(name, await AESEncryptionKey.import(text, 'base64'));
  return known.get(name);
}

async function make(name: string): Promise<AESEncryptionKey> {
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
    if (!key) throw new Error(`The key ${keyName} is lost.`);
    // A large network has megabytes, and the phone's engine runs no loop fast: base64 leaves all the work to native code.
    // In one piece Android would take bytes alone.
    const data = AESSealedData.fromParts(sealed.slice(0, NONCE_LETTERS), sealed.slice(NONCE_LETTERS));
    return textOfUtf8(atob(await aesDecryptAsync(data, key, {output: 'base64'})));
  },
};
