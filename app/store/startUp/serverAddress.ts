import {putInUse} from '../../configs/inUse';
import {settings} from '../../configs/settings';
import {asRecord} from '../device/input';
import type {LocalPersistenceState} from '../localPersistence';
import type {Storage} from '../storage/createStorage';

/**
 * Requests of the first screens go to the stored server address. One of earlier versions gives way to the present one.
 */
export async function checkDomainBeforeFetch(storage: Pick<Storage, 'getItem' | 'setItem'>): Promise<void> {
  try {
    const stored = asRecord<LocalPersistenceState>(await storage.getItem('localPersistence'));
    let {serverAddr} = stored;
    if (typeof serverAddr !== 'string' || !serverAddr) return;
    const {legacyServerAddress, serverAddress} = settings;
    if (legacyServerAddress && serverAddr.includes(legacyServerAddress)) {
      serverAddr = serverAddr.replace(legacyServerAddress, () => serverAddress);
      await storage.setItem('localPersistence', {...stored, serverAddr});
    }
    putInUse({domain: serverAddr});
  } catch {
    // The address of the configuration will do.
  }
}
