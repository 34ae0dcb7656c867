// Devices join the mesh one after the other. Each has its own result: one that fails keeps its tick and its reason, and
// the run goes on.

import type {ClaimPayload} from '../../../common/meshModule';
import {checkNodeIsGateway} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {claimTimes} from '../../../mesh/claimTimes';
import {NeedsRestart} from '../../../mesh/driverFailure';
import {holdRadio} from '../../../mesh/holdRadio';
import {toasts} from '../../../platform/toasts';
import {joinMesh, makeKnown, NotStored, nodeOfClaim} from '../../../runtime/claims/claimDevice';
import {compositionOf} from '../../../runtime/claims/elements';
import {type ClaimRefusal, claimRefusal, refusalTexts} from '../../../runtime/claims/refusals';
import {eventEmitter} from '../../../utils/eventEmitter';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {type ListContext, log} from '../list/context';
import type {ListedNode} from '../list/types';
import {afterClaim, registerForgotten} from './afterClaim';
import {claimAddress, NoAddress} from './claimAddress';

const TRIES = 3;

interface Run {
  /** gateways last */
  order: readonly ListedNode[];
  claimed: MeshNode[];
  hasFailed: boolean;
  /** why it has ended before all had their turn */
  end?: ClaimRefusal | 'gatewayClaimed' | 'noAddress' | 'abandoned' | 'stopped';
}

/** Takes one device in through the driver. */
export function claimMeshNode(
  context: ListContext,
  {node, meshAddress}: {node: ListedNode; meshAddress: number},
): Promise<Partial<ClaimPayload>> {
  const {agent_mesh_name, agent_mesh_pwd, user_mesh_name, user_mesh_pwd} = context.view().mesh?.c_client_config ?? {};
  return joinMesh(
    context,
    node,
    {name: node.n, meshAddress},
    {
      cpsData: compositionOf(node),
      cfg: {oldName: agent_mesh_name, oldPwd: agent_mesh_pwd, newName: user_mesh_name, newPwd: user_mesh_pwd},
    },
  );
}

/** Gives nothing when the device stays outside. */
async function claimOne(context: ListContext, device: ListedNode, meshAddress: number): Promise<MeshNode | undefined> {
  const {DELAY_MS_AFTER_UPDATE_MESH_COMPLETED: pauseMs = 0, MESH_ADDRESS_MIN = 0} =
    context.view().device.meshModule ?? {};
  const name = `${device.n} ${meshAddress - MESH_ADDRESS_MIN + 1}`;
  let why = t('ClaimFail');
  for (let tries = 0; tries < TRIES && !(tries && context.run.get().isStopping); tries++) {
    await sleepMs(pauseMs);
    say('Claiming', {ms: claimTimes.toast});
    const {mesh} = context.view();
    let payload: Partial<ClaimPayload>;
    try {
      payload = await claimMeshNode(context, {node: {...device, n: name}, meshAddress});
    } catch (failure) {
      log.warn(`${device.m} was not claimed:`, failure);
      if (failure instanceof NeedsRestart) why = failure.message;
      if (!(failure instanceof NotStored)) continue;
      context.fail(device.m, failure.message);
      return undefined;
    }
    try {
      return await makeKnown(context, nodeOfClaim(device, {name, meshAddress}, payload), mesh);
    } catch (failure) {
      context.fail(device.m, (failure as Error).message);
      return undefined;
    }
  }
  context.fail(device.m, why);
  return undefined;
}

/** Gives why no further device may have its turn. */
async function takeTurn(context: ListContext, run: Run, device: ListedNode, spent: number[]): Promise<Run['end']> {
  const refusal = claimRefusal(device, context.view());
  if (refusal) {
    context.fail(device.m, refusalTexts[refusal]());
    return refusal;
  }
  context.run.set({macAddressProgress: device.m});
  let address: number;
  try {
    address = await claimAddress(context, device, spent);
  } catch (failure) {
    if (!(failure instanceof NoAddress)) throw failure;
    run.hasFailed = true;
    context.fail(device.m, failure.message);
    return failure.isForThisOne && run.order.length > 1 ? undefined : 'abandoned';
  }
  if (address < 0) return 'noAddress';
  const node = await claimOne(context, device, address);
  if (!node) {
    run.hasFailed = true;
    return undefined;
  }
  context.deselect(device.m);
  run.claimed.push(node);
  return checkNodeIsGateway({node}) ? 'gatewayClaimed' : undefined;
}

async function takeTurns(context: ListContext, run: Run): Promise<void> {
  const meshId = context.view().mesh?.id;
  const spent: number[] = [];
  for (const device of run.order) {
    if (context.run.get().isStopping) run.end = 'stopped';
    if (run.end) return;
    // One that was unticked meanwhile stays outside.
    if (!context.own.get().selected.some(({m}) => m === device.m)) continue;
    // The server may have closed this mesh meanwhile; the devices were not meant for another one.
    if (context.view().mesh?.id === meshId) run.end = await takeTurn(context, run, device, spent);
    else {
      run.end = 'abandoned';
      toasts.hide();
    }
  }
}

function resultText({claimed, hasFailed, end}: Run): string {
  if (end && end in refusalTexts) return refusalTexts[end as ClaimRefusal]();
  if (!hasFailed) return t('ClaimSuccess');
  return t(claimed.length ? 'SomeClaimFail' : 'ClaimFail');
}

/** Claims what is ticked. `showEditModal` lets the user name a device that was claimed alone. */
export async function claimRun(context: ListContext, showEditModal: (node: ListedNode) => void): Promise<void> {
  const {actions, view} = context;
  const {device, deviceUI} = view();
  const {meshModule: driver, connected} = device;
  if (!driver) return;
  if (driver.needRefreshMeshNodesBeforeConfig && !deviceUI.meshUnclaimRefreshed) return say('ScanNewDeviceClick');
  if (!connected && !driver.canConfigEvenDisconnected) say('NotConnect');
  else if (driver.notDefaultAllGroupByGROUP_ADDRESS_MIN) say('Claiming', {ms: 20_000});

  const chosen = context.selected();
  const isGateway = (node: ListedNode) => checkNodeIsGateway({node});
  const order = [...chosen.filter((node) => !isGateway(node)), ...chosen.filter(isGateway)];
  const run: Run = {order, claimed: [], hasFailed: false};
  await holdRadio({actions}, () => takeTurns(context, run));
  context.run.set({macAddressProgress: undefined});
  if (run.end === 'abandoned') return;
  await registerForgotten(context);

  const {claimed} = run;
  if (claimed.length) await afterClaim(context, claimed);
  if (run.end === 'noAddress') return say(`${t('TooManyBulbs')}${driver.MESH_ADDRESS_MAX}`);
  say(resultText(run), {ms: 1500});
  if (run.end === 'gatewayClaimed') eventEmitter.emit('DeviceClaimedOneGateway', claimed[claimed.length - 1].m);
  else if (order.length === 1 && claimed.length) showEditModal(context.current(claimed[0]));
}
