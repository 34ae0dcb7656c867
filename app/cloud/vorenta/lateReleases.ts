// Devices that have left while the server gave no answer: it learns of them later.

import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig} from '../../common/records';
import {isPrivate, listedMeshes} from '../../store/device/meshes';
import type {Actions} from '../actions';
import {requests} from './requests';

interface Surroundings {
  view(): {device: {ndata: readonly MeshConfig[]}; isCloudLogin: boolean};
  actions: Pick<Actions, 'clearAllUploadDeleteNodeIds'>;
}

const membersOf = (mesh: MeshConfig) => [...nodesOf(mesh), ...gatewaysOf(mesh)];

/** A network that was made without an account is uploaded as a whole, when the user wants that. */
const hasReleases = (mesh: MeshConfig) => !!mesh.uploadDeleteNodeIds?.length && !!mesh.cloudId && !isPrivate(mesh);

/** Rejects when the server does not take it now. */
export async function tellReleases({view, actions}: Surroundings): Promise<void> {
  const {device, isCloudLogin} = view();
  const meshes = isCloudLogin ? listedMeshes(device.ndata) : [];
  const late = meshes.filter(hasReleases);
  if (!late.length) return;
  const kept = new Set(meshes.flatMap(membersOf).map(({id}) => id));
  for (const mesh of late) {
    // Who has joined again may have the same id there; nobody knows while one is missing.
    if (membersOf(mesh).some(({id}) => id === undefined)) continue;
    const ids = mesh.uploadDeleteNodeIds ?? [];
    const back = ids.filter((id) => kept.has(id));
    if (back.length) actions.clearAllUploadDeleteNodeIds(back);
    const kindOf = (id: number) => mesh.uploadDeleteKinds?.[id] ?? 'light';
    const gone = ids.filter((id) => !kept.has(id));
    for (const nodeType of new Set(gone.map(kindOf))) {
      const offlineNodeIds = gone.filter((id) => kindOf(id) === nodeType);
      await requests.fetchDelNodes({networkId: mesh.cloudId, nodeType, offlineNodeIds});
      actions.clearAllUploadDeleteNodeIds(offlineNodeIds);
    }
  }
}
