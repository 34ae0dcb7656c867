import {replaceDomainHttp} from './meshQueries';
import {networkKey} from './networkKey';
import type {MeshConfig} from './records';

let networks: readonly MeshConfig[] = [];

/** To be told of every change of the meshes. */
export function noteNetworks(ndata: readonly MeshConfig[]): void {
  networks = ndata;
}

/** Keys of the networks that the phone has from this server and login, as far as they were there. */
export function keysFromServer(address: string, loginName: string): string[] {
  const server = replaceDomainHttp(address);
  return networks
    .filter((mesh) => mesh.cloudId && mesh.appServerAddr === server && mesh.appLoginName === loginName)
    .map(networkKey);
}
