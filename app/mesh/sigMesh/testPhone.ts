/*
 * Sets up a phone for tests: the driver on a mesh stack that talks to a simulated building.
 * Importing it also registers hooks that put a fake clock in place before a test and remove it
 * afterwards, so time stands still until `pass` moves it. `startPhone` gives the driver its keys
 * and devices before `doInit` and then connects; `startWithLightString` first claims a string and
 * connects after that.
 */
import {afterEach, beforeEach, vi} from 'vitest';
import {createBuilding} from '../../../simulator/building/building';
import {compositionOf, nodeInfoFor} from '../../../simulator/building/identity';
import {createScenario, type ScenarioName} from '../../../simulator/building/scenarios';
import {createMeshStack} from '../../../simulator/building/stack';
import type {MeshStack} from '../../platform/meshStack/types';
import {byteArray2HexString} from '../../utils/hex';
import {createSigMeshDriver} from '.';

export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Devices and driver live on timers. */
beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

interface Sent {
  /** since the phone was ready */
  ms: number;
  opcode: number;
  address: number;
  params: number[];
}

/** Notes what the stack is given to send. */
function listenIn(stack: MeshStack): Sent[] {
  const start = Date.now();
  const sent: Sent[] = [];
  // The originals are picked before they are replaced. They are later called without their object,
  // so they must not depend on `this`.
  const {sendCommand, sendCommandRsp} = stack;
  const noting =
    <A extends [number, number, number[], ...unknown[]], R>(send: (...args: A) => R) =>
    (...args: A) => {
      const [opcode, address, params] = args;
      sent.push({ms: Date.now() - start, opcode, address, params});
      return send(...args);
    };
  // The stack is changed in place because the driver already holds this very object.
  Object.assign(stack, {sendCommand: noting(sendCommand), sendCommandRsp: noting(sendCommandRsp)});
  return sent;
}

/** A phone in the simulated building, whose driver runs and, unless told otherwise, is connected. */
export async function startPhone(name: ScenarioName = 'furnished', {isConnected = true} = {}) {
  const {building: state, network} = createScenario(name);
  const building = createBuilding(state);
  const stack = createMeshStack(building);
  const driver = createSigMeshDriver(stack);
  const {netKey, appKey} = network ?? {netKey: '5E1F9C04A7B2D683', appKey: 'SUNNYMORNING2024'};
  const devices = state.devices.flatMap((device) => {
    const {membership, mac: macAddress} = device;
    // Devices that belong to no network are left out of what the driver knows.
    if (!membership) return [];
    const {address: meshAddress, elementCnt, deviceKey: dhmKey} = membership;
    const nodeInfo = byteArray2HexString(nodeInfoFor(compositionOf(device), meshAddress, dhmKey).toVCNodeInfo());
    return {meshAddress, macAddress, elementCnt, dhmKey, nodeInfo};
  });
  // Keys and devices have to be there before `doInit` starts the driver.
  Object.assign(driver, {netKey, appKey, meshAddressOfApp: 0x7f00, devices});
  driver.doInit();
  const connect = async () => {
    building.startBeacon('BLE_DEVICE_ADV_ALL');
    driver.autoConnect({});
    await pass(1000);
  };
  if (isConnected) await connect();
  // Listening begins last, so what an immediate connection sends is not noted and `ms` counts from
  // here. With `isConnected` false, a later `connect` is within earshot.
  return {building, stack, driver, connect, sent: listenIn(stack)};
}

/** A phone that has taken the light string of the building in, at address 4. */
export async function startWithLightString() {
  const phone = await startPhone('fresh', {isConnected: false});
  const device = phone.building.state.devices.find(({string}) => string);
  if (!device?.string) throw new Error('The building has no light string.');
  phone.driver.passthroughMode = {oe: [1], rendal: [device.type]};
  // Not awaited yet: claiming runs on timers and would never end before `pass` has moved them.
  const claim = phone.driver.configNode({node: {macAddress: device.mac, meshAddress: 4}, isToClaim: true});
  await pass(2000);
  await claim;
  await phone.connect();
  return {...phone, device, string: device.string};
}
