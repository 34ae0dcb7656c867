// Devices that have left their mesh and of which the server has yet to learn. An id tells which device is meant only
// together with its kind, and a request that names the wrong kind would remove another device.

import type {CloudSensor, NetworkDetail} from '../../common/cloudRecords';
import {getModelIdStringType, type NodeKind} from '../../common/nodeKinds';
import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig, MeshNode} from '../../common/records';
import {keyIn, macOfRow} from './cloudNodes';
import {asRecords, isRecord} from './input';
import {patch} from './keep';

export function queueRemoved(mesh: MeshConfig, nodes: readonly Partial<MeshNode>[]): MeshConfig {
  const removed = nodes.flatMap((node) => (node.id ? [{...node, id: node.id}] : []));
  if (!removed.length) return mesh;
  const kinds = removed.map((node) => [node.id, getModelIdStringType({node})]);
  const keys = removed.map(({id, k = ''}) => [id, k]);
  return {
    ...mesh,
    uploadDeleteNodeIds: [...(mesh.uploadDeleteNodeIds ?? []), ...removed.map(({id}) => id)],
    uploadDeleteKinds: {...mesh.uploadDeleteKinds, ...Object.fromEntries(kinds)},
    uploadDeleteKeys: {...mesh.uploadDeleteKeys, ...Object.fromEntries(keys)},
  };
}

/** The device has a new key: what the server lists of it is from a claim before that. */
export const queueReplaced = (mesh: MeshConfig, {m, k}: Pick<MeshNode, 'm' | 'k'>): MeshConfig =>
  queueRemoved(
    mesh,
    [...nodesOf(mesh), ...gatewaysOf(mesh)].filter((node) => node.m === m && node.k !== k),
  );

/** The server has removed these; without a list, all that waited. */
export function forgetRemoved(mesh: MeshConfig, sent: ReadonlySet<unknown> | undefined): MeshConfig {
  const uploadDeleteNodeIds = (mesh.uploadDeleteNodeIds ?? []).filter((id) => sent && !sent.has(id));
  return patch(mesh, {
    uploadDeleteNodeIds,
    uploadDeleteKinds: uploadDeleteNodeIds.length ? mesh.uploadDeleteKinds : undefined,
    uploadDeleteKeys: uploadDeleteNodeIds.length ? mesh.uploadDeleteKeys : undefined,
  });
}

/** Where the server lists devices of a kind. */
export const listsOf = {
  light: ['lights'],
  sensor: ['sensors'],
  flexModule: ['flexModules', 'lights'],
  gateway: ['gateways'],
} as const satisfies Record<NodeKind, readonly (keyof NetworkDetail)[]>;

/** A list that is missing, or that has a row without a name, says nothing of the devices that it lacks. */
export const isListWhole = (rows: unknown) =>
  Array.isArray(rows) && rows.every((row) => isRecord(row) && !!macOfRow(row));

/** Those that the server has no longer. An answer without its lists does not tell that. */
export function goneIn(detail: Partial<NetworkDetail>, mesh: MeshConfig): number[] {
  const listed = new Set(removedIn(detail, mesh).map(({device}) => device.id));
  const isTold = (id: number) => listsOf[kindOf(mesh, id)].every((list) => isListWhole(detail[list]));
  return (mesh.uploadDeleteNodeIds ?? []).filter((id) => !listed.has(id) && isTold(id));
}

/** Earlier versions kept no kind. */
const kindOf = ({uploadDeleteKinds}: MeshConfig, id: number): NodeKind => uploadDeleteKinds?.[id] ?? 'light';

/**
 * Whether another phone has claimed the device anew since it left here. The server lists it under the same id again, but with
 * another key, as each claim gives a device a new one.
 */
function isBack({uploadDeleteKeys}: MeshConfig, {id, nodeInfo}: Partial<CloudSensor>): boolean {
  const left = id !== undefined && uploadDeleteKeys?.[id];
  const key = keyIn(nodeInfo);
  return !!left && !!key && left.toUpperCase() !== key.toUpperCase();
}

/** What the server still lists of them. */
export function removedIn(
  {lights, sensors, flexModules, gateways}: Partial<NetworkDetail>,
  mesh: MeshConfig,
): {kind: NodeKind; device: Partial<CloudSensor>}[] {
  const lists = {lights, sensors, flexModules, gateways};
  return [...new Set(mesh.uploadDeleteNodeIds)].flatMap((removed) => {
    const kind = kindOf(mesh, removed);
    const listed = listsOf[kind].flatMap((list) => asRecords<CloudSensor>(lists[list]));
    return listed.filter((row) => row.id === removed && !isBack(mesh, row)).map((device) => ({kind, device}));
  });
}
