import type {NetInfoEntry} from '../../../common/gatewayRecords';
import type {LinkRequests} from '../../../mesh/deviceLink/messages';
import {isIp} from '../../../utils/validators';

export const addressFields = [
  {name: 'IP', label: 'IP', enter: 'EnterIp', correct: 'EnterCorrectIp'},
  {name: 'Netmask', label: 'Netmask', enter: 'EnterNetmask', correct: 'EnterCorrectNetmask'},
  {name: 'Gateway', label: 'Gateway', enter: 'EnterGateway', correct: 'EnterCorrectGateway'},
  {name: 'DNS', label: 'DNS', enter: 'EnterDns', correct: 'EnterCorrectDns', isOptional: true},
] as const;

export type AddressField = (typeof addressFields)[number];

/** The first field that a gateway could not use, with the text that says why. */
export function refusedField(entry: NetInfoEntry) {
  for (const field of addressFields) {
    const value = entry[field.name];
    if (!value && 'isOptional' in field) continue;
    if (!value) return {name: field.name, text: field.enter};
    if (!isIp(value)) return {name: field.name, text: field.correct};
  }
  return undefined;
}

export const ethernetRequest = ({DHCP, IP = '', Netmask = '', Gateway = '', DNS}: NetInfoEntry) =>
  (DHCP === 'disable' ? {DHCP, IP, Netmask, Gateway, DNS} : {DHCP: 'enable'}) satisfies LinkRequests['SetEthCfg'];
