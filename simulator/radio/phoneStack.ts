import {isVorenta} from '../../app/configs/project';
import {createMeshStack} from '../../app/mesh/stack';
import type {NoteStore} from '../../app/mesh/stack/claimNotes';
import type {Building} from '../building/building';
import {createBleCentral} from '../building/doors/bleCentral';
import {createPermissions} from '../building/doors/permissions';
import {createMaintenance} from '../building/maintenance';
import {createRadio} from '.';

function createNotes(): NoteStore {
  const stored = new Map<string, unknown>();
  return {getItem: async (key) => stored.get(key) ?? null, setItem: async (key, value) => void stored.set(key, value)};
}

/**
 * For tests: the stack of a phone whose app speaks the mesh standard itself, over the radio of the building. `notes` are left
 * by an app that ran before. Phones that hear each other share the `radio`.
 */
export function createPhoneStack(building: Building, notes = createNotes(), radio = createRadio(building)) {
  const central = createBleCentral(building, (device) => createMaintenance(building, device), radio.serverOf);
  const stack = createMeshStack({
    central,
    permissions: createPermissions(building),
    tellsPresence: !isVorenta(),
    async wake(name) {
      building.startBeacon(name);
      return async () => building.endBeacon(name);
    },
    location: {isOn: async () => true, switchOn: async () => undefined},
    notes,
  });
  return Object.assign(stack, {central, packets: radio.packets, notes, radio});
}
