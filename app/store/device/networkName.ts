import type {MeshConfig} from '../../common/records';
import {asInteger, asRecord} from './input';
import {patch} from './keep';

/** Tells the networks of all servers apart. */
export const networkName = ({appServerAddr, cloudId}: Pick<MeshConfig, 'appServerAddr' | 'cloudId'>) =>
  `${appServerAddr}/${cloudId}`;

/** Sequence numbers by network name: of two notes the higher one holds. */
export function highestSnos(noted: unknown, more: Readonly<Record<string, unknown>>): Record<string, number> {
  const before = asRecord<Record<string, number>>(noted) as Record<string, number>;
  const higher = Object.entries(more).map(([name, sno]) => [name, Math.max(asInteger(sno), asInteger(before[name]))]);
  return patch(before, Object.fromEntries(higher));
}
