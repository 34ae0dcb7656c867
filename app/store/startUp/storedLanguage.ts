import {config} from '../../configs/config';
import {loadLanguage} from '../../i18n';
import {LOG} from '../../utils/log';
import {asRecord} from '../device/input';
import type {LocalPersistenceState} from '../localPersistence';
import type {Storage} from '../storage/createStorage';

/** The first view speaks the language that the user has chosen, or that of the phone. */
export async function loadStoredLanguage(storage: Pick<Storage, 'getItem'>): Promise<void> {
  const stored = await storage.getItem('localPersistence').catch(() => undefined);
  const {locale} = asRecord<LocalPersistenceState>(stored);
  await loadLanguage(typeof locale === 'string' && locale ? locale : config.locale).catch((error) =>
    LOG.warn('The texts could not be loaded:', error),
  );
}
