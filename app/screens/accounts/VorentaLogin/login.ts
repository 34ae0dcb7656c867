// The way from the filled-in form to a login.

import type {Actions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {putInUse} from '../../../configs/inUse';
import {settings} from '../../../configs/settings';
import {reasonText} from '../../../mesh/driverFailure';
import {getLocalServerIp} from '../../../utils/localServer';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {loginAtServer, type NameAndPassword} from '../shared/loginAtServer';
import {agreesToServer} from '../shared/openServer';
import {whyFailed} from '../shared/whyFailed';

const log = LOG.extend('LOGIN');
const LONGEST_WAIT_MS = 20_000;
const wait = {isModal: true, ms: LONGEST_WAIT_MS};

interface LoginForm extends NameAndPassword {
  serverAddress: string;
}

/** The name of the local server stands for whichever is found in the phone's network. */
async function findLocalServer(serverAddress: string, actions: Actions): Promise<boolean> {
  try {
    const ip = `http://${await getLocalServerIp({serverAddress, actions, config})}`;
    actions.saveDns({domain: serverAddress, ip});
    say(`${ip} ${config.localeGet(config.locale, 'LoginingWait')}`, wait);
    return true;
  } catch (failure) {
    log.error(`getLocalServerIp from WiFi: ${whyFailed(failure)}`);
    say(reasonText(failure), {isError: true});
    return false;
  }
}

/** Ends when the login has succeeded or the user has been told why not; gives why the server has refused name or password. */
export async function logIn(form: LoginForm, actions: Actions, unanswered?: () => void): Promise<string | undefined> {
  const {username, serverAddress} = form;
  if (!(await agreesToServer(serverAddress))) return undefined;
  say('LoginingWait', wait);
  if (serverAddress === settings.localServerAddress && !(await findLocalServer(serverAddress, actions)))
    return undefined;

  actions.saveUserPhone(username);
  await new Promise<void>((saved) => actions.saveServerAddress(serverAddress, () => saved()));
  putInUse({domain: serverAddress});
  const succeeded = () => {
    say('LoginSuccessful', {ms: 500});
    actions.saveUserPhone(username);
  };
  return loginAtServer(form, actions, succeeded, unanswered);
}
