// @vitest-environment jsdom

import {describe, expect, test} from 'vitest';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import {vorentaPackets} from '../packets/vorenta';
import {pass, startPhone} from './testPhone';

const {G_ONOFF_SET_NOACK, G_ONOFF_GET, G_ONOFF_STATUS} = meshOpcodes;
const GET = vorentaPackets.VD_NODE_GEN_CFG_GET.opcode;

/**
 * Both helpers go through the driver: tell sends a plain command, ask one that awaits its answer.
 * The list that ask gives is filled later, so an empty one means that the command is still
 * pending.
 */
async function phone() {
  const {driver, stack, building, sent} = await startPhone();
  const tell = (meshAddress: number, more = {}) =>
    driver.sendCommand({opcode: G_ONOFF_SET_NOACK, meshAddress, valueArray: [1], ...more});
  const ask = (meshAddress: number, more = {}) => {
    const ends: string[] = [];
    driver.sendCommandRsp({opcode: GET, meshAddress, valueArray: [0x7b], rspOpcode: GET, ...more}).then(
      () => ends.push('answered'),
      ({message}: Error) => ends.push(message),
    );
    return ends;
  };
  return {driver, stack, building, tell, ask, sent: () => sent.map(({ms, address}) => [ms, address])};
}

describe('in turn', () => {
  test('plain commands go out one an interval, the first at once', async () => {
    const {sent, tell} = await phone();
    for (const address of [1, 2, 3]) tell(address);
    expect(sent()).toEqual([[0, 1]]);
    await pass(1000);
    expect(sent()).toEqual([
      [0, 1],
      [240, 2],
      [480, 3],
    ]);
    // The pause after the third command ended at 480 + 240 = 720 ms, so at 1000 ms the queue is
    // free and the command leaves without waiting.
    tell(4);
    expect(sent().at(-1)).toEqual([1000, 4]);
  });

  test('a command that names an answer holds the others back', async () => {
    const {sent, tell} = await phone();
    tell(1, {opcode: G_ONOFF_GET, rspOpcode: G_ONOFF_STATUS});
    tell(2);
    await pass(5000);
    // A plain command does not learn of its answer, so the queue stays held for the whole time-out
    // of (2 + 1) × 1280 = 3840 ms, even though lamp 1 is powered.
    expect(sent()).toEqual([
      [0, 1],
      [3840, 2],
    ]);
  });

  // The columns are the change to lamp 1, extra options of the command and how it ends. With
  // retryCnt 0 the driver would wait 1280 ms, but the stack gives up sooner and its own message
  // comes through.
  test.each([
    ['answered', {}, {}, 'answered'],
    ['met by silence', {isPowered: false}, {}, 'sendCommandRsp @1 opcode 2e5d4 time out 3840ms'],
    ['given up by the stack', {isPowered: false}, {retryCnt: 0}, 'no answer: opcode 2e5d4'],
  ])('an awaited command, %s, ends and lets the next one go an interval later', async (_, change, more, end) => {
    const {sent, tell, ask, building} = await phone();
    building.change(1, change);
    const ends = ask(1, more);
    tell(2);
    let endedAt = 0;
    // Time moves in steps of 10 ms, so the end is known to within 10 ms, which is the tolerance
    // allowed below.
    for (let ms = 0; !endedAt && ms < 5000; ms += 10) {
      await pass(10);
      if (ends.length) endedAt = ms + 10;
    }
    await pass(10_000);
    expect(ends).toEqual([end]);
    expect(sent()).toHaveLength(2);
    expect(Math.abs(sent()[1][0] - endedAt - 240)).toBeLessThanOrEqual(10);
  });

  test('the time-out grows with what the stack has yet to send', async () => {
    const {driver, stack} = await phone();
    for (let i = 0; i < 6; i++) stack.changePower(1, i % 2);
    // Of the six messages one is out and five wait: 5 × 240 + 3 × 1280 = 5040 ms. With an interval
    // of 100 ms and no retry it is 5 × 100 + 1280 = 1780 ms.
    expect(driver.getCmdRspTimeoutMs()).toBe(5 * 240 + 3840);
    driver.setCommandsQueueIntervalMs(100);
    expect([driver.getCmdRspTimeoutMs(0), driver.DELAY_MS_COMMAND]).toEqual([5 * 100 + 1280, 100]);
  });
});

describe('an immediate command', () => {
  test('cancels whatever waits and goes out at once; what runs already ends by itself', async () => {
    const {driver, building, sent, tell, ask} = await phone();
    building.change(1, {isPowered: false});
    const [running, waiting] = [ask(1), ask(3)];
    const time = [
      driver.getTime({meshAddress: 10, relayTimes: 1}),
      driver.getAlarm({meshAddress: 10, relayTimes: 1, alarmId: 2}),
    ];
    // The rejections are collected before they happen; otherwise they would count as unhandled
    // when the queue is cleared.
    const cancelled = Promise.allSettled(time);
    tell(4);
    await pass(100);
    tell(2, {opcode: lightStringOpcodes.VD_LIGHT_DATA_SAVE, immediate: true});
    expect(sent()).toEqual([
      [0, 1],
      [100, 2],
    ]);
    // Clearing also takes the queue from the command that was running, so a new one need not wait
    // for its time-out.
    tell(5);
    expect(sent().at(-1)).toEqual([100, 5]);
    await pass(10);
    expect(waiting).toEqual(['opcode 2e5d4 is canceled by opcodeImmediate 211e4']);
    expect((await cancelled).map((each) => each.status === 'rejected' && each.reason.message)).toEqual([
      'getTime meshAddress a is canceled by opcodeImmediate 211e4',
      'getAlarm meshAddress a alarmId 2 is canceled by opcodeImmediate 211e4',
    ]);
    expect(running).toEqual([]);
    await pass(5000);
    expect(running).toEqual(['sendCommandRsp @1 opcode 2e5d4 time out 3840ms']);
    // Lamps 1, 2 and 5 were sent to. The cancelled commands must not turn up later, when the first
    // one times out.
    expect(sent()).toHaveLength(3);
  });

  test('a command from before the clearing does not free the queue for those after it', async () => {
    const {building, sent, tell, ask} = await phone();
    building.change(1, {isPowered: false});
    // Its time-out is 1280 ms, so it is still pending when the queue is cleared at 1200 ms and
    // ends shortly after, while the question to lamp 3 owns the queue.
    ask(1, {retryCnt: 0});
    tell(9);
    await pass(1200);
    tell(2, {immediate: true});
    building.change(3, {isPowered: false});
    ask(3);
    tell(4);
    await pass(3000);
    expect(sent().map(([, address]) => address)).toEqual([1, 2, 3]);
    await pass(3000);
    // Lamp 3 is asked at 1200 ms, times out 3840 ms later and is followed by the pause of 240 ms.
    // Had the end of the first command freed the queue, lamp 4 would have been told much sooner.
    expect(sent().at(-1)).toEqual([1200 + 3840 + 240, 4]);
  });

  test('leaves the pause and the queue of the stack alone when nothing waits, unless it awaits an answer', async () => {
    const {stack, sent, tell, ask} = await phone();
    tell(1);
    for (let i = 0; i < 4; i++) stack.changePower(2, 1);
    // The first command has left the waiting list and merely holds its pause, so there is nothing
    // to cancel and the four messages in the stack survive.
    tell(3, {immediate: true});
    expect(stack.getCommandQueueLength()).toBe(5);
    tell(4);
    expect(sent().map(([, address]) => address)).toEqual([1, 3]);
    // An awaited command clears both queues whether or not anything waits, which drops the power
    // messages and the command to lamp 4.
    const ends = ask(5, {immediate: true});
    expect([stack.getCommandQueueLength(), sent().at(-1)]).toEqual([1, [0, 5]]);
    await pass(2000);
    expect(ends).toEqual(['answered']);
  });
});

test('whoever waits is told when the driver stops, and nothing is sent before it starts again', async () => {
  const {driver, sent, tell, ask} = await phone();
  const ends = [ask(1), ask(2)];
  tell(3);
  driver.doDestroy();
  tell(4);
  ends.push(ask(5));
  await pass(10_000);
  // The first was sent already and is ended through the questions; the second is cancelled in the
  // queue, and the third is turned away because the queue is closed. Each hears of it exactly
  // once.
  expect(ends).toEqual([
    ['The mesh driver has stopped.'],
    ['opcode 2e5d4 is canceled: the mesh driver has stopped'],
    ['opcode 2e5d4 is canceled: the mesh driver has stopped'],
  ]);
  expect(sent()).toEqual([[0, 1]]);
  driver.doInit();
  tell(6);
  await pass(10_000);
  expect(sent().map(([, address]) => address)).toEqual([1, 6]);
});
