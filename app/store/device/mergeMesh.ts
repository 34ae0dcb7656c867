// A mesh that two devices have changed, each without knowing of the other.

import {
  type BusNodeAddress,
  busNodeAddress,
  gatewayWith,
  groupNumbers,
  parseBusNodeAddress,
  peerGatewaysOf,
  shortPeer,
} from '../../common/busNodes';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import {allocAddress} from '../../utils/addresses';
import {byPlace, withPeerGateways} from './busNodes';
import {filterKeep, mapKeep, patch, pick, put, sameValue} from './keep';
import {type Doubts, mergeEdits} from './mergeEdits';
import {allGroupOf} from './meshes';
import {joinGroup, leaveAllGroups} from './programParts';

type Address = MeshGroup['group_address'];

/** They say something of the device, not of the mesh. */
export const ownFields = [
  'id',
  'meshAddressOfApp',
  'meshSnoOfApp',
  'ivIndex',
] as const satisfies readonly (keyof MeshConfig)[];

const membersOf = (group: MeshGroup | undefined) =>
  new Set(group?.b_program_lists.flatMap((list) => list.b_program_parts.map(({a}) => a)));

/** Under the lowest number of the bus that neither of both has given away; "full" when there is none. */
function freeAddress(address: Address, mesh: MeshConfig, taken: readonly MeshGroup[]): Address | 'full' | undefined {
  const place = parseBusNodeAddress(address);
  const gateway = gatewayWith(peerGatewaysOf(mesh), place?.p ?? '');
  const type = gateway?.buses.find(({port}) => port === place?.b)?.type;
  if (!place || !type) return undefined;
  const used = taken.flatMap((group) => {
    const other = parseBusNodeAddress(group.group_address);
    return other?.p === place.p && other.b === place.b ? other.a : [];
  });
  const [min, max] = groupNumbers[type];
  const a = allocAddress(used, min, max);
  return a < 0 ? 'full' : (busNodeAddress(place.p, place.b, a) as unknown as Address);
}

/** A name that tells the number follows it. */
function renumbered(group: MeshGroup, group_address: Address): MeshGroup {
  const [before, after] = [group.group_address, group_address].map((address) => parseBusNodeAddress(address)?.a ?? 0);
  const name = group.name.replace(/^G(\d+)(?=\/)/, (_, number) => `G${Number(number) + after - before}`);
  return {...group, name, group_address};
}

/** Groups from earlier versions of the app are known by their address alone, which two devices may give away at once. */
function withMarks(base: MeshConfig, mine: MeshConfig, theirs: MeshConfig): MeshConfig {
  const sameIn = ({b_screen_groups: groups}: MeshConfig, {group_address}: MeshGroup) =>
    groups.find((group) => !group.mark && group.group_address === group_address);
  const groups = mapKeep(mine.b_screen_groups, (group) => {
    const other = sameIn(theirs, group);
    const isAnother = !group.mark && !group.is_all_group && other && !sameIn(base, group) && !sameValue(group, other);
    return isAnother ? {...group, mark: `${group.group_address}${group.name}`} : group;
  });
  return put(mine, 'b_screen_groups', groups);
}

/** There can be no further group on the bus of this one. */
export const isBusFull = (mesh: MeshConfig, {group_address}: MeshGroup): boolean =>
  freeAddress(group_address, mesh, mesh.b_screen_groups) === 'full';

/**
 * Two devices that each make a group on the same bus at once give both groups the same number. The later group gets another
 * number, which its lamps follow, and is deleted where no number is free.
 */
function withNumbersOfTheirOwn(mesh: MeshConfig, base: MeshConfig | undefined): MeshConfig {
  const idOf = ({mark, group_address}: MeshGroup) => mark ?? group_address;
  const before = new Map(base?.b_screen_groups.map((group) => [idOf(group), group.group_address]));
  const owners = new Map<Address, MeshGroup>();
  const isFirst = (group: MeshGroup) => before.get(idOf(group)) === group.group_address;
  const {b_screen_groups: groups} = mesh;
  for (const group of [...groups.filter(isFirst), ...groups]) {
    if (!owners.has(group.group_address)) owners.set(group.group_address, group);
  }
  if (owners.size === groups.length) return mesh;
  const taken = [...groups];
  let nodes = mesh.b_virtual_screens;
  const numbered = groups.flatMap((group) => {
    const old = group.group_address;
    const owner = owners.get(old);
    const free = owner === group ? undefined : freeAddress(old, mesh, taken);
    if (free === undefined) return group;
    const moved = free === 'full' ? [] : [renumbered(group, free)];
    taken.push(...moved);
    const [members, others] = [group, owner].map(membersOf);
    nodes = mapKeep(nodes, (node) => {
      if (!members.has(node.a) || !node.g?.includes(old)) return node;
      const left = node.g.filter((a) => a !== old || others.has(node.a));
      return {...node, g: [...left, ...moved.map(({group_address}) => group_address)]};
    });
    return moved;
  });
  return patch(mesh, {b_screen_groups: numbered, b_virtual_screens: nodes});
}

/** Pages tell groups apart by their names. */
function withNamesOfTheirOwn(groups: MeshGroup[]): MeshGroup[] {
  const names = new Set<string>();
  return mapKeep(groups, (group) => {
    let {name} = group;
    for (let n = 2; names.has(name); n++) name = `${group.name} ${n}`;
    names.add(name);
    return put(group, 'name', name);
  });
}

const withLengths = (mesh: MeshConfig): MeshConfig => {
  const places = mesh.b_virtual_screens.map(({a}) => parseBusNodeAddress(a));
  const lengthOf = (peer: string, bus: number) =>
    places.filter((place) => place?.p === shortPeer(peer) && place.b === bus).length;
  return withPeerGateways(
    mesh,
    mapKeep(peerGatewaysOf(mesh), (gateway) =>
      put(
        gateway,
        'buses',
        mapKeep(gateway.buses, (bus) => put(bus, 'length', lengthOf(gateway.peer, bus.port))),
      ),
    ),
  );
};

/**
 * The lamps on a bus are numbered without gaps. Where one device has added lamps and the other has removed some, the removed
 * lamps with numbers below the new ones come back.
 */
function withoutGaps(merged: MeshConfig, sides: readonly MeshConfig[]): MeshConfig {
  const busOf = ({p, b}: BusNodeAddress) => `${p}/${b}`;
  const lastOf = (mesh: MeshConfig) => {
    const last = new Map<string, number>();
    for (const {a} of mesh.b_virtual_screens) {
      const place = parseBusNodeAddress(a);
      if (place) last.set(busOf(place), Math.max(place.a, last.get(busOf(place)) ?? -1));
    }
    return (place: BusNodeAddress) => last.get(busOf(place)) ?? -1;
  };
  const [lastHere, ...lastThere] = [merged, ...sides].map(lastOf);
  const known = new Set(merged.b_virtual_screens.map(({a}) => a));
  const isBetween = ({a}: MeshNode) => {
    const place = parseBusNodeAddress(a);
    return !!place && place.a < lastHere(place) && lastThere.some((last) => last(place) < place.a);
  };
  const between = sides
    .flatMap((side) => side.b_virtual_screens)
    .filter((node) => !known.has(node.a) && isBetween(node) && known.add(node.a));
  if (!between.length) return merged;
  const isMember = ({a}: MeshNode, address: Address) =>
    merged.b_screen_groups.some((group) => group.group_address === address && membersOf(group).has(a));
  const back = between.map((node) => ({...node, g: node.g?.filter((address) => isMember(node, address)) ?? []}));
  return put(merged, 'b_virtual_screens', [...merged.b_virtual_screens, ...back].sort(byPlace));
}

/** What follows from the lamps is made to fit those that there are now. */
function settled(mixed: MeshConfig, base: MeshConfig | undefined, sides: readonly MeshConfig[]): MeshConfig {
  const merged = withoutGaps(mixed, sides);
  const present = new Set(merged.b_virtual_screens.map(({a}) => a));
  const inAll = sides.flatMap((side) => [...membersOf(allGroupOf(side))]);
  const gone = [...new Set(merged.b_screen_groups.flatMap((group) => [...membersOf(group)]))].filter(
    (a) => !present.has(a),
  );
  const next = gone.length ? leaveAllGroups(merged, new Set(gone)) : merged;
  const groups = mapKeep(next.b_screen_groups, (group) =>
    group.is_all_group
      ? joinGroup(
          group,
          inAll.filter((a) => present.has(a)),
          undefined,
        )
      : group,
  );
  const numbered = withNumbersOfTheirOwn(withLengths(put(next, 'b_screen_groups', groups)), base);
  return put(numbered, 'b_screen_groups', withNamesOfTheirOwn(numbered.b_screen_groups));
}

/** A group that was taken away stays away where the other device has done no more than give it another number. */
function withoutGone(base: MeshConfig, mine: MeshConfig, theirs: MeshConfig): MeshConfig {
  const there = new Set(theirs.b_screen_groups.map(({mark}) => mark));
  const before = new Map(base.b_screen_groups.map((group) => [group.mark, group]));
  const isGone = (group: MeshGroup) => {
    const old = group.mark && !there.has(group.mark) ? before.get(group.mark) : undefined;
    const isMoved = !!old && old.group_address !== group.group_address;
    return isMoved && sameValue(renumbered(old, group.group_address), group);
  };
  const groups = filterKeep(mine.b_screen_groups, (group) => !isGone(group));
  return put(mine, 'b_screen_groups', groups);
}

/** What has changed here since `base` stays; everything else is as they have it. */
export function mergeMesh(
  base: MeshConfig | undefined,
  mine: MeshConfig,
  theirs: MeshConfig,
  doubts: Doubts = {},
): MeshConfig {
  const own = pick(mine, ownFields);
  const [before, there] = [base, theirs].map((mesh) => mesh && {...mesh, ...own}) as [
    MeshConfig | undefined,
    MeshConfig,
  ];
  if (before && sameValue(mine, before)) return there;
  if ((before && sameValue(there, before)) || sameValue(mine, there)) return mine;
  if (!before) return settled(mergeEdits(before, mine, there), before, [mine, there]);
  const marked = withMarks(before, mine, there);
  const sides = [withoutGone(before, marked, there), withoutGone(before, there, marked)];
  return settled(mergeEdits(before, sides[0], sides[1], doubts), before, sides);
}
