/*
 * Times the phone's side of the stack and prints medians; no time is asserted. One transport is
 * shared by all the runs: what it sends is sealed, cut and put into an array in place of a radio,
 * and what it receives are a lamp's answers, built and sealed here by hand. Building them counts
 * as preparation, so that only opening them and the transport's own work are on the clock.
 */
import {test} from 'vitest';
import {sealAccess} from './access';
import {readBeacon} from './beacon';
import {applicationKey, networkKeys} from './derive';
import {type NetworkPdu, openNetwork, sealNetwork} from './network';
import {cut} from './proxyPdu';
import samples from './samples.json';
import {createTransport, type Heard} from './transport';

const bytes = (hex: string) => Uint8Array.from(hex.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
const ROUNDS = 300;
const LAMP = 5;
const PHONE = 1;
const MTU = 69;

/** Median, in ms. `prepare` is not counted. */
function timeOf<T>(prepare: (round: number) => T, run: (given: T) => void): string {
  const times = Array.from({length: ROUNDS}, (_, round) => {
    const given = prepare(round);
    const start = performance.now();
    run(given);
    return performance.now() - start;
  });
  // Of 300 sorted times this takes the one at index 150, so a few slow rounds, such as the first
  // ones, hardly move it.
  return `${times.toSorted((a, b) => a - b)[ROUNDS >> 1].toFixed(2)} ms`;
}

function node(address: number, send: (pdu: NetworkPdu) => void, heard: (message: Heard) => void = () => undefined) {
  let seq = 0;
  return createTransport({
    address: () => address,
    nextNumber: () => {
      seq++;
      return {seq, ivIndex: 0};
    },
    send: async (pdu) => send(pdu),
    applicationKeys: () => [application],
    deviceKey: () => undefined,
    heard,
  });
}

const keys = networkKeys(bytes(samples.keys.netKey));
const application = applicationKey(bytes(samples.keys.applicationKey));

async function print() {
  const written: Uint8Array[] = [];
  const phone = node(PHONE, (pdu) => written.push(...cut(0, sealNetwork(pdu, keys), MTU)));
  // The promise is not awaited: the clock covers what `send` does before it first waits.
  const press = timeOf(
    (round) => round,
    (round) => void phone.send(LAMP, 0x0282, [round & 1, round & 0xff], application),
  );
  console.log(`from a press to the write on the link: ${press}`);

  const [{beacon}] = samples.secureNetworkBeacons;
  const told = bytes(beacon);
  console.log(
    `reading a beacon: ${timeOf(
      () => told,
      (data) => void readBeacon(data, keys),
    )}`,
  );

  const receive = (data: Uint8Array) => {
    const pdu = openNetwork(data, keys, 0);
    if (pdu) phone.receive(pdu);
  };
  const answer = (round: number, length: number) => {
    // Numbers rise by 1000 with each answer: room for one per piece, and no answer looks like an
    // old one repeated.
    const head = {seq: 1000 * (round + 1), src: LAMP, dst: PHONE, ivIndex: 0};
    const sealed = sealAccess(new Uint8Array(length).fill(4), head, application);
    const isWhole = sealed.length <= 15;
    const count = isWhole ? 1 : Math.ceil(sealed.length / 12);
    return Array.from({length: count}, (_, i) => {
      // Low 13 bits of the first number, then the piece's index, then the last index. With seq
      // 1000, the second of 5 pieces gets 0xfa024, written as 0f a0 24.
      const place = ((head.seq & 0x1fff) << 10) | (i << 5) | (count - 1);
      const kind = 0x40 | (application.aid ?? 0);
      const start = isWhole ? [kind] : [0x80 | kind, place >> 16, (place >> 8) & 0xff, place & 0xff];
      const part = isWhole ? sealed : sealed.subarray(i * 12, (i + 1) * 12);
      const transport = Uint8Array.from([...start, ...part]);
      return sealNetwork({...head, seq: head.seq + i, isControl: false, ttl: 5, transport}, keys);
    });
  };
  const reading = (length: number, from: number) =>
    timeOf(
      (round) => answer(from + round, length),
      (pdus) => pdus.forEach(receive),
    );
  console.log(`reading a status: ${reading(3, 0)}`);
  // Starts at round 300, as this phone has already heard numbers up to 300000.
  console.log(`reading an answer in 5 pieces: ${reading(50, ROUNDS)}`);
  phone.cancel();
}

test('the mesh stack', print);
