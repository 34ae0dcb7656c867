import {useEffect, useState} from 'react';
import {t} from '../configs/t';
import {device} from '../platform/device';
import {permissions} from '../platform/permissions';
import {missingPermission} from '../utils/bluetoothPermissions';
import {Loading, Message} from './widgets';

/** Stands where the phone cannot speak to devices yet. Where the user has forbidden it, it says so and leads to the switch. */
export const MeshWaiting = () => {
  const [missing, setMissing] = useState<Awaited<ReturnType<typeof missingPermission>>>();
  useEffect(() => {
    const look = () => void missingPermission().then(setMissing);
    look();
    // The system's question lies over the app, and so does the page with the switch.
    return device.onAppState((state) => state === 'active' && look());
  }, []);
  if (!missing) return <Loading text={t('Waiting')} />;
  return <Message text={t(missing)} button={{label: t('Setting'), onPress: () => void permissions.openSettings()}} />;
};
