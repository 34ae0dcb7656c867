/*
 * Offers one mesh stack object that picks its implementation at each property access: the
 * platform's where that is available, else one built on first use from the phone's Bluetooth,
 * permissions, location and storage.
 */
import {isVorenta} from '../../configs/project';
import {advertiser} from '../../platform/advertiser';
import {bleCentral} from '../../platform/bleCentral';
import {location} from '../../platform/location';
import {meshStack as chipStack} from '../../platform/meshStack';
import type {MeshStack} from '../../platform/meshStack/types';
import {permissions} from '../../platform/permissions';
import {storageService} from '../../store/storageService';
import {wakingBeacon} from '../wakingBeacon';
import {createMeshStack} from '.';

/**
 * Hands back the stop function uncalled, so the advertising goes on until the caller ends it.
 */
async function wake(mac: string): Promise<() => Promise<void>> {
  await advertiser.start(wakingBeacon(mac));
  return advertiser.stop;
}

let own: MeshStack | undefined;
function ownStack(): MeshStack {
  own ??= createMeshStack({
    central: bleCentral,
    permissions,
    location,
    notes: storageService,
    wake: isVorenta() ? wake : undefined,
    tellsPresence: !isVorenta(),
  });
  return own;
}

/** That of the chip maker, which knows more than the standard, where the app has it; else our own. */
export const meshStack = new Proxy({} as MeshStack, {
  // A method called on this object has the proxy as its `this`, so what it reads through `this` is
  // chosen anew.
  get: (_, member) => Reflect.get(chipStack.available ? chipStack : ownStack(), member),
});
