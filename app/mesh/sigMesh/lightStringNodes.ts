import type {MeshModule} from '../../common/meshModule';
import type {SigDriver} from './core';

const FAMILY_BITS = 0xf000;

/** Light strings take messages of their own maker; all other nodes those of the standard models. */
export function isLightString({passthroughMode}: Pick<MeshModule, 'passthroughMode'>, type = 0): boolean {
  const family = Object.entries(passthroughMode ?? {}).find(([, types]) => types.includes(type | FAMILY_BITS));
  return family?.[0] === 'rendal';
}

/** What ends a message to light strings when the caller does not say. */
export const usualParVer = (driver: SigDriver): number =>
  driver.useAddressesInsteadOfGroup ? driver.PAR_VER_useAddressesInsteadOfGroup : driver.PAR_VER_init;
