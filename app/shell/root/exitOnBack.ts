import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {device} from '../../platform/device';
import {toasts} from '../../platform/toasts';
import {uptime} from '../../platform/uptime';
import {disableAppWatchdogd} from '../../utils/panelComputer';
import {sleepMs, sleepWhile} from '../../utils/timing';
import {underWay} from '../../utils/underWay';

/** ms in which a second press leaves the app */
const SECOND_PRESS = 2000;
/** ms that the prompt of the first press can be seen at least */
const PROMPT = 1000;
/** ms in which what was pressed last may still reach the lamps and the storage: the process ends with the app */
const LAST = 2000;
const LOOK = 50;

async function exit() {
  // The watchdog would start the app again.
  if (config.isIotDevice) await disableAppWatchdogd({shPath: config.appWatchdogdPath});
  await sleepWhile(underWay.isAny, LAST, LOOK);
  device.exitApp();
}

/**
 * Leaves the app at the second of two presses on the back button. Pages and dialogs that use a press themselves keep it
 * from coming here. Returns how to end it.
 */
export function exitOnBack(onFirstPress?: () => void): () => void {
  let last: number | undefined;
  let isLeaving = false;
  return device.onBackButton(() => {
    if (isLeaving) return true;
    const now = uptime();
    if (last !== undefined && now - last <= SECOND_PRESS) {
      isLeaving = true;
      void sleepMs(Math.max(0, last + PROMPT - now))
        .then(exit)
        .finally(() => {
          isLeaving = false;
          last = undefined;
        });
      return true;
    }
    onFirstPress?.();
    last = now;
    toasts.show({type: 'centerText', text1: t('quitProgram')});
    return true;
  });
}
