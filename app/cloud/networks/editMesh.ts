// A network is renamed or deleted, on the server first where that knows it.

import type {MeshConfig} from '../../common/records';
import {cloudFlags} from '../../store/cloudFlags';
import {unsureDeletions} from '../../store/device/unsureDeletions';
import {outcome} from '../../store/outcome';
import {isUnanswered, isUnknownThere} from '../../store/serverFailure';
import type {NetworkContext} from './context';
import {askOfNetwork, completeOpenMesh} from './openMesh';

/** Rejects when the server refuses, which the store tells the user. */
export async function renameMesh(context: NetworkContext, mesh: MeshConfig, name: string): Promise<void> {
  const {getState, actions} = context;
  const {cloudId, id: meshId, sn: meshSn} = mesh;
  if (cloudId && cloudFlags(getState()).isCloudLogin) {
    await askOfNetwork(context, outcome(actions.putMeshName, {cloudId, name}));
  } else await outcome(actions.saveMeshConfig, {meshId, meshSn, meshConfig: {name}, notReplaceMeshSetting: true});
}

/** Rejects when the network stays. */
export async function removeMesh(context: NetworkContext, mesh: MeshConfig): Promise<void> {
  const {getState, actions} = context;
  // The phone keeps its last mesh, so the server must keep it too.
  if (getState().device.ndata.length < 2) throw new Error('The last mesh stays.');
  const remove = (cloudId?: number) => outcome(actions.delMeshConfig, {mesh: {...mesh, cloudId}});
  await remove(cloudFlags(getState()).isCloudLogin ? mesh.cloudId : undefined).catch((failure) => {
    if (isUnanswered(failure)) unsureDeletions.add(mesh);
    // The answer to an earlier press was lost, or another phone was faster.
    if (!isUnknownThere(failure)) throw failure;
    return remove();
  });
  // Another one has taken the place of an open one.
  void completeOpenMesh(context);
}

/** Every stored mesh counts, whatever server or login it belongs to. */
export const isNameTaken = ({getState}: Pick<NetworkContext, 'getState'>, name: string): boolean =>
  getState().device.ndata.some(
    ({c_client_config, uploadDeletion}) => !uploadDeletion && c_client_config?.name === name,
  );
