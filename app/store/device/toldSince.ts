// An answer is as old as its question. What was said of a lamp or group in the meantime is newer and stays, whoever has
// said it: a report, another answer, or a press. Each of them makes a new record of what it changes.

import {isSameNetwork} from '../../common/networkKey';
import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import {tableOf} from './listEdit';
import {currentMesh} from './meshes';
import type {DeviceState} from './state';

const nothing = () => false;

function lampsIn({ndata, meshOnline}: DeviceState) {
  const lists = ndata.map(({b_virtual_screens: nodes}) => ({nodes, places: tableOf(nodes, 'm')}));
  const entries = tableOf(meshOnline, 'macAddress');
  return (mac: string) => {
    const {nodes, places} = lists.find((list) => list.places.has(mac)) ?? {};
    return {node: nodes?.[places?.get(mac) ?? -1], entry: meshOnline[entries.get(mac) ?? -1]};
  };
}

/** Tells of which lamps something was said since `then`. */
export function lampsToldSince(then: DeviceState | undefined, now: DeviceState): (mac: string) => boolean {
  if (!then || (then.ndata === now.ndata && then.meshOnline === now.meshOnline)) return nothing;
  const [before, after] = [lampsIn(then), lampsIn(now)];
  return (mac) => {
    const [old, latest] = [before(mac), after(mac)];
    return old.node !== latest.node || old.entry !== latest.entry;
  };
}

/** Tells which devices an answer has to name: the server had taken their claims by `then`. */
export function registeredBy(then: DeviceState | undefined): (node: MeshNode) => boolean {
  const all = then?.ndata.flatMap((mesh) => [...nodesOf(mesh), ...gatewaysOf(mesh)]);
  const registered = all && new Set(all.flatMap(({id, m}) => (id ? m : [])));
  return ({id, m}) => !!id && (!registered || registered.has(m));
}

/** The group of the server with this number in the open mesh, if something was said of it since `then`. */
export function groupToldSince(
  then: DeviceState | undefined,
  now: DeviceState,
  id: number | undefined,
): MeshGroup | undefined {
  const find = (state: DeviceState) => currentMesh(state)?.b_screen_groups.find((group) => group.id === id);
  const known = then && id ? find(now) : undefined;
  return known && then && find(then) !== known ? known : undefined;
}

/** The numbers of the server's groups that have come into networks of the phone since `then`, and of those that have gone. */
export function groupsSince(then: DeviceState | undefined, now: DeviceState) {
  const came = new Set<number>();
  const gone = new Set<number>();
  const idsIn = (mesh: MeshConfig) => new Set(mesh.b_screen_groups.flatMap(({id}) => id || []));
  for (const mesh of now.ndata) {
    const before = then?.ndata.find((each) => isSameNetwork(each, mesh));
    if (!before || before.b_screen_groups === mesh.b_screen_groups) continue;
    const [old, latest] = [idsIn(before), idsIn(mesh)];
    for (const id of latest) if (!old.has(id)) came.add(id);
    for (const id of old) if (!latest.has(id)) gone.add(id);
  }
  return {came, gone};
}
