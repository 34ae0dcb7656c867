// The sequence numbers that this phone has used in a mesh, wherever two notes of them meet.

import type {MeshConfig} from '../../common/records';
import {mergeBySrcKeepMaxSno} from '../../common/snoEntries';
import {asInteger} from './input';
import {pick} from './keep';

export const numberFields = ['meshSnoOfApp', 'snos', 'ivIndex'] as const;
export type Numbers = Partial<Pick<MeshConfig, (typeof numberFields)[number]>>;

/** Numbers begin anew with a new IV index. */
export const isSameIndex = (one: Numbers, other: Numbers) => asInteger(one.ivIndex) === asInteger(other.ivIndex);

export const isLater = (one: Numbers, other: Numbers): boolean => {
  const field = isSameIndex(one, other) ? 'meshSnoOfApp' : 'ivIndex';
  return asInteger(one[field]) > asInteger(other[field]);
};

/** Of two notes of the numbers that a phone has used in a mesh: members take a number that was used before for a replay. */
export function latestNumbers(one: Numbers, other: Numbers): Numbers {
  const latest = isLater(other, one) ? other : one;
  const snos = one.snos && other.snos ? mergeBySrcKeepMaxSno(one.snos, other.snos) : (one.snos ?? other.snos);
  return {...pick(latest, numberFields), ...(snos && {snos})};
}
