// Members leave the mesh one after the other: each is told so, and is then forgotten here and on the server. One that does
// not answer stays a member and keeps its tick.

import {failureText} from '../../../cloud/vorenta';
import {getModelIdStringType, type NodeKind} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {holdRadio} from '../../../mesh/holdRadio';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {type ListContext, log} from '../list/context';

const TRIES = 3;
const REMOVING_MS = 5500;
const SERVER_MS = 9000;

/** Resets one node over the mesh. Rejects when it stays. */
export async function unclaimMeshNode(
  {view, actions, controller}: ListContext,
  {node, isCloudLogin = view().isCloudLogin}: {node: MeshNode; isCloudLogin?: boolean},
): Promise<void> {
  const {mesh, device} = view();
  const {meshModule, meshOnline} = device;
  if (!meshModule) throw new Error(t('NotConnect'));
  const deviceClientConfig = mesh?.c_client_config;
  await controller.unclaimMeshNode({node, actions, deviceClientConfig, meshModule, meshOnline, isCloudLogin});
}

/** Gives why the server still has them, or nothing. */
export async function removeFromServer(
  {view, controller}: ListContext,
  nodes: readonly MeshNode[],
  {nodeType, other}: {nodeType: NodeKind; other: string},
): Promise<string | undefined> {
  try {
    await controller.fetchDelNodes({networkId: view().mesh?.cloudId, nodeType, nodes, msTimeout: SERVER_MS});
    return undefined;
  } catch (failure) {
    return failureText(failure, {
      timeout: 'InquireDeviceOnServerTimeout',
      forbidden: 'InquireDeviceApiOnServerIsNotSupported',
      other,
    });
  }
}

async function release(context: ListContext, node: MeshNode): Promise<boolean> {
  const {view, controller} = context;
  const {meshModule} = view().device;
  const pause = () => sleepMs(meshModule?.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED ?? 0);
  for (let tries = 0; tries < TRIES; tries++) {
    if (config.canRestoreSno && meshModule) {
      await pause();
      controller.getRplInfo({meshModule, src: node.a});
    }
    await pause();
    say('Removing', {ms: REMOVING_MS});
    try {
      // Its id waits among the deletions to upload until the server has answered, whatever happens to the app.
      await unclaimMeshNode(context, {node, isCloudLogin: false});
      return true;
    } catch (failure) {
      log.warn(`${node.m} was not released:`, failure);
    }
  }
  return false;
}

/** Releases what is ticked. */
export async function removalRun(context: ListContext): Promise<void> {
  const {view, actions} = context;
  const {device, deviceUI} = view();
  const {meshModule: driver, connected, connectMeshAddress} = device;
  if (driver?.needRefreshMeshNodesClaimed && !deviceUI.meshClaimRefreshed) return say('MyDeviceClick');
  if (!connected && !driver?.hasOnlineStatusNotify) return say('NotConnect');

  const chosen = context.selected() as readonly MeshNode[];
  // Through it the phone reaches the others.
  const isLink = ({a}: MeshNode) => a === connectMeshAddress;
  const order = [...chosen.filter((node) => !isLink(node)), ...chosen.filter(isLink)];
  let removed = 0;
  let problem: {text: string; about: string} | undefined;
  await holdRadio({actions}, async () => {
    await sleepMs(2 * (driver?.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED ?? 0));
    for (const node of order) {
      context.run.set({macAddressProgress: node.m});
      if (!(await release(context, node))) {
        context.fail(node.m, t('RemoveFailed'));
        continue;
      }
      removed++;
      context.deselect(node.m);
      if (!view().isCloudLogin || node.id === undefined) continue;
      const request = {nodeType: getModelIdStringType({node}), other: 'DeleteDeviceOnServerFailed'};
      const text = await removeFromServer(context, [node], request);
      if (text) problem = {text, about: node.n};
      else actions.clearAllUploadDeleteNodeIds([node.id]);
    }
  });
  if (removed < order.length) return say(order.length > 1 ? 'SomeRemoveFail' : 'RemoveFailed');
  if (problem) say(problem.text, {isError: true, about: problem.about});
  else say('RemoveSuccessfully');
}
