import {getNodesInGroup} from '../../../common/groupQueries';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {MeshConfig, MeshGroup, MeshNode} from '../../../common/records';
import {tableOf} from '../../../store/device/listEdit';

/** valid nodes of the mesh on view, and what they were found by */
let members: {addresses: object; states: object; length: number; nodes: readonly MeshNode[]} | undefined;
const counts = new WeakMap<MeshGroup, {members: typeof members; count: number}>();

/**
 * Members of the group in the mesh. Reports of lamps make a new list of nodes many times a second; members are counted
 * again only when a node has come, gone, or got another address or status.
 */
export function localCount(group: MeshGroup, mesh: MeshConfig | undefined): number {
  const nodes = nodesOf(mesh);
  const addresses = tableOf(nodes, 'a');
  const states = tableOf(nodes, 's');
  if (members?.addresses !== addresses || members.states !== states || members.length !== nodes.length) {
    members = {addresses, states, length: nodes.length, nodes: nodes.filter(isValid)};
  }
  const known = counts.get(group);
  if (known?.members === members) return known.count;
  const count = getNodesInGroup({group, nodesFetched: members.nodes}).length;
  counts.set(group, {members, count});
  return count;
}
