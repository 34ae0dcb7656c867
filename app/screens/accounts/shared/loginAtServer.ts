import type {Actions} from '../../../cloud/actions';
import {tellLoginFailure, whyLoginRefused} from '../../../cloud/loginFailure';
import {config} from '../../../configs/config';
import {isUnanswered} from '../../../store/serverFailure';
import {LOG} from '../../../utils/log';
import {agreesToServer} from './openServer';
import {whyFailed} from './whyFailed';

export interface NameAndPassword {
  username: string;
  password: string;
}

/**
 * Asks the server in use. Ends when the user is in or has been told why not; `succeeded` is called before the store has
 * the login, and with it the pages that come next, and `unanswered` when the server is silent. Gives why it has refused name
 * or password, if it has.
 */
export async function loginAtServer(
  {username, password}: NameAndPassword,
  actions: Actions,
  succeeded: () => void,
  unanswered?: () => void,
): Promise<string | undefined> {
  if (!(await agreesToServer(config.domain))) return undefined;
  if (config.token) {
    await new Promise<void>((ended) => actions.logoutBackend({resolved: () => ended(), rejected: () => ended()}));
  }
  return new Promise((ended) => {
    const resolved = () => {
      succeeded();
      ended(undefined);
    };
    const rejected = (failure: unknown) => {
      LOG.extend('LOGIN').warn('The login failed:', whyFailed(failure));
      tellLoginFailure(failure);
      if (isUnanswered(failure)) unanswered?.();
      ended(whyLoginRefused(failure));
    };
    actions.login(username, password, resolved, rejected);
  });
}
