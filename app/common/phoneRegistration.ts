// The phone is a member of every network that it works in. A server lists it as a node of its own kind, so that no lamp
// and no other phone gets its address. Who calls brings the two requests along.

import {config} from '../configs/config';
import {device} from '../platform/device';
import {random} from '../platform/random';
import {macOfSerial} from '../utils/hex';
import type {MeshConfig, MeshNode} from './records';

export interface RegistrationServer {
  fetchPostConsumeNodeAddress(request: {
    networkId: number;
    macAddress: string[];
    count: number;
    msTimeout: number;
  }): Promise<{nodeAddrOffset: number}>;
  fetchPostAddNodes(request: {
    networkId: number;
    nodeType: 'mobile';
    nodes: Pick<MeshNode, 'a' | 'm' | 'sn' | 'n' | 'i'>[];
    extraInfo: Record<string, string>;
    msTimeout: number;
  }): Promise<unknown>;
}

interface PhoneIdentity {
  /** 12 hex digits */
  sn: string;
  /** the same in the form of a MAC */
  m: string;
}

const TIMEOUT_MS = 9000;

/** From the phone's own `guid` it is the same in every network, and the phone finds itself in the lists of the server. */
export function phoneIdentity(guid = random.uuid()): PhoneIdentity {
  const sn = guid.slice(24, 36).toUpperCase();
  return {sn, m: macOfSerial(sn)};
}

export const reservePhoneAddress = async (server: RegistrationServer, networkId: number, {m}: PhoneIdentity) =>
  (await server.fetchPostConsumeNodeAddress({networkId, macAddress: [m], count: 1, msTimeout: TIMEOUT_MS}))
    .nodeAddrOffset;

export const registerPhone = (server: RegistrationServer, networkId: number, {m, sn}: PhoneIdentity, a: number) =>
  server.fetchPostAddNodes({
    networkId,
    nodeType: 'mobile',
    nodes: [{a, m, sn, n: device.facts.name, i: ''}],
    // The server wants both names, spelt like this.
    extraInfo: {mobileModel: 'TODO', mobileaMnufacture: 'TODO'},
    msTimeout: TIMEOUT_MS,
  });

/**
 * The phone's address in a network that was just made on the server. Without one the record of the mesh gets none either,
 * and the runtime asks again later.
 */
export async function joinNewNetwork(
  server: RegistrationServer,
  networkId: number,
  failed: (failure: unknown) => void,
): Promise<number | undefined> {
  const identity = phoneIdentity();
  try {
    const address = await reservePhoneAddress(server, networkId, identity);
    // Nobody else gets it from now on, so nobody has to wait until the phone is listed with it.
    registerPhone(server, networkId, identity, address).catch(failed);
    return address;
  } catch (failure) {
    failed(failure);
    return undefined;
  }
}

/** Whether the server has yet to learn of the address that the phone has had in a network made without it. */
export const isPhoneUnregistered = ({meshAddressOfApp, phones}: MeshConfig): boolean =>
  !!meshAddressOfApp && meshAddressOfApp < config.meshAddressMinApp && !phones?.some(({a}) => a === meshAddressOfApp);
