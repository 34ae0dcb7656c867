import type {ClaimPayload} from '../../common/meshModule';
import {payload2Node} from '../../common/newNode';
import {getModelIdStringType} from '../../common/nodeKinds';
import type {MeshNode, UnclaimedNode} from '../../common/records';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {asRecord} from '../../store/device/input';
import {outcome} from '../../store/outcome';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import type {ClaimContext} from './context';

const log = LOG.extend('CLAIM');
const TOLD_MS = 5000;

/**
 * An address for the device with this MAC. It counts as given away from now on: the device may take it although its claim
 * fails or the app ends.
 */
export async function chooseAddress(
  {view, actions, controller}: ClaimContext,
  mac: string,
  elementCnt = 1,
): Promise<number> {
  const {mesh, nodesFetched, gateways, isCloudLogin, device} = view();
  const {meshModule} = device;
  const address = meshModule
    ? await controller.getNewMeshAddress({
        nodesFetched,
        gateways,
        phones: mesh?.phones,
        meshModule,
        maxAllocedAddr: mesh?.maxAllocedAddr,
        isCloudLogin,
        networkId: mesh?.cloudId,
        sns: [mac.replaceAll(':', '')],
        elementCnt,
      })
    : -1;
  if (address < 0) throw new Error(t('CanNotRequestNodeAddress'));
  actions.saveMisc({maxAllocedAddr: address + elementCnt - 1});
  return address;
}

/** The node's id on the server, if that tells it at once. */
export async function registerNode(
  {view, controller}: Pick<ClaimContext, 'view' | 'controller'>,
  node: MeshNode,
): Promise<number | undefined> {
  const nodeType = getModelIdStringType({node});
  const answer = await controller.fetchPostAddNodes({networkId: view().mesh?.cloudId, nodeType, nodes: [node]});
  return answer?.nodes?.[0]?.id;
}

export const registrationText = (
  failure: unknown,
  other: 'AddDeviceOnServerFailed' | 'AddDeviceOnServerFailedPleaseTryAgain',
): string => asRecord<{error: string}>(failure).error || t(other);

/** A node that cannot be released stays on record: its key exists nowhere else. */
async function takeBack({view, actions, controller}: ClaimContext, node: MeshNode): Promise<void> {
  const {isCloudLogin, mesh, device} = view();
  const {meshModule} = device;
  if (!meshModule) return;
  const request = {node, actions, deviceClientConfig: mesh?.c_client_config, meshModule, isCloudLogin};
  await controller
    .unclaimMeshNode(request)
    .catch((failure) => log.warn(`The node ${node.m} could not be released:`, failure));
}

/**
 * Takes a device in through the driver, and registers it under a login. It ends as a node that phone and server know, or
 * rejects with the text for the user.
 */
export async function claimDevice(
  context: ClaimContext,
  found: UnclaimedNode,
  {name, meshAddress}: {name: string; meshAddress: number},
): Promise<MeshNode> {
  const {view, actions} = context;
  const {m: macAddress, t: type, p: particular} = found;
  const payload = await outcome<Parameters<typeof actions.claimMeshNode>[0], Partial<ClaimPayload>>(
    actions.claimMeshNode,
    {
      module: view().device.meshModule,
      node: {name, macAddress, sn: macAddress.replaceAll(':', ''), meshAddress, type, particular},
      isToClaim: true,
    },
  );
  const node = payload2Node({
    shortAddressHexAsName: config.shortAddressHexAsName,
    payload,
    data: {...found, n: name, a: meshAddress},
  });
  if (!view().isCloudLogin) return node;
  try {
    const id = await registerNode(context, node);
    if (id === undefined) return node;
    actions.saveMeshNode({...node, id});
    return {...node, id};
  } catch (failure) {
    const text = registrationText(failure, 'AddDeviceOnServerFailed');
    say(text, {isError: true, ms: TOLD_MS});
    await takeBack(context, node);
    throw new Error(text);
  }
}
