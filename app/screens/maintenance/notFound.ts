import {t} from '../../configs/t';

/** What helps where a device that the user has in mind is not found. */
export const notFoundHints = () =>
  t('IfCanNotScanTheDevicePleaseLetTheDevicePowerOffThenOn') +
  t('MaybeAnotherPhoneHoldsTheDevice') +
  t(
    'IfStillCanNotScanTheDeviceMaybeTheBluetoothModuleOfYourPhoneRunIntoBugPleaseSwitchItOffThenOnOrJustRestartYourPhone',
  );
