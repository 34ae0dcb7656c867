// What is done to the groups of the current mesh, on this phone.

import type {Actions} from '../../../cloud/actions';
import {renameGroup, shareNewGroup} from '../../../cloud/vorenta/uploadGroup';
import type {MeshGroup} from '../../../common/records';
import {refusalOfGroupName, saveNewGroup} from '../../../common/saveNewGroup';
import {config} from '../../../configs/config';
import {cloudFlags} from '../../../store/cloudFlags';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {refuse} from '../../../utils/say';

export interface GroupDraft {
  name: string;
  /** name of the icon; "" while none is chosen */
  icon: string;
}

interface GroupContext {
  getState(): RootState;
  actions: Actions;
}

/**
 * Without a current mesh, or without groups in it, this is an empty list.
 */
const groupsOf = ({getState}: GroupContext): readonly MeshGroup[] =>
  currentMesh(getState().device)?.b_screen_groups ?? [];

/**
 * Besides answering, it tells the user the reason, so callers have only to stop.
 */
function isNameRefused(groups: readonly MeshGroup[], name: string): boolean {
  const reason = refusalOfGroupName(name, groups);
  if (reason) refuse(reason, name || undefined);
  return !!reason;
}

/** Each gives true when the dialog may close. */
export function addGroup(context: GroupContext, {name, icon}: GroupDraft): boolean {
  const groups = groupsOf(context);
  const {meshModule} = context.getState().device;
  // The name is checked first, so its refusal is told even when there is no mesh module. Either
  // way the dialog stays open.
  if (isNameRefused(groups, name) || !meshModule) return false;
  const {actions} = context;
  const unlimited = {groupsNumberMax: Number.POSITIVE_INFINITY};
  const isMade = saveNewGroup({
    newGroupName: name,
    icon,
    ...unlimited,
    actions,
    config,
    groupsFetched: groups,
    meshModule,
  });
  // The state is read anew here, because saving the group comes between this and the first
  // reading.
  if (isMade) shareNewGroup(actions, context.getState());
  return isMade;
}

export function saveEditGroup(context: GroupContext, before: MeshGroup, {name, icon}: GroupDraft): boolean {
  // The group's present name is taken out, so that a change of icon alone is not held up against
  // the group itself.
  const others = groupsOf(context).filter((group) => group.name !== before.name);
  if (isNameRefused(others, name)) return false;
  // An unchanged draft gives false as well: "Hedge" with "kitchen" before and after starts no
  // rename, and the dialog stays.
  if (name === before.name && icon === before.location_image) return false;
  const {isCloudLogin} = cloudFlags(context.getState());
  const {id} = before;
  // The old name goes along beside the new one, and id is added only when the group has one, so
  // the key is absent otherwise.
  renameGroup({...context, isCloudLogin}, before, {
    ...(id && {id}),
    name: before.name,
    newName: name,
    location_image: icon,
  });
  return true;
}
