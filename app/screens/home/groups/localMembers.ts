import {getNodesInGroup} from '../../../common/groupQueries';
import {stateOfGroup} from '../../../common/lightState';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import {isKnownOn} from '../../../common/onlineQueries';
import type {MeshConfig, MeshGroup, MeshNode} from '../../../common/records';
import type {Room} from '../../../mesh/lampsOnView';
import {ordersOf} from '../../../mesh/orders';
import {tableOf} from '../../../store/device/listEdit';
import {currentMesh} from '../../../store/device/meshes';
import type {DeviceState, MeshNodeOnline} from '../../../store/device/state';
import type {RootState} from '../../../store/rootReducer';
import {findGroup, keyOfGroup} from './groupsShown';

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

/** The group as it is asked while its card can be seen. */
export const roomOf = (group: MeshGroup, getState: () => RootState): Room => ({
  address: group.group_address,
  lamps() {
    const mesh = currentMesh(getState().device);
    const latest = findGroup(mesh?.b_screen_groups ?? [], keyOfGroup(group));
    return getNodesInGroup({group: latest, nodesFetched: nodesOf(mesh).filter(isValid)}).map(({a}) => a);
  },
});

/** None of its lamps has been heard on this link: it may be otherwise by now. */
export function isUnheard(group: MeshGroup, mesh: MeshConfig | undefined, online: readonly MeshNodeOnline[]): boolean {
  const places = tableOf(online, 'macAddress');
  const macs = localMembers(group, mesh);
  return macs.length > 0 && !macs.some((mac) => online[places.get(mac) ?? -1]?.isOnline);
}

/** What is known of some lamps together. */
interface Sum {
  isTold: boolean;
  isOn: boolean;
  lowest: number;
  highest: number;
}
const nobody = (): Sum => ({isTold: false, isOn: false, lowest: Number.POSITIVE_INFINITY, highest: 0});

/** How a group shines. */
export interface Shine {
  isOn: boolean;
  /** percent */
  level: number;
  /** where its lamps differ: the lowest level, and `level` is the highest */
  lowest?: number;
}

/**
 * A group is on while one of its lamps is, and as bright as those that are. Who has been given up counts only where nobody
 * else is left. Until they have told, it is as it was left.
 */
export function shineOf(
  group: MeshGroup,
  mesh: MeshConfig | undefined,
  {meshOnline: online, meshModule: driver}: Pick<DeviceState, 'meshOnline' | 'meshModule'>,
): Shine {
  const places = tableOf(online, 'macAddress');
  const nodes = nodesOf(mesh);
  const nodePlaces = tableOf(nodes, 'm');
  const orders = driver && ordersOf(driver);
  const [heard, silent] = [nobody(), nobody()];
  for (const mac of localMembers(group, mesh)) {
    const node = nodes[nodePlaces.get(mac) ?? -1];
    const entry = online[places.get(mac) ?? -1];
    const late = orders?.lateOrder(node.a);
    const isOn = late?.isOn ?? isKnownOn(node, entry);
    const sum = entry?.isSilent ? silent : heard;
    sum.isTold ||= isOn !== undefined;
    if (!isOn) continue;
    sum.isOn = true;
    if (!node.l || late) continue;
    sum.lowest = Math.min(sum.lowest, node.l);
    sum.highest = Math.max(sum.highest, node.l);
  }
  const {isTold, isOn, lowest, highest} = heard.isTold ? heard : silent;
  const {isOn: wasOn, level} = stateOfGroup(group);
  if (!isTold) return {isOn: wasOn, level};
  // Lamps round their levels, each in its own way.
  if (!highest || (level - lowest <= 1 && highest - level <= 1)) return {isOn, level};
  return highest - lowest <= 1 ? {isOn, level: highest} : {isOn, level: highest, lowest};
}
