import type {Actions} from '../../../cloud/actions';
import {isToldByStore} from '../../../cloud/untoldFailure';
import {config} from '../../../configs/config';
import {serverFailure} from '../../../store/serverFailure';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {whyFailed} from './whyFailed';

export interface NameAndPassword {
  username: string;
  password: string;
}

/** A server that is silent or out of order says nothing of them. */
const takesOthers = (failure: unknown) => (serverFailure(failure).status ?? 500) < 500;

/**
 * Asks the server in use. Ends when the user is in or has been told why not; `succeeded` is called before the store has
 * the login, and with it the pages that come next. Gives true when the server has refused name or password.
 */
export async function loginAtServer(
  {username, password}: NameAndPassword,
  actions: Actions,
  succeeded: () => void,
): Promise<boolean> {
  if (config.token) {
    await new Promise<void>((ended) => actions.logoutBackend({resolved: () => ended(), rejected: () => ended()}));
  }
  return new Promise((ended) => {
    const resolved = () => {
      succeeded();
      ended(false);
    };
    const rejected = (failure: unknown) => {
      LOG.extend('LOGIN').warn('The login failed:', whyFailed(failure));
      if (!isToldByStore(failure)) say('LoginFail', {isError: true});
      ended(takesOthers(failure));
    };
    actions.login(username, password, resolved, rejected);
  });
}
