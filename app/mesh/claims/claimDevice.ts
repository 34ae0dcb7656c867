import type {ClaimPayload} from '../../common/meshModule';
import {payload2Node} from '../../common/newNode';
import type {MeshNode, UnclaimedNode} from '../../common/records';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {outcome} from '../../store/outcome';
import {say} from '../../utils/say';
import type {ClaimContext} from './context';
import {registerNode} from './registration';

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
  return registerNode(context, node, 'AddDeviceOnServerFailed', (text) => say(text, {isError: true, ms: TOLD_MS}));
}
