import {replaceDomainHttp} from './meshQueries';
import {networkKey} from './networkKey';
import type {MeshConfig} from './records';

interface Networks {
  ndata: readonly MeshConfig[];
  /** by digests of their keys among others: those that the phone has had */
  formerSnos: Readonly<Record<string, number>>;
}
let networks: Networks = {ndata: [], formerSnos: {}};

/** To be told of every change of the meshes. */
export function noteNetworks(next: Networks): void {
  networks = next;
}

/** Keys of the networks that the phone has from this server and login, as far as they were there. */
export function keysFromServer(address: string, loginName: string): string[] {
  const server = replaceDomainHttp(address);
  return networks.ndata
    .filter((mesh) => mesh.cloudId && mesh.appServerAddr === server && mesh.appLoginName === loginName)
    .map(networkKey);
}

/** Whether the phone has had such a network, or keeps it for another server at this address. */
export function isFormer(key: string, digest: string, address: string): boolean {
  const others = `${replaceDomainHttp(address)}#`;
  return (
    digest in networks.formerSnos ||
    networks.ndata.some((mesh) => mesh.appServerAddr?.startsWith(others) && networkKey(mesh) === key)
  );
}
