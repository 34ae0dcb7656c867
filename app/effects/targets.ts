// Where an effect goes, and which string stands for all that are meant: its type, its bulbs and its firmware decide what
// the messages look like.

import {getNodesInGroup} from '../common/groupQueries';
import {
  particularProductCategoryLightString as categories,
  type LightStringType,
} from '../common/lightStringCategories';
import type {MeshModule} from '../common/meshModule';
import {fwVersionPreferred} from '../common/models';
import {getNodesOnline} from '../common/onlineQueries';
import type {MeshGroup, MeshNode, NodeParticular} from '../common/records';
import {
  getFashionMnodes,
  getNodesHasProductCategory,
  getNodesOnlineWithOrWithoutProductCategory,
  getNodesWithProductCategory,
} from '../common/scenes/nodes';
import type {NodeType} from '../common/typeNames';
import {config} from '../configs/config';
import type {MeshNodeOnline, MeshNodeOta} from '../store/device/runtimeRecords';
import {compareLoosely} from '../utils/compareVersion';

/** What the user has chosen, and the strings that are there. */
export interface Selection {
  meshModule?: MeshModule | null;
  /** counts only while it is among `nodesFetched` */
  nodeSelected?: Pick<MeshNode, 'a'> | null;
  groupSelected?: MeshGroup | null;
  nodesFetched: readonly MeshNode[];
  nodesOnline: readonly MeshNodeOnline[];
  nodesOta?: readonly MeshNodeOta[];
  /** name of a category of light strings */
  lightStringType?: string;
  /** groups are addressed member by member */
  isSwGroup?: boolean;
  /** stand for the target while no string is known */
  defaultParticular?: Readonly<NodeParticular>;
  defaultType?: NodeType;
}

export interface PreferredTarget {
  addresses: number[];
  fwVersion?: string;
  particular?: Readonly<NodeParticular>;
  sceneSyncMeshAddress: number;
  type?: NodeType;
}

/** How the bulbs of a string take colour: "coolWarm" with a white light beside the coloured ones. */
export type Fashion = 'color' | 'coolWarm';

const linearTypes: readonly string[] = ['linearLightPvc', 'linearLightFlex'];

const DEFAULT_TYPE: LightStringType = 'linearLightFlex';
const categoryOf = (type: string = DEFAULT_TYPE) => categories[type as LightStringType];

/** An entry without a version ranks above one with a version. */
export function isNextNodeWithHigherFwVersion({
  nodesOta,
  nodeNext,
  node,
}: {
  nodesOta?: readonly MeshNodeOta[];
  nodeNext: MeshNode;
  node: MeshNode;
}): boolean {
  const entryOf = ({a}: MeshNode) => nodesOta?.find(({meshAddress}) => meshAddress === a);
  const [next, current] = [entryOf(nodeNext), entryOf(node)];
  if (!next || !current) return false;
  return next.version && current.version ? compareLoosely(next.version, current.version) > 0 : !!current.version;
}

export function getNodeByBulbsNumber({
  nodes,
  numberType = 'min',
  nodesOta,
}: {
  nodes: readonly MeshNode[];
  numberType?: 'min' | 'max';
  nodesOta?: readonly MeshNodeOta[];
}): MeshNode | undefined {
  const bulbs = ({p}: MeshNode) => p?.l ?? 0;
  const isBetter = (nodeNext: MeshNode, node: MeshNode) => {
    const more = bulbs(nodeNext) - bulbs(node);
    if (more === 0) return isNextNodeWithHigherFwVersion({nodesOta, nodeNext, node});
    return numberType === 'min' ? more < 0 : more > 0;
  };
  return nodes.reduce<MeshNode | undefined>(
    (chosen, next) => (chosen && !isBetter(next, chosen) ? chosen : next),
    undefined,
  );
}

/** The one string that is meant, where one is chosen. */
export function directNode({meshModule, nodeSelected, nodesFetched}: Selection): MeshNode | undefined {
  const at = (address?: number) => nodesFetched.find(({a}) => a === address);
  return (meshModule?.directWiFiSocket && at(meshModule.dummyMeshAddress)) || at(nodeSelected?.a);
}

/** The All group is addressed as a whole where the driver can, a cascade where it cannot name members. */
export const isSoftwareGroup = ({meshModule, groupSelected, isSwGroup}: Selection): boolean =>
  !!isSwGroup &&
  (!!meshModule?.useAddressesInsteadOfGroup || !groupSelected?.is_cascaded) &&
  !(groupSelected?.is_all_group && meshModule?.defaultAllGroupAddress !== undefined);

function membersOf({groupSelected, nodesFetched, lightStringType}: Selection): MeshNode[] {
  const productCategory = categoryOf(lightStringType);
  const nodes = groupSelected?.is_all_group
    ? getNodesWithProductCategory({nodes: nodesFetched, productCategory})
    : nodesFetched;
  return getNodesInGroup({group: groupSelected, nodesFetched: nodes});
}

/** The string that stands for all that are meant. */
interface Reference {
  a: number;
  t?: NodeType;
  p?: Readonly<NodeParticular>;
}

interface Aim {
  addresses: number[];
  reference?: Reference;
}

function aimAtGroup(selection: Selection, driver: MeshModule, group: MeshGroup, unknown: Reference): Aim {
  const {nodesFetched, nodesOnline, nodesOta, lightStringType = DEFAULT_TYPE, defaultParticular} = selection;
  const members = membersOf(selection);
  const isShining = ({m}: MeshNode) =>
    nodesOnline.some(({macAddress, isOnline, isOn}) => macAddress === m && isOnline && isOn);
  const isLinear = linearTypes.includes(lightStringType);
  const untyped = isLinear ? nodesFetched.filter((node) => node.p && node.p.t === undefined && isShining(node)) : [];
  if (!members.length && !untyped.length) {
    return {addresses: [driver.MESH_ADDRESS_MIN], reference: getNodeByBulbsNumber({nodes: nodesFetched, nodesOta})};
  }

  const candidates = driver.hasOnlineStatusNotify ? [members.filter(isShining), untyped, members] : [members];
  const nodes = candidates.find(({length}) => length) ?? [];
  const reference: Reference = getNodeByBulbsNumber({nodes, nodesOta}) ?? unknown;
  const as = (t: number) => ({...reference, p: {...(reference.p ?? defaultParticular), t}});
  if (isSoftwareGroup(selection)) {
    return {addresses: members.map(({a}) => a), reference: as(categories.default)};
  }
  if (!group.is_all_group || driver.defaultAllGroupAddress === undefined) {
    return {addresses: [group.group_address], reference: as(categories.default)};
  }
  const category = config.strings.namesCategoryToAll ? categoryOf(lightStringType) : categories.default;
  return {
    addresses: [driver.defaultAllGroupAddress],
    reference: getNodesHasProductCategory({nodes: members}).length ? as(category) : reference,
  };
}

export function preferredInfo(selection: Selection): PreferredTarget {
  const {meshModule, groupSelected, nodesFetched, nodesOta, defaultParticular, defaultType} = selection;
  if (!meshModule) {
    return {
      addresses: [],
      sceneSyncMeshAddress: nodesFetched[0]?.a ?? 0,
      particular: defaultParticular,
      type: defaultType,
    };
  }
  const node = directNode(selection);
  const unknown = {a: meshModule.MESH_ADDRESS_MIN, t: defaultType, p: defaultParticular};
  const {addresses, reference = unknown}: Aim = node
    ? {addresses: [node.a], reference: node}
    : groupSelected
      ? aimAtGroup(selection, meshModule, groupSelected, unknown)
      : {addresses: []};
  return {
    addresses,
    fwVersion: nodesOta?.find(({meshAddress}) => meshAddress === reference.a)?.version || fwVersionPreferred,
    particular: reference.p ?? defaultParticular,
    sceneSyncMeshAddress: reference.a,
    type: reference.t,
  };
}

const onlineOfType = ({nodesOnline, lightStringType}: Selection, nodes: readonly MeshNode[]) =>
  getNodesWithProductCategory({
    nodes: getNodesOnline({nodes, nodesOnline}),
    productCategory: categoryOf(lightStringType),
  });

/** 1 for a string of the open category that is online, else 0. */
export const answersOfNode = (selection: Selection, node: MeshNode) => onlineOfType(selection, [node]).length;

export const answersOfGroup = (selection: Selection) => {
  const {groupSelected, nodesFetched, meshModule} = selection;
  const isAll = groupSelected?.is_all_group && meshModule?.defaultAllGroupAddress !== undefined;
  return onlineOfType(selection, isAll ? nodesFetched : getNodesInGroup({group: groupSelected, nodesFetched})).length;
};

/** How many strings answer at an address; undefined where nothing is sent, since nobody is there. */
export function answersAt(address: number, selection: Selection): number | undefined {
  const {meshModule: driver, groupSelected: group, nodesFetched, nodesOnline} = selection;
  if (!driver) return undefined;
  if (address > driver.GROUP_ADDRESS_MIN && address < driver.GROUP_ADDRESS_MAX) {
    return onlineOfType(selection, getNodesInGroup({group, nodesFetched})).length;
  }
  if (nodesOnline.some(({meshAddress, isOnline}) => meshAddress === address && isOnline)) return 1;
  return address === driver.defaultAllGroupAddress ? onlineOfType(selection, nodesFetched).length : undefined;
}

/**
 * The selection once for each way to take colour that the strings in reach have; without any, nobody can be told. A
 * string that is chosen is the only one that is meant.
 */
export function passesOf<S extends Selection>(selection: S): (S & {nodeFashion: Fashion})[] {
  const {nodesFetched, nodesOnline, lightStringType} = selection;
  const nodes = getNodesOnlineWithOrWithoutProductCategory({
    nodes: nodesFetched,
    nodesOnline,
    productCategory: categoryOf(lightStringType),
  });
  const node = directNode({...selection, nodesFetched: nodes});
  const kinds = Object.entries(getFashionMnodes({nodes})) as [Fashion, MeshNode[]][];
  return kinds
    .filter(([, ofKind]) => (node ? ofKind.includes(node) : ofKind.length))
    .map(([nodeFashion, ofKind]) => ({...selection, nodeFashion, nodesFetched: ofKind}));
}
