// The phone is a node too: its address, sequence number and what it knows of the addresses handed out.

import {getAddressArrayInNodes} from '../../common/addressQueries';
import type {MeshConfig, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {patch} from './keep';

interface Holders {
  nodes?: readonly MeshNode[];
  gateways?: readonly MeshNode[];
  phones?: readonly MeshNode[];
}

/** The highest address in use below the phones' range, 0 without one. */
export function highestAddress(holders: Holders, meshAddressOfApp = 0): number {
  const addressThreshold = config.meshAddressMinApp;
  const own = meshAddressOfApp < addressThreshold ? meshAddressOfApp : 0;
  return getAddressArrayInNodes({...holders, addressThreshold}).reduce((max, address) => Math.max(max, address), own);
}

export const holdersOf = (mesh: MeshConfig): Holders => ({
  nodes: mesh.b_virtual_screens,
  gateways: mesh.gateways,
  phones: mesh.phones,
});

/** Fills in what a mesh needs before the phone can send in it. */
export function withPhoneFields(mesh: MeshConfig): MeshConfig {
  const meshAddressOfApp = mesh.meshAddressOfApp || config.meshAddressMinApp;
  return patch(mesh, {
    meshAddressOfApp,
    meshSnoOfApp: mesh.meshSnoOfApp || 0,
    ivIndex: mesh.ivIndex || 0,
    maxAllocedAddr: mesh.maxAllocedAddr ?? highestAddress(holdersOf(mesh), meshAddressOfApp),
  });
}
