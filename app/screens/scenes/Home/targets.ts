// Whom the home page means: one lamp, a group, or everybody.

import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {isSoftwareGroup} from '../../../effects/targets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';

/** Where a message goes, and what drivers want to know of who gets it. */
export interface Aim {
  meshAddress: number;
  type?: number;
  productCategory?: number;
}

export interface Target {
  /** all that are meant, whoever was heard last: one that is back obeys too */
  nodes: readonly MeshNode[];
  /** Lamps listen to this address, and can be told together. */
  group?: Aim;
}

export const aimAt = ({a, k, t, p, n, m}: MeshNode) => ({
  meshAddress: a,
  dhmKey: k,
  type: t,
  productCategory: p?.t,
  name: n,
  macAddress: m,
});

/** Nothing where nobody is chosen; without `nodes` nobody is in the group. */
export function targetIn(state: RootState): Target | undefined {
  const {device, nodesFetched, groupSelected: group} = viewOf(state);
  const {meshModule: driver, nodeSelected} = device;
  if (!driver) return undefined;
  const node = nodesFetched.find(({a}) => a === nodeSelected?.a);
  if (node) return {nodes: [node]};
  if (!group) return undefined;
  const nodes = getNodesInGroup({group, nodesFetched});
  const selection = {...device, groupSelected: group, nodesFetched, nodesOnline: [], isSwGroup: config.swGroup};
  // The app alone knows who is in such a group: nobody listens to its address.
  if (!nodes.length || isSoftwareGroup(selection)) return {nodes};
  const all = driver.defaultAllGroupAddress;
  const meshAddress = group.is_all_group && all !== undefined ? all : group.group_address;
  return {nodes, group: {meshAddress, type: nodes[0].t}};
}
