import {getNodesInGroup} from '../../../common/groupQueries';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import {isKnownOn} from '../../../common/onlineQueries';
import type {MeshConfig, MeshGroup, MeshNode} from '../../../common/records';
import {tableOf} from '../../../store/device/listEdit';
import type {MeshNodeOnline} from '../../../store/device/state';

/** valid nodes of the mesh on view, and what they were found by */
let members: {addresses: object; states: object; length: number; nodes: readonly MeshNode[]} | undefined;
const found = new WeakMap<MeshGroup, {members: typeof members; macs: readonly string[]}>();

/**
 * MACs of the group's members in the mesh. Reports of lamps make a new list of nodes many times a second; members are
 * looked for again only when a node has come, gone, or got another address or status.
 */
export function localMembers(group: MeshGroup, mesh: MeshConfig | undefined): readonly string[] {
  const nodes = nodesOf(mesh);
  const addresses = tableOf(nodes, 'a');
  const states = tableOf(nodes, 's');
  if (members?.addresses !== addresses || members.states !== states || members.length !== nodes.length) {
    members = {addresses, states, length: nodes.length, nodes: nodes.filter(isValid)};
  }
  const known = found.get(group);
  if (known?.members === members) return known.macs;
  const macs = getNodesInGroup({group, nodesFetched: members.nodes}).map(({m}) => m);
  found.set(group, {members, macs});
  return macs;
}

/** None of its lamps has been heard on this link: it may be otherwise by now. */
export function isUnheard(group: MeshGroup, mesh: MeshConfig | undefined, online: readonly MeshNodeOnline[]): boolean {
  const places = tableOf(online, 'macAddress');
  const macs = localMembers(group, mesh);
  return macs.length > 0 && !macs.some((mac) => online[places.get(mac) ?? -1]?.isOnline);
}

/** A group is on while one of its lamps is. Until they have told, it is as it was left. */
export function isLit(group: MeshGroup, mesh: MeshConfig | undefined, online: readonly MeshNodeOnline[]): boolean {
  const places = tableOf(online, 'macAddress');
  const nodes = nodesOf(mesh);
  const nodePlaces = tableOf(nodes, 'm');
  let isTold = false;
  // The first that shines is enough: this is asked for each group at each report of a lamp.
  for (const mac of localMembers(group, mesh)) {
    const isOn = isKnownOn(nodes[nodePlaces.get(mac) ?? -1], online[places.get(mac) ?? -1]);
    if (isOn) return true;
    isTold ||= isOn === false;
  }
  return !isTold && !!group.onOff;
}
