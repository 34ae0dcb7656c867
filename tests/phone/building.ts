// The building that the phone stands in: all of its devices wait to be claimed.

import {meshStack} from '../../app/platform/meshStack';
import {createBuilding} from '../../simulator/building/building';
import {createAdvertiser} from '../../simulator/building/doors/advertiser';
import {createBleCentral} from '../../simulator/building/doors/bleCentral';
import {createMaintenance} from '../../simulator/building/maintenance';
import {createScenario} from '../../simulator/building/scenarios';
import {createMeshStack} from '../../simulator/building/stack';
import {enter} from './standIns/radio';

export const building = createBuilding(createScenario('fresh').building);
const offers = new Map(building.state.devices.map((device) => [device.mac, createMaintenance(building, device)]));

enter({central: createBleCentral(building, ({mac}) => offers.get(mac)), advertiser: createAdvertiser(building)});
// As an app that has the chip maker's stack.
Object.assign(meshStack, createMeshStack(building));
