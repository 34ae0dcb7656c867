// A device's tag holds two sealed records: one that tells what the device is, and one in which the phone leaves the keys
// of the mesh. Both lead with their length, and open only on the tag that they were written for.

import {nfc} from '../../platform/nfc';
import type {NfcTag} from '../../platform/nfc/types';
import {quickCrypto, quickDerypto} from '../../utils/quickCrypto';
import {numberToBytes} from '../../utils/textBytes';

const KEY_LENGTH = 16;
export const SEAL_LENGTH = 4;

/** The text of the identifier is the key; its beginning serves as the vector. */
function keyOf({id}: NfcTag): string {
  if (id.length !== KEY_LENGTH) throw new Error('The identifier of the tag makes no key.');
  return id;
}

export async function seal(tag: NfcTag, record: ArrayLike<number>): Promise<number[]> {
  const {ciphertext, authTag = []} = await quickCrypto({key: keyOf(tag), utf8text: record});
  return [...ciphertext, ...authTag];
}

export async function open(tag: NfcTag, sealed: Uint8Array): Promise<number[]> {
  const end = sealed.length - SEAL_LENGTH;
  return quickDerypto({key: keyOf(tag), ciphertext: sealed.slice(0, end), authTag: sealed.slice(end)});
}

export const lengthOf = (sealed: ArrayLike<number>) => numberToBytes({num: sealed.length});

/** Whether the tag holds the bytes now. Rejects when it refuses them. */
export async function writeVerified(tag: NfcTag, startBlock: number, data: number[]): Promise<boolean> {
  await nfc.write(tag, startBlock, Uint8Array.from(data));
  const held = await nfc.read(tag, startBlock, data.length);
  return data.every((byte, index) => held[index] === byte);
}
