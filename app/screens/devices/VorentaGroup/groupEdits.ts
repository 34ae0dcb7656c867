// The group itself: its name, which is saved when the page closes, and its end.

import type {Actions} from '../../../cloud/actions';
import {tellUntold} from '../../../cloud/untoldFailure';
import {VorentaController} from '../../../cloud/vorenta';
import {findSameGroup, getMeshNamesInCloudGroupHasNodes, getNodesInGroup} from '../../../common/groupQueries';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshGroup} from '../../../common/records';
import {refusalOfName} from '../../../common/saveNewGroup';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';

export interface EditContext {
  getState(): RootState;
  actions: Actions;
  /** as the mesh has it now, or had it last */
  group(): MeshGroup;
}

export function saveName({getState, actions, group}: EditContext, typed: string): void {
  const {mesh, isCloudLogin} = viewOf(getState());
  const before = group();
  const newName = typed.trim();
  const groups = mesh?.b_screen_groups ?? [];
  if (newName === before.name || !findSameGroup(groups, before)) return;
  const refusal = refusalOfName(newName, groups);
  if (refusal) {
    say(refusal);
  } else if (isCloudLogin && before.id) {
    const {id, name} = before;
    const rejected = (failure: unknown) => tellUntold(failure, name);
    actions.updateOneGroup({group: {id, name, newName}, groupId: id, groupName: newName, rejected});
  } else {
    actions.saveMeshGroup({...before, newName});
  }
}

/** Names of the meshes where the group has members, if it spans several. */
function meshesWithMembers({getState, group}: EditContext): string[] {
  const {device, isCloudLogin} = viewOf(getState());
  if (!isCloudLogin && !config.modifyGroupCrossMeshsInLocalControl) return [];
  const meshs = validMeshes(device.ndata, {...device, isCloudLogin});
  return getMeshNamesInCloudGroupHasNodes({meshs, group: group(), ignoreCompareGroupId: !isCloudLogin});
}

/** Rejects when the server cannot be asked: then nobody knows. */
async function hasLights({getState, actions, group}: EditContext): Promise<boolean> {
  const {mesh, nodesFetched, isCloudCtrl} = viewOf(getState());
  const {id, name} = group();
  if (!isCloudCtrl || !id) return getNodesInGroup({group: group(), nodesFetched}).length > 0;
  const lights = await VorentaController.getLightList({
    actions,
    groupsFetched: mesh?.b_screen_groups,
    filterGroupName: name,
  });
  return lights.length > 0;
}

function remove({getState, actions, group}: EditContext, leave: () => void): void {
  const {mesh, isCloudLogin} = viewOf(getState());
  const gone = group();
  if (!findSameGroup(mesh?.b_screen_groups, gone)) {
    say('NotDeleted');
    return;
  }
  leave();
  if (isCloudLogin && gone.id) {
    actions.deleteDisGroup({groupId: gone.id, rejected: (failure) => tellUntold(failure, gone.name)});
  } else {
    actions.delMeshGroup({...gone, ignoreCompareGroupId: true, isCloudLogin: false});
  }
}

/** `leave` closes the page, without saving the name. */
export async function askToDelete(context: EditContext, leave: () => void): Promise<void> {
  const {mesh, isCloudLogin} = viewOf(context.getState());
  if (refusesEdits(mesh, isCloudLogin)) return;
  let isUsed: boolean;
  try {
    isUsed = await hasLights(context);
  } catch {
    return say('NetworkLinkError', {isError: true, about: context.group().name});
  }
  const names = meshesWithMembers(context);
  if (isUsed || names.length) {
    const where = names.length ? `${t('InMesh')}${names.join(',')}` : '';
    return alerts.alert(t('Remind'), `${t('PleaseRemoveDevicesFromGroupFirst')}${where}`);
  }
  alerts.alert(t('Remind'), t('DeleteGroup'), [
    {text: t('Cancel')},
    {text: t('Confirm'), onPress: () => remove(context, leave)},
  ]);
}
