// What the user reads of a login that has failed, wherever he has typed the password.

import {t} from '../configs/t';
import {failureText, serverFailure} from '../store/serverFailure';
import {say} from '../utils/say';
import {isToldByStore} from './untoldFailure';

/** Why the server does not take name or password; nothing where it is silent or out of order, and says nothing of them. */
export function whyLoginRefused(failure: unknown): string | undefined {
  const {status = 500, isForeign} = serverFailure(failure);
  if (status >= 500) return undefined;
  // Nobody's login has expired yet.
  return (status !== 403 && !isForeign && failureText(failure)) || t('LoginFail');
}

/** What the store has not told. An answer that breaks off, or comes from somebody else, is the network's fault. */
export function tellLoginFailure(failure: unknown): void {
  if (!isToldByStore(failure)) say(failure instanceof SyntaxError ? 'NetworkLinkError' : 'LoginFail', {isError: true});
}
