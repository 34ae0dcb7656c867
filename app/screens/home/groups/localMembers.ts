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
let found: {tables: readonly object[]; length: number; nodes: readonly MeshNode[]} | undefined;
const membersOf = new WeakMap<MeshGroup, {among: typeof found; places: readonly number[]}>();

/**
 * Where the group's members stand in the mesh's list of nodes. Reports of lamps make a new list many times a second; members
 * are looked for again only when a node has come, gone, or got another address or status.
 */
export function localMembers(group: MeshGroup, mesh: MeshConfig | undefined): readonly number[] {
  const nodes = nodesOf(mesh);
  const macs = tableOf(nodes, 'm');
  const tables = [macs, tableOf(nodes, 'a'), tableOf(nodes, 's')];
  if (found?.length !== nodes.length || tables.some((table, i) => table !== found?.tables[i])) {
    found = {tables, length: nodes.length, nodes: nodes.filter(isValid)};
  }
  const known = membersOf.get(group);
  if (known?.among === found) return known.places;
  const places = getNodesInGroup({group, nodesFetched: found.nodes}).map(({m}) => macs.get(m) ?? -1);
  membersOf.set(group, {among: found, places});
  return places;
}

const toldBy = new WeakMap<readonly number[], {table: object; length: number; places: readonly number[]}>();

/** Where these members stand in the list of what lamps have told; -1 for those that have told nothing. */
function placesOnline(members: readonly number[], nodes: readonly MeshNode[], online: readonly MeshNodeOnline[]) {
  const table = tableOf(online, 'macAddress');
  const {length} = online;
  const known = toldBy.get(members);
  if (known?.table === table && known.length === length) return known.places;
  const places = members.map((place) => table.get(nodes[place].m) ?? -1);
  toldBy.set(members, {table, length, places});
  return places;
}

/** The group as it is asked while its card can be seen. */
export const roomOf = (group: MeshGroup, getState: () => RootState): Room => ({
  address: group.group_address,
  lamps() {
    const mesh = currentMesh(getState().device);
    const latest = findGroup(mesh?.b_screen_groups ?? [], keyOfGroup(group));
    return latest ? localMembers(latest, mesh).map((place) => nodesOf(mesh)[place].a) : [];
  },
});

/** Why a group may be otherwise than it shows: no lamp of it has been heard on this link, or all have been given up. */
export function silenceOf(
  group: MeshGroup,
  mesh: MeshConfig | undefined,
  {meshOnline: online, connected}: Pick<DeviceState, 'meshOnline' | 'connected'>,
): 'unheard' | 'offline' | undefined {
  const members = localMembers(group, mesh);
  const places = placesOnline(members, nodesOf(mesh), online);
  if (!members.length || places.some((place) => online[place]?.isOnline)) return undefined;
  return connected && places.every((place) => online[place]?.isSilent) ? 'offline' : 'unheard';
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
  const nodes = nodesOf(mesh);
  const members = localMembers(group, mesh);
  const places = placesOnline(members, nodes, online);
  const orders = driver && ordersOf(driver);
  const [heard, silent] = [nobody(), nobody()];
  // This is done for each card at each report of a lamp, so nothing is searched here.
  for (let i = 0; i < members.length; i++) {
    const node = nodes[members[i]];
    const entry = online[places[i]];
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
