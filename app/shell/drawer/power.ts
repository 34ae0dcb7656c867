// What the power button of the drawer shows, and whom it switches.

import {getMeshAddresses4Par} from '../../common/addressQueries';
import {
  particularProductCategoryLightString as categories,
  type LightStringType,
} from '../../common/lightStringCategories';
import type {MeshModule} from '../../common/meshModule';
import {getNodesOnline} from '../../common/onlineQueries';
import type {MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import type {MeshNodeOnline} from '../../store/device/state';

/**
 * Node and group may both be set; the node is then looked at first.
 */
interface Selection {
  /** the valid nodes of the current mesh */
  nodes: readonly MeshNode[];
  online: readonly MeshNodeOnline[];
  nodeSelected?: MeshNode;
  groupSelected?: MeshGroup;
}

export type Power = 'on' | 'some' | 'off';

/**
 * For a group, two lit lamps of three give 'some', three of three 'on'. A single node is either
 * 'on' or 'off'.
 */
export function powerOf({nodes, online, nodeSelected, groupSelected}: Selection): Power {
  if (nodeSelected) return online.some(({macAddress, isOn}) => macAddress === nodeSelected.m && isOn) ? 'on' : 'off';
  // Without the check for an empty list, 0 lit of 0 nodes would count as 'on' below.
  if (!groupSelected || !nodes.length) return 'off';
  // A lamp without an entry, or out of reach, counts as not lit but still belongs to the total, so
  // it keeps the group from 'on'.
  const lit = nodes.filter(({m}) => online.some((entry) => entry.macAddress === m && entry.isOn && entry.isOnline));
  return lit.length === nodes.length ? 'on' : lit.length ? 'some' : 'off';
}

type Command = Parameters<MeshModule['changePower']>[0];

const ANY_CATEGORY = 255;

/** The commands in their order; without any, there is nobody to switch. More than one want time between them. */
export function powerCommands(
  {nodes, online, nodeSelected, groupSelected}: Selection,
  driver: MeshModule,
  isOn: boolean,
  lightStringType: string,
): Command[] {
  const value = isOn ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
  const parVer = driver.PAR_VER_useAddressesInsteadOfGroup;
  // Spread into a command, the empty object adds no key, so a command for off does not carry the
  // field at all.
  const reporter = (node: MeshNode) => (isOn ? {sceneSyncMeshAddress: node.a} : {});
  const toNode = (node: MeshNode, reporting = node): Command => {
    const {a, t, k, p, n, m} = node;
    const facts = {dhmKey: k, productCategory: p?.t, name: n, macAddress: m, ...reporter(reporting)};
    return {meshAddress: a, meshAddresses: [a], value, type: t, parVer, ...facts};
  };

  // A selected node that is not among `nodes` finds no match here, and the group decides instead.
  const single = nodes.find(({a}) => a === nodeSelected?.a);
  if (single) return [toNode(single)];
  const [first] = nodes;
  if (!groupSelected || !first) return [];
  const reached = getNodesOnline({nodes, nodesOnline: online});
  // The first node in reach, or the first of all when none is.
  const [reference = first] = reached;

  const all = driver.defaultAllGroupAddress;
  // Compared with undefined, so that an address of 0 would still count as given.
  if (driver.useAddressesInsteadOfGroup && all !== undefined) {
    const meshAddresses = config.allowControlAllProductCategory
      ? []
      : getMeshAddresses4Par({
          groupSelected,
          lightStringType: lightStringType as LightStringType,
          meshModule: driver,
          nodeSelected,
          nodesFetched: [...nodes],
        });
    // A single command at the address of all; the driver learns from `meshAddresses` who is meant.
    // The list stays empty where the build allows control of all categories.
    return [{meshAddress: all, meshAddresses, value, type: first.t, parVer, ...reporter(reference)}];
  }
  const isEverybody = groupSelected.is_all_group && all !== undefined;
  // One command to one address is enough here: 0xd001 for a group with that address, or the
  // driver's address of all for the All group.
  if (!config.swGroup || groupSelected.is_cascaded || isEverybody) {
    // The category is narrowed only for everybody, and only if at least one node states its own.
    const isOneKind = isEverybody && !config.allowControlAllProductCategory && nodes.some(({p}) => p?.t !== undefined);
    const productCategory = isOneKind ? categories[lightStringType as LightStringType] : ANY_CATEGORY;
    const meshAddress = isEverybody ? all : groupSelected.group_address;
    return [{meshAddress, value, type: first.t, productCategory, ...reporter(first)}];
  }
  // One command for each node in reach, none if there is none. When switching on, all name the
  // same reference: with 1 and 3 in reach, both carry 1.
  return reached.map((node) => toNode(node, reference));
}
