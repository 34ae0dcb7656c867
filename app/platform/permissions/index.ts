// biome-ignore lint/correctness/useReactNativePlatformComponents: the phones of this app run Android
import {Linking, PermissionsAndroid, type Permission as SystemPermission} from 'react-native';
import {device} from '../device';
import type {Permission, Permissions} from './types';

const {PERMISSIONS} = PermissionsAndroid;

const hasNearbyDevices = device.facts.apiLevel >= 31;

const names: Record<Permission, SystemPermission> = {
  // Older phones tell of devices around them only to those who may know where they are.
  bluetoothScan: hasNearbyDevices ? PERMISSIONS.BLUETOOTH_SCAN : PERMISSIONS.ACCESS_FINE_LOCATION,
  bluetoothConnect: PERMISSIONS.BLUETOOTH_CONNECT,
  bluetoothAdvertise: PERMISSIONS.BLUETOOTH_ADVERTISE,
  fineLocation: PERMISSIONS.ACCESS_FINE_LOCATION,
  camera: PERMISSIONS.CAMERA,
  microphone: PERMISSIONS.RECORD_AUDIO,
  writeStorage: PERMISSIONS.WRITE_EXTERNAL_STORAGE,
};

/** Older phones grant Bluetooth with the installation, newer ones the storage; they refuse what they do not know. */
const exists = (permission: Permission) =>
  permission === 'writeStorage'
    ? device.facts.apiLevel < 30
    : hasNearbyDevices || (permission !== 'bluetoothConnect' && permission !== 'bluetoothAdvertise');

async function requestMultiple(permissions: Permission[]) {
  const answers = await PermissionsAndroid.requestMultiple(permissions.filter(exists).map((name) => names[name]));
  return Object.fromEntries(permissions.map((name) => [name, !exists(name) || answers[names[name]] === 'granted']));
}

export const permissions: Permissions = {
  check: async (permission) => !exists(permission) || PermissionsAndroid.check(names[permission]),
  request: async (permission) => (await requestMultiple([permission]))[permission],
  requestMultiple,
  openSettings: () => Linking.openSettings(),
};
