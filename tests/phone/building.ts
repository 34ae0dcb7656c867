// The building that the phone stands in, with the chip maker's stack under the app.

import {meshStack} from '../../app/platform/meshStack';
import {type BuildingState, createBuilding} from '../../simulator/building/building';
import {createAdvertiser} from '../../simulator/building/doors/advertiser';
import {createBleCentral} from '../../simulator/building/doors/bleCentral';
import {createMaintenance} from '../../simulator/building/maintenance';
import {createMeshStack} from '../../simulator/building/stack';
import {enter} from './standIns/radio';

export function enterBuilding(state: BuildingState) {
  const building = createBuilding(state);
  const offers = new Map(building.state.devices.map((device) => [device.mac, createMaintenance(building, device)]));
  enter({central: createBleCentral(building, ({mac}) => offers.get(mac)), advertiser: createAdvertiser(building)});
  const simulated = createMeshStack(building);
  Object.assign(meshStack, simulated);
  return {building, report: simulated.report};
}
