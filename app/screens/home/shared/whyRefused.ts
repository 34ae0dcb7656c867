import {type FailureTexts, failureText, serverFailure} from '../../../store/serverFailure';

/** Why the server has not done what was asked, as the user reads it; from keys of texts. */
export function whyRefused(failure: unknown, texts: FailureTexts): string {
  const {status, error} = serverFailure(failure);
  const text = failureText(failure, texts);
  return status && status !== 403 && !error ? `${text} ${status}` : text;
}
