// Why a list is empty, and what to do about it.

import {isVorenta} from '../../../configs/project';
import {t} from '../../../configs/t';
import {uptime} from '../../../platform/uptime';
import type {MessageProps} from '../../../shell/widgets';
import type {ListContext} from './context';
import type {MeshNodeListProps} from './props';

const JUST_CLAIMED_MS = 300_000;

/** What keeps a scan from finding anything. */
type Obstacle = 'bluetooth' | 'location' | 'permission';

export function obstacleOf({view, own}: ListContext): Obstacle | undefined {
  const {bluetoothEnabled, systemLocationEnabled} = view().device;
  if (!bluetoothEnabled) return 'bluetooth';
  if (own.get().isForbidden) return 'permission';
  return systemLocationEnabled ? undefined : 'location';
}

/** Of a list of members. */
export function noMembersFace({nameFilter, nodesInGroup, isNodesOut}: MeshNodeListProps): MessageProps {
  if (nameFilter) return {title: `${t('Device')}: 0`, text: nameFilter};
  if (isNodesOut) return {title: t('EveryDeviceHasAGroup')};
  if (nodesInGroup) return {title: t('NoDeviceInThisGroup')};
  return {picture: 'man-add-light', text: t('PleaseClaimLightInDevicePageFirst')};
}

/** A device without power, in the hands of another phone or in another network offers itself to nobody. */
export const whyMissing = () =>
  t('IfCanNotScanTheDevicePleaseLetTheDevicePowerOffThenOn') +
  t('MaybeAnotherPhoneHoldsTheDevice') +
  (isVorenta() ? t('DeviceOfAnotherNetworkNeedsItsCode') : '');

/** Of a list of devices in reach. */
export function emptyFace(
  {view, run, props}: ListContext,
  obstacle: Obstacle | undefined,
  refresh: () => void,
  hasLooked: boolean,
): MessageProps {
  const {meshModule} = view().device;
  const {isPage} = props();
  // In a dialog the main button is that which claims.
  const kind = isPage ? 'main' : 'small';
  const again = {label: t('Refresh'), onPress: refresh, kind} as const;
  if (obstacle === 'bluetooth') {
    return {
      title: t('OpenBlueTooth'),
      button: {label: t('PleaseEnableBluetooth'), onPress: () => meshModule?.enableBluetooth(), kind},
    };
  }
  if (obstacle === 'permission') {
    return {title: t('PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings'), button: again};
  }
  if (obstacle === 'location') {
    return {
      text: t('PleaseEnableSystemLocationBecauseItsNeededByBluetoothDeviceOnAndroid'),
      button: {label: t('Setting'), onPress: () => meshModule?.enableSystemLocation(), kind},
    };
  }
  if (!hasLooked) return {picture: isPage ? 'man-add-light' : undefined, button: {...again, label: t('Search')}};
  // At the end of a job there is nothing to find.
  const isDone = uptime() - (run.get().claimedAt ?? 0) < JUST_CLAIMED_MS;
  if (isDone) return {title: t('NothingIsLeftToClaim'), button: again};
  return {
    title: t('CanNotFoundNearbyDeviceByBluetoothThisTimePleaseTryAgain'),
    text: whyMissing(),
    button: again,
  };
}
