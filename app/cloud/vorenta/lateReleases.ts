// Devices that have left while the server gave no answer: it learns of them later.

import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig} from '../../common/records';
import {isPrivate} from '../../store/device/meshes';
import {LOG} from '../../utils/log';
import type {Actions} from '../actions';
import {requests} from './requests';

interface Surroundings {
  view(): {mesh?: MeshConfig; isCloudLogin: boolean};
  actions: Pick<Actions, 'clearAllUploadDeleteNodeIds'>;
}

/** A network that was made without an account is uploaded as a whole, when the user wants that. */
export async function tellReleases({view, actions}: Surroundings): Promise<void> {
  const {mesh, isCloudLogin} = view();
  if (!mesh?.uploadDeleteNodeIds?.length || !isCloudLogin || !mesh.cloudId || isPrivate(mesh)) return;
  const members = [...nodesOf(mesh), ...gatewaysOf(mesh)];
  // Who has joined again may have the same id there; nobody knows while one is missing.
  if (members.some(({id}) => id === undefined)) return;
  const kept = new Set(members.map(({id}) => id));
  const ids = mesh.uploadDeleteNodeIds;
  const back = ids.filter((id) => kept.has(id));
  if (back.length) actions.clearAllUploadDeleteNodeIds(back);
  const kindOf = (id: number) => mesh.uploadDeleteKinds?.[id] ?? 'light';
  const gone = ids.filter((id) => !kept.has(id));
  for (const nodeType of new Set(gone.map(kindOf))) {
    const offlineNodeIds = gone.filter((id) => kindOf(id) === nodeType);
    try {
      await requests.fetchDelNodes({networkId: mesh.cloudId, nodeType, offlineNodeIds});
      actions.clearAllUploadDeleteNodeIds(offlineNodeIds);
    } catch (failure) {
      LOG.extend('UTILS').warn(
        `${offlineNodeIds.length} devices that have left are still known to the server:`,
        failure,
      );
    }
  }
}
