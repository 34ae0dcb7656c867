// Which server and login the app works with now. Every request and the push channel ask here which token may go where,
// and whether what comes back still concerns anybody.

import {config} from '../configs/config';
import {putInUse} from '../configs/inUse';

let login = 0;

/** To be called whenever a login begins or ends: answers to what was asked before it then find nobody. */
export const changeLogin = (): void => {
  login++;
};

/** Begins a login with the token that the server in use has just issued. */
export function beginLogin(token: string): void {
  changeLogin();
  putInUse({token});
}

/** Tells later whether server and login are still those of now. */
export function session(): () => boolean {
  const {domain} = config;
  const now = login;
  return () => domain === config.domain && now === login;
}

// No URL parser: where two of them read an address differently, the stricter comparison is the safe one.
const originOf = (address: string) => /^https?:\/\/[^/?#]+/i.exec(address)?.[0].toLowerCase();

/** The token is for the server that issued it, whatever address a request goes to. */
export const authorizationFor = (url: string): {Authorization?: string} =>
  originOf(url) === originOf(config.domain) ? {Authorization: `bearer ${config.token}`} : {};

let checked: string | undefined;

/** The token that the server has confirmed last, else that of the login. Requests go on with that of the login. */
export const tokenHolder = {
  getToken: () => checked ?? config.token,
  setToken: (token: string) => {
    checked = token;
  },
};
