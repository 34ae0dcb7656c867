import {config} from '../../configs/config';
import {LOG} from '../../utils/log';
import {storageService} from '../storageService';
import {upgradeDataFromPreVersion} from './migration';
import {enableServices, finishUpgrade} from './panelSteps';
import {checkDomainBeforeFetch} from './serverAddress';
import {loadStoredLanguage} from './storedLanguage';

/** The screens must not read a slice before this has ended, since it may still rewrite what is stored. */
async function prepareBeforeEnterApp() {
  if (config.isIotDevice) enableServices();
  await upgradeDataFromPreVersion(storageService);
  await checkDomainBeforeFetch(storageService);
  await loadStoredLanguage(storageService);
}

/** Whether the app may show its screens now: not when a new version of it is about to take its place. */
export async function startApp(): Promise<boolean> {
  if (config.isIotDevice) {
    const goesOn = await finishUpgrade().catch((error) => {
      LOG.warn('The upgrade was left alone:', error);
      return true;
    });
    if (!goesOn) return false;
  }
  await prepareBeforeEnterApp();
  return true;
}
