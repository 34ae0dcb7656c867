// Scenes of groups: who joins a group gets a part in each of its lists, who leaves it loses them.

import type {MeshModule} from '../../common/meshModule';
import type {MeshConfig, MeshGroup, ProgramPart} from '../../common/records';
import {filterKeep, mapKeep, put} from './keep';

type Address = ProgramPart['a'];

/** A part as the members before it have it; the first member of a list starts switched on, white and full. */
function newPart(
  a: Address,
  list: {first?: ProgramPart; place: number; brightness?: number},
  driver: MeshModule | undefined,
): ProgramPart {
  if (list.first) {
    const {o, h, s, b, t, m} = list.first;
    return {a, o, h, s, b, t, m};
  }
  return {
    a,
    o: 1,
    h: driver?.HUE_MIN ?? 0,
    s: driver?.SATURATION_MAX ?? 100,
    b: list.brightness ?? driver?.BRIGHTNESS_MAX ?? 100,
    t: driver?.COLOR_TEMP_MAX ?? 100,
    m: list.place,
  };
}

/** `brightness` tells what the first member of each list gets. */
export function joinGroup(
  group: MeshGroup,
  addresses: readonly Address[],
  driver: MeshModule | undefined,
  brightness: readonly number[] = [],
): MeshGroup {
  const b_program_lists = mapKeep(group.b_program_lists, (list, place) => {
    const parts = new Map<Address, ProgramPart>();
    for (const part of list.b_program_parts) if (!parts.has(part.a)) parts.set(part.a, part);
    const before = parts.size;
    let first: ProgramPart | undefined = list.b_program_parts[0];
    for (const a of addresses) {
      if (parts.has(a)) continue;
      const part = newPart(a, {first, place, brightness: brightness[place]}, driver);
      parts.set(a, part);
      first ??= part;
    }
    if (parts.size === before && before === list.b_program_parts.length) return list;
    return {...list, b_program_parts: [...parts.values()]};
  });
  return put(group, 'b_program_lists', b_program_lists);
}

export function leaveGroup(group: MeshGroup, leaving: ReadonlySet<Address>): MeshGroup {
  const b_program_lists = mapKeep(group.b_program_lists, (list) =>
    put(
      list,
      'b_program_parts',
      filterKeep(list.b_program_parts, (part) => !leaving.has(part.a)),
    ),
  );
  const left = put(group, 'b_program_lists', b_program_lists);
  return left.untold
    ? put(
        left,
        'untold',
        filterKeep(left.untold, (a) => !leaving.has(a)),
      )
    : left;
}

export const leaveAllGroups = (mesh: MeshConfig, leaving: ReadonlySet<Address>): MeshConfig =>
  put(
    mesh,
    'b_screen_groups',
    mapKeep(mesh.b_screen_groups, (group) => leaveGroup(group, leaving)),
  );
