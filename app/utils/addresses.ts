import {getRandomNum} from './randomValues';

/** The lowest free integer of the range that has `count - 1` further free ones behind it, -1 when there is none. */
export function allocAddress(used: readonly number[], min: number, max: number, count = 1): number {
  const taken = new Set(used);
  for (let address = min, free = 0; address <= max; address++) {
    free = taken.has(address) ? 0 : free + 1;
    if (free === count) return address - count + 1;
  }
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
