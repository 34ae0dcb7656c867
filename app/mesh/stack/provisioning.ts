// Takes a device into the network: eleven PDUs, at whose end both sides hold a key that nobody else can know.

import {concatBytes, equalBytes} from '@noble/ciphers/utils.js';
import {p256} from '@noble/curves/nist.js';
import {ciphers} from '../../platform/ciphers';
import {random} from '../../platform/random';
import {bytes, u8, u16be, u32be, writeFields} from '../packets/fields';
import {aesCmac, k1, s1} from './derive';

const INVITE = 0;
const CAPABILITIES = 1;
const START = 2;
const PUBLIC_KEY = 3;
const CONFIRMATION = 5;
const RANDOM = 6;
const DATA = 7;
const COMPLETE = 8;
const FAILED = 9;

const KEY_LENGTH = 16;
const POINT_LENGTH = 64;
/** octets of an uncompressed point, before its coordinates */
const UNCOMPRESSED = 4;

/** what a device says when it does not go on */
const failures: Record<number, string | undefined> = {
  1: 'invalid PDU',
  2: 'invalid format',
  3: 'unexpected PDU',
  4: 'wrong confirmation',
  5: 'out of resources',
  6: 'decryption failed',
  7: 'unexpected error',
  8: 'cannot take addresses',
};

interface Membership {
  netKey: Uint8Array;
  /** of the last beacon: 1 key refresh, 2 IV update */
  flags: number;
  ivIndex: number;
  address: number;
}

interface ProvisioningLink {
  send(pdu: Uint8Array): Promise<void>;
  /** The next PDU of the device; rejects when the link is lost, or it is silent for too long. */
  next(): Promise<Uint8Array>;
}

interface Steps {
  /** Number of addresses that the device wants. Nothing has happened to it yet: whoever throws here leaves it as it was. */
  check(elementCnt: number): void;
  /** The key is known, and the device joins with the next PDU: whatever is needed to know it again is written down here. */
  noteKey(deviceKey: Uint8Array, elementCnt: number): Promise<void>;
}

async function answer(link: ProvisioningLink, type: number, length: number): Promise<Uint8Array> {
  const pdu = await link.next();
  if (pdu[0] === FAILED) throw new Error(`The device refuses to join: ${failures[pdu[1]] ?? pdu[1]}.`);
  if (pdu[0] !== type || pdu.length !== length + 1) throw new Error(`The device sent ${pdu[0]} where ${type} was due.`);
  return pdu.subarray(1);
}

const pointOf = (coordinates: Uint8Array) => concatBytes(Uint8Array.of(UNCOMPRESSED), coordinates);
const text = (value: string) => Uint8Array.from(value, (character) => character.charCodeAt(0));

/** `privateKey` and `ownRandom` are given by tests alone. */
export async function provision(
  link: ProvisioningLink,
  {netKey, flags, ivIndex, address}: Membership,
  {check, noteKey}: Steps,
  {privateKey = p256.utils.randomSecretKey(random.bytes(48)), ownRandom = random.bytes(KEY_LENGTH)} = {},
): Promise<{deviceKey: Uint8Array; elementCnt: number}> {
  const say = (type: number, ...parts: Uint8Array[]) => link.send(concatBytes(Uint8Array.of(type), ...parts));

  const invite = Uint8Array.of(0);
  await say(INVITE, invite);
  const capabilities = await answer(link, CAPABILITIES, 11);
  const [elementCnt, , algorithms] = capabilities;
  if (!elementCnt) throw new Error('The device has no element.');
  if (!(algorithms & 1)) throw new Error('The device knows no common way to agree on a key.');
  check(elementCnt);

  const start = new Uint8Array(5);
  await say(START, start);
  const ownPoint = p256.getPublicKey(privateKey, false).subarray(1);
  await say(PUBLIC_KEY, ownPoint);
  const point = await answer(link, PUBLIC_KEY, POINT_LENGTH);
  if (equalBytes(point, ownPoint)) throw new Error('The device returned the key of the phone.');
  // Throws for a point that does not lie on the curve.
  const secret = p256.getSharedSecret(privateKey, pointOf(point)).subarray(1);

  const salt = s1(concatBytes(invite, capabilities, start, ownPoint, point));
  const confirmationKey = k1(secret, salt, text('prck'));
  const confirmationOf = (value: Uint8Array) =>
    aesCmac(confirmationKey, concatBytes(value, new Uint8Array(KEY_LENGTH)));
  const ownConfirmation = confirmationOf(ownRandom);
  await say(CONFIRMATION, ownConfirmation);
  const confirmation = await answer(link, CONFIRMATION, KEY_LENGTH);
  if (equalBytes(confirmation, ownConfirmation)) throw new Error('The device returned the confirmation of the phone.');
  await say(RANDOM, ownRandom);
  const itsRandom = await answer(link, RANDOM, KEY_LENGTH);
  if (!equalBytes(confirmationOf(itsRandom), confirmation))
    throw new Error('The device is not the one that confirmed.');

  const provisioningSalt = s1(concatBytes(salt, ownRandom, itsRandom));
  const derive = (name: string) => k1(secret, provisioningSalt, text(name));
  const deviceKey = derive('prdk');
  await noteKey(deviceKey, elementCnt);

  const layout = {netKey: bytes(KEY_LENGTH), keyIndex: u16be, flags: u8, ivIndex: u32be, address: u16be};
  const {data, tag = new Uint8Array(0)} = ciphers.encrypt(
    {algorithm: 'aes-128-ccm', key: derive('prsk'), iv: derive('prsn').subarray(3), authTagLength: 8},
    Uint8Array.from(writeFields(layout, {netKey: [...netKey], keyIndex: 0, flags, ivIndex, address})),
  );
  await say(DATA, data, tag);
  await answer(link, COMPLETE, 0);
  return {deviceKey, elementCnt};
}
