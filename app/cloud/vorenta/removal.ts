// Devices leave their network: over the mesh by a reset, on the server, and in the records of the phone. Whatever fails,
// a device that may still be in the network keeps its record and key, unless the user wants it gone all the same.

import type {MeshModule} from '../../common/meshModule';
import {checkNodeIsGateway, getModelIdStringType} from '../../common/nodeKinds';
import type {ClientConfig, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {holdRadio} from '../../mesh/holdRadio';
import type {MeshNodeOnline} from '../../store/device/state';
import {outcome} from '../../store/outcome';
import {failureText} from '../../store/serverFailure';
import {LOG} from '../../utils/log';
import {Questions} from '../../utils/questions';
import {say} from '../../utils/say';
import {sleepMs} from '../../utils/timing';
import type {Actions} from '../actions';
import {getRplInfo} from './replayProtection';
import {requests} from './requests';
import {goesByCloud, type Road, untilLinked} from './roadChoice';

const RESET_MS = 7000;
const SERVER_MS = 9000;
const TRIES = 3;

interface Release {
  actions: Actions;
  deviceClientConfig?: Partial<ClientConfig>;
  meshModule: MeshModule;
  meshOnline?: readonly MeshNodeOnline[];
  /** false: the server has yet to learn that the node is gone */
  isCloudLogin?: boolean;
  /** takes the record away even if the device does not answer */
  isAlwaysResolve?: boolean;
}

interface ReleasedNode {
  node: MeshNode;
  msTimeout?: number;
}

const questions = new Questions();

function reset({node, actions, deviceClientConfig, meshModule, msTimeout, isCloudLogin}: Release & ReleasedNode) {
  const {user_mesh_name, user_mesh_pwd, agent_mesh_name, agent_mesh_pwd} = deviceClientConfig ?? {};
  const device = {
    name: node.n,
    macAddress: node.m,
    id: node.id,
    meshAddress: node.a || meshModule.MESH_ADDRESS_MAX,
    dhmKey: node.k,
    type: node.t,
  };
  const cfg = {oldName: user_mesh_name, oldPwd: user_mesh_pwd, newName: agent_mesh_name, newPwd: agent_mesh_pwd};
  const request = {module: meshModule, node: device, cfg, isToClaim: false, isCloudLogin};
  return questions.ask({
    timeoutMs: msTimeout,
    timeoutText: 'unclaimMeshNode time out',
    send: ({answer, fail}) => void outcome(actions.unclaimMeshNode, request).then(answer, fail),
  });
}

/** Resets the node over the mesh and forgets it. Rejects when it stays. */
export async function unclaimMeshNode(request: Release & ReleasedNode): Promise<void> {
  const {node, actions, meshModule, meshOnline = [], isCloudLogin, isAlwaysResolve} = request;
  // Nobody listens where it would be told: it never joined, or has left already.
  if (!node.a) return void actions.forceDelMeshNode(node, isCloudLogin);
  try {
    const isOnline = meshOnline.some((entry) => entry.isOnline && entry.macAddress === node.m);
    if (meshModule.hasOnlineStatusNotify && !meshModule.canConfigEvenDisconnected && !isOnline) {
      LOG.extend('UTILS').warn('unclaimMeshNode offline');
      if (!isAlwaysResolve) throw new Error('unclaimMeshNode offline');
    }
    await reset({msTimeout: RESET_MS, ...request});
  } catch (failure) {
    if (!isAlwaysResolve) throw failure;
    actions.forceDelMeshNode(node, isCloudLogin);
  }
}

interface Removal extends Release, Road {
  nodes: readonly MeshNode[];
  /** the node that links the phone to the others */
  connectMeshAddress?: number;
  /** id of the network on the server */
  meshCloudId?: number;
  /** valid nodes of the network */
  nodesFetched?: readonly MeshNode[];
  /** What the server knows may leave without a login; it is told of that at the next one. */
  mayTellLater?: boolean;
  /** the user may go on meanwhile */
  isInBackground?: boolean;
  preOneDel?(node: MeshNode): void;
  postOneDel?(node: MeshNode): void;
  postAllDel?(): void;
  /** `why` it stays */
  notDeleted?(node: MeshNode, why: string): void;
}

/** Gives why the server still has them, or nothing. */
export async function removeFromServer(
  networkId: number | undefined,
  nodes: readonly MeshNode[],
  nodeType = getModelIdStringType({node: nodes[0]}),
): Promise<string | undefined> {
  try {
    await requests.fetchDelNodes({networkId, nodeType, nodes});
    return undefined;
  } catch (failure) {
    return failureText(failure, {
      timeout: 'InquireDeviceOnServerTimeout',
      forbidden: 'InquireDeviceApiOnServerIsNotSupported',
      other: `${nodes.map(({n}) => n).join(', ')}: ${t('DeleteDeviceOnServerFailed')}`,
    });
  }
}

/**
 * Tells whether the phone has forgotten the node. Its id on the server then waits among the deletions to upload, whatever
 * happens next.
 */
async function removeOverMesh(request: Removal, node: MeshNode): Promise<boolean> {
  const {actions, connected, isAlwaysResolve, isInBackground, meshModule, preOneDel} = request;
  const pause = () => sleepMs(meshModule.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
  for (let triesLeft = TRIES - 1; triesLeft >= 0; triesLeft--) {
    say('Removing', {isModal: !isInBackground, ms: RESET_MS});
    preOneDel?.(node);
    if (config.canRestoreSno) {
      await pause();
      getRplInfo({meshModule, src: node.a});
    }
    await pause();
    if (isAlwaysResolve && !connected) {
      actions.forceDelMeshNode(node, false);
      return true;
    }
    try {
      await unclaimMeshNode({...request, node, isCloudLogin: false, isAlwaysResolve: isAlwaysResolve && !triesLeft});
      return true;
    } catch (failure) {
      LOG.extend('UTILS').warn(`@${node.a} was not reset:`, failure);
    }
  }
  return false;
}

/** `problem`: what the user should know, although the node may be gone. */
async function remove(request: Removal, node: MeshNode): Promise<{isGone: boolean; problem?: string}> {
  const {actions, isCloudLogin, mayTellLater, meshCloudId} = request;
  if (!isCloudLogin && !mayTellLater && ((meshCloudId && node.id) || checkNodeIsGateway({node}))) {
    return {isGone: false, problem: t('DeletingThisDeviceNeedLoginFirst')};
  }
  if (goesByCloud(request, node)) {
    say('Removing', {isModal: !request.isInBackground, ms: SERVER_MS});
    const problem = await removeFromServer(meshCloudId, [node]);
    if (!problem) actions.forceDelMeshNode(node);
    return {isGone: !problem, problem};
  }
  if (!(await removeOverMesh(request, node))) return {isGone: false};
  if (!isCloudLogin || !node.id) return {isGone: true};
  const problem = await removeFromServer(meshCloudId, [node]);
  if (!problem) actions.clearAllUploadDeleteNodeIds([node.id]);
  return {isGone: true, problem};
}

function tellEnd(asked: number, removed: number, problems: string): void {
  if (removed < asked && asked > 1) say('SomeRemoveFail', {more: problems, isError: !!problems});
  else if (problems) say(problems, {isError: true});
  else say(removed === asked ? 'RemoveSuccessfully' : 'RemoveFailed');
}

/** One node after the other; gives those that are gone. */
export async function delMeshNodes(request: Removal): Promise<MeshNode[]> {
  const {nodes, actions, connected, connectMeshAddress, isCloudCtrl, isAlwaysResolve, meshModule} = request;
  const needsLink = !isAlwaysResolve && !connected && !meshModule?.hasOnlineStatusNotify;
  if (needsLink && !(await untilLinked(request))) return [];
  const isLink = ({a}: MeshNode) => a === connectMeshAddress;
  const removed: MeshNode[] = [];
  const problems = new Set<string>();
  await holdRadio({actions}, async () => {
    if (!isCloudCtrl && !isAlwaysResolve) await sleepMs(2 * meshModule.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
    for (const node of [...nodes.filter((each) => !isLink(each)), ...nodes.filter(isLink)]) {
      const {isGone, problem} = await remove(request, node);
      if (problem) problems.add(problem);
      if (isGone) {
        removed.push(node);
        request.postOneDel?.(node);
      } else request.notDeleted?.(node, problem ?? t('RemoveFailed'));
    }
    if (removed.length === nodes.length) request.postAllDel?.();
  });
  const hasGateway = nodes.some((node) => checkNodeIsGateway({node}));
  if (hasGateway && request.nodesFetched?.length) meshModule.idleMode({disconnect: true});
  tellEnd(nodes.length, removed.length, [...problems].join('\n'));
  return removed;
}
