// Questions about groups and their members. Results are the records of the lists that are handed in, not copies.

import {config} from '../configs/config';
import {parseBusNodeAddress} from './busNodes';
import {isNotInvalid, isValid, nodesOf} from './nodeStatus';
import type {MeshConfig, MeshGroup, MeshNode, ProgramPart} from './records';

type Meshes = readonly MeshConfig[] | null | undefined;
type Group = Partial<MeshGroup> | null | undefined;
type Nodes = readonly MeshNode[] | null | undefined;

const partsOf = (group: Group): readonly ProgramPart[] => group?.b_program_lists?.[0]?.b_program_parts ?? [];

/** The All group has every node that is not released, whatever its list of members holds. */
export function getNodesInGroup({group, nodesFetched}: {group: Group; nodesFetched?: Nodes}): MeshNode[] {
  if (!group || !nodesFetched) return [];
  if (group.is_all_group) return nodesFetched.filter(isNotInvalid);
  const members = new Set(partsOf(group).map(({a}) => a));
  return members.size > 0 ? nodesFetched.filter(({a}) => members.has(a)) : [];
}

export const getNodesLengthInGroup = ({group}: {group: Group}) => partsOf(group).length;

/** A server's group may have the name of one that only the phone has; each is looked for first among its like. */
function placeOfName(groups: readonly MeshGroup[], name: string | undefined, isOfPhone: boolean): number {
  if (name === undefined) return -1;
  const own = isOfPhone ? groups.findIndex((group) => !group.id && group.name === name) : -1;
  return own < 0 ? groups.findIndex((group) => group.name === name) : own;
}

/**
 * A group as the mesh has it now: by its number on the server, or by its name where only the phone has it. Others may rename
 * one on a bus: it has a mark, or the address that its lamps listen to.
 */
export function findSameGroup(
  groups: readonly MeshGroup[] | undefined,
  {id, mark, name, group_address}: Pick<MeshGroup, 'id' | 'name'> & Partial<MeshGroup>,
): MeshGroup | undefined {
  const onBus = (group: MeshGroup) =>
    mark ? group.mark === mark : !!parseBusNodeAddress(group_address) && group.group_address === group_address;
  const found = groups?.find(onBus);
  if (found || !groups) return found;
  return id ? groups.find((group) => group.id === id) : groups[placeOfName(groups, name, true)];
}

/**
 * The same among the groups of its own mesh, for work that takes longer: the user may have renamed it since, but lamps listen
 * to its address.
 */
export function findGroupLater(groups: readonly MeshGroup[] | undefined, group: MeshGroup): MeshGroup | undefined {
  const found = findSameGroup(groups, group);
  const {id, group_address: address} = group;
  if (id || address === config.groupAddress2GenLater || found?.group_address === address) return found;
  return groups?.find(({group_address}) => group_address === address) ?? found;
}

interface GroupSearch {
  group: Group;
  /** under local control a group is the same in every mesh where its name is */
  ignoreCompareGroupId?: boolean;
}

/**
 * -1 when the group is not among `groups`. `isOtherMesh` says that these belong to another mesh than the group: each
 * mesh numbers its groups from the same address, so an equal address means nothing there.
 */
export function getGroupIndexInGroups({
  groups,
  group,
  ignoreCompareGroupId,
  isOtherMesh,
}: GroupSearch & {groups: readonly MeshGroup[] | null | undefined; isOtherMesh?: boolean}): number {
  const indexBy = (key: 'id' | 'group_address') => {
    const wanted = group?.[key] ?? undefined;
    return wanted === undefined ? -1 : (groups ?? []).findIndex((one) => one[key] === wanted);
  };
  const byId = ignoreCompareGroupId ? -1 : indexBy('id');
  if (byId >= 0) return byId;
  const byName = placeOfName(groups ?? [], group?.name ?? undefined, !group?.id && !ignoreCompareGroupId);
  if (byName >= 0 || isOtherMesh || group?.group_address === config.groupAddress2GenLater) return byName;
  return indexBy('group_address');
}

/** How many members the group has in all meshes; `totalCnt` is the server's own count. */
export function getGroupNodesLengthInMeshs({
  meshs,
  group,
  isCloudCtrl,
}: {
  meshs: Meshes;
  group: Group;
  isCloudCtrl?: boolean;
}): number {
  if (group?.id === undefined || group.id === null) return getNodesLengthInGroup({group});
  if (isCloudCtrl && typeof group.totalCnt === 'number') return group.totalCnt;
  const sameGroup = (mesh: MeshConfig) => mesh.b_screen_groups?.find(({id}) => id === group.id);
  return (meshs ?? []).reduce((sum, mesh) => sum + getNodesLengthInGroup({group: sameGroup(mesh)}), 0);
}

/** The group that a node is in, the All group apart. */
export function getGroupOfNode({
  meshs,
  node,
}: {
  meshs: Meshes;
  node: MeshNode | null | undefined;
}): MeshGroup | undefined {
  if (!node) return undefined;
  for (const mesh of meshs ?? []) {
    if (!nodesOf(mesh).some((one) => one.m === node.m && isNotInvalid(one))) continue;
    const group = mesh.b_screen_groups?.find((one) => !one.is_all_group && partsOf(one).some(({a}) => a === node.a));
    if (group) return group;
  }
}

function membersInMesh(mesh: MeshConfig, search: GroupSearch): MeshNode[] {
  const groups = mesh.b_screen_groups ?? [];
  const group = groups[getGroupIndexInGroups({...search, groups, isOtherMesh: true})];
  return getNodesInGroup({group, nodesFetched: nodesOf(mesh).filter(isValid)});
}

/** Members of a group that spans meshes. */
export const getNodesInCloudGroup = ({meshs, ...search}: GroupSearch & {meshs: Meshes}): MeshNode[] =>
  (meshs ?? []).flatMap((mesh) => membersInMesh(mesh, search));

export const getMeshNamesInCloudGroupHasNodes = ({meshs, ...search}: GroupSearch & {meshs: Meshes}): string[] =>
  (meshs ?? [])
    .filter((mesh) => membersInMesh(mesh, search).length > 0)
    .map((mesh) => mesh.c_client_config?.name ?? '');

const CHANNELS_UNKNOWN = 5;

/** How many channels the group's controls need. */
export function calcGroupMaxChannel({group, nodesFetched}: {group: Group; nodesFetched?: Nodes}): number {
  const most = getNodesInGroup({group, nodesFetched}).reduce((max, {c}) => Math.max(max, c || 0), 0);
  return most || group?.maxChannel || CHANNELS_UNKNOWN;
}
