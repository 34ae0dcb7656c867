// The group itself: its name, which is saved when the page closes, and its end.

import type {Actions} from '../../../cloud/actions';
import {tellUntold} from '../../../cloud/untoldFailure';
import {VorentaController} from '../../../cloud/vorenta';
import {renameGroup} from '../../../cloud/vorenta/uploadGroup';
import {findSameGroup, getMeshNamesInCloudGroupHasNodes, getNodesInGroup} from '../../../common/groupQueries';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {refusalOfGroupName} from '../../../common/saveNewGroup';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {validMeshes} from '../../../store/device/meshes';
import {outcome} from '../../../store/outcome';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';

/** The list shows the group until the server has agreed. */
const SERVER_MS = 9000;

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
  const refusal = refusalOfGroupName(newName, groups);
  if (refusal) {
    say(refusal, {about: newName || undefined});
  } else {
    renameGroup({actions, isCloudLogin}, before, {...before, newName});
  }
}

/** Names of the meshes where the group has members, if it spans several. */
function meshesWithMembers({getState, group}: EditContext): string[] {
  const {device, isCloudLogin} = viewOf(getState());
  if (!isCloudLogin && !config.modifyGroupCrossMeshsInLocalControl) return [];
  const meshs = validMeshes(device.ndata, {...device, isCloudLogin});
  return getMeshNamesInCloudGroupHasNodes({meshs, group: group(), ignoreCompareGroupId: !isCloudLogin});
}

/**
 * The server is asked wherever it has the group, as others may have lamps in it. Rejects when it cannot be: then nobody
 * knows.
 */
async function lightsIn({getState, actions, group}: EditContext): Promise<readonly MeshNode[]> {
  const {nodesFetched, isCloudLogin} = viewOf(getState());
  const asked = group();
  const known = getNodesInGroup({group: asked, nodesFetched});
  if (!isCloudLogin || !asked.id) return known;
  const query = {actions, groupsFetched: [asked], filterGroupName: asked.name};
  const listed = await VorentaController.getLightList(query);
  return listed.length ? listed : known;
}

function remove({getState, actions, group}: EditContext, leave: () => void): void {
  const {mesh, isCloudLogin} = viewOf(getState());
  const gone = group();
  if (!findSameGroup(mesh?.b_screen_groups, gone)) {
    say('GroupDeletedElsewhere', {about: gone.name});
    return;
  }
  leave();
  if (isCloudLogin && gone.id) {
    const {id: groupId, name} = gone;
    say('Deleting', {about: name, ms: SERVER_MS});
    outcome(actions.deleteDisGroup, {groupId, name}).then(
      () => say('Success', {about: name}),
      (failure) => tellUntold(failure, name),
    );
  } else {
    actions.delMeshGroup({...gone, ignoreCompareGroupId: true, isCloudLogin: false});
  }
}

/** `leave` closes the page, without saving the name. */
export async function askToDelete(context: EditContext, leave: () => void): Promise<void> {
  const {mesh, isCloudLogin} = viewOf(context.getState());
  if (refusesEdits(mesh, isCloudLogin)) return;
  let lights: readonly MeshNode[];
  try {
    lights = await lightsIn(context);
  } catch {
    return say('NetworkLinkError', {isError: true, about: context.group().name});
  }
  const names = [...new Set([...meshesWithMembers(context), ...lights.flatMap(({mn}) => mn || [])])];
  if (lights.length || names.length) {
    const where = names.length ? `${t('InMesh')}${names.join(',')}` : '';
    return alerts.alert(t('Remind'), `${t('PleaseRemoveDevicesFromGroupFirst')}${where}`);
  }
  alerts.alert(t('Remind'), t('DeleteGroup'), [
    {text: t('Cancel')},
    {text: t('Confirm'), onPress: () => remove(context, leave)},
  ]);
}
