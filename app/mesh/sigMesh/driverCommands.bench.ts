/*
 * Measures how well the driver uses the air while commands wait, and how long a press takes to
 * reach the stack. Both figures come from a freshly connected phone in a simulated building, run
 * on the real clock one after the other, and are printed without being checked against a limit.
 */
import {test} from 'vitest';
import {createBuilding} from '../../../simulator/building/building';
import {createScenario} from '../../../simulator/building/scenarios';
import {createMeshStack} from '../../../simulator/building/stack';
import {sleepMs} from '../../utils/timing';
import {meshOpcodes} from '../opcodes';
import {createSigMeshDriver} from '.';

const WAITING = 25;
const PRESSES = 200;
const {G_ONOFF_SET_NOACK: opcode} = meshOpcodes;

async function connectedPhone() {
  const {building: state, network} = createScenario('furnished');
  const building = createBuilding(state);
  const stack = createMeshStack(building);
  const driver = createSigMeshDriver(stack);
  // The network's fields have to be on the driver before it starts and connects.
  Object.assign(driver, network, {meshAddressOfApp: 0x7f00});
  driver.doInit();
  building.startBeacon('BLE_DEVICE_ADV_ALL');
  driver.autoConnect({});
  await sleepMs(1000);
  const press = (value: number) => driver.sendCommand({opcode, meshAddress: 1, valueArray: [value]});
  return {building, stack, driver, press};
}

/** Percent of the turns on the air that carry a message while commands wait. */
async function airUse() {
  const {building, driver, press} = await connectedPhone();
  const onAir: number[] = [];
  building.listen(() => onAir.push(performance.now()));
  for (let i = 0; i < WAITING; i++) press(i % 2);
  while (onAir.length < WAITING) await sleepMs(driver.DELAY_MS_COMMAND);
  // 25 messages span 24 intervals. At 240 ms each they need 5760 ms at best, so 6000 ms between
  // the first and the last would give 96 %.
  return ((WAITING - 1) * driver.DELAY_MS_COMMAND * 100) / (onAir[WAITING - 1] - onAir[0]);
}

/** From the press to the stack, in µs. */
async function pressTime() {
  const {driver, stack, press} = await connectedPhone();
  // With an interval of 1 ms and a sleep of 3 ms after each press, the queue is empty again before
  // the next one.
  driver.setCommandsQueueIntervalMs(1);
  const {sendCommand} = stack;
  let arrived = 0;
  // The wrapper notes the time and passes the call on. It must run within press itself, or the
  // time read afterwards would belong to the press before.
  stack.sendCommand = (...args) => {
    arrived = performance.now();
    sendCommand(...args);
  };
  const times: number[] = [];
  for (let i = 0; i < PRESSES; i++) {
    const start = performance.now();
    press(i % 2);
    times.push(1000 * (arrived - start));
    await sleepMs(3);
  }
  // The median keeps a few slow presses from shifting the result.
  return times.toSorted((a, b) => a - b)[PRESSES >> 1];
}

async function print() {
  console.log(`air slots used while commands wait: ${(await airUse()).toFixed(1)} %`);
  console.log(`from a call to the stack with an empty queue: ${(await pressTime()).toFixed(0)} µs`);
}

test('mesh commands', print);
