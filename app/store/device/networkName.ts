import {networkKey} from '../../common/networkKey';
import type {MeshConfig} from '../../common/records';
import {cryptography} from '../../utils/cryptography';
import {byteArray2HexString} from '../../utils/hex';
import {asInteger, asRecord} from './input';
import {patch} from './keep';

/** Tells the networks of all servers apart. */
export const networkName = ({appServerAddr, cloudId}: Pick<MeshConfig, 'appServerAddr' | 'cloudId'>) =>
  `${appServerAddr}/${cloudId}`;

/** Pages ask for that of the open network at each report of a lamp. */
let last = {key: '', digest: ''};

/** A digest of its key, for what may be kept longer than the network: the key itself goes with that. */
export const networkDigest = (mesh: Parameters<typeof networkKey>[0]): string => digestOfKey(networkKey(mesh));

export function digestOfKey(key: string): string {
  if (key !== last.key) last = {key, digest: byteArray2HexString(cryptography.sha256(key)).slice(0, 16)};
  return last.digest;
}

/** Sequence numbers by network name: of two notes the higher one holds. */
export function highestSnos(noted: unknown, more: Readonly<Record<string, unknown>>): Record<string, number> {
  const before = asRecord<Record<string, number>>(noted) as Record<string, number>;
  const higher = Object.entries(more).map(([name, sno]) => [name, Math.max(asInteger(sno), asInteger(before[name]))]);
  return patch(before, Object.fromEntries(higher));
}
