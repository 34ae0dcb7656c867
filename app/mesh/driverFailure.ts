import {t} from '../configs/t';
import type {TextKey} from '../i18n';
import {type FailureTexts, failureText, ServerFailure} from '../store/serverFailure';
import {LOG} from '../utils/log';
import {Reason} from '../utils/reason';

/** Driver, mesh stack and phone each have words of their own for the same. */
const silence = /^no answer\b|\btime ?out( \d+ms)?$/;
const noLink = /^no link\b|\bnot linked to the mesh\b|\blink to the mesh was lost\b/;

const speaksOf = (words: RegExp, failure: unknown): boolean =>
  failure instanceof Error && !(failure instanceof Reason) && words.test(failure.message);

/** The device, or the way to it, has been silent for too long. */
export const isSilence = (failure: unknown): boolean => speaksOf(silence, failure);

/** The link has ended meanwhile. By now there may be another one. */
export const isEndOfLink = (failure: unknown): boolean => speaksOf(noLink, failure);

/**
 * Why something did not come about, as the user reads it. Only a `Reason` and a server have words for him; whatever else was
 * thrown speaks to developers, and goes into the log. `texts`: where a server was asked; `other`: what is said of the rest.
 */
export function reasonText(
  failure: unknown,
  texts?: FailureTexts,
  other: TextKey = 'DidNotWorkPleaseTryAgain',
): string {
  if (failure instanceof ServerFailure) return failureText(failure, texts);
  if (failure instanceof Reason && failure.message) return failure.message;
  LOG.warn('The user reads a plain sentence for this:', failure);
  if (!failure || isSilence(failure)) return t('TimeoutPleaseTryAgain');
  return t(isEndOfLink(failure) ? 'NotConnect' : other);
}

/** Nobody hears the device: it is out of reach, or without power. Nothing has begun with it, or it cannot go on now. */
export class NotHeard extends Reason {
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
