// Devices leave their network: over the mesh by a reset, on the server, and in the records of the phone. Whatever fails,
// a device that may still be in the network keeps its record and key, unless the user wants it gone all the same.

import {toMeshModuleDevice} from '../../common/driverDevices';
import type {MeshModule} from '../../common/meshModule';
import {checkNodeIsGateway, getModelIdStringType} from '../../common/nodeKinds';
import type {ClientConfig, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import {claimTimes} from '../../mesh/claimTimes';
import {NeedsRestart, NotHeard} from '../../mesh/driverFailure';
import {whileLeaving} from '../../mesh/holdRadio';
import {ordersOf} from '../../mesh/orders';
import {uptime} from '../../platform/uptime';
import type {Fate} from '../../store/device/removals';
import type {MeshNodeOnline} from '../../store/device/state';
import {outcome} from '../../store/outcome';
import {failureText, isUnanswered} from '../../store/serverFailure';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import {sleepMs} from '../../utils/timing';
import type {Actions} from '../actions';
import {getRplInfo} from './replayProtection';
import {requests} from './requests';
import {goesByCloud, type Road, untilLinked} from './roadChoice';

const TRIES = 3;
/** A driver that has taken longer has tried often enough by itself. */
const PATIENCE_MS = 7000;
/** for whatever the user may have to do */
const READ_MS = 5000;
/** Its end takes the place of the text that says it is under way. */
const LONGEST_MS = claimTimes.driver + claimTimes.release;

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

/** Resets the node over the mesh and forgets it. Rejects when it stays; the driver alone says when that is certain. */
export async function unclaimMeshNode(request: Release & {node: MeshNode}): Promise<void> {
  const {node, actions, deviceClientConfig, meshModule, meshOnline = [], isCloudLogin, isAlwaysResolve} = request;
  // Nobody listens where it would be told: it never joined, or has left already.
  if (!node.a) return void actions.forceDelMeshNode(node, isCloudLogin);
  const isOnline = meshOnline.some((entry) => entry.isOnline && entry.macAddress === node.m);
  if (meshModule.hasOnlineStatusNotify && !meshModule.canConfigEvenDisconnected && !isOnline) {
    LOG.extend('UTILS').warn('unclaimMeshNode offline');
    if (!isAlwaysResolve) throw new Error('unclaimMeshNode offline');
  }
  const {user_mesh_name, user_mesh_pwd, agent_mesh_name, agent_mesh_pwd} = deviceClientConfig ?? {};
  const {n: name, m: macAddress, id, a: meshAddress, k: dhmKey, t: type} = node;
  await outcome(actions.unclaimMeshNode, {
    module: meshModule,
    node: {name, macAddress, id, meshAddress, dhmKey, type},
    cfg: {oldName: user_mesh_name, oldPwd: user_mesh_pwd, newName: agent_mesh_name, newPwd: agent_mesh_pwd},
    isToClaim: false,
    isCloudLogin,
  });
}

interface RemovalOfOne extends Release, Road {
  /** id of the network on the server */
  meshCloudId?: number;
  /** valid nodes of the network */
  nodesFetched?: readonly MeshNode[];
  /** What the server knows may leave without a login; it is told of that at the next one. */
  mayTellLater?: boolean;
  /** The network has been closed meanwhile: one that has not answered keeps its record. */
  isOver?(): boolean;
  preOneDel?(node: MeshNode): void;
}

interface Removal extends RemovalOfOne {
  nodes: readonly MeshNode[];
  /** the node that links the phone to the others */
  connectMeshAddress?: number;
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
      other: isUnanswered(failure) ? 'NetworkLinkError' : 'DeleteDeviceOnServerFailed',
    });
  }
}

/** Takes away the record of a node that may still be a member. */
export async function forgetNode(
  {actions, meshModule}: {actions: Actions; meshModule?: MeshModule},
  node: MeshNode,
  {isToLeave, isCloudLogin}: Record<'isToLeave' | 'isCloudLogin', boolean>,
): Promise<void> {
  if (node.a && node.k)
    await meshModule
      ?.keepKey?.({node: toMeshModuleDevice(node), isToLeave})
      .catch((failure) => LOG.extend('UTILS').warn(`The key of @${node.a} is not kept:`, failure));
  actions.forceDelMeshNode(node, isCloudLogin);
}

/** Devices that the user was asked to switch off and on, as they had not left. */
const advised = new WeakMap<Actions, Set<string>>();

/** Whether he has read that before. */
function hasReadAdvice({actions}: RemovalOfOne, {m}: MeshNode): boolean {
  const macs = advised.get(actions) ?? new Set();
  advised.set(actions, macs);
  const isSecond = macs.delete(m);
  if (!isSecond) macs.add(m);
  return isSecond;
}

/** The user wants it gone although it does not answer. */
async function forget(
  request: RemovalOfOne,
  node: MeshNode,
  problem: TextKey = 'DeletedThoughTheDeviceDidNotAnswer',
): Promise<Fate> {
  if (request.isOver?.()) return {isGone: false};
  await forgetNode(request, node, {isToLeave: true, isCloudLogin: false});
  // One without an address never joined.
  return {isGone: true, problem: node.a ? t(problem) : undefined};
}

/**
 * The phone has forgotten the node when it is gone. Its id on the server then waits among the deletions to upload, whatever
 * happens next.
 */
async function removeOverMesh(request: RemovalOfOne, node: MeshNode): Promise<Fate> {
  const {connected, isAlwaysResolve, meshModule, preOneDel, isOver} = request;
  const pause = () => sleepMs(meshModule.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
  const until = uptime() + PATIENCE_MS;
  for (let tries = 0; tries < TRIES && (!tries || uptime() < until) && !isOver?.(); tries++) {
    preOneDel?.(node);
    if (config.canRestoreSno) {
      await pause();
      getRplInfo({meshModule, src: node.a});
    }
    await pause();
    if (isAlwaysResolve && !connected) break;
    try {
      await unclaimMeshNode({...request, node, isCloudLogin: false});
      return {isGone: true};
    } catch (failure) {
      LOG.extend('UTILS').warn(`@${node.a} was not reset:`, failure);
      // It is there and answers. One that stays all the same can be claimed again with its key, which the phone keeps.
      if (failure instanceof NeedsRestart)
        return hasReadAdvice(request, node)
          ? forget(request, node, 'DeletedThoughTheDeviceHasNotLeft')
          : {isGone: false, problem: failure.message, needsHand: true};
      if (!(failure instanceof NotHeard)) continue;
      if (isAlwaysResolve) break;
      return {isGone: false, problem: failure.message};
    }
  }
  return isAlwaysResolve ? forget(request, node) : {isGone: false};
}

async function remove(request: RemovalOfOne, node: MeshNode): Promise<Fate> {
  const {actions, isCloudLogin, mayTellLater, meshCloudId, meshOnline} = request;
  if (!isCloudLogin && !mayTellLater && ((meshCloudId && node.id) || checkNodeIsGateway({node}))) {
    return {isGone: false, problem: t('DeletingThisDeviceNeedLoginFirst')};
  }
  if (goesByCloud(request, node)) {
    const problem = await removeFromServer(meshCloudId, [node]);
    if (problem) return {isGone: false, problem};
    // The gateway may not have reached it.
    await forgetNode(request, node, {isToLeave: true, isCloudLogin: true});
    const isSilent = meshOnline?.some((entry) => entry.macAddress === node.m && !entry.isOnline);
    return {isGone: true, problem: isSilent ? t('DeletedThoughTheDeviceDidNotAnswer') : undefined};
  }
  // Should the phone lose its link meanwhile, it looks for the next one after that.
  const endTurn = ordersOf(request.meshModule).awaitTurn();
  const fate = await removeOverMesh(request, node).finally(endTurn);
  if (fate.isGone) ordersOf(request.meshModule).left(node.a);
  if (!fate.isGone || !isCloudLogin || !node.id) return fate;
  const problem = await removeFromServer(meshCloudId, [node]);
  if (!problem) actions.clearAllUploadDeleteNodeIds([node.id]);
  return {isGone: true, problem: problem ?? fate.problem};
}

/** Whoever insists waits for a link as well, as long as there may soon be one: without it no device would be asked. */
function mayReach(request: Removal): Promise<boolean> | boolean {
  const {connected, isAlwaysResolve, meshModule, nodes} = request;
  if (connected || !isAlwaysResolve || nodes.every((node) => goesByCloud(request, node))) return !!connected;
  return ordersOf(meshModule).untilLinked();
}

/** The phone looks anew for its way into the network. */
function followGateways({meshModule, nodesFetched}: RemovalOfOne, nodes: readonly MeshNode[]): void {
  if (nodesFetched?.length && nodes.some((node) => checkNodeIsGateway({node}))) meshModule.idleMode({disconnect: true});
}

/** For whoever tells the user himself how it ended. */
export async function removeOne(request: RemovalOfOne, node: MeshNode): Promise<Fate> {
  const fate = await remove(request, node);
  followGateways(request, [node]);
  return fate;
}

/** `stays`: until the user has read it. */
export function tellEnd(
  {asked, removed, stays, about}: {asked: number; removed: number; stays: boolean; about?: string},
  problems: string,
): void {
  if (removed < asked && asked > 1) say('SomeRemoveFail', {more: problems, isError: !!problems, stays});
  else if (problems) say(problems, {isError: true, ms: READ_MS, stays, about});
  else say(removed === asked ? 'RemoveSuccessfully' : 'RemoveFailed', {about});
}

/** One node after the other; gives those that are gone. */
export async function delMeshNodes(request: Removal): Promise<MeshNode[]> {
  const {nodes, actions, connected, connectMeshAddress, isCloudCtrl, isAlwaysResolve, meshModule} = request;
  const needsLink = !isAlwaysResolve && !connected && !meshModule?.hasOnlineStatusNotify;
  if (needsLink && !(await untilLinked(request))) return [];
  const isLink = ({a}: MeshNode) => a === connectMeshAddress;
  const removed: MeshNode[] = [];
  const problems = new Set<string>();
  let isHandNeeded = false;
  // The lamps that stay go on to be switched.
  await whileLeaving({actions, holdsNetwork: 'Removing'}, async (isStopped) => {
    say('Removing', {ms: LONGEST_MS});
    const reachable = {...request, connected: await mayReach(request)};
    if (!isCloudCtrl && !isAlwaysResolve) await sleepMs(2 * meshModule.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
    for (const node of [...nodes.filter((each) => !isLink(each)), ...nodes.filter(isLink)]) {
      if (isStopped()) break;
      const {isGone, problem, needsHand} = await remove(reachable, node);
      isHandNeeded ||= !!needsHand;
      if (problem) problems.add(problem);
      if (isGone) {
        removed.push(node);
        request.postOneDel?.(node);
      } else request.notDeleted?.(node, problem ?? t('RemoveFailed'));
    }
    if (removed.length === nodes.length) request.postAllDel?.();
  });
  followGateways(request, nodes);
  const about = nodes.length === 1 ? nodes[0].n : undefined;
  tellEnd({asked: nodes.length, removed: removed.length, stays: isHandNeeded, about}, [...problems].join('\n'));
  return removed;
}
