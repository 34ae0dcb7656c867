import {getRandomNum} from './randomValues';

/** The lowest free integer of the range, -1 when all are used. */
export function allocAddress(used: readonly number[], min: number, max: number): number {
  const taken = new Set(used);
  for (let address = min; address <= max; address++) if (!taken.has(address)) return address;
  return -1;
}

const CLOUD_GROUP_MIN = 0xd001;
const CLOUD_GROUP_MAX = 0xfeff;

/** A free address for a cloud group. Throws when there is none. */
export function getGroupAddress(groups: readonly {group_address: number}[]): number {
  const taken = groups.map((group) => group.group_address);
  const start = getRandomNum(CLOUD_GROUP_MIN, CLOUD_GROUP_MAX);
  const above = allocAddress(taken, start, CLOUD_GROUP_MAX);
  const address = above === -1 ? allocAddress(taken, CLOUD_GROUP_MIN, start - 1) : above;
  if (address === -1) throw new Error('No group address is free');
  return address;
}
