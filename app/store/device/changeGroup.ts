// The one way to change records of groups, whoever asks for it: the user, the server, or a command that was obeyed.

import type {MeshConfig, MeshGroup} from '../../common/records';
import type {GroupChange} from '../changes';
import {asLevel} from './input';
import {patch, pick, put} from './keep';
import {changeAllMeshes, selectedGroup} from './meshes';
import type {DeviceState} from './state';

/** Takes over these fields, as far as the change has them. A new name takes the place of that which tells the group. */
export function changeGroup(group: MeshGroup, change: GroupChange, fields: readonly (keyof MeshGroup)[]): MeshGroup {
  const {newName, level} = change;
  return patch(group, {
    ...pick(change, fields),
    ...(newName && fields.includes('name') && {name: newName}),
    ...(level !== undefined && fields.includes('level') && {level: asLevel(level)}),
  });
}

/**
 * The state with other groups in its meshes; `change` leaves those that are there in their places. Answers and reports come
 * at any time, so the group that the user has chosen stays chosen, as it is now.
 */
export function changeGroups(
  state: DeviceState,
  change: (mesh: MeshConfig, isCurrent: boolean) => MeshGroup[],
): DeviceState {
  const chosen = selectedGroup(state);
  let {meshGroupSelected} = state;
  const ndata = changeAllMeshes(state, (mesh, isCurrent) => {
    const groups = change(mesh, isCurrent);
    if (isCurrent && chosen) meshGroupSelected = groups[mesh.b_screen_groups.indexOf(chosen)];
    return put(mesh, 'b_screen_groups', groups);
  });
  return {...state, ndata, meshGroupSelected, needSave: true};
}
