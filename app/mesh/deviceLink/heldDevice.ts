// The app knows which device a page holds connected, so that another page finds it though it does not advertise any more.

import {config} from '../../configs/config';
import {canUseGattPeripheral} from '../../utils/bluetoothNames';
import type {FoundDevice} from './link';

/** `device`: the one that the page holds now, nothing for none */
export function noteHeld(routeName: string, device?: FoundDevice): void {
  if (device) {
    const {id, name, rssi} = device;
    config.gattConnected = {routeName, id, name, rssi, VerInfo: []};
  } else if (config.gattConnected?.routeName === routeName) config.gattConnected = undefined;
}

/** The device with this MAC, if another page holds it. How strong its signal is, nobody knows then. */
export function heldElsewhere(routeName: string, mac: string): FoundDevice | undefined {
  const {gattConnected: held} = config;
  if (!held || held.routeName === routeName) return undefined;
  return canUseGattPeripheral({maybeUndefinedMac: mac, peripheral: held}) ? {...held, rssi: 0} : undefined;
}
