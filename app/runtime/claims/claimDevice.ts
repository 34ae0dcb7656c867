import type {NodeChange} from '../../cloud/actions';
import {VorentaController} from '../../cloud/vorenta';
import type {ClaimPayload} from '../../common/meshModule';
import {isUnread} from '../../common/meshQueries';
import {networkKey} from '../../common/networkKey';
import {payload2Node} from '../../common/newNode';
import type {MeshConfig, MeshNode, UnclaimedNode} from '../../common/records';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {holdRadio} from '../../mesh/holdRadio';
import {outcome} from '../../store/outcome';
import {Reason} from '../../utils/reason';
import {say} from '../../utils/say';
import type {ClaimContext} from './context';
import {elementsOf} from './elements';
import {registerNode, release} from './registration';

const TOLD_MS = 5000;

/**
 * An address for the device with this MAC. It counts as given away from now on: the device may take it although its claim
 * fails or the app ends.
 */
export async function chooseAddress({view, actions}: ClaimContext, mac: string, elementCnt = 1): Promise<number> {
  const {mesh, nodesFetched, gateways, isCloudLogin, device} = view();
  const {meshModule} = device;
  if (isUnread(mesh)) throw new Reason(t('NetworkNotFetched'));
  const address = meshModule
    ? await VorentaController.getNewMeshAddress({
        nodesFetched: [...nodesFetched, ...(mesh?.aside ?? [])],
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
  if (address < 0) throw new Reason(t('CanNotRequestNodeAddress'));
  actions.saveMisc({maxAllocedAddr: address + elementCnt - 1});
  return address;
}

/** The phone cannot keep what it has to know of a device. */
export class NotStored extends Reason {
  name = 'NotStored';
}

/** The key of a device that has just joined exists nowhere else: nothing may come before it is stored. */
export const storeKeys = (actions: ClaimContext['actions']) =>
  outcome(actions.storeNow, {slice: 'device' as const}).catch(() => {
    throw new NotStored(t('PhoneCannotStoreKeys'));
  });

/**
 * To be awaited before a device can have joined: should the app end meanwhile, it knows the device when that is heard in
 * the mesh.
 */
export function noteJoining(actions: ClaimContext['actions'], joining: NodeChange): Promise<unknown> {
  actions.saveMisc({joining});
  return storeKeys(actions);
}

/** A device whose key is not stored would be lost with the next start, and leaves the mesh again. */
export async function keepOrRelease(context: ClaimContext, node: MeshNode, mesh: MeshConfig | undefined) {
  try {
    await storeKeys(context.actions);
  } catch (failure) {
    await release(context, node, mesh);
    throw failure;
  }
}

interface Place {
  /** under which the driver takes it in */
  name: string;
  meshAddress: number;
}

type ClaimRequest = Parameters<ClaimContext['actions']['claimMeshNode']>[0];

/** The driver takes the device in. When this ends, the device is on record, and the record is stored. */
export async function joinMesh(
  context: ClaimContext,
  found: UnclaimedNode,
  place: Place,
  forDriver: Pick<ClaimRequest, 'cpsData' | 'cfg'> = {},
): Promise<Partial<ClaimPayload>> {
  const {view, actions} = context;
  const {m: macAddress, t: type, p: particular} = found;
  const {name, meshAddress} = place;
  await noteJoining(actions, {n: name, m: macAddress, a: meshAddress, e: elementsOf(found), t: type, p: particular});
  const {mesh, device} = view();
  const payload = await outcome<ClaimRequest, Partial<ClaimPayload>>(actions.claimMeshNode, {
    module: device.meshModule,
    node: {name, macAddress, sn: macAddress.replaceAll(':', ''), meshAddress, type, particular},
    ...forDriver,
    isToClaim: true,
    network: mesh && networkKey(mesh),
  });
  await keepOrRelease(context, nodeOfClaim(found, place, payload), mesh);
  return payload;
}

/** The same record, from what the driver gave back. */
export const nodeOfClaim = (
  found: UnclaimedNode,
  {name: n, meshAddress: a}: Place,
  payload: Partial<ClaimPayload>,
): MeshNode => payload2Node({shortAddressHexAsName: config.shortAddressHexAsName, payload, data: {...found, n, a}});

const tellRefusal = (text: string) => say(text, {isError: true, ms: TOLD_MS});

/**
 * Under a login the server must know the node too; one that it refuses is released again, and this rejects. `isAwaited`: the
 * user has not cancelled meanwhile what he would read the refusal of.
 */
export const makeKnown = async (
  context: ClaimContext,
  node: MeshNode,
  mesh: MeshConfig | undefined,
  isAwaited = () => true,
): Promise<MeshNode> =>
  context.view().isCloudLogin
    ? registerNode(context, node, mesh, 'AddDeviceOnServerFailed', (text) => isAwaited() && tellRefusal(text))
    : node;

/** While one device joins. Without the login the server would never hear of it, so a logout waits. */
export const whileJoining = <R>({actions}: Pick<ClaimContext, 'actions'>, run: () => Promise<R>): Promise<R> =>
  holdRadio({actions, leavesRadio: true, holdsNetwork: 'Claiming'}, run);

/**
 * Takes a device in through the driver, and registers it under a login. It ends as a node that phone and server know, or
 * rejects with the text for the user.
 */
export const claimDevice = (context: ClaimContext, found: UnclaimedNode, place: Place): Promise<MeshNode> =>
  whileJoining(context, async () => {
    const {mesh} = context.view();
    const payload = await joinMesh(context, found, place);
    return makeKnown(context, nodeOfClaim(found, place, payload), mesh);
  });
