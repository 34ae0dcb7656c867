// Devices that the user has removed. Some take long to leave, and he does other things meanwhile: what is to be done, and
// how it ended, is kept until he has been told.

import type {MeshConfig, MeshNode} from '../../common/records';
import {asRecords, isRecord} from './input';
import {currentMesh} from './meshes';
import {networkDigest} from './networkName';
import type {DeviceState} from './state';

/** How it ended. `problem`: what the user should know, although the device may be gone. */
export interface Fate {
  isGone: boolean;
  problem?: string;
  /** The user has to do something before the next try. */
  needsHand?: boolean;
}

/** A device as its record has named it. */
export interface Removal extends Pick<MeshNode, 'm' | 'a' | 'n'> {
  /** digest of its network */
  network: string;
  fate?: Fate;
}

export const soundRemovals = (stored: unknown): Removal[] =>
  asRecords<Removal>(stored).filter(
    ({m, a, n, network, fate}) =>
      [m, n, network].every((text) => typeof text === 'string') &&
      Number.isInteger(a) &&
      (fate === undefined || isRecord(fate)),
  ) as Removal[];

const none: ReadonlySet<string> = new Set();

/** MACs of those that are about to leave the network. */
export function leavingIn(mesh: MeshConfig | undefined, removals: readonly Removal[]): ReadonlySet<string> {
  if (!mesh || !removals.length) return none;
  const own = networkDigest(mesh);
  return new Set(removals.flatMap(({m, network, fate}) => (network === own && !fate ? [m] : [])));
}

/** The list without these devices of the open network, as the user wants to keep them. */
export function withoutRemovals(state: DeviceState, nodes: readonly MeshNode[]): Removal[] {
  const mesh = currentMesh(state);
  const own = mesh && networkDigest(mesh);
  const kept = new Set(nodes.map(({m}) => m));
  return state.removals.filter(({m, network, fate}) => fate || network !== own || !kept.has(m));
}

/** The list with these devices of the open network in it; one that is leaving already stays as it is. */
export function withRemovals(state: DeviceState, nodes: readonly MeshNode[]): Removal[] {
  const mesh = currentMesh(state);
  if (!mesh) return state.removals;
  const leaving = leavingIn(mesh, state.removals);
  const added = nodes.filter(({m}) => !leaving.has(m));
  return [...state.removals, ...added.map(({m, a, n}) => ({m, a, n, network: networkDigest(mesh)}))];
}
