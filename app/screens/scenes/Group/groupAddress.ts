// A group has a number of its own on its mesh or on its bus. Its address holds that number, and more.

import {type BusNodeAddress, busNodeAddress, parseBusNodeAddress} from '../../../common/busNodes';
import type {MeshModule} from '../../../common/meshModule';
import type {MeshGroup} from '../../../common/records';

type Ranges = Pick<MeshModule, 'GROUP_ADDRESS_MIN' | 'GROUP_ADDRESS_MAX' | 'GROUP_ADDRESS_MASK'>;

/** A group on a bus has a text for an address. */
type Address = MeshGroup['group_address'];

/** Undefined for a text that names no place on a bus. */
export function getGroupAddrNum(address: Address, {GROUP_ADDRESS_MASK}: Ranges): number | undefined {
  const number = typeof address === 'number' ? address : parseBusNodeAddress(address)?.a;
  return number === undefined ? undefined : number & GROUP_ADDRESS_MASK;
}

/** The address of the same group under another number. */
export function getGroupAddr(address: Address, number: number, {GROUP_ADDRESS_MASK}: Ranges): Address | undefined {
  if (typeof address === 'number') return (address & ~GROUP_ADDRESS_MASK) | number;
  const place = parseBusNodeAddress(address);
  const a = GROUP_ADDRESS_MASK ? (GROUP_ADDRESS_MASK + 1) | number : number;
  return place && (busNodeAddress(place.p, place.b, a) as unknown as Address);
}

const label = ({b, p}: BusNodeAddress, number: number) => `G${number}/${b}/${p}`;

/** What a group on a bus is called by its address. */
export function getGroupAddrSlash(address: Address, number: number): string {
  const place = parseBusNodeAddress(address);
  return place ? label(place, number) : `G${number}`;
}

export function groupAddrs({GROUP_ADDRESS_MIN, GROUP_ADDRESS_MAX, GROUP_ADDRESS_MASK}: Ranges): number[] {
  const first = GROUP_ADDRESS_MIN & GROUP_ADDRESS_MASK;
  const last = GROUP_ADDRESS_MAX & GROUP_ADDRESS_MASK;
  return Array.from({length: last - first + 1}, (_, i) => first + i);
}

/** On the air, or on which bus. */
export function shownAddress(address: Address, ranges: Ranges | undefined): string {
  if (typeof address === 'number') return `@${(address & 0xffff).toString(16).padStart(4, '0')}`;
  return getGroupAddrSlash(address, (ranges && getGroupAddrNum(address, ranges)) ?? 0);
}

/** Members and groups of one bus belong together, and those of the mesh. */
export function isSameBus(one: unknown, other: unknown): boolean {
  const [mine, theirs] = [parseBusNodeAddress(one), parseBusNodeAddress(other)];
  return !!mine && !!theirs && mine.p === theirs.p && mine.b === theirs.b;
}
