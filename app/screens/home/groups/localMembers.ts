import {getNodesInGroup} from '../../../common/groupQueries';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {MeshConfig, MeshGroup, MeshNode} from '../../../common/records';
import type {Room} from '../../../mesh/lampsOnView';
import {tableOf} from '../../../store/device/listEdit';
import {currentMesh} from '../../../store/device/meshes';
import type {MeshNodeOnline} from '../../../store/device/state';
import type {RootState} from '../../../store/rootReducer';
import {findGroup, keyOfGroup} from './groupsShown';

/** valid nodes of the mesh on view with their places, and what they were found by */
let found: {tables: readonly object[]; length: number; places: ReadonlyMap<MeshNode, number>} | undefined;
const membersOf = new WeakMap<MeshGroup, {among: typeof found; places: readonly number[]}>();

/**
 * Where the group's members stand in the mesh's list of nodes. Reports of lamps make a new list many times a second; members
 * are looked for again only when a node has come, gone, or got another address or status.
 */
export function localMembers(group: MeshGroup, mesh: MeshConfig | undefined): readonly number[] {
  const nodes = nodesOf(mesh);
  const tables = [tableOf(nodes, 'm'), tableOf(nodes, 'a'), tableOf(nodes, 's')];
  if (found?.length !== nodes.length || tables.some((table, i) => table !== found?.tables[i])) {
    const places = new Map([...nodes.entries()].flatMap(([place, node]) => (isValid(node) ? [[node, place]] : [])));
    found = {tables, length: nodes.length, places};
  }
  const known = membersOf.get(group);
  if (known?.among === found) return known.places;
  const among = found.places;
  const places = getNodesInGroup({group, nodesFetched: [...among.keys()]}).map((node) => among.get(node) ?? -1);
  membersOf.set(group, {among: found, places});
  return places;
}

const toldBy = new WeakMap<readonly number[], {table: object; length: number; places: readonly number[]}>();

/** Where these members stand in the list of what lamps have told; -1 for those that have told nothing. */
export function placesOnline(
  members: readonly number[],
  nodes: readonly MeshNode[],
  online: readonly MeshNodeOnline[],
) {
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
