import {failureText} from '../../../cloud/vorenta';
import {asRecord} from '../../../store/device/input';

/** Why the server has not done what was asked, as the user reads it; from keys of texts. */
export function whyRefused(failure: unknown, texts: Parameters<typeof failureText>[1]): string {
  const {status, error} = asRecord<{status: number; error: string}>(failure);
  const text = failureText(failure, texts);
  return status && status !== 403 && !error ? `${text} ${status}` : text;
}
