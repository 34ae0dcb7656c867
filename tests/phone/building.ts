// The building that the phone stands in. The app speaks to its lamps itself, as on every phone.

import {type BuildingState, createBuilding} from '../../simulator/building/building';
import {createAdvertiser} from '../../simulator/building/doors/advertiser';
import {createBleCentral} from '../../simulator/building/doors/bleCentral';
import {createMaintenance} from '../../simulator/building/maintenance';
import {createRadio} from '../../simulator/radio';
import {enter} from './standIns/radio';

export function enterBuilding(state: BuildingState) {
  const building = createBuilding(state);
  const offers = new Map(building.state.devices.map((device) => [device.mac, createMaintenance(building, device)]));
  const {serverOf} = createRadio(building);
  enter({
    central: createBleCentral(building, ({mac}) => offers.get(mac), serverOf),
    advertiser: createAdvertiser(building),
  });
  return building;
}
