/*
 * Measures how long `configNode` takes for a lamp that is not yet a member, in an empty mesh and
 * in a furnished one, with and without links that break early. Each run opens its own building, so
 * no fault or membership carries over to the next. It prints the times and expects nothing of
 * them.
 */
import {test} from 'vitest';
import type {Fault} from '../building/building';
import {ended, openBuilding, pass} from './testPhone';

const ADDRESS = 20;

/** ms, as the simulated radio takes them, until a lamp that the list shows is a member */
async function timeOfClaim(scenario: 'fresh' | 'furnished', faults: readonly Fault[] = []): Promise<number> {
  const {building, openPhone} = openBuilding(scenario, {ivIndex: 5});
  const {stack, link} = await openPhone();
  if (scenario === 'furnished') await link();
  const {mac} = building.state.devices.find(({membership}) => !membership) ?? building.state.devices[0];
  stack.idleMode(true, false, '');
  stack.startScan(15, false);
  await pass(3000);
  // Ordered only after the scan and for this lamp's mac, so finding the lamp is not disturbed.
  for (const fault of faults) building.order({...fault, mac});
  const start = Date.now();
  await ended(stack.configNode({macAddress: mac, meshAddress: ADDRESS}, [], 0, true));
  return Date.now() - start;
}

const endsEarly: Fault = {kind: 'dropped', of: 'connect', times: 3, ms: 200};

async function print() {
  console.log(`a lamp is claimed into an empty mesh in ${await timeOfClaim('fresh')} ms`);
  console.log(`a lamp is claimed into a mesh with members in ${await timeOfClaim('furnished')} ms`);
  // `skip: 1` lets one link through before the three that end early.
  const late = await timeOfClaim('fresh', [{...endsEarly, skip: 1}]);
  console.log(`a lamp whose first three links after joining end early is claimed in ${late} ms`);
  console.log(`a lamp whose first three links end early is claimed in ${await timeOfClaim('fresh', [endsEarly])} ms`);
}

test('claims', print);
