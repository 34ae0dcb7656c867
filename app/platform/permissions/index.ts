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

type Answers = Partial<Record<Permission, boolean>>;

async function ask(permissions: readonly Permission[]): Promise<Answers> {
  const answers = await PermissionsAndroid.requestMultiple(permissions.filter(exists).map((name) => names[name]));
  return Object.fromEntries(permissions.map((name) => [name, !exists(name) || answers[names[name]] === 'granted']));
}

/** An answer gets lost where the phone makes the app's window anew under its question. */
const LOST_AFTER_MS = 60_000;
/**
 * What the phone asks the user now. It has room for one question: another one meanwhile counts as refused, or is never
 * answered.
 */
let open: Promise<Answers> | undefined;

function note(asking: Promise<Answers>): void {
  const lost = new Promise<Answers>((resolve) => setTimeout(resolve, LOST_AFTER_MS, {}));
  const own = Promise.race([asking.catch(() => ({})), lost]);
  open = own;
  void own.then(() => {
    if (open === own) open = undefined;
  });
}

/** Nobody is asked twice in a row for the same. */
async function requestMultiple(permissions: readonly Permission[]): Promise<Answers> {
  const answers: Answers = {};
  while (open) Object.assign(answers, await open);
  const asking = ask(permissions.filter((name) => !(name in answers)));
  note(asking);
  Object.assign(answers, await asking);
  return answers;
}

export const permissions: Permissions = {
  check: async (permission) => !exists(permission) || PermissionsAndroid.check(names[permission]),
  request: async (permission) => !!(await requestMultiple([permission]))[permission],
  requestMultiple,
  openSettings: () => Linking.openSettings(),
};
