// Whom the home page means: one lamp, a group, or everybody.

import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshModule} from '../../../common/meshModule';
import {isKnownOffline} from '../../../common/onlineQueries';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {isSoftwareGroup} from '../../../effects/targets';
import {isLightString} from '../../../mesh/sigMesh/lightStringNodes';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';

/** Where a message goes, and what drivers want to know of who gets it. */
export interface Aim {
  meshAddress: number;
  /** those that are meant, in a message to everybody */
  meshAddresses?: number[];
  type?: number;
  productCategory?: number;
  /** of a lamp that is told alone */
  name?: string;
}

export interface Target {
  nodes: readonly MeshNode[];
  /** one message each */
  aims: readonly Aim[];
  /** The same for switches and effects, which light strings take in one message that names them. */
  joint: readonly Aim[];
}

export const aimAt = ({a, k, t, p, n, m}: MeshNode) => ({
  meshAddress: a,
  dhmKey: k,
  type: t,
  productCategory: p?.t,
  name: n,
  macAddress: m,
});

function aimAtGroup(state: RootState, driver: MeshModule, group: MeshGroup): Target | undefined {
  const {device, nodesFetched} = viewOf(state);
  const members = getNodesInGroup({group, nodesFetched});
  const [first] = members;
  if (!first) return undefined;
  const all = driver.defaultAllGroupAddress;
  if (!isSoftwareGroup({...device, groupSelected: group, nodesFetched, nodesOnline: [], isSwGroup: config.swGroup})) {
    const meshAddress = group.is_all_group && all !== undefined ? all : group.group_address;
    const aims = [{meshAddress, type: first.t}];
    return {nodes: members, aims, joint: aims};
  }
  // The app alone knows who is in the group: nobody listens to its address.
  const offline = new Set(device.meshOnline.filter(isKnownOffline).map((entry) => entry.macAddress));
  const nodes = members.filter(({m}) => !offline.has(m));
  const aims = nodes.map(aimAt);
  const isNamed =
    driver.useAddressesInsteadOfGroup && all !== undefined && nodes.every(({t}) => isLightString(driver, t));
  const meshAddresses = nodes.map(({a}) => a);
  const joint = isNamed && nodes.length ? [{meshAddress: all, meshAddresses, type: first.t}] : aims;
  return {nodes, aims, joint};
}

/** Nothing where nobody is chosen, or nobody is in the group; without `nodes` none of them is in reach. */
export function targetIn(state: RootState): Target | undefined {
  const {device, nodesFetched, groupSelected} = viewOf(state);
  const {meshModule: driver, nodeSelected} = device;
  if (!driver) return undefined;
  const node = nodesFetched.find(({a}) => a === nodeSelected?.a);
  if (node) {
    const aims = [{...aimAt(node), meshAddresses: [node.a]}];
    return {nodes: [node], aims, joint: aims};
  }
  return groupSelected && aimAtGroup(state, driver, groupSelected);
}
