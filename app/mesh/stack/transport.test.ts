/*
 * Runs two transports against each other over a simulated air, to show that messages arrive whole
 * and once, or that their sender learns of the failure. What one node sends goes through `carry`,
 * which loses, delays or doubles it by a seeded chance, into the other's `receive`, and ends up in
 * the `heard` list of that node. Time is faked: a send that waits for timers or answers must be
 * started first, then the clock advanced, and only then awaited, or the test hangs.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {applicationKey} from './derive';
import type {NetworkPdu} from './network';
import {createTransport, type Heard} from './transport';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const application = applicationKey(new Uint8Array(16).fill(7));
const deviceKey = {key: new Uint8Array(16).fill(9)};
const GROUP = 0xc001;

/**
 * The same seed gives the same losses, so a failing run can be repeated. A seed of 0 would stay 0
 * for ever. Small seeds begin with a tiny value: even 30 gives about 0.0007, so with trouble 0.2
 * the first packet is lost in each of the seeded runs here.
 */
function randomFrom(seed: number) {
  let state = seed;
  return () => {
    state = (Math.imul(state, 48271) >>> 0) % 0x7fffffff;
    return state / 0x7fffffff;
  };
}

/** Two members that hear each other, with so much of the air lost, doubled or late. */
function connect({trouble = 0, seed = 1, seq = 0} = {}) {
  const random = randomFrom(seed);
  const used = new Set<string>();
  const heard: Record<number, Heard[]> = {1: [], 2: []};
  const nodes: Record<number, ReturnType<typeof createTransport>> = {};
  const numbers: Record<number, number> = {1: seq, 2: seq};

  const carry = (pdu: NetworkPdu) => {
    const key = `${pdu.src} ${pdu.ivIndex} ${pdu.seq}`;
    if (used.has(key)) throw new Error(`The number ${key} was used twice.`);
    used.add(key);
    // `receive` is looked up on arrival, so a test can replace it on a node. The other node gets
    // each packet whatever its destination; sorting that out is the transport's task.
    const arrive = () => nodes[pdu.src === 1 ? 2 : 1].receive(pdu);
    const luck = random();
    // With trouble 0.2, luck below 0.067 loses the packet, below 0.133 delays it to 1500 ms, and
    // below 0.2 brings it at 10 and again at 30 ms. With trouble 0 each arrives once.
    if (luck < trouble / 3) return;
    setTimeout(arrive, luck < (2 * trouble) / 3 ? 1500 : 10);
    if (luck > (2 * trouble) / 3 && luck < trouble) setTimeout(arrive, 30);
  };
  for (const own of [1, 2]) {
    nodes[own] = createTransport({
      address: () => own,
      nextNumber: () => {
        numbers[own]++;
        return {seq: numbers[own], ivIndex: 5};
      },
      send: async (pdu) => carry(pdu),
      applicationKeys: () => [application],
      deviceKey: () => deviceKey,
      heard: (message) => heard[own].push(message),
    });
  }
  return {phone: nodes[1], lamp: nodes[2], heard, carry};
}

const letters = (length: number, first = 0) => Array.from({length}, (_, i) => (first + i) & 0xff);

// With 3 octets of opcode and 4 of check, 8 octets just fill the 15 of a single packet, 9 need
// pieces, and 377 fill all 32 pieces of 12. The other opcode is one octet shorter, hence `length +
// 1`.
test.each([0, 8, 9, 32, 377])('%i octets arrive whole, once, under either key', async (length) => {
  // The first number used is 8191, the highest that fits the 13 bits in a piece's header; the next
  // ones wrap there.
  const {phone, heard} = connect({seq: 8190});
  const sent = Promise.all([
    phone.send(2, 0x0211e6, letters(length), application),
    phone.send(2, 0x0380, letters(length + 1), deviceKey),
  ]);
  await vi.advanceTimersByTimeAsync(20_000);
  await sent;
  expect(heard[2]).toHaveLength(2);
  expect(heard[2]).toContainEqual({from: 1, to: 2, opcode: 0x0211e6, params: letters(length), isConfiguration: false});
  expect(heard[2]).toContainEqual({from: 1, to: 2, opcode: 0x0380, params: letters(length + 1), isConfiguration: true});
});

test('a message too long for the mesh is refused, and a silent node told of', async () => {
  const {phone, lamp} = connect();
  await expect(phone.send(2, 0x0211e6, letters(400), application)).rejects.toThrow('too long');
  lamp.receive = () => undefined;
  // The expectation is attached before the clock moves, or the rejection would come while nobody
  // handles it.
  const unheard = expect(phone.send(2, 0x0211e6, letters(40), application)).rejects.toThrow('did not take');
  await vi.advanceTimersByTimeAsync(60_000);
  await unheard;
});

test('with a fifth of the air in trouble, long messages arrive once or their sender is told', async () => {
  for (let seed = 1; seed <= 30; seed++) {
    const {phone, lamp, heard} = connect({trouble: 0.2, seed});
    const ends = Promise.allSettled([
      ...[0, 1, 2].map((i) => phone.send(2, 0x0211e6, letters(60, i), application)),
      ...[0, 1, 2].map((i) => lamp.send(1, 0x0211e6, letters(90, i), application)),
    ]);
    await vi.advanceTimersByTimeAsync(60_000);
    const isDone = (await ends).map(({status}) => status === 'fulfilled');
    for (const [receiver, length, from] of [
      [2, 60, 0],
      [1, 90, 3],
    ]) {
      // The first octet tells which message it was, as `letters(60, i)` begins with i.
      const arrived = heard[receiver].map(({params}) => params[0]);
      expect(new Set(arrived).size).toBe(arrived.length);
      expect(heard[receiver].every(({params}) => params.length === length)).toBe(true);
      // Checked one way only: a message may have arrived although its sender was told otherwise,
      // when the acknowledgements were lost.
      for (const i of [0, 1, 2]) if (isDone[from + i]) expect(arrived).toContain(i);
    }
    expect(isDone.filter(Boolean).length).toBeGreaterThanOrEqual(5);
  }
});

test('a group hears a long message without acknowledging it', async () => {
  const {phone, heard} = connect({trouble: 0.2, seed: 3});
  const sent = phone.send(GROUP, 0x0211e6, letters(40), application);
  await vi.advanceTimersByTimeAsync(5000);
  await sent;
  // One entry, although the first packet was lost: what is repeated to make up for it must not be
  // heard twice.
  expect(heard[2]).toMatchObject([{to: GROUP, params: letters(40)}]);
  expect(heard[1]).toEqual([]);
});

test('what was heard before is not heard again, until there is a new link', async () => {
  const {phone, lamp, heard} = connect();
  const recorded: NetworkPdu[] = [];
  const {receive} = lamp;
  lamp.receive = (pdu) => {
    recorded.push(pdu);
    receive(pdu);
  };
  const sent = [phone.send(2, 0x0282, [1, 1], application), phone.send(2, 0x0211e6, letters(40), application)];
  await vi.advanceTimersByTimeAsync(5000);
  await Promise.all([...sent, phone.send(2, 0x0282, [0, 2], application)]);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(heard[2]).toHaveLength(3);
  // Goes past the recorder, which would otherwise lengthen the list while it is being walked.
  for (const pdu of recorded) receive(pdu);
  // A sender that was told of no arrival says it once more, under new numbers.
  for (const pdu of recorded.filter(({transport}) => transport[0] & 0x80)) receive({...pdu, seq: pdu.seq + 100});
  await vi.advanceTimersByTimeAsync(20_000);
  expect(heard[2]).toHaveLength(3);
  lamp.reset();
  // This message fits one packet, so it is heard at once, without moving the clock.
  receive(recorded[0]);
  expect(heard[2]).toHaveLength(4);
});

test('what is meant for others is heard in turn: nothing twice, and nothing that came late', async () => {
  const sent: NetworkPdu[] = [];
  const heard: number[] = [];
  const ports = {applicationKeys: () => [application], deviceKey: () => undefined, heard: () => undefined};
  let seq = 0;
  const lamp = createTransport({
    ...ports,
    address: () => 2,
    nextNumber: () => ({seq: ++seq, ivIndex: 5}),
    send: async (pdu) => void sent.push(pdu),
  });
  const phone = createTransport({
    ...ports,
    address: () => 1,
    nextNumber: () => ({seq: 1, ivIndex: 5}),
    send: async () => undefined,
    overheard: ({params}) => void heard.push(...params),
  });
  for (const isOn of [0, 1, 2]) await lamp.send(3, 0x0482, [isOn], application);
  // 1 is heard, 0 is older and comes too late, the second 1 is a repeat, and 2 is new.
  for (const place of [1, 0, 1, 2]) phone.receive(sent[place]);
  expect(heard).toEqual([1, 2]);
});
