import {t} from '../configs/t';

/** The device, or the way to it, has been silent for too long: driver and mesh stack each have words of their own. */
export const isSilence = (failure: unknown): boolean =>
  failure instanceof Error && /^no answer\b|\btime ?out( \d+ms)?$/.test(failure.message);

/** Why the driver did not do what it was told, as the user reads it. */
export function driverFailureText(failure: unknown): string {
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

/** What the device needs is a moment without power; the message tells the user so. */
export class NeedsRestart extends Error {
  name = 'NeedsRestart';
}
