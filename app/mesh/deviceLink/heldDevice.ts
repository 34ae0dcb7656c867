// The app knows which device a page holds connected, so that another page finds it though it does not advertise any more.

import {canUseGattPeripheral} from '../../utils/bluetoothNames';
import type {FoundDevice} from './linkState';

let held: (FoundDevice & {routeName: string}) | undefined;

/** `device`: the one that the page holds now, nothing for none */
export function noteHeld(routeName: string, device?: FoundDevice): void {
  if (device) {
    const {id, name, rssi} = device;
    held = {routeName, id, name, rssi};
  } else if (held?.routeName === routeName) held = undefined;
}

/** The device with this MAC, if another page holds it. How strong its signal is, nobody knows then. */
export function heldElsewhere(routeName: string, mac: string): FoundDevice | undefined {
  if (!held || held.routeName === routeName) return undefined;
  return canUseGattPeripheral({maybeUndefinedMac: mac, peripheral: held}) ? {...held, rssi: 0} : undefined;
}
