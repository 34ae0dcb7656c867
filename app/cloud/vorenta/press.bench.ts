/*
 * Measures the time from a press on a lamp until the simulated building shows that lamp on, first
 * with an empty queue and then behind many other presses. `openHome` links a driver to the
 * building and gives back `press`, which `print` calls one at a time and then all at once. The
 * results are printed, not checked against a limit.
 */
import {test} from 'vitest';
import {createBuilding} from '../../../simulator/building/building';
import {createScenario} from '../../../simulator/building/scenarios';
import {createMeshStack} from '../../../simulator/building/stack';
import type {ControlledNode} from '../../common/records';
import {ordersOf} from '../../mesh/orders';
import {createSigMeshDriver} from '../../mesh/sigMesh';
import {sleepMs} from '../../utils/timing';
import type {Actions} from '../actions';
import {changeNodePower} from './lights';

const WAITING = 50;
const PRESSES = 20;

/** From the press on a lamp until its message is on the air, ms. */
async function openHome() {
  const {building: state, network} = createScenario('thousand');
  const building = createBuilding(state);
  const meshModule = createSigMeshDriver(createMeshStack(building));
  Object.assign(meshModule, network, {meshAddressOfApp: 0x7f00, hasOnlineStatusNotify: false});
  meshModule.doInit();
  meshModule.addListener('notificationDataGetOnOff', (readings) => {
    // A reading may come alone or in a list; wrapping and flattening takes both.
    for (const {meshAddress, onOff} of [readings].flat()) ordersOf(meshModule).hear(meshAddress, {isOn: onOff === 1});
  });
  meshModule.addListener('notificationDataGetLevel', (readings) => {
    for (const {meshAddress, level} of [readings].flat()) {
      ordersOf(meshModule).hear(meshAddress, {level: Number(level)});
    }
  });
  building.startBeacon('BLE_DEVICE_ADV_ALL');
  meshModule.autoConnect({});
  await sleepMs(1000);
  const nothing = () => undefined;
  // Without a cloud login the mesh road calls just these two actions, so the cast holds as long as
  // `noteLamp` and `shineOverMesh` use no others.
  const actions = {saveMeshNodes: nothing, addMeshNodesOnline: nothing} as unknown as Actions;
  return function press(address: number): Promise<number> {
    const begin = performance.now();
    const node = {a: address, m: '', n: '', c: building.device(address).levels.length, l: 50, o: 1} as ControlledNode;
    return new Promise((end) => {
      const stop = building.listen(() => {
        // The building reports changes of other lamps as well. The lamp must be off when pressed,
        // or the first report would end the measurement; that is why each press takes an address
        // not used before.
        if (!building.device(address).isOn) return;
        stop();
        end(performance.now() - begin);
      });
      void changeNodePower({actions, connected: true, meshModule, node});
    });
  };
}

async function print() {
  const press = await openHome();
  const alone: number[] = [];
  for (let address = 1; address <= PRESSES; address++) {
    alone.push(await press(address));
    // Until its end is known, and the air is free.
    await sleepMs(1400);
  }
  // Of 20 sorted times this is the one at index 10, the upper of the two middle ones.
  const median = alone.toSorted((one, other) => one - other)[PRESSES >> 1];
  console.log(`press to air with an empty queue: ${median.toFixed(1)} ms`);
  // These take addresses 100 to 149 and are not awaited, so the press on 150 joins the queue
  // behind them.
  const waiting = Array.from({length: WAITING}, (_, place) => press(100 + place));
  const last = await press(100 + WAITING);
  // Lets the other presses end before the test does.
  await Promise.all(waiting);
  console.log(
    `press to air with ${WAITING} waiting: ${last.toFixed(0)} ms, ${(last / WAITING).toFixed(0)} ms a turn (240)`,
  );
}

test('presses', print);
