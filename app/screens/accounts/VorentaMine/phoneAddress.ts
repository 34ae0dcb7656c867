// Rules of the editor for the phone's own address in a mesh and the number of its next message.

import type {SnoEntry} from '../../../common/records';
import {config} from '../../../configs/config';
import {isNumeric} from '../../../utils/validators';

export const LAST_SNO = 5_000_000;

export const hexOf = (address: number): string => address.toString(16);

/** Hex digits without a prefix; 0 for any other text. */
const addressIn = (text: string): number => Number(`0x${text}`) | 0;

/** Those from `meshAddressMinApp` on are provisional: the phone gives them back as soon as it gets another one. */
export const LAST_ADDRESS = config.meshAddressMinApp - 1;
const canBeKept = (address: number) => address > 0 && address <= LAST_ADDRESS;

/** The number that a phone with this address has used last. */
export function snoTextFor(addressText: string, snos: readonly SnoEntry[]): string {
  const address = addressIn(addressText);
  return String(snos.find(({src}) => src === address)?.sno ?? 0);
}

type EditedAddress = {meshAddressOfApp: number; meshSnoOfApp: number} | {refused: 'address' | 'sno'};

interface Mesh {
  /** the address so far, which may stay */
  own?: number;
  /** those of lamps, gateways and other phones */
  taken?: readonly number[];
}

export function readEditor(addressText: string, snoText: string, {own, taken = []}: Mesh = {}): EditedAddress {
  const meshAddressOfApp = addressIn(addressText);
  if (meshAddressOfApp !== own && (!canBeKept(meshAddressOfApp) || taken.includes(meshAddressOfApp)))
    return {refused: 'address'};
  const meshSnoOfApp = Math.trunc(Number(snoText));
  if (!isNumeric(snoText) || meshSnoOfApp < 0 || meshSnoOfApp > LAST_SNO) return {refused: 'sno'};
  return {meshAddressOfApp, meshSnoOfApp};
}
