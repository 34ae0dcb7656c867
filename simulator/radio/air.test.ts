/*
 * Checks what becomes of messages that are lost, late, doubled or refused between the phone and
 * its lamps. Most tests order such a fault for lamp 4, send through the stack, let time pass and
 * then look at the lamp. How often it acted on a long message is read from a counting fault, which
 * has to be ordered before any other.
 */
import {expect, test} from 'vitest';
import {meshOpcodes} from '../../app/mesh/opcodes';
import {vorentaPackets} from '../../app/mesh/packets/vorenta';
import {ended, linkedPhone, pass} from './testPhone';

const ALL_NODES = 0xffff;
const NO_ANSWER = -1;
const NO_TID = -1;
const TID_BEHIND = 1;
const BLINK = vorentaPackets.VD_NODE_BLINK.opcode;
/** so long that they go out in pieces */
const BLINKS = [232, 3, 50, 10, ...Array(30).fill(0)];

async function openAir() {
  const phone = await linkedPhone('furnished');
  const {building, stack, packets} = phone;
  const {mac} = building.device(4);
  // It never strikes, but counts how often the lamp could have refused.
  building.order({kind: 'refused', mac, of: BLINK, skip: 1000});
  // This is the fault object itself, so later reads see its `skip` go down: at 998 the lamp has
  // acted twice.
  const [counter] = building.state.faults;
  return {
    ...phone,
    mac,
    blink: () => stack.sendCommandRsp(BLINK, 4, BLINKS, BLINK, 0, 2, NO_TID, false),
    acts: () => 1000 - (counter.skip ?? 0),
    /** how many packets it takes, the answers included */
    async count(run: () => unknown) {
      const before = packets();
      run();
      await pass(5000);
      return packets() - before;
    },
  };
}

test('what was given up is not carried out later', async () => {
  const {building, stack, blink, acts} = await openAir();
  building.change(4, {isPowered: false});
  const ends = [blink(), blink()].map((end) => expect(ended(end)).rejects.toThrow('no answer'));
  await Promise.all(ends);
  building.change(4, {isPowered: true});
  // Time enough for a leftover piece or repeat to reach the lamp now that it has power again.
  await pass(20_000);
  expect([acts(), stack.getCommandQueueLength()]).toEqual([0, 0]);
});

test.each([
  ['late', {kind: 'late', ms: 1100}],
  ['there twice', {kind: 'twice'}],
] as const)('a lamp acts once on a long question whose pieces are %s', async (_, fault) => {
  const {building, mac, blink, acts} = await openAir();
  building.order({...fault, mac, of: 'air'});
  await ended(blink());
  // A repeat of the question may still be under way after the answer; it would raise the count to
  // 2.
  await pass(20_000);
  expect(acts()).toBe(1);
});

test('a lamp that misses a command hears it again, unless another one has followed', async () => {
  const {building, stack, mac} = await openAir();
  building.order({kind: 'lost', of: 'air', times: 2, mac});
  stack.changePower(4, 1);
  await pass(4000);
  expect(building.device(4).isOn).toBe(true);
  building.order({kind: 'lost', of: 'air', times: 1, mac});
  stack.changeBrightness(4, 70);
  // The next command leaves before the lost one is said again. Levels still at 100 show that the
  // 70 did not come after it.
  await pass(500);
  stack.changePower(4, 0);
  await pass(6000);
  expect(building.device(4)).toMatchObject({isOn: false, levels: [100, 100, 100, 100]});
});

test('a lamp without room for a long message hears no more of it, and is asked again later', async () => {
  const {building, stack, mac, blink, acts, count} = await openAir();
  // Two refusals and no more, so that the later question can get through.
  building.order({kind: 'refused', mac, of: 'air', times: 2});
  const tell = () => stack.sendCommand(BLINK, 4, BLINKS, NO_ANSWER, NO_TID, false);
  expect(await count(tell)).toBeLessThan(5);
  expect(acts()).toBe(0);
  await ended(blink());
  expect(acts()).toBe(1);
});

test('of long messages about the same only the first and the newest go out', async () => {
  const {stack, acts} = await openAir();
  // Messages 1, 2, 4 and 5 share a topic: 1 and 5 go out, 2 and 4 are dropped. With 3, which has
  // its own, that makes three. The dropped ones have to settle too, or the wait for all of them
  // would hang.
  const ends = [1, 2, 3, 4, 5].map((topic) =>
    stack.sendCommand(BLINK, 4, BLINKS, NO_ANSWER, NO_TID, false, {topic: topic === 3 ? 'other' : 'effect'}),
  );
  await pass(3000);
  await Promise.all(ends);
  expect(acts()).toBe(3);
});

test('of many a command asks one answer each, though it is said three times, and a question is said once', async () => {
  const {building, stack, count} = await openAir();
  const lights = 6;
  const tell = (opcode: number, params: number[]) => () =>
    stack.sendCommand(opcode, ALL_NODES, params, NO_ANSWER, TID_BEHIND, false);
  // Three sendings and one answer from each of 6 lights make 9 packets; an answer to each sending
  // would make 21.
  expect(await count(tell(meshOpcodes.G_ONOFF_SET, [1]))).toBe(3 + lights);
  expect(await count(tell(meshOpcodes.G_ONOFF_GET, []))).toBe(
    1 + building.state.devices.filter((each) => each.membership).length,
  );
});

test.each([
  ['and nobody is to answer', NO_ANSWER],
  ['though the others have answered', meshOpcodes.G_ONOFF_STATUS],
])('a lamp that misses two messages of three acts with its group, %s', async (_, answer) => {
  const {building, stack, mac} = await openAir();
  // Two of the three sendings pass lamp 4 by, so it can follow the group only by the third, even
  // if answers from the others have come in by then.
  building.order({kind: 'lost', of: 'air', times: 2, mac});
  stack.sendCommand(meshOpcodes.G_ONOFF_SET, ALL_NODES, [1], answer, TID_BEHIND, true);
  await pass(1000);
  expect(building.device(4).isOn).toBe(true);
});
