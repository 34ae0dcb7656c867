// Devices that may be members although something says otherwise: an advertisement, which anybody can send, or a claim
// that did not come to its end. Their records wait beside the lists, keys included, until the device answers in the mesh,
// is claimed anew or is removed by the user.

import {checkNodeIsGateway} from '../../common/nodeKinds';
import {gatewaysOf, isValid, nodesOf} from '../../common/nodeStatus';
import type {AsideNode, LeftGroup, MeshConfig, MeshNode, ProgramPart} from '../../common/records';
import {moduleStatus} from '../../common/status';
import {defined, filterKeep, mapKeep, patch, put, replaceAt} from './keep';
import {mergeClaimed2Fetched, sortedByAddress} from './mergeNodes';
import {queueRemoved, queueReplaced} from './removedDevices';

const withAside = (mesh: MeshConfig, aside: AsideNode[]): MeshConfig =>
  aside === mesh.aside ? mesh : patch(mesh, {aside: aside.length ? aside : undefined});

/** The places in groups that each of these addresses has. */
function placesOf({b_screen_groups}: MeshConfig, addresses: ReadonlySet<number>): Map<number, LeftGroup[]> {
  const places = new Map<number, LeftGroup[]>();
  for (const {id, name, b_program_lists} of b_screen_groups) {
    b_program_lists.forEach(({b_program_parts}, list) => {
      for (const part of b_program_parts) {
        if (!addresses.has(part.a)) continue;
        const groups = places.get(part.a) ?? [];
        places.set(part.a, groups);
        const known = groups.find((each) => each.name === name);
        if (known) known.parts.push([list, part]);
        else groups.push({id, name, parts: [[list, part]]});
      }
    });
  }
  return places;
}

/** To be called before the nodes leave their lists and groups. */
export function keepAside(mesh: MeshConfig, leaving: readonly MeshNode[]): MeshConfig {
  const places = placesOf(mesh, new Set(leaving.map(({a}) => a)));
  const kept = leaving.map((node): AsideNode => ({...node, left: places.get(node.a)}));
  return withAside(mesh, [...(mesh.aside ?? []), ...kept]);
}

/** A device that is about to join, with as much of it as is known by now. */
export function noteJoining(mesh: MeshConfig, joining: Partial<MeshNode>): MeshConfig {
  const {m, a} = joining;
  if (!m || !a) return mesh;
  const aside = mesh.aside ?? [];
  const place = aside.findIndex((node) => node.m === m && node.a === a);
  const blank = {n: m, m, a, sn: m.replaceAll(':', ''), k: '', e: 1, i: '', t: 0, g: []};
  if (place < 0) return withAside(mesh, [...aside, {...blank, ...defined({...joining})}]);
  return withAside(mesh, replaceAt(aside, place, patch(aside[place], defined({...joining}))));
}

/** Puts the device back into those of its groups that are still there. */
export function rejoin(mesh: MeshConfig, {left = []}: AsideNode): MeshConfig {
  const groups = mapKeep(mesh.b_screen_groups, (group) => {
    const found = left.find(({id, name}) => (id ? group.id === id : group.name === name));
    if (!found) return group;
    const partOf = new Map<number, ProgramPart>(found.parts);
    const lists = mapKeep(group.b_program_lists, (list, place) => {
      const part = partOf.get(place);
      if (!part || list.b_program_parts.some(({a}) => a === part.a)) return list;
      return {...list, b_program_parts: [...list.b_program_parts, part]};
    });
    return put(group, 'b_program_lists', lists);
  });
  return put(mesh, 'b_screen_groups', groups);
}

function comeBack(mesh: MeshConfig, record: AsideNode): MeshConfig {
  const isAtItsAddress = ({a}: MeshNode) => a === record.a;
  const members = [...nodesOf(mesh), ...gatewaysOf(mesh)].filter(isValid);
  // It is back already, or another device has the address by now.
  if (members.some(isAtItsAddress)) return mesh;
  const {left: _, ...node} = record;
  const key = checkNodeIsGateway({node}) ? 'gateways' : 'b_virtual_screens';
  const earlier = members.filter(({m}) => m === node.m);
  const others = (mesh[key] ?? []).filter(({m}) => m !== node.m);
  const valid = {...node, s: moduleStatus.virtualScreen.valid.val};
  const [back] = earlier.length
    ? mergeClaimed2Fetched({nodesClaimed: [valid], nodesFetched: earlier}).nodes
    : [valid as MeshNode];
  const nodes = [...others, back];
  return rejoin({...queueReplaced(mesh, record), [key]: key === 'gateways' ? nodes : sortedByAddress(nodes)}, record);
}

/** The devices among these records have answered in their mesh. One without a key could neither be set up nor released. */
export function bringBack(mesh: MeshConfig, hasAnswered: (node: AsideNode) => boolean): MeshConfig {
  const back = mesh.aside?.filter((node) => node.k && hasAnswered(node));
  if (!back?.length) return mesh;
  return back.reduce(comeBack, withAside(mesh, mesh.aside?.filter((node) => !back.includes(node)) ?? []));
}

/** The device has keys of another mesh, or new ones of this mesh. `queueCloudIds`: the server has yet to learn of it. */
export const forgetAside = (ndata: MeshConfig[], mac: string, queueCloudIds = false): MeshConfig[] =>
  mapKeep(ndata, (mesh) => {
    const gone = mesh.aside?.filter(({m}) => m === mac);
    if (!gone?.length) return mesh;
    const next = withAside(
      mesh,
      filterKeep(mesh.aside ?? [], ({m}) => m !== mac),
    );
    return queueCloudIds ? queueRemoved(next, gone) : next;
  });
