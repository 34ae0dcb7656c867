// A device that shows up outside the mesh that holds its record has left that mesh, as it seems: its record is released
// there, and kept aside.

import {isNotInvalid} from '../../common/nodeStatus';
import type {MeshConfig, MeshNode} from '../../common/records';
import {moduleStatus} from '../../common/status';
import {config} from '../../configs/config';
import {keepAside} from './aside';
import {filterKeep, mapKeep, patch, put, without} from './keep';
import {leaveAllGroups} from './programParts';

/** A former member: its identity and keys stay, for the day when it is claimed again. */
export const invalidated = (node: MeshNode): MeshNode =>
  patch(without(node, ['id', 'l', 'cl', 'cm', 'cs', 'd', 'tellsLevel', 'wasOn', 'unsure']), {
    s: moduleStatus.virtualScreen.invalid.val,
    g: [],
    c: null,
  });

/** Keeps the records of released devices as invalid ones, or drops them, as the edition has it. */
export const dropOrInvalidate = (nodes: MeshNode[], isReleased: (node: MeshNode) => boolean): MeshNode[] =>
  config.recoverableNodes
    ? mapKeep(nodes, (node) => (isReleased(node) ? invalidated(node) : node))
    : filterKeep(nodes, (node) => !isReleased(node));

interface Sighting {
  m: string;
  /** advertised by a member of a mesh: the application key text of that mesh */
  meshName?: string;
}

/** `isCertain`: the device has got other keys, and its old ones are worth nothing any more. */
export function releaseStaleRecords(
  ndata: MeshConfig[],
  sightings: readonly Sighting[],
  {isCertain = false} = {},
): MeshConfig[] {
  const pending = new Map(sightings.map(({m, meshName}) => [m, meshName]));

  // Only the first valid record of a device counts.
  const staleIn = (mesh: MeshConfig, nodes: readonly MeshNode[] = []) =>
    nodes.filter((node) => {
      if (!pending.has(node.m) || !isNotInvalid(node)) return false;
      const meshName = pending.get(node.m);
      pending.delete(node.m);
      return !meshName || meshName !== mesh.c_client_config?.user_mesh_name;
    });

  return mapKeep(ndata, (mesh) => {
    if (!pending.size) return mesh;
    const nodes = staleIn(mesh, mesh.b_virtual_screens);
    const gateways = staleIn(mesh, mesh.gateways);
    if (!nodes.length && !gateways.length) return mesh;
    let next = isCertain ? mesh : keepAside(mesh, [...nodes, ...gateways]);
    if (nodes.length) {
      next = release(leaveAllGroups(next, new Set(nodes.map((node) => node.a))), 'b_virtual_screens', nodes);
    }
    return gateways.length ? release(next, 'gateways', gateways) : next;
  });
}

function release(mesh: MeshConfig, key: 'b_virtual_screens' | 'gateways', stale: readonly MeshNode[]): MeshConfig {
  const macs = new Set(stale.map((node) => node.m));
  return put(
    mesh,
    key,
    dropOrInvalidate(mesh[key], (node) => macs.has(node.m)),
  );
}
