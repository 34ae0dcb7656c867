// Rules of the editor for the phone's own address in a mesh and the number of its next message.

import type {SnoEntry} from '../../../common/records';
import {config} from '../../../configs/config';
import {isNumeric} from '../../../utils/validators';

export const LAST_SNO = 5_000_000;

export const hexOf = (address: number): string => address.toString(16);

/** Hex digits without a prefix; 0 for any other text. */
const addressIn = (text: string): number => Number(`0x${text}`) | 0;

const isForPhones = (address: number) => address >= config.meshAddressMinApp && address <= config.meshAddressMaxApp;

/** The number that a phone with this address has used last. */
export function snoTextFor(addressText: string, snos: readonly SnoEntry[]): string {
  const address = addressIn(addressText);
  const entry = isForPhones(address) ? snos.find(({src}) => src === address) : undefined;
  return String(entry?.sno ?? 0);
}

type EditedAddress = {meshAddressOfApp: number; meshSnoOfApp: number} | {refused: 'address' | 'sno'};

export function readEditor(addressText: string, snoText: string): EditedAddress {
  const meshAddressOfApp = addressIn(addressText);
  if (!isForPhones(meshAddressOfApp)) return {refused: 'address'};
  const meshSnoOfApp = Math.trunc(Number(snoText));
  if (!isNumeric(snoText) || meshSnoOfApp < 0 || meshSnoOfApp > LAST_SNO) return {refused: 'sno'};
  return {meshAddressOfApp, meshSnoOfApp};
}
