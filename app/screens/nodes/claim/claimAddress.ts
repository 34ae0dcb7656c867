import {VorentaController} from '../../../cloud/vorenta';
import {addressFromServer, newAddress} from '../../../common/newAddress';
import {claimTimes} from '../../../mesh/claimTimes';
import {elementsOf} from '../../../runtime/claims/elements';
import {failureText, serverFailure} from '../../../store/serverFailure';
import {say} from '../../../utils/say';
import type {ListContext} from '../list/context';
import type {ListedNode} from '../list/types';

const SERVER_MS = 9000;
const TOLD_MS = 5000;
/** Most answers are there by then. */
const SILENT_MS = 2000;

/** The server gives no address: to this device, or to none. */
export class NoAddress extends Error {
  constructor(
    text: string,
    readonly isForThisOne: boolean,
  ) {
    super(text);
  }
}

/**
 * The user reads what a server that takes its time is waited for, unless he reads already that the run is ending. It stands
 * where the other texts of the run do, as all of them last.
 */
export function tellOfServer<T>({run}: ListContext, answer: Promise<T>): Promise<T> {
  const tell = () => run.get().isStopping || say('AccessingServer', {ms: claimTimes.toast});
  const timer = setTimeout(tell, SILENT_MS);
  return answer.finally(() => clearTimeout(timer));
}

/** Nothing when the run is stopped before. */
const unlessStopped = <T>({run}: ListContext, work: Promise<T>) =>
  new Promise<T | undefined>((resolve, reject) => {
    const end = run.subscribe(() => run.get().isStopping && resolve(undefined));
    work.then(resolve, reject).finally(end);
  });

async function askServer(context: ListContext, {m}: ListedNode, count: number): Promise<number | undefined> {
  const request = {networkId: context.view().mesh?.cloudId, macAddress: [m], count, msTimeout: SERVER_MS};
  try {
    const answer = VorentaController.fetchPostConsumeNodeAddress(request);
    const given = await tellOfServer(context, unlessStopped(context, answer));
    return given && addressFromServer(given.nodeAddrOffset);
  } catch (failure) {
    const isRefusal = !!serverFailure(failure).error;
    const text = failureText(failure, {
      timeout: 'InquireLightOnServerTimeout',
      other: 'CanNotRequestNodeAddressFromServer',
    });
    say(text, {isError: true, ...(isRefusal && {ms: TOLD_MS})});
    throw new NoAddress(text, isRefusal);
  }
}

/**
 * Where the device goes, −1 when the mesh is full, nothing when the run was stopped meanwhile. The address counts as given
 * away from now on: the device may take it although its claim fails or the app ends. `spent`: those of earlier failures.
 */
export async function claimAddress(
  context: ListContext,
  device: ListedNode,
  spent: number[],
): Promise<number | undefined> {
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
  if (address === undefined || address < 0) return address;
  context.actions.saveMisc({maxAllocedAddr: address + elementCnt - 1});
  spent.push(address);
  return address;
}
