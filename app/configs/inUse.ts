// Server, login and language in use: what `config` shows of them. They are changed here and nowhere else.

import {localeOfPhone} from '../i18n';
import {device} from '../platform/device';
import {settings} from './settings';

/** Server addresses and what replaces them; the stored form is a list of one address. */
export type HostMap = Readonly<Record<string, string | readonly string[] | undefined>>;

export interface InUse {
  dns: HostMap;
  /** address of the account server; the host map counts when it is set, not when it is read */
  domain: string;
  /** bearer token of the login */
  token: string;
  loginName: string;
  /** of the server */
  apiVersion: string;
  locale: string;
}

export const localeSystem = localeOfPhone(device.facts.localeTag);

let issued = {token: '', by: ''};

const values = {
  dns: {} as HostMap,
  domain: settings.serverAddress,
  loginName: '',
  apiVersion: '',
  locale: localeSystem as string,
  /** It is for the server that issued it: with another address in use there is none. */
  get token(): string {
    return issued.by === values.domain ? issued.token : '';
  },
};

export const inUse: Readonly<InUse> = values;

function throughHostMap(address: string): string {
  const entry = Object.hasOwn(values.dns, address) ? values.dns[address] : undefined;
  return (typeof entry === 'string' ? entry : entry?.[0]) || address;
}

/** A token is taken for one of the server that is in use then. */
export function putInUse({domain, token, ...more}: Partial<InUse>): void {
  Object.assign(values, more);
  if (domain !== undefined) values.domain = throughHostMap(domain);
  if (token !== undefined) issued = {token, by: values.domain};
}
