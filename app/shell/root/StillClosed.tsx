import {useEffect, useState} from 'react';
import {t} from '../../configs/t';
import {alerts} from '../../platform/alerts';
import {uptime} from '../../platform/uptime';
import {storageService} from '../../store/storageService';
import {LOG} from '../../utils/log';
import {Loading, Message, Screen} from '../widgets';

const LATE_MS = 5000;
/** Longer than a phone needs to unlock its storage. */
const VERY_LATE_MS = 30_000;

/** Before this page the app has asked the storage already, and shown nothing meanwhile. */
const startedAt = uptime();

/** Since the app has started. */
function useIsOver(ms: number): boolean {
  const [isOver, setOver] = useState(() => uptime() >= startedAt + ms);
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), startedAt + ms - uptime());
    return () => clearTimeout(timer);
  }, [ms]);
  return isOver;
}

/**
 * The phone opens its protected storage within moments, or when somebody has unlocked it. One that is full may have none to
 * open, and some refuse it for good after an update of the system.
 */
export const StillClosed = () => {
  const isLate = useIsOver(LATE_MS);
  const isVeryLate = useIsOver(VERY_LATE_MS);
  const [isBeginning, setBeginning] = useState(false);
  if (!isLate) return null;

  // Whoever loads the slices tries again, and takes this page away.
  const begin = () => {
    setBeginning(true);
    storageService.beginAnew().catch((error) => {
      LOG.error('There is no new key:', error);
      alerts.alert(t('StorageStaysClosed'), t('CannotBeginAnew'));
      setBeginning(false);
    });
  };
  const ask = () =>
    alerts.alert(t('BeginAnew'), t('BeginAnewWithoutNetworks'), [
      {text: t('Cancel'), style: 'cancel'},
      {text: t('BeginAnew'), onPress: begin},
    ]);

  return (
    <Screen>
      {isVeryLate ? (
        <Message
          title={t('StorageStaysClosed')}
          text={t('RestartPhoneOrBeginAnew')}
          button={{label: t('BeginAnew'), onPress: ask, busy: isBeginning}}
        />
      ) : (
        <Loading text={t('WaitingForProtectedStorage')} />
      )}
    </Screen>
  );
};
