/*
 * Seals texts with AES-GCM under named keys that IndexedDB keeps. `seal` finds or makes the key
 * and puts the IV in front of the encrypted bytes; `open` parts them at the same place and never
 * makes a key.
 */
import {door} from '../backing';
import {fromBase64, toBase64} from '../base64';
import {indexedTable, requested} from '../indexedTable';

// Keys are not extractable: scripts of this page can use them, but nobody can read them or carry them away.
const table = indexedTable('keyStore');
/**
 * Also where `open` cuts: another length would make texts sealed before unreadable.
 */
const IV_LENGTH = 12;

const find = (name: string) => table.run('readonly', (store) => requested<CryptoKey | undefined>(store.get(name)));

async function make(name: string): Promise<CryptoKey> {
  if (!globalThis.crypto?.subtle) throw new Error('Browsers keep keys only for pages from https or from localhost.');
  // Made before the transaction, which would end while this is awaited.
  const made = await crypto.subtle.generateKey({name: 'AES-GCM', length: 256}, false, ['encrypt', 'decrypt']);
  return table.run('readwrite', async (store) => {
    // Another call or another page may have been faster.
    const other = await requested<CryptoKey | undefined>(store.get(name));
    // `run` settles after the commit, so the key is stored before anything is sealed with it.
    if (!other) store.put(made, name);
    return other ?? made;
  });
}

export const keyStore = door('keyStore', {
  async seal(keyName, text) {
    const key = (await find(keyName)) ?? (await make(keyName));
    // New for each text: AES-GCM loses its protection when an IV comes twice with one key.
    const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH));
    const data = new Uint8Array(
      await crypto.subtle.encrypt({name: 'AES-GCM', iv}, key, new TextEncoder().encode(text)),
    );
    const sealed = new Uint8Array(IV_LENGTH + data.length);
    sealed.set(iv);
    sealed.set(data, IV_LENGTH);
    return toBase64(sealed);
  },
  async open(keyName, sealed) {
    const key = await find(keyName);
    if (!key) throw new Error(`The key ${keyName} is lost.`);
    const bytes = fromBase64(sealed);
    const iv = bytes.subarray(0, IV_LENGTH);
    return new TextDecoder().decode(await crypto.subtle.decrypt({name: 'AES-GCM', iv}, key, bytes.subarray(IV_LENGTH)));
  },
});
