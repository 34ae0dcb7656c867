// Brings to the account's server what was made on the phone without it. Each step begins with what the server has, and
// nothing leaves the queues before the server has it: so an upload may end anywhere, and the next one does the rest.

import {isPrivate} from '../../../store/device/meshes';
import {uploadDevices} from './devices';
import {uploadGroups} from './groups';
import {uploadNames} from './names';
import {uploadDeletions, uploadNetworks} from './networks';
import {createRun, type UploadContext, type UploadEnding} from './run';

export {isUploadWaiting} from './waiting';

/** Tells the user and the log what has failed. */
export async function uploadData(context: UploadContext): Promise<UploadEnding> {
  const run = createRun(context);
  if (!(await uploadNetworks(run))) return 'gone';
  await uploadDeletions(run);
  for (const {cloudId, ...mesh} of run.meshes().filter(isPrivate)) {
    if (!cloudId || run.isOver()) continue;
    try {
      if (!(await uploadDevices(run, {...mesh, cloudId}))) return 'told';
    } catch (failure) {
      run.failed(failure, `The devices of ${mesh.c_client_config.name} were not uploaded:`);
    }
  }
  await uploadNames(run);
  await uploadGroups(run).catch((failure) => run.failed(failure, 'The groups were not uploaded:'));
  return run.ending();
}
