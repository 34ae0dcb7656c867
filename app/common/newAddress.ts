// Which address a device, or the phone itself, gets in a mesh that no server numbers.

import {config} from '../configs/config';
import {allocAddress} from '../utils/addresses';
import {getAddressArrayInNodes} from './addressQueries';
import type {MeshModule} from './meshModule';

type Holders = Omit<Parameters<typeof getAddressArrayInNodes>[0], 'addressThreshold'>;

interface Joining extends Holders {
  /** the highest address that the mesh has ever given away */
  maxAllocedAddr?: number;
  meshModule: Pick<MeshModule, 'MESH_ADDRESS_MIN' | 'MESH_ADDRESS_MAX' | 'meshAddressOfApp'>;
  /** a device takes one address for each of its elements */
  elementCnt?: number;
  /** addresses of devices that may have joined, though nobody has heard of it */
  spent?: readonly number[];
}

/** The address that a server gives to a device, −1 for one that no device can have: phones and groups begin above. */
export const addressFromServer = (given: unknown): number =>
  typeof given === 'number' && given > 0 && given < config.meshAddressMinApp ? given : -1;

/** −1 when no address is left. */
export function newAddress({maxAllocedAddr, meshModule, elementCnt = 1, spent = [], ...holders}: Joining): number {
  const {MESH_ADDRESS_MIN: min, MESH_ADDRESS_MAX: max, meshAddressOfApp: own} = meshModule;
  const phonesFrom = config.meshAddressMinApp;
  const used = [...getAddressArrayInNodes({...holders, addressThreshold: phonesFrom}), ...spent];
  if (own !== undefined && own < phonesFrom) used.push(own);
  // Nodes take messages from an address that was used before for replays, unless sequence numbers can be restored.
  if (!config.canRestoreSno) {
    const next = 1 + used.reduce((most, address) => Math.max(most, address), maxAllocedAddr ?? 0);
    if (next + elementCnt <= phonesFrom) return next;
  }
  return allocAddress(used, min, max, elementCnt);
}
