// Devices that have left while the server gave no answer: it learns of them later.

import type {NetworkDetail} from '../../common/cloudRecords';
import type {MeshConfig} from '../../common/records';
import {asRecord} from '../../store/device/input';
import {isPrivate, listedMeshes} from '../../store/device/meshes';
import {goneIn, removedIn} from '../../store/device/removedDevices';
import type {Actions} from '../actions';
import {deviceService} from '../services/deviceService';
import {requests} from './requests';

interface Surroundings {
  view(): {device: {ndata: readonly MeshConfig[]}; isCloudLogin: boolean};
  actions: Pick<Actions, 'clearAllUploadDeleteNodeIds'>;
}

/** A network that was made without an account is uploaded as a whole, when the user wants that. */
const hasReleases = (mesh: MeshConfig) => !!mesh.uploadDeleteNodeIds?.length && !!mesh.cloudId && !isPrivate(mesh);

/**
 * Rejects when the server cannot be told now. First the app reads which devices the server still has: another phone may have
 * claimed a removed device anew, which must keep its place in the network.
 */
export async function tellReleases({view, actions}: Surroundings): Promise<void> {
  const late = () => (view().isCloudLogin ? listedMeshes(view().device.ndata).filter(hasReleases) : []);
  for (const {cloudId} of late()) {
    const {data} = await deviceService.getDevConfig(cloudId);
    const detail = asRecord<NetworkDetail>(data);
    const mesh = late().find((each) => each.cloudId === cloudId);
    if (!mesh) continue;
    const gone = goneIn(detail, mesh);
    if (gone.length) actions.clearAllUploadDeleteNodeIds(gone);
    const left = removedIn(detail, mesh);
    for (const nodeType of new Set(left.map(({kind}) => kind))) {
      const offlineNodeIds = left.flatMap(({kind, device: {id}}) => (kind === nodeType && id ? id : []));
      await requests.fetchDelNodes({networkId: cloudId, nodeType, offlineNodeIds});
      actions.clearAllUploadDeleteNodeIds(offlineNodeIds);
    }
  }
}
