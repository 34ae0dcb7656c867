import {VorentaController} from '../../../cloud/vorenta';
import {addressFromServer, newAddress} from '../../../common/newAddress';
import {elementsOf} from '../../../runtime/claims/elements';
import {failureText, serverFailure} from '../../../store/serverFailure';
import {say} from '../../../utils/say';
import type {ListContext} from '../list/context';
import type {ListedNode} from '../list/types';

const SERVER_MS = 9000;
const TOLD_MS = 5000;

/** The server gives no address: to this device, or to none. */
export class NoAddress extends Error {
  constructor(
    text: string,
    readonly isForThisOne: boolean,
  ) {
    super(text);
  }
}

async function askServer({view}: ListContext, {m}: ListedNode, count: number): Promise<number> {
  const request = {networkId: view().mesh?.cloudId, macAddress: [m], count, msTimeout: SERVER_MS};
  try {
    const {nodeAddrOffset} = await VorentaController.fetchPostConsumeNodeAddress(request);
    return addressFromServer(nodeAddrOffset);
  } catch (failure) {
    const isRefusal = !!serverFailure(failure).error;
    const text = failureText(failure, {
      timeout: 'InquireLightOnServerTimeout',
      forbidden: 'InquireLightApiOnServerIsNotSupported',
      other: 'CanNotRequestNodeAddressFromServer',
    });
    say(text, {isError: true, ...(isRefusal && {ms: TOLD_MS})});
    throw new NoAddress(text, isRefusal);
  }
}

/**
 * Where the device goes, −1 when the mesh is full. The address counts as given away from now on: the device may take it
 * although its claim fails or the app ends. `spent`: those of earlier failures.
 */
export async function claimAddress(context: ListContext, device: ListedNode, spent: number[]): Promise<number> {
  const {mesh, nodesFetched: nodes, gateways, isCloudLogin, device: slice} = context.view();
  const {meshModule} = slice;
  const elementCnt = elementsOf(device);
  const {phones, maxAllocedAddr} = mesh ?? {};
  const own = {nodes: [...nodes, ...(mesh?.aside ?? [])], gateways, phones, maxAllocedAddr, elementCnt, spent};
  const address = isCloudLogin
    ? await askServer(context, device, elementCnt)
    : meshModule
      ? newAddress({...own, meshModule})
      : -1;
  if (address < 0) return -1;
  context.actions.saveMisc({maxAllocedAddr: address + elementCnt - 1});
  spent.push(address);
  return address;
}
