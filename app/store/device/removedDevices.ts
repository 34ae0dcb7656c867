// Devices that have left their mesh and of which the server has yet to learn. An id tells which device is meant only
// together with its kind, and a request that names the wrong kind would remove another device.

import type {CloudSensor, NetworkDetail} from '../../common/cloudRecords';
import {getModelIdStringType, type NodeKind} from '../../common/nodeKinds';
import type {MeshConfig, MeshNode} from '../../common/records';
import {asRecords} from './input';
import {patch} from './keep';

export function queueRemoved(mesh: MeshConfig, nodes: readonly Partial<MeshNode>[]): MeshConfig {
  const removed = nodes.flatMap((node) => (node.id ? {id: node.id, kind: getModelIdStringType({node})} : []));
  if (!removed.length) return mesh;
  return {
    ...mesh,
    uploadDeleteNodeIds: [...(mesh.uploadDeleteNodeIds ?? []), ...removed.map(({id}) => id)],
    uploadDeleteKinds: {...mesh.uploadDeleteKinds, ...Object.fromEntries(removed.map(({id, kind}) => [id, kind]))},
  };
}

/** The server has removed these; without a list, all that waited. */
export function forgetRemoved(mesh: MeshConfig, sent: ReadonlySet<unknown> | undefined): MeshConfig {
  const uploadDeleteNodeIds = (mesh.uploadDeleteNodeIds ?? []).filter((id) => sent && !sent.has(id));
  return patch(mesh, {
    uploadDeleteNodeIds,
    uploadDeleteKinds: uploadDeleteNodeIds.length ? mesh.uploadDeleteKinds : undefined,
  });
}

/** Where the server lists devices of a kind. */
export const listsOf = {
  light: ['lights'],
  sensor: ['sensors'],
  flexModule: ['flexModules', 'lights'],
  gateway: ['gateways'],
} as const satisfies Record<NodeKind, readonly (keyof NetworkDetail)[]>;

/** What the server still lists of them. */
export function removedIn(
  {lights, sensors, flexModules, gateways}: Partial<NetworkDetail>,
  {uploadDeleteNodeIds, uploadDeleteKinds}: MeshConfig,
): {kind: NodeKind; device: Partial<CloudSensor>}[] {
  const lists = {lights, sensors, flexModules, gateways};
  return [...new Set(uploadDeleteNodeIds)].flatMap((removed) => {
    // Earlier versions kept no kind.
    const kind = uploadDeleteKinds?.[removed] ?? 'light';
    const listed = listsOf[kind].flatMap((list) => asRecords<CloudSensor>(lists[list]));
    return listed.filter(({id}) => id === removed).map((device) => ({kind, device}));
  });
}
