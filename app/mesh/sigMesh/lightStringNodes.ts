import type {MeshModule} from '../../common/meshModule';
import type {Message} from '../../platform/meshStack/types';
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

/** What all of them hear that are meant, or everybody where none is named. Whoever is told something else later drops out. */
export function messageToStrings(
  driver: SigDriver,
  meant: readonly number[],
  write: (meant: readonly number[]) => Message,
): Message {
  const message = write(meant);
  const without = (told: readonly number[]) => {
    const all = meant.length ? meant : driver.devices.map(({meshAddress}) => meshAddress);
    const rest = all.filter((address) => !told.includes(address));
    return rest.length ? messageToStrings(driver, rest, write) : undefined;
  };
  return {...message, manner: {...message.manner, isUnanswered: true, without}};
}
