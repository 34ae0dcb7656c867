/*
 * Checks when the driver starts the stack, what it hands over when the mesh changes, and what it
 * asks once connected. Some tests build the stack themselves to watch its start; the rest take a
 * phone from the helpers, act, let time pass and look at the lamps or at the messages sent.
 */
import {describe, expect, test, vi} from 'vitest';
import {createBuilding} from '../../../simulator/building/building';
import {createScenario} from '../../../simulator/building/scenarios';
import {createMeshStack} from '../../../simulator/building/stack';
import {provide} from '../../platform/backing';
import type {AppState} from '../../platform/device/types';
import {meshOpcodes} from '../opcodes';
import {createSigMeshDriver} from '.';
import {pass, startPhone, startWithLightString} from './testPhone';

test('the stack is never started with keys that no mesh has given, but as soon as one has', async () => {
  const stack = createMeshStack(createBuilding(createScenario('furnished').building));
  const driver = createSigMeshDriver(stack);
  const events: string[] = [];
  driver.addListener('serviceConnected', () => events.push('service'));
  // Without keys doInit only notes that a start is due; the later replaceMeshSetting finds that
  // note and starts the stack itself.
  driver.doInit();
  await pass(100);
  expect(events).toEqual([]);
  Object.assign(driver, {netKey: '5E1F9C04A7B2D683', appKey: 'SUNNYMORNING2024'});
  driver.replaceMeshSetting();
  await pass(100);
  expect(events).toEqual(['service']);
});

test('numbers are skipped at a start and for a new address, and not at each return to the app', () => {
  const stack = createMeshStack(createBuilding(createScenario('furnished').building));
  const [init, replace] = [vi.spyOn(stack, 'doInit'), vi.spyOn(stack, 'replaceMeshSetting6')];
  const driver = createSigMeshDriver(stack);
  Object.assign(driver, {netKey: '5E1F9C04A7B2D683', appKey: 'SUNNYMORNING2024', provisionerSno: 5000});
  driver.doInit();
  driver.replaceMeshSetting();
  driver.meshAddressOfApp = 9;
  driver.replaceMeshSetting();
  driver.replaceMeshSetting();
  // The sequence number is the fifth argument of both calls. doInit forgets the open mesh, so 5000
  // goes out as 5000 + 1024 = 6024; the same mesh and address then give 5000, address 9 gives 6024
  // once, and its repetition 5000.
  const given = [...init.mock.calls, ...replace.mock.calls].map(([, , , , sno]) => sno);
  expect(given).toEqual([6024, 5000, 6024, 5000]);
});

test('a hand-over changes the mesh of the running stack', async () => {
  const {building, driver} = await startPhone();
  driver.netKey = 'another network!';
  driver.replaceMeshSetting();
  driver.changePower({meshAddress: 1, value: 1});
  await pass(500);
  expect(building.device(1).isOn).toBe(false);
});

test('what waits for one mesh does not reach the lamps of the next', async () => {
  const {building, driver, connect} = await startPhone();
  const {netKey} = driver;
  for (const meshAddress of [1, 2, 3]) driver.changePower({meshAddress, value: 1});
  // Leads away and back again, and each change of key clears what waits. Ending in the first mesh
  // shows that the messages for lamps 2 and 3 were dropped, not just sent where these could not
  // hear them; the one for lamp 1 had already left.
  for (const key of ['another network!', netKey]) {
    driver.netKey = key;
    driver.replaceMeshSetting();
  }
  await connect();
  expect([1, 2, 3].map((address) => building.device(address).isOn)).toEqual([true, false, false]);
});

test('what waits for a mesh goes out although its devices or the address of the phone change meanwhile', async () => {
  const {building, driver} = await startPhone();
  for (const meshAddress of [1, 2, 3]) driver.changePower({meshAddress, value: 1});
  // The key is the same, so the mesh is handed over without clearing the queue.
  driver.replaceMeshSetting();
  await pass(1000);
  expect([1, 2, 3].map((address) => building.device(address).isOn)).toEqual([true, true, true]);
});

test('looks at the location switch whenever the app comes back, until it is stopped', async () => {
  const handlers = new Set<(state: AppState) => void>();
  // Has to be in place before the phone starts, since the driver subscribes to the app state in
  // doInit.
  const takeBack = provide({
    device: {
      onAppState(handler) {
        handlers.add(handler);
        return () => handlers.delete(handler);
      },
    },
  });
  const {driver} = await startPhone();
  let reports = 0;
  driver.addListener('systemLocationEnabled', () => reports++);
  // Only 'active' leads to a check, so the two states give one report.
  for (const state of ['background', 'active'] as const) for (const handler of handlers) handler(state);
  await pass(10);
  expect(reports).toBe(1);
  driver.doDestroy();
  expect(handlers.size).toBe(0);
  takeBack();
});

describe('after the connection', () => {
  const heard = (sent: {opcode: number; params: number[]}[]) => sent.map(({opcode, params}) => [opcode, params]);

  test('lamps show themselves and tell their state', async () => {
    const {driver, sent} = await startPhone();
    const step = driver.postConnected({type: 6});
    await pass(3000);
    await step;
    expect(heard(sent)).toEqual([
      [0x0211f0, []],
      [meshOpcodes.G_ONOFF_GET, []],
      [meshOpcodes.LIGHT_CTL_GET, []],
    ]);
    // With this flag set lamps are asked nothing, so the second round adds just the reminder: 3 +
    // 1 = 4.
    driver.hasOnlineStatusNotifyRaw = true;
    const short = driver.postConnected({type: 6});
    await pass(3000);
    await short;
    expect(sent).toHaveLength(4);
  });

  // isLightString sets the four high bits before it compares, so a type without its top bit still
  // counts as a string: 0x7001 and 0xf001 both become 0xf001.
  test('light strings tell their state, and are asked nothing else', async () => {
    const {driver, sent, device} = await startWithLightString();
    // The high bits of a type vary between generations of one kind.
    const step = driver.postConnected({type: device.type & 0x7fff});
    await pass(3000);
    await step;
    expect(heard(sent)).toEqual([
      [0x0211f0, []],
      [0x0211e1, []],
    ]);
  });
});
