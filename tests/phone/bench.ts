// Measures the app in the engine of the phone: its start with a large network, and the reports of lamps.

import './standIns';
import 'expo';
import {keyStore} from '../../app/platform/keyStore';
import {keyValueStore} from '../../app/platform/keyValueStore';
import {meshStack} from '../../app/platform/meshStack';
import {createStorage} from '../../app/store/storage/createStorage';
import {createScenario, type ScenarioName} from '../../simulator/building/scenarios';
import {createMeshStack} from '../../simulator/building/stack';
import {storedApp} from '../../simulator/storedApp';
import {enterBuilding} from './building';
import {aside, live, worked} from './standIns/clock';
import {fail} from './standIns/engine';
import {openWindow} from './standIns/reactNative';
import {views, watchers} from './standIns/screen';

declare global {
  var scenario: ScenarioName;
}

const REPORTS = 100;

/**
 * Prepares storage and the simulated mesh first, then starts the app and takes two figures from
 * the work counter: the work until a slider is on the screen, and the work caused by the reports.
 */
async function measure() {
  const {building: state, network} = createScenario(scenario);
  const building = enterBuilding(state);
  // Reports are measured without the work of a radio.
  const {report, ...stack} = createMeshStack(building);
  Object.assign(meshStack, stack);
  if (!network) throw new Error('This building has no network.');
  // As an earlier run of the app has left it.
  const storage = createStorage(keyValueStore, keyStore);
  const {device, user, ...meshes} = storedApp(network, state) as Record<string, {ndata: unknown[]}>;
  // The stored form is one list, so the entries of each mesh are appended to those of the device.
  await storage.setItem('device', {...device, ndata: [...device.ndata, ...Object.values(meshes)]});
  await storage.setItem('user', user);
  await live(1000);

  // Required here and not imported above, because imports run first and the app would start before
  // its storage and mesh were ready.
  require('../../index');
  const opened = worked();
  let start: number | undefined;
  watchers.add(() => {
    // Read before the views are searched, so that the search does not count towards the start.
    const now = worked();
    if (start === undefined && aside(() => views().some(({props}) => props.role === 'slider'))) start = now - opened;
  });
  openWindow();
  while (start === undefined) await live(20);

  await live(30_000);
  const before = worked();
  const {devices} = building.state;
  for (let n = 0; n < REPORTS; n++) {
    // Steps of seven spread the reports over the building: with 10 devices the order is 0, 7, 4,
    // 1, 8 and so on.
    const meshAddress = devices[(n * 7) % devices.length].membership?.address ?? 0;
    report('notificationDataGetOnOff', {meshAddress, onOff: 1});
    await live(100);
  }
  print(JSON.stringify({start, reports: worked() - before}));
}

measure()
  .catch((error) => fail('the measurement', error))
  .finally(quit);
