import {VorentaController} from '../../../cloud/vorenta';
import {asRecord} from '../../../store/device/input';
import {outcome} from '../../../store/outcome';
import {serverFailure} from '../../../store/serverFailure';
import {string2HexString} from '../../../utils/hex';
import {say} from '../../../utils/say';
import {readNetworks} from '../shared/serverReads';
import {uploadDevices} from './devices';
import {PATIENCE, type UploadRun} from './run';

/** Known reasons, by the key of their text. */
function reasonOf(failure: unknown) {
  const {isTimeout, status} = serverFailure(failure);
  if (isTimeout) return 'CreateMeshRequestOnServerTimeout';
  return status === 403 ? 'LoginExpiredPleaseLoginAgain' : undefined;
}

/** It would answer the same again. */
function isRefusal(failure: unknown): boolean {
  const {error, status = 0} = asRecord<{error: string; status: number}>(failure);
  return !!error || (status >= 400 && status < 500);
}

/** Makes a network on the server of each mesh that it does not have yet. False when the server cannot be asked. */
export async function uploadNetworks(run: UploadRun): Promise<boolean> {
  // An earlier upload may have made some whose answers were lost.
  const read = () =>
    readNetworks(run.actions, run.isUnasked).then(
      () => true,
      () => false,
    );
  if (!(await read())) return false;

  const missing = run.newNetworks();
  for (const {c_client_config: mesh} of missing) {
    if (run.isOver()) break;
    run.show(`MESH: ${mesh.name}`);
    const keys = {appKey: string2HexString(mesh.user_mesh_name), netKey: string2HexString(mesh.user_mesh_pwd)};
    try {
      const made = await VorentaController.fetchPostCreateMesh({name: mesh.name, ...keys, ...PATIENCE});
      const {appKey, netKey} = asRecord<typeof made>(made);
      // The lamps would not hear a network with other keys.
      if (appKey !== keys.appKey || netKey !== keys.netKey) {
        run.actions.refuseUpload(keys.netKey);
        run.failed({}, `Other keys for the mesh ${mesh.name}`);
      }
    } catch (failure) {
      const reason = reasonOf(failure);
      if (reason && !run.isUnasked) say(reason, {isError: true, ms: 3000});
      if (isRefusal(failure)) run.actions.refuseUpload(keys.netKey);
      run.failed(failure, 'fetchPostCreateMesh', `CreateMesh ${mesh.name}`);
    }
  }
  return !missing.length || run.isOver() || read();
}

/** The server deletes networks without devices alone. */
export async function uploadDeletions(run: UploadRun): Promise<void> {
  for (const {cloudId, ...mesh} of run.deletedNetworks()) {
    if (!cloudId || run.isOver()) continue;
    try {
      await uploadDevices(run, {...mesh, cloudId});
      await outcome(run.actions.delMeshConfig, {mesh: {...mesh, cloudId}});
    } catch (failure) {
      const {name} = mesh.c_client_config;
      run.failed(failure, `The server still has the network ${name}:`, `DeleteMesh ${name}`);
    }
  }
}
