// Lists of nodes over several meshes, as the user narrows them down.

import {macOfDeviceCode} from '../utils/bluetoothNames';
import {getNodesInGroup} from './groupQueries';
import {model_id} from './models';
import {checkNodeIsLaserLight, checkNodeIsLight} from './nodeKinds';
import {gatewaysOf, isNotInvalid, isValid, nodesOf} from './nodeStatus';
import {byLightStatus, type OnlineEntry} from './onlineQueries';
import type {MeshConfig, MeshGroup, MeshNode} from './records';

type Nodes = readonly MeshNode[] | null | undefined;

interface Filters {
  meshs: readonly MeshConfig[] | null | undefined;
  meshName?: string | null;
  /** "online", or anything else for those that are not */
  lightStatus?: string | null;
  nodesOnline?: readonly OnlineEntry[] | null;
}

/** Whether something is meant by what stands in a search field; an empty one means all. */
export function isNamedLike(text: string): (name: string | undefined) => boolean {
  const part = text.trim().toUpperCase();
  return (name) => !part || !!name?.toUpperCase().includes(part);
}

/** A node is meant by its whole MAC as well, in whatever form that is written on it. */
function isMeantBy(text: string): (node: MeshNode) => boolean {
  const isNamed = isNamedLike(text);
  const mac = macOfDeviceCode(text);
  return ({m, n}) => isNamed(n) || (!!mac && m === mac);
}

/** What is left of a list while the user types into its search field. */
export const withNamePart = (nodes: readonly MeshNode[], text: string): readonly MeshNode[] =>
  text.trim() ? nodes.filter(isMeantBy(text)) : nodes;

const ofName = (meshs: Filters['meshs'], meshName: string | null | undefined) =>
  (meshs ?? []).filter((mesh) => !meshName || mesh.c_client_config?.name === meshName);

export function getLightsInMeshs({
  meshs,
  meshName,
  groupName,
  lightStatus,
  nodesOnline,
  lightName,
}: Filters & {groupName?: string | null; lightName?: string | null}): MeshNode[] {
  const hasName = isMeantBy(lightName ?? '');
  const hasStatus = byLightStatus(lightStatus, nodesOnline);
  return ofName(meshs, meshName).flatMap((mesh) => {
    const lights = nodesOf(mesh).filter((node) => isNotInvalid(node) && checkNodeIsLight({node}) && hasName(node));
    const group = groupName ? mesh.b_screen_groups?.find(({name}) => name === groupName) : undefined;
    return (group ? getNodesInGroup({group, nodesFetched: lights}) : lights).filter(hasStatus);
  });
}

export const getLightsLengthInMesh = ({mesh}: {mesh: MeshConfig | null | undefined}) =>
  nodesOf(mesh).filter((node) => isNotInvalid(node) && checkNodeIsLight({node})).length;

type OutsideFilters = Filters & {modelId?: number | null};

/** Nodes of meshes with a gateway for which `isOutside` holds, given their mesh. */
function outside(
  {meshs, meshName, lightStatus, modelId, nodesOnline}: OutsideFilters,
  isOutsideOf: (mesh: MeshConfig) => (node: MeshNode) => boolean,
): MeshNode[] {
  const hasStatus = byLightStatus(lightStatus, nodesOnline);
  const isModel = model_id.some(({value}) => value === modelId);
  return ofName(meshs, meshName)
    .filter((mesh) => gatewaysOf(mesh).length > 0)
    .flatMap((mesh) => {
      const isOutside = isOutsideOf(mesh);
      return nodesOf(mesh).filter(
        (node) => isValid(node) && isOutside(node) && (!isModel || node.t === modelId) && hasStatus(node),
      );
    });
}

export const getNodesWithoutAnyGroupInMeshs = (filters: OutsideFilters) =>
  outside(
    filters,
    () =>
      ({g}) =>
        !g?.length,
  );

export const getNodesWithoutGroupInMeshs = ({
  group,
  ...filters
}: OutsideFilters & {group?: Partial<MeshGroup> | null}): MeshNode[] =>
  outside(filters, (mesh) => {
    const same = group?.id === undefined ? undefined : mesh.b_screen_groups?.find(({id}) => id === group.id);
    return ({g}) => !same || !g?.includes(same.group_address);
  });

/** The different channel counts, in the order in which they appear. */
export const getChannelCountArrayInNodes = ({nodes}: {nodes: Nodes}): number[] => [
  ...new Set((nodes ?? []).flatMap(({c}) => c || [])),
];

export function getLaserOrNotCountAtChannelCount({nodes, channelCount}: {nodes: Nodes; channelCount: number}) {
  const same = (nodes ?? []).filter(({c}) => c === channelCount);
  const laserCount = same.filter((node) => checkNodeIsLaserLight({node})).length;
  return {laserCount, notCount: same.length - laserCount};
}

export function isLightMixLaserAndNormal({nodes1, nodes2}: {nodes1: Nodes; nodes2: Nodes}): boolean {
  const hasLaser = (nodes: readonly MeshNode[]) => nodes.some((node) => checkNodeIsLaserLight({node}));
  return !!nodes1?.length && !!nodes2?.length && hasLaser(nodes1) !== hasLaser(nodes2);
}
