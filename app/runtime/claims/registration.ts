import {VorentaController} from '../../cloud/vorenta';
import {networkKey} from '../../common/networkKey';
import {getModelIdStringType} from '../../common/nodeKinds';
import type {MeshConfig, MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import {serverFailure} from '../../store/serverFailure';
import {LOG} from '../../utils/log';
import {Reason} from '../../utils/reason';
import type {ClaimContext} from './context';

const log = LOG.extend('CLAIM');

/**
 * What the server has taken since the app has started, by network and MAC: its answer need not name the node, whose record
 * then lacks its id for a while.
 */
const taken = new WeakMap<ClaimContext['actions'], Set<string>>();
const keyOf = (mesh: MeshConfig | undefined, {m}: MeshNode) => `${mesh?.cloudId} ${m}`;

function takenBy({actions}: Pick<ClaimContext, 'actions'>): Set<string> {
  const keys = taken.get(actions) ?? new Set();
  taken.set(actions, keys);
  return keys;
}

export const isRegistered = (context: Pick<ClaimContext, 'actions'>, mesh: MeshConfig, node: MeshNode): boolean =>
  node.id !== undefined || takenBy(context).has(keyOf(mesh, node));

/** Rejects when the server takes none of them. */
export async function register(
  {actions}: Pick<ClaimContext, 'actions'>,
  mesh: MeshConfig | undefined,
  nodes: readonly MeshNode[],
) {
  const keys = takenBy({actions});
  for (const node of nodes) keys.delete(keyOf(mesh, node));
  const nodeType = getModelIdStringType({node: nodes[0]});
  const answer = await VorentaController.fetchPostAddNodes({networkId: mesh?.cloudId, nodeType, nodes});
  for (const node of nodes) keys.add(keyOf(mesh, node));
  return nodes.map((_, place) => answer?.nodes?.[place]?.id);
}

/** Gives whether it has left. One that has not stays on record: its key exists nowhere else. */
export async function release({view, actions}: ClaimContext, node: MeshNode, mesh?: MeshConfig): Promise<boolean> {
  const {isCloudLogin, device} = view();
  const {meshModule} = device;
  if (!meshModule) return false;
  const request = {node, actions, deviceClientConfig: mesh?.c_client_config, meshModule, isCloudLogin};
  try {
    await VorentaController.unclaimMeshNode(request);
    return true;
  } catch (failure) {
    log.warn(`The node ${node.m} could not be released:`, failure);
    return false;
  }
}

/**
 * Tells the server of a node that has joined `mesh` and is on record. Gives the node with its id there, if that is told at once.
 * A node that the server refuses is released again; `refused` hears why before that, and the caller after it. `otherwise`: what
 * helps when it does not leave.
 */
export async function registerNode(
  context: ClaimContext,
  node: MeshNode,
  mesh: MeshConfig | undefined,
  otherwise: 'AddDeviceOnServerFailed' | 'AddDeviceOnServerFailedPleaseTryAgain',
  refused: (text: string) => void,
): Promise<MeshNode> {
  const {actions} = context;
  try {
    const [id] = await register(context, mesh, [node]);
    if (id === undefined) return node;
    actions.saveMeshNode({...node, id, network: mesh && networkKey(mesh)});
    return {...node, id};
  } catch (failure) {
    const {error, status} = serverFailure(failure);
    const why = error || (status === 403 && t('LoginExpiredPleaseLoginAgain'));
    const text = why || t('AddDeviceOnServerFailedPleaseTryAgain');
    log.warn(`fetchPostAddNodes ${text}`);
    refused(text);
    // It can be claimed at once when it has left.
    const hasLeft = await release(context, node, mesh);
    throw new Reason(hasLeft ? text : why || t(otherwise));
  }
}
