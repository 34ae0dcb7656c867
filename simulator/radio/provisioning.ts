import {p256} from '@noble/curves/nist.js';
import {isSame, join, ofText, readBig} from './bytes';
import {cmac, k1, open, s1} from './ciphers';

/** What a device is given when it joins. */
export interface Admission {
  netKey: Uint8Array;
  ivIndex: number;
  address: number;
  deviceKey: Uint8Array;
}

interface NewcomerPorts {
  elementCnt: number;
  /** as many octets as asked for, that nobody can guess */
  random(count: number): Uint8Array;
  send(pdu: Uint8Array): void;
  joined(admission: Admission): void;
}

const INVITE = 0;
const CAPABILITIES = 1;
const START = 2;
const PUBLIC_KEY = 3;
const CONFIRMATION = 5;
const RANDOM = 6;
const DATA = 7;
const COMPLETE = 8;
const FAILED = 9;

// Reasons of a failure.
const BAD_PDU = 1;
const BAD_FORMAT = 2;
const UNEXPECTED = 3;
const NOT_CONFIRMED = 4;
const NOT_DECIPHERED = 6;

/** octets of each PDU behind the first */
const sizes: Record<number, number | undefined> = {
  [INVITE]: 1,
  [START]: 5,
  [PUBLIC_KEY]: 64,
  [CONFIRMATION]: 16,
  [RANDOM]: 16,
  [DATA]: 33,
};
const KEY_SIZE = 16;
const CHECK = 8;
/** Nobody types or reads a code. */
const NO_CODE = new Uint8Array(KEY_SIZE);
/** before the two halves of a point that is written out */
const BOTH_HALVES = 4;

/** The side of a device that waits for a network: it proves itself by no code, and takes its keys. */
export function createNewcomer({elementCnt, random, send, joined}: NewcomerPorts) {
  /** what both sides have said so far, which the confirmation covers */
  let said: Uint8Array = new Uint8Array();
  let expected = INVITE;
  let privateKey: Uint8Array = new Uint8Array();
  let secret: Uint8Array = new Uint8Array();
  let salt: Uint8Array = new Uint8Array();
  let theirConfirmation: Uint8Array = new Uint8Array();
  let ownRandom: Uint8Array = new Uint8Array();
  let provisioningSalt: Uint8Array = new Uint8Array();

  const confirm = (number: Uint8Array) => cmac(k1(secret, salt, ofText('prck')), join(number, NO_CODE));

  /** Each gives what is sent, or the reason of a failure, and says what comes next. */
  const steps: Record<number, (params: Uint8Array) => Uint8Array | number> = {
    [INVITE](params) {
      // Elements, P-256, no public key and no code known before, nothing to show or to type.
      const capabilities = join([elementCnt, 0, 1], new Uint8Array(8));
      said = join(params, capabilities);
      expected = START;
      return join([CAPABILITIES], capabilities);
    },
    [START](params) {
      if (params.some((octet) => octet !== 0)) return BAD_FORMAT;
      said = join(said, params);
      expected = PUBLIC_KEY;
      return new Uint8Array();
    },
    [PUBLIC_KEY](params) {
      const theirs = join([BOTH_HALVES], params);
      if (!p256.utils.isValidPublicKey(theirs, false)) return BAD_FORMAT;
      do privateKey = random(32);
      while (!p256.utils.isValidSecretKey(privateKey));
      const own = p256.getPublicKey(privateKey, false).subarray(1);
      secret = p256.getSharedSecret(privateKey, theirs, false).slice(1, 33);
      salt = s1(join(said, params, own));
      expected = CONFIRMATION;
      return join([PUBLIC_KEY], own);
    },
    [CONFIRMATION](params) {
      theirConfirmation = params;
      ownRandom = random(KEY_SIZE);
      expected = RANDOM;
      return join([CONFIRMATION], confirm(ownRandom));
    },
    [RANDOM](params) {
      if (!isSame(confirm(params), theirConfirmation)) return NOT_CONFIRMED;
      provisioningSalt = s1(join(salt, params, ownRandom));
      expected = DATA;
      return join([RANDOM], ownRandom);
    },
    [DATA](params) {
      const derive = (label: string) => k1(secret, provisioningSalt, ofText(label));
      const data = open(derive('prsk'), derive('prsn').slice(-13), params, CHECK);
      if (!data) return NOT_DECIPHERED;
      // Network key, its index, flags, IV index, address.
      joined({
        netKey: data.slice(0, KEY_SIZE),
        ivIndex: readBig(data, 19, 4),
        address: readBig(data, 23, 2),
        deviceKey: derive('prdk'),
      });
      expected = FAILED;
      return Uint8Array.of(COMPLETE);
    },
  };

  return (pdu: Uint8Array) => {
    const [type] = pdu;
    const params = pdu.slice(1);
    let outcome: Uint8Array | number = UNEXPECTED;
    if (sizes[type] !== undefined && sizes[type] !== params.length) outcome = BAD_PDU;
    else if (type === expected) outcome = steps[type](params);
    if (typeof outcome !== 'number') {
      if (outcome.length) send(outcome);
      return;
    }
    expected = FAILED;
    send(Uint8Array.of(FAILED, outcome));
  };
}
