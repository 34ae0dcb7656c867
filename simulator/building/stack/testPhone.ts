/*
 * Gives the tests a phone whose stack runs in a simulated building, under a clock that only `pass`
 * moves. `start` listens first, then initialises the stack with the keys of the devices already
 * claimed, and links it if wanted. What the stack tells is collected in `heard`, from which
 * `events` picks one kind.
 */
import {afterEach, beforeEach, vi} from 'vitest';
import {type Given, type Layout, writeFields} from '../../../app/mesh/packets/fields';
import type {StackEvent, StackEvents} from '../../../app/platform/meshStack/types';
import {hexString2ByteArray} from '../../../app/utils/hex';
import {createBuilding} from '../building';
import {createScenario, type ScenarioName} from '../scenarios';
import {createMeshStack} from '.';

export const PHONE = 0x7f00;
export const EVERYBODY = 0xffff;
/**
 * Network key, then application key. A node can be linked only if its membership holds the same
 * network key.
 */
const KEYS = ['5E1F9C04A7B2D683', 'SUNNYMORNING2024'] as const;

/** The stack lives on timers, and its devices keep the time. */
beforeEach(() => vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => vi.useRealTimers());

/**
 * The async variant also lets promises settle between the timers, which the chains of awaits in
 * the stack need.
 */
export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** A phone in the building whose stack runs and, unless told otherwise, is linked to the network. */
export async function start(
  name: ScenarioName,
  {state = createScenario(name).building, sno = 0, isLinked = true} = {},
) {
  const building = createBuilding(state);
  const stack = createMeshStack(building);
  const heard: [StackEvent, unknown][] = [];
  const all: StackEvent[] = [
    'serviceConnected',
    'bluetoothEnabled',
    'bluetoothDisabled',
    'systemLocationEnabled',
    'systemLocationDisabled',
    'deviceStatusLogin',
    'deviceStatusLogout',
    'deviceStatusUpdatingMesh',
    'deviceStatusUpdateMeshCompleted',
    'leScan',
    'leScanCompleted',
    'leScanTimeout',
    'notificationDataGetOnOff',
    'notificationDataGetLevel',
    'notificationVendorResponse',
    'notificationDataGetMeshOtaFirmwareDistributionStatus',
    'notificationDataGetMeshOtaProgress',
    'saveOrUpdateJS',
  ];
  // Only the events listed above are recorded; asking for another one gives an empty list.
  for (const event of all) stack.addListener(event, (payload: unknown) => heard.push([event, payload]));
  const events = <E extends StackEvent>(event: E) =>
    heard.filter(([each]) => each === event).map(([, payload]) => payload as StackEvents[E]);

  const devices = state.devices.flatMap(({membership, mac}) =>
    membership
      ? {
          meshAddress: membership.address,
          macAddress: mac,
          elementCnt: membership.elementCnt,
          dhmKey: hexString2ByteArray(membership.deviceKey),
          nodeInfo: [],
        }
      : [],
  );
  stack.doInit(...KEYS, PHONE, devices, sno, 0, 2);
  // Runs the timers of 0 ms by which `doInit` puts off its first events.
  await pass(0);
  if (isLinked) {
    building.startBeacon('BLE_DEVICE_ADV_ALL');
    stack.autoConnect();
    // Connecting takes 400 ms, and the first online report another 400.
    await pass(1000);
  }

  const tell = <L extends Layout>({opcode, request}: {opcode: number; request: L}, to: number, values: Given<L>) =>
    stack.sendCommand(opcode, to, writeFields(request, values), -1, -1, true);
  // The promise settles only as time passes, so callers keep it, call `pass` and then await it.
  const ask = (opcode: number, to: number, params = [0x7b]) =>
    stack.sendCommandRsp(opcode, to, params, opcode, 0, 2, -1, false) as Promise<{params: number[]}>;
  return {building, stack, events, tell, ask};
}
