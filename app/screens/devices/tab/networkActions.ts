// What the networks bar does. Whoever calls has the dialogs; questions and refusals are shown from here.

import type {NetworkContext} from '../../../cloud/networks/context';
import {createMesh} from '../../../cloud/networks/createMesh';
import {isNameTaken, removeMesh, renameMesh} from '../../../cloud/networks/editMesh';
import {switchMesh} from '../../../cloud/networks/openMesh';
import {tellUntold} from '../../../cloud/untoldFailure';
import {careAboutNoEditable} from '../../../common/meshQueries';
import {gatewaysOf, isNotInvalid, nodesOf} from '../../../common/nodeStatus';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {viewOf} from '../../../mesh/runtime/view';
import {alerts} from '../../../platform/alerts';
import {say} from '../../../utils/say';

/**
 * In milliseconds, for messages about deleting a network.
 */
const TOLD_MS = 5000;

export function createNetworkActions(context: NetworkContext) {
  const {getState, actions} = context;
  // Read anew at each call, as these actions outlive the state they were made with.
  const view = () => viewOf(getState());

  // Tells the user the reason itself, so callers only need to stop on true. The empty name is
  // caught before the others are compared.
  function isNameRefused(name: string): boolean {
    const reason = !name ? 'NameCanNotBeEmpty' : isNameTaken(context, name) ? 'NameExisted' : undefined;
    if (reason) say(reason);
    return !!reason;
  }

  // Turns a rejection into a message, which lets the caller start it without waiting.
  async function remove(mesh: MeshConfig): Promise<void> {
    say('Deleting', {isModal: true, ms: TOLD_MS});
    await removeMesh(context, mesh).then(
      () => say('Success'),
      () => say('Fail', {isError: true}),
    );
  }

  return {
    isNameRefused,
    createMesh: (name: string) => createMesh(context, name),

    // Without a cloud login only a mesh that has a `cloudId` is refused. With no mesh at all the
    // answer is true.
    mayRename(): boolean {
      const {isCloudLogin, mesh} = view();
      if (isCloudLogin || !mesh?.cloudId) return true;
      say('EditingThisMeshNameNeedLoginFirst');
      return false;
    },

    /** Gives true when the dialog may close. */
    async putMeshName(mesh: MeshConfig, name: string): Promise<boolean> {
      // A locked mesh and an unchanged name both let the dialog close with nothing saved. This
      // stands before the name check, so keeping the old name brings no complaint.
      if (refusesEdits(mesh, view().isCloudLogin) || name === mesh.c_client_config.name) return true;
      if (isNameRefused(name)) return false;
      return renameMesh(context, mesh, name).then(
        () => true,
        (failure) => {
          // False keeps the dialog open, so the name can be corrected or tried again.
          tellUntold(failure);
          return false;
        },
      );
    },

    async selectMeshNetwork(meshSn: string): Promise<void> {
      // Choosing the network that is already open would otherwise put up the modal message and
      // switch for nothing.
      if (meshSn === view().mesh?.sn) return;
      say('UpdatingMeshSetting', {isModal: true});
      await switchMesh(context, meshSn);
    },

    /** `confirmed` is called when the user has said yes. */
    deleteMesh(confirmed: () => void) {
      const {mesh, isCloudLogin} = view();
      if (!mesh || refusesEdits(mesh, isCloudLogin)) return;
      if (!isCloudLogin && mesh.cloudId) return say('DeletingThisMeshNeedLoginFirst');
      // Only an empty network may go. One gateway and two lamps bring the message about the
      // gateway first, and the one about devices after it has gone.
      if (gatewaysOf(mesh).some(isNotInvalid)) return say('PleaseDeleteGatewayOfThisMeshFirst', {ms: TOLD_MS});
      if (nodesOf(mesh).some(isNotInvalid)) return say('PleaseDeleteDeviceOfThisMeshFirst', {ms: TOLD_MS});
      alerts.alert(t('Remind'), t('DeleteMeshAndAllDevicesInfo!'), [
        {text: t('Cancel'), style: 'cancel'},
        {
          text: t('Confirm'),
          // `mesh` is the one the question was about, even if another has been opened meanwhile.
          // The caller hears of the yes before the removal begins, not after it has succeeded.
          onPress: () => {
            confirmed();
            void remove(mesh);
          },
        },
      ]);
    },

    /** Unlocking is asked for: other phones may be at work in the same mesh. */
    switchNoEditable() {
      const {mesh, isCloudLogin} = view();
      const {cloudId, noEditable} = mesh ?? {};
      if (!cloudId || !careAboutNoEditable({mesh, isCloudLogin})) return;
      // Locking needs no question and happens at once; only the way back to editable goes through
      // the alert below.
      if (!noEditable) return actions.setMeshNoEditable({cloudId, noEditable: true});
      const why = t('ToAvoidChaosWhenMultiPhonesCloudUploadedMeshIsNotEditableByDefaultInLocalControl');
      alerts.alert(t('Remind'), `${why} ${t('StillSwitchToEditable')}`, [
        {text: t('Cancel'), style: 'cancel'},
        {text: t('Confirm'), onPress: () => actions.setMeshNoEditable({cloudId, noEditable: false})},
      ]);
    },
  };
}
