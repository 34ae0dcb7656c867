// Questions about unicast addresses: which are taken, and which a command must name.

import {normalize} from '../utils/numbers';
import {getNodesInGroup} from './groupQueries';
import {type LightStringType, particularProductCategoryLightString} from './lightStringCategories';
import type {MeshModule} from './meshModule';
import type {MeshGroup, MeshNode} from './records';

type Nodes = readonly MeshNode[] | null | undefined;
type Placed = readonly Pick<MeshNode, 'a' | 'e'>[] | null | undefined;
type Addresses = readonly number[] | null | undefined;

export function getNodesInAs({As, nodesFetched}: {As: Addresses; nodesFetched: Nodes}): MeshNode[] {
  if (!As) return [];
  const wanted = new Set(As);
  return (nodesFetched ?? []).filter(({a}) => wanted.has(a));
}

/** The server's ids of the nodes with these addresses. */
export const as2Ids = (request: {As: Addresses; nodesFetched: Nodes}): number[] =>
  getNodesInAs(request).flatMap(({id}) => id ?? []);

/** The count has one byte in every message. */
const MOST_ELEMENTS = 255;

/** Every address in use below the threshold, those of released nodes included. */
export function getAddressArrayInNodes({
  nodes,
  gateways,
  phones,
  addressThreshold = 30000,
}: {
  nodes?: Placed;
  gateways?: Placed;
  phones?: Placed;
  addressThreshold?: number;
}): number[] {
  const taken: number[] = [];
  for (const {a, e} of [...(nodes ?? []), ...(gateways ?? [])]) {
    // a device of a peer-to-peer gateway has a text for an address
    if (typeof a !== 'number' || a >= addressThreshold) continue;
    const elements = normalize(e || 1, 1, MOST_ELEMENTS);
    for (let element = 0; element < elements; element++) taken.push(a + element);
  }
  for (const {a} of phones ?? []) if (typeof a === 'number' && a < addressThreshold) taken.push(a);
  return taken;
}

/** Stands for all nodes in a command's list of addresses. */
const ALL_NODES = 255;

/**
 * The addresses that go with a parameter command to all nodes, so that only those act on it: [] restricts nothing;
 * undefined means that neither a node nor a group is selected. Nodes without light-string attributes are passed over.
 */
export function getMeshAddresses4Par({
  groupSelected,
  lightStringType = 'linearLightFlex',
  meshModule,
  nodeSelected,
  nodesFetched,
}: {
  groupSelected?: MeshGroup | null;
  lightStringType?: LightStringType;
  meshModule?: MeshModule | null;
  nodeSelected?: Pick<MeshNode, 'a'> | null;
  nodesFetched?: Nodes;
}): number[] | undefined {
  if (!meshModule || meshModule.directWiFiSocket) return [];
  const nodes = nodesFetched ?? [];
  if (nodeSelected && nodes.some(({a}) => a === nodeSelected.a)) return [nodeSelected.a];
  if (!groupSelected) return undefined;

  const isAll = groupSelected.is_all_group;
  const members = isAll ? nodes : getNodesInGroup({group: groupSelected, nodesFetched: nodes});
  const category = particularProductCategoryLightString[lightStringType];
  const typed = members.filter(({p}) => p?.t !== undefined && (!isAll || p.t === category));
  const untyped = members.filter(({p}) => p && p.t === undefined);
  if (isAll && typed.length && untyped.length && typed.length + untyped.length === nodes.length) return [];
  const named = typed.length ? typed : untyped;
  return named.length ? named.map(({a}) => a) : [ALL_NODES];
}
