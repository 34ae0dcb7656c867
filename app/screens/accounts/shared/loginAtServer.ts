import type {Actions} from '../../../cloud/actions';
import {isToldByStore} from '../../../cloud/untoldFailure';
import {config} from '../../../configs/config';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {whyFailed} from './whyFailed';

export interface NameAndPassword {
  username: string;
  password: string;
}

/**
 * Asks the server in use. Ends when the user is in or has been told why not; `succeeded` is called before the store has
 * the login, and with it the pages that come next.
 */
export async function loginAtServer(
  {username, password}: NameAndPassword,
  actions: Actions,
  succeeded: () => void,
): Promise<void> {
  if (config.token) {
    await new Promise<void>((ended) => actions.logoutBackend({resolved: () => ended(), rejected: () => ended()}));
  }
  await new Promise<void>((ended) => {
    const resolved = () => {
      succeeded();
      ended();
    };
    const rejected = (failure: unknown) => {
      LOG.extend('LOGIN').warn('The login failed:', whyFailed(failure));
      if (!isToldByStore(failure)) say('LoginFail', {isError: true});
      ended();
    };
    actions.login(username, password, resolved, rejected);
  });
}
