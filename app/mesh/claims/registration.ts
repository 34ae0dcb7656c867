import {getModelIdStringType} from '../../common/nodeKinds';
import type {MeshConfig, MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import {asRecord} from '../../store/device/input';
import {LOG} from '../../utils/log';
import type {ClaimContext} from './context';

const log = LOG.extend('CLAIM');

/** A node that cannot be released stays on record: its key exists nowhere else. */
async function release({view, actions, controller}: ClaimContext, node: MeshNode, mesh?: MeshConfig): Promise<void> {
  const {isCloudLogin, device} = view();
  const {meshModule} = device;
  if (!meshModule) return;
  const request = {node, actions, deviceClientConfig: mesh?.c_client_config, meshModule, isCloudLogin};
  await controller
    .unclaimMeshNode(request)
    .catch((failure) => log.warn(`The node ${node.m} could not be released:`, failure));
}

/**
 * Tells the server of a node that has joined `mesh` and is on record. Gives the node with its id there, if that is told at once.
 * A node that the server refuses is released again; `refused` hears why before that, and the caller after it.
 */
export async function registerNode(
  context: ClaimContext,
  node: MeshNode,
  mesh: MeshConfig | undefined,
  otherwise: 'AddDeviceOnServerFailed' | 'AddDeviceOnServerFailedPleaseTryAgain',
  refused: (text: string) => void,
): Promise<MeshNode> {
  const {actions, controller} = context;
  const nodeType = getModelIdStringType({node});
  try {
    const answer = await controller.fetchPostAddNodes({networkId: mesh?.cloudId, nodeType, nodes: [node]});
    const id = answer?.nodes?.[0]?.id;
    if (id === undefined) return node;
    actions.saveMeshNode({...node, id, meshSn: mesh?.sn});
    return {...node, id};
  } catch (failure) {
    const text = asRecord<{error: string}>(failure).error || t(otherwise);
    log.warn(`fetchPostAddNodes ${text}`);
    refused(text);
    await release(context, node, mesh);
    throw new Error(text);
  }
}
