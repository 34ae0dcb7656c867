// A device takes one address for each of its elements, and the app has chosen the first before it knew how many there are.

import {CompositionData} from '../compositionData';
import type {Session} from './session';

export class AddressesTaken extends Error {}

export const elementsIn = (composition: number[]) => CompositionData.from(composition).elements?.length ?? 0;

/** Throws when somebody else has one of them. */
export function checkAddresses({devices, needMesh}: Session, address: number, count: number): void {
  const last = address + count - 1;
  const own = needMesh().address;
  const isTaken = [...devices.values()].some(
    ({meshAddress, elementCnt}) => meshAddress <= last && meshAddress + Math.max(1, elementCnt) > address,
  );
  if (isTaken || (own >= address && own <= last))
    throw new AddressesTaken('The addresses that the device needs are taken.');
}

/** Of all members; phones write a MAC in capitals or not. */
export const addressesByMac = ({devices}: Session): ReadonlyMap<string, number> =>
  new Map([...devices].map(([address, {macAddress}]) => [macAddress.toUpperCase(), address]));
