/*
 * Drives the stack of a simulated phone and checks both what the devices end up with and which
 * events the app hears. Each test calls start for a building of its own, sends through the stack
 * or the helpers ask and tell, lets time go by with pass, and then reads the devices and the
 * collected events. The first group is about the queue, faults, retries and bundled answers; the
 * tests behind it are about sequence numbers across a restart and the switches of the phone.
 */
import {describe, expect, test} from 'vitest';
import {meshOpcodes} from '../../../app/mesh/opcodes';
import {vorentaPackets as packets} from '../../../app/mesh/packets/vorenta';
import {createScenario} from '../scenarios';
import {EVERYBODY, PHONE, pass, start} from './testPhone';

describe('the air', () => {
  test('carries one message an interval; an immediate one overtakes', async () => {
    const {building, stack} = await start('furnished');
    stack.setCommandsQueueIntervalMs(200);
    // The first -1 says that no answer is expected, so nothing is sent again; the second that no
    // transaction number goes in.
    const switchOn = (address: number, isImmediate = false) =>
      stack.sendCommand(meshOpcodes.G_ONOFF_SET_NOACK, address, [1], -1, -1, isImmediate);
    for (const address of [1, 2, 3]) switchOn(address);
    switchOn(4, true);
    const lit = () => [1, 2, 3, 4].filter((address) => building.device(address).isOn);
    // The first message leaves at once, before any time has passed; 2, 3 and 4 wait.
    expect([lit(), stack.getCommandQueueLength()]).toEqual([[1], 3]);
    await pass(200);
    // One interval later 4 has gone ahead of 2 and 3, which are still queued.
    expect([lit(), stack.getCommandQueueLength()]).toEqual([[1, 4], 2]);
    stack.clearCommandQueue();
    await pass(1000);
    expect(lit()).toEqual([1, 4]);
  });

  // The numbers are how often the fault strikes, how many repeats the phone sends and how many
  // reports the app gets. A lost message costs one repeat and gives one report; a doubled one
  // costs no repeat but gives two reports.
  test.each([
    ['lost', 1, 1, 1],
    ['unanswered', 1, 1, 1],
    ['twice', 1, 0, 2],
    ['late', 1, 1, 2],
    ['delayed', 1, 1, 1],
    ['wrongSender', 1, 1, 2],
  ] as const)('after the fault "%s" the right answer is there', async (kind, times, repeats, reports) => {
    const {building, ask, events} = await start('furnished');
    const before = building.device(1).membership?.heard[PHONE] ?? 0;
    building.order({kind, times, mac: building.device(1).mac});
    const answer = ask(packets.VD_NODE_GEN_CFG_GET.opcode, 1);
    await pass(15_000);
    expect((await answer).params).toEqual([0, 100]);
    // Each sending takes a new sequence number, and the lamp keeps the last one it heard. For
    // "lost" it rises by 2: the message that went missing and its repeat.
    expect(building.device(1).membership?.heard[PHONE]).toBe(before + 1 + repeats);
    expect(events('notificationVendorResponse')).toHaveLength(reports);
  });

  test('gives up on a silent node after the last try', async () => {
    const {building, ask} = await start('furnished');
    building.change(1, {isPowered: false});
    // The expectation is attached before time passes; otherwise the promise would reject during
    // pass with nobody handling it.
    const answer = expect(ask(packets.VD_NODE_GEN_CFG_GET.opcode, 1)).rejects.toThrow('no answer');
    await pass(5000);
    await answer;
  });

  test('loses the same messages again with the same seed', async () => {
    const litAfterLosses = async (seed: number) => {
      const {building, stack} = await start('thousand', {state: {...createScenario('thousand').building, seed}});
      building.order({kind: 'lost', chance: 0.3});
      stack.sendCommand(meshOpcodes.G_ONOFF_SET_NOACK, EVERYBODY, [1], -1, -1, true);
      return building.state.devices.filter(({isOn}) => isOn).map(({mac}) => mac);
    };
    const lit = await litAfterLosses(7);
    // Of 1,000 lamps about 700 should hear a message that each misses with a chance of 0.3; the
    // bounds leave ample room for any seed.
    expect(lit.length).toBeGreaterThan(600);
    expect(lit.length).toBeLessThan(800);
    expect(await litAfterLosses(7)).toEqual(lit);
    // Another seed must lose others, or the equality above would prove nothing.
    expect(await litAfterLosses(8)).not.toEqual(lit);
  });

  test('brings the answers of a thousand lamps in few reports', async () => {
    const {stack, events} = await start('thousand');
    stack.sendCommand(meshOpcodes.G_ONOFF_GET, EVERYBODY, [], meshOpcodes.G_ONOFF_STATUS, -1, false);
    await pass(6000);
    // An event may carry a single reading or a list of them; flat() counts both alike.
    expect(events('notificationDataGetOnOff').flat()).toHaveLength(1000);
    expect(events('notificationDataGetOnOff').length).toBeLessThan(100);
  });
});

test('sequence numbers are reported before they are used, so that a restart goes on above them', async () => {
  const {building, stack, events, tell} = await start('furnished');
  const use = (times: number) => {
    stack.setCommandsQueueIntervalMs(1);
    for (let i = 0; i < times; i++) tell(packets.VD_NODE_LEVELS_SET, 1, {levels: [i % 100]});
  };
  use(300);
  await pass(1000);
  const reported = events('saveOrUpdateJS').map(({provisionerSno}) => provisionerSno ?? 0);
  expect(reported).toEqual(reported.toSorted((one, other) => one - other));
  // The number told to the app lies above the last one used, so a restart from it cannot fall back
  // to a number that the lamp has heard.
  expect(reported.at(-1)).toBeGreaterThan(building.device(1).membership?.heard[PHONE] ?? 0);

  const state = building.snapshot();
  // Starts without the reported number, so the lamp takes its message for an old one and ignores
  // it. The clone keeps this run from changing the state that the next one starts with.
  const stale = await start('furnished', {state: structuredClone(state)});
  stale.tell(packets.VD_NODE_LEVELS_SET, 1, {levels: [42]});
  await pass(500);
  expect(stale.building.device(1).levels).not.toEqual([42]);
  const restarted = await start('furnished', {state, sno: reported.at(-1)});
  restarted.tell(packets.VD_NODE_LEVELS_SET, 1, {levels: [42]});
  await pass(500);
  expect(restarted.building.device(1).levels).toEqual([42]);
});

test('the switches of the phone are told, and the user can be asked for them', async () => {
  const {building, stack, events} = await start('furnished');
  building.setPhone({bluetooth: false, location: false});
  await pass(10);
  expect(events('bluetoothDisabled')).toHaveLength(1);
  expect(events('deviceStatusLogout')).toHaveLength(1);
  expect(stack.isSystemLocationEnabled()).toBe(false);
  // Without Bluetooth and location a scan finds nothing, yet it still ends with its timeout event.
  stack.startScan(2, false);
  await pass(3000);
  expect([events('leScan'), events('leScanTimeout').length]).toEqual([[], 1]);

  // Without consent the request leaves the switch as it is.
  building.setPhone({consents: false});
  stack.enableBluetooth();
  expect(building.state.phone.bluetooth).toBe(false);
  building.setPhone({consents: true});
  stack.enableBluetooth();
  stack.enableSystemLocation();
  await pass(10);
  expect([events('bluetoothEnabled').length, events('systemLocationEnabled').length]).toEqual([2, 2]);
});
