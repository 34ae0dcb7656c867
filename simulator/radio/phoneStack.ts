import {isVorenta} from '../../app/configs/project';
import {createMeshStack} from '../../app/mesh/stack';
import type {Building} from '../building/building';
import type {Device} from '../building/device';
import {createBleCentral} from '../building/doors/bleCentral';
import type {GattServer} from '../building/doors/gatt';
import {createPermissions} from '../building/doors/permissions';
import {createRadio} from '.';

/**
 * For tests: the stack of a phone whose app speaks the mesh standard itself, over the radio of the building. `serversOf`: what
 * devices offer besides.
 */
export function createPhoneStack(building: Building, ...serversOf: ((device: Device) => GattServer)[]) {
  const radio = createRadio(building);
  const central = createBleCentral(building, ...serversOf, radio.serverOf);
  const stored = new Map<string, unknown>();
  const stack = createMeshStack({
    central,
    permissions: createPermissions(building),
    tellsPresence: !isVorenta(),
    async wake(name) {
      building.startBeacon(name);
      return async () => building.endBeacon(name);
    },
    location: {isOn: async () => true, switchOn: async () => undefined},
    notes: {
      getItem: async (key) => (stored.get(key) as never) ?? null,
      setItem: async (key, value) => void stored.set(key, value),
    },
  });
  return Object.assign(stack, {central, packets: radio.packets});
}
