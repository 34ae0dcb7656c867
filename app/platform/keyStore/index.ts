import {AESEncryptionKey, AESSealedData, aesDecryptAsync, aesEncryptAsync} from 'expo-crypto';
import {getItemAsync, setItemAsync} from 'expo-secure-store';
import {bytesOfBase64, textOfUtf8} from './large';
import type {KeyStore} from './types';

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
    // Android takes bytes here, although the package's types allow base64.
    const data = AESSealedData.fromCombined(bytesOfBase64(sealed));
    return textOfUtf8(await aesDecryptAsync(data, key));
  },
};
