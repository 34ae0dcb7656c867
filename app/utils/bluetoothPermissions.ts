import {device} from '../platform/device';
import {permissions} from '../platform/permissions';
import {LOG} from './log';

const log = LOG.extend('UTILS');

/** Whether Bluetooth may be used; when not, `rejectTip` tells the user. Advertising is asked for but not needed. */
export async function handleAndroidBtPermissions({rejectTip}: {rejectTip?: () => void} = {}): Promise<boolean> {
  let mayScan = false;
  let mayUse = false;
  try {
    mayScan = await permissions.request('bluetoothScan');
    mayUse = mayScan && (await permissions.request('bluetoothConnect'));
    if (mayUse) await permissions.request('bluetoothAdvertise');
  } catch (error) {
    log.error('Permissions could not be asked for:', error);
    mayUse = mayScan;
  }
  if (!mayUse) rejectTip?.();
  return mayUse;
}

const NEARBY_DEVICES_SINCE = 31;
/** Older phones tell of devices near by only to those who may know where they are. */
export const needsLocation = () => device.facts.apiLevel < NEARBY_DEVICES_SINCE;

/** What the user is told who has forbidden Bluetooth. */
export const forbiddenText = () =>
  needsLocation()
    ? 'WithBluetoothDeviceOnAndroidNeedRequestLocationPermissions'
    : 'PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings';

/** The same; nothing when he has not. */
export async function missingPermission() {
  const answers = await Promise.all([permissions.check('bluetoothScan'), permissions.check('bluetoothConnect')]);
  return answers.every(Boolean) ? undefined : forbiddenText();
}

const ASKED_AT_RUN_TIME_SINCE = 23;

/** Asks for what a scan needs on this phone: nearby devices, or on older ones the location. */
export async function handleAndroidPermissions(): Promise<void> {
  const {apiLevel} = device.facts;
  if (apiLevel < ASKED_AT_RUN_TIME_SINCE) return;
  const tell = (accepts: boolean, which: string) => {
    if (accepts) log.debug(`[handleAndroidPermissions] User accepts ${which}`);
    else log.error(`[handleAndroidPermissions] User refuses ${which}`);
  };
  try {
    if (!needsLocation()) {
      const {bluetoothScan, bluetoothConnect} = await permissions.requestMultiple([
        'bluetoothScan',
        'bluetoothConnect',
      ]);
      tell(!!bluetoothScan && !!bluetoothConnect, 'runtime permissions android 12+');
    } else if (await permissions.check('fineLocation')) {
      log.debug('[handleAndroidPermissions] runtime permission Android <12 already OK');
    } else {
      tell(await permissions.request('fineLocation'), 'runtime permission android <12');
    }
  } catch (error) {
    log.error('Permissions could not be asked for:', error);
  }
}
