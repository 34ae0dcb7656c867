import {t} from '../configs/t';
import {type FailureTexts, failureText, ServerFailure} from '../store/serverFailure';
import {Reason} from '../utils/reason';

/** The device, or the way to it, has been silent for too long: driver and mesh stack each have words of their own. */
export const isSilence = (failure: unknown): boolean =>
  failure instanceof Error &&
  !(failure instanceof Reason) &&
  /^no answer\b|\btime ?out( \d+ms)?$/.test(failure.message);

/** Why a device was not told or asked, as the user reads it, whichever way led there. `texts`: where that was the server's */
export function reasonText(failure: unknown, texts?: FailureTexts): string {
  if (failure instanceof ServerFailure) return failureText(failure, texts);
  const text = failure instanceof Error ? failure.message : typeof failure === 'string' ? failure : '';
  return !text || isSilence(failure) ? t('TimeoutPleaseTryAgain') : text;
}

/** Nobody hears the device: it is out of reach, or without power. Nothing has begun with it, or it cannot go on now. */
export class NotHeard extends Error {
  name = 'NotHeard';
  constructor() {
    super(t('DeviceIsNotHeardAnyMore'));
  }
}

/** The device is heard, but lets nobody connect. */
export class TakesNoConnection extends Reason {
  name = 'TakesNoConnection';
  constructor() {
    super(t('DeviceTakesNoConnectionMaybeAnotherPhoneHoldsIt'));
  }
}

/** What the device needs is a moment without power; the message tells the user so. */
export class NeedsRestart extends Reason {
  name = 'NeedsRestart';
}
