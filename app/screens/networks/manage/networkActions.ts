// What can be done with networks. Whoever calls has the dialogs; questions and refusals are shown from here.

import type {NetworkContext} from '../../../cloud/networks/context';
import {isNameTaken, removeMesh, renameMesh} from '../../../cloud/networks/editMesh';
import {isMeshBusy} from '../../../cloud/networks/openMesh';
import {tellUntold} from '../../../cloud/untoldFailure';
import {careAboutNoEditable} from '../../../common/meshQueries';
import {gatewaysOf, isNotInvalid, nodesOf} from '../../../common/nodeStatus';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {isPrivate} from '../../../store/device/meshes';
import {failureText, ServerFailure} from '../../../store/serverFailure';
import {viewOf} from '../../../store/view';
import {refuse, say} from '../../../utils/say';

const TOLD_MS = 5000;
/** A server that does not answer has been given up by then. */
const SERVER_MS = 11_000;

export interface NetworkPlace {
  /** On the page that lists them all the name dialog closes at once, and what was wrong with the name is only told. */
  inList?: boolean;
}

export function createNetworkActions(context: NetworkContext, {inList = false}: NetworkPlace = {}) {
  const {getState, actions} = context;
  const view = () => viewOf(getState());

  /** Gives what becomes of the dialog when the name cannot be used. */
  function refusalOf(name: string): {closes: boolean} | undefined {
    const reason = !name ? 'NameCanNotBeEmpty' : isNameTaken(context, name) ? 'NameExisted' : undefined;
    if (!reason) return undefined;
    const closes = inList && !!name;
    if (closes) say(reason);
    else refuse(reason);
    return {closes};
  }

  async function remove(mesh: MeshConfig): Promise<void> {
    if (isMeshBusy(context)) return;
    say('Deleting', {isModal: true, ms: SERVER_MS});
    await removeMesh(context, mesh).then(
      () => say('Success'),
      (failure) => say((failure instanceof ServerFailure && failureText(failure)) || 'Fail', {isError: true}),
    );
  }

  return {
    refusalOf,

    mayRename(mesh: MeshConfig): boolean {
      const {isCloudLogin} = view();
      if (!inList && refusesEdits(mesh, isCloudLogin)) return false;
      // What was set up without a login is not offered under one.
      if (isCloudLogin || !mesh.cloudId || isPrivate(mesh)) return true;
      say('EditingThisMeshNameNeedLoginFirst');
      return false;
    },

    /** Gives true when the dialog may close. */
    async putMeshName(mesh: MeshConfig, name: string): Promise<boolean> {
      if (name === mesh.c_client_config.name || (!inList && refusesEdits(mesh, view().isCloudLogin))) return true;
      const refusal = refusalOf(name);
      if (refusal) return refusal.closes;
      const isSaved = renameMesh(context, mesh, name).then(
        () => true,
        (failure) => {
          tellUntold(failure);
          return false;
        },
      );
      return inList || isSaved;
    },

    /** The current one. */
    deleteMesh() {
      const {mesh, isCloudLogin} = view();
      if (!mesh || refusesEdits(mesh, isCloudLogin)) return;
      if (!isCloudLogin && mesh.cloudId && !isPrivate(mesh)) return say('DeletingThisMeshNeedLoginFirst');
      if (gatewaysOf(mesh).some(isNotInvalid)) return say('PleaseDeleteGatewayOfThisMeshFirst', {ms: TOLD_MS});
      if (nodesOf(mesh).some(isNotInvalid)) return say('PleaseDeleteDeviceOfThisMeshFirst', {ms: TOLD_MS});
      alerts.alert(t('Remind'), t('DeleteMeshAndAllDevicesInfo!'), [
        {text: t('Cancel'), style: 'cancel'},
        {text: t('Confirm'), onPress: () => void remove(mesh)},
      ]);
    },

    /** Unlocking is asked for: other phones may be at work in the same mesh. */
    switchNoEditable(mesh: MeshConfig) {
      const {cloudId, noEditable} = mesh;
      if (!cloudId || !careAboutNoEditable({mesh, isCloudLogin: view().isCloudLogin})) return;
      if (!noEditable) return actions.setMeshNoEditable({cloudId, noEditable: true});
      const why = t('ToAvoidChaosWhenMultiPhonesCloudUploadedMeshIsNotEditableByDefaultInLocalControl');
      alerts.alert(t('Remind'), `${why} ${t('StillSwitchToEditable')}`, [
        {text: t('Cancel'), style: 'cancel'},
        {text: t('Confirm'), onPress: () => actions.setMeshNoEditable({cloudId, noEditable: false})},
      ]);
    },
  };
}
