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

interface Place {
  /** under which the driver takes it in */
  name: string;
  meshAddress: number;
}

type ClaimRequest = Parameters<ClaimContext['actions']['claimMeshNode']>[0];

/** The driver takes the device in. When this ends, the device is on record. */
export const joinMesh = (
  {view, actions}: Pick<ClaimContext, 'view' | 'actions'>,
  {m: macAddress, t: type, p: particular}: UnclaimedNode,
  {name, meshAddress}: Place,
  forDriver: Pick<ClaimRequest, 'cpsData' | 'cfg'> = {},
): Promise<Partial<ClaimPayload>> =>
  outcome<ClaimRequest, Partial<ClaimPayload>>(actions.claimMeshNode, {
    module: view().device.meshModule,
    node: {name, macAddress, sn: macAddress.replaceAll(':', ''), meshAddress, type, particular},
    ...forDriver,
    isToClaim: true,
  });

/** The same record, from what the driver gave back. */
export const nodeOfClaim = (
  found: UnclaimedNode,
  {name: n, meshAddress: a}: Place,
  payload: Partial<ClaimPayload>,
): MeshNode => payload2Node({shortAddressHexAsName: config.shortAddressHexAsName, payload, data: {...found, n, a}});

/** Under a login the server must know the node too; one that it refuses is released again, and this rejects. */
export const makeKnown = async (context: ClaimContext, node: MeshNode): Promise<MeshNode> =>
  context.view().isCloudLogin
    ? registerNode(context, node, 'AddDeviceOnServerFailed', (text) => say(text, {isError: true, ms: TOLD_MS}))
    : node;

/**
 * Takes a device in through the driver, and registers it under a login. It ends as a node that phone and server know, or
 * rejects with the text for the user.
 */
export async function claimDevice(context: ClaimContext, found: UnclaimedNode, place: Place): Promise<MeshNode> {
  const payload = await joinMesh(context, found, place);
  return makeKnown(context, nodeOfClaim(found, place, payload));
}
