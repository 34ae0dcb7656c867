import {useSelector} from 'react-redux';
import {t} from '../../configs/t';
import type {LinkState} from '../../mesh/deviceLink/linkState';
import type {RootState} from '../../store/rootReducer';

/** What keeps the phone from finding any device, where it is the phone's own fault. */
export function useObstacle(mode: LinkState['mode']): string | undefined {
  const isLocationOn = useSelector(({device}: RootState) => device.systemLocationEnabled);
  if (mode === 'forbidden') return t('PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings');
  return isLocationOn ? undefined : t('PleaseEnableSystemLocationBecauseItsNeededByBluetoothDeviceOnAndroid');
}
