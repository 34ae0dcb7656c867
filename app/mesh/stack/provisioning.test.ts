/*
 * Plays a device from recorded PDUs against `provision`, and checks what the phone sends, when the
 * device key is noted and how a failed run ends. `join` feeds the recorded answers, altered at
 * will, through a fake link and collects sent PDUs, noted keys and the outcome, which the tests
 * compare with the sample or an expected error.
 */
import {bytesToHex, hexToBytes} from '@noble/ciphers/utils.js';
import {expect, test} from 'vitest';
import {provision} from './provisioning';
import samples from './samples.json';

const [{provisioner, data, deviceKey, pdus}] = samples.provisioning;
const number = (hex: string) => Number.parseInt(hex, 16);
const membership = {
  netKey: hexToBytes(data.netKey),
  flags: number(data.flags),
  ivIndex: number(data.ivIndex),
  address: number(data.address),
};
/**
 * Given in place of random values, so that the public key, confirmation and random of the phone
 * match the sample octet for octet.
 */
const fixed = {privateKey: hexToBytes(provisioner.privateKey), ownRandom: hexToBytes(provisioner.random)};

/** Joins a device that answers as in the worked example, `change`d at will. */
async function join(change: (pdu: string, name: string) => string = (pdu) => pdu, check = () => undefined) {
  const answers = pdus.filter(({from}) => from === 'device').map(({pdu, name}) => change(pdu, name));
  const sent: string[] = [];
  const notes: string[] = [];
  const link = {
    send: async (pdu: Uint8Array) => void sent.push(bytesToHex(pdu)),
    // When the answers run out an empty PDU comes, which `provision` rejects as a wrong type, so
    // the run ends instead of waiting.
    next: async () => hexToBytes(answers.shift() ?? ''),
  };
  const steps = {
    check,
    noteKey: async (key: Uint8Array, elements: number) => {
      notes.push(`${bytesToHex(key)} ${elements} after ${sent.length}`);
    },
  };
  const result = await provision(link, membership, steps, fixed).catch((error: Error) => error.message);
  return {sent, notes, result};
}

test('a device joins as in the worked example', async () => {
  // The example numbers its key index; this phone has one network key, whose index is 0.
  const {sent, notes, result} = await join();
  const expected = pdus.filter(({from}) => from === 'provisioner').map(({pdu}) => pdu);
  expect(sent.slice(0, -1)).toEqual(expected.slice(0, -1));
  expect(sent.at(-1)).toHaveLength(expected.at(-1)?.length ?? 0);
  expect(result).toMatchObject({elementCnt: 1});
  // The key is noted before the PDU that lets the device in.
  expect(notes).toEqual([`${deviceKey} 1 after ${sent.length - 1}`]);
});

/**
 * Type octet 03 and the first two octets of x. With f466 the x no longer fits the y, so deriving
 * the shared secret throws.
 */
const CURVE_POINT = '03f465';
test.each([
  ['refuses', (pdu: string, name: string) => (name === 'public key' ? '0905' : pdu), /out of resources/, 4],
  ['sends a point beside the curve', (pdu: string) => pdu.replace(CURVE_POINT, '03f466'), /./, 4],
  [
    'mirrors the key of the phone',
    (pdu: string, name: string) => (name === 'public key' ? `03${provisioner.publicKey}` : pdu),
    /returned the key/,
    4,
  ],
  [
    'mirrors the confirmation',
    (pdu: string, name: string) => (name === 'confirmation' ? `05${provisioner.confirmation}` : pdu),
    /returned the conf/,
    5,
  ],
  [
    'is another one in the end',
    (pdu: string, name: string) => (name === 'random' ? `${pdu.slice(0, -2)}00` : pdu),
    /not the one/,
    6,
  ],
  [
    'knows no common algorithm',
    (pdu: string, name: string) => (name === 'capabilities' ? '010100000000000000000000' : pdu),
    /common way/,
    2,
  ],
])('a device that %s gets no data', async (_, change, message, most) => {
  const {sent, notes, result} = await join(change);
  expect(result).toMatch(message);
  expect(sent.length).toBeLessThanOrEqual(most);
  // `provision` awaits `noteKey` before it sends the data PDU, so an empty list shows that the run
  // stopped before the network key went out.
  expect(notes).toEqual([]);
});

test('a device without room for its elements is left as it was', async () => {
  const {sent, result} = await join(undefined, () => {
    throw new Error('no room');
  });
  // Just the invite went out, type 0 with its value 0, because `check` throws before the start
  // PDU.
  expect([sent, result]).toEqual([['0000'], 'no room']);
});
