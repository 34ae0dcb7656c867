// Devices join the mesh one after the other. Each has its own result: one that fails keeps its tick and its reason, and
// the run goes on.

import type {ClaimPayload} from '../../../common/meshModule';
import {checkNodeIsFlexModule, checkNodeIsGateway} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {claimTimes} from '../../../mesh/claimTimes';
import {NotHeard, reasonText} from '../../../mesh/driverFailure';
import {keepSearching, meshServices} from '../../../mesh/nearby';
import {bleCentral} from '../../../platform/bleCentral';
import {toasts} from '../../../platform/toasts';
import {uptime} from '../../../platform/uptime';
import {joinMesh, makeKnown, NotStored, nodeOfClaim} from '../../../runtime/claims/claimDevice';
import {compositionOf} from '../../../runtime/claims/elements';
import {tellServer} from '../../../runtime/claims/owed';
import {type ClaimRefusal, claimRefusal, refusalTexts} from '../../../runtime/claims/refusals';
import {isRegistered} from '../../../runtime/claims/registration';
import {eventEmitter} from '../../../utils/eventEmitter';
import {Reason} from '../../../utils/reason';
import {say} from '../../../utils/say';
import {someNames} from '../../../utils/texts';
import {sleepMs} from '../../../utils/timing';
import {underWay} from '../../../utils/underWay';
import {type ListContext, log} from '../list/context';
import type {ListedNode} from '../list/types';
import {marksText, nameText} from '../rows/rowTexts';
import {afterClaim} from './afterClaim';
import {claimAddress, NoAddress, tellOfServer} from './claimAddress';
import {type ClaimRadio, createClaimRadio} from './claimRadio';

/** Why a device has stayed outside, and how many turns it is worth. */
class Outside {
  constructor(
    readonly why: string,
    readonly turns = 1,
  ) {}
}
const TURNS = 3;
/** Those that cost longer, and seldom come to anything. */
const FEWER_TURNS = 2;
/** to read what has failed */
const NAMES_MS = 4000;

interface Run {
  order: readonly ListedNode[];
  /** by MAC: the address that it may have taken already, and how many turns it has had */
  tried: Map<string, {address: number; turns: number}>;
  claimed: MeshNode[];
  hasFailed: boolean;
  /** why each of those stays outside that may not join, whatever is tried */
  refusals: ClaimRefusal[];
  /** why it has ended before all had their turn */
  end?: 'noAddress' | 'abandoned' | 'stopped';
}

const isGateway = (node: ListedNode) => checkNodeIsGateway({node});
/** Gateways come after all others, but for those that may join a network with a gateway only. */
const rankOf = (node: ListedNode) => (checkNodeIsFlexModule({node}) ? 2 : isGateway(node) ? 1 : 0);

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

function outside(failure: unknown): Outside {
  if (failure instanceof NotStored) return new Outside(failure.message);
  if (failure instanceof NotHeard || failure instanceof Reason) return new Outside(failure.message, FEWER_TURNS);
  return new Outside(t('ClaimFail'), TURNS);
}

async function claimOne(context: ListContext, device: ListedNode, meshAddress: number): Promise<MeshNode | Outside> {
  const {DELAY_MS_AFTER_UPDATE_MESH_COMPLETED: pauseMs = 0, MESH_ADDRESS_MIN = 0} =
    context.view().device.meshModule ?? {};
  const name = `${device.n} ${meshAddress - MESH_ADDRESS_MIN + 1}`;
  await sleepMs(pauseMs);
  // The driver has nothing to stop yet.
  if (context.run.get().isStopping) return new Outside('');
  say('Claiming', {ms: claimTimes.toast});
  const {mesh} = context.view();
  let payload: Partial<ClaimPayload>;
  try {
    payload = await claimMeshNode(context, {node: {...device, n: name}, meshAddress});
  } catch (failure) {
    log.warn(`${device.m} was not claimed:`, failure);
    return outside(failure);
  }
  try {
    const node = nodeOfClaim(device, {name, meshAddress}, payload);
    const isAwaited = () => !context.run.get().isStopping;
    return await tellOfServer(context, makeKnown(context, node, mesh, isAwaited));
  } catch (failure) {
    return new Outside(reasonText(failure));
  }
}

/** Gives why no further device may have its turn, or why this one has stayed outside. */
async function takeTurn(
  context: ListContext,
  run: Run,
  device: ListedNode,
  spent: number[],
): Promise<Run['end'] | Outside> {
  const refusal = claimRefusal(device, context.view());
  if (refusal) {
    run.refusals.push(refusal);
    return new Outside(refusalTexts[refusal](), 0);
  }
  context.run.set({macAddressProgress: device.m});
  const {address: taken, turns} = run.tried.get(device.m) ?? {turns: 0};
  let address: number | undefined;
  try {
    address = taken ?? (await claimAddress(context, device, spent));
  } catch (failure) {
    if (!(failure instanceof NoAddress)) throw failure;
    run.hasFailed = true;
    context.fail(device.m, failure.message);
    return failure.isForThisOne && run.order.length > 1 ? undefined : 'abandoned';
  }
  if (address === undefined) return 'stopped';
  if (address < 0) return 'noAddress';
  run.tried.set(device.m, {address, turns: turns + 1});
  const node = await claimOne(context, device, address);
  if (node instanceof Outside) return context.run.get().isStopping ? 'stopped' : node;
  context.forgetFailures([device]);
  context.deselect(device.m);
  run.claimed.push(node);
  return undefined;
}

/** It stays before those that come after it in any case. */
function placeAfterOthers(device: ListedNode, waiting: readonly ListedNode[]): number {
  const next = waiting.findIndex((node) => rankOf(node) > rankOf(device));
  return next < 0 ? waiting.length : next;
}

async function takeTurns(context: ListContext, radio: ClaimRadio, run: Run): Promise<void> {
  const meshId = context.view().mesh?.id;
  const spent: number[] = [];
  const waiting = [...run.order];
  for (let device = waiting.shift(); device; device = waiting.shift()) {
    const {m} = device;
    if (context.run.get().isStopping) run.end = 'stopped';
    if (run.end) return;
    // One that was unticked meanwhile stays outside.
    if (!context.own.get().selected.some((each) => each.m === m)) continue;
    // The server may have closed this mesh meanwhile; the devices were not meant for another one.
    if (context.view().mesh?.id !== meshId) {
      run.end = 'abandoned';
      toasts.hide();
      return;
    }
    const end = await takeTurn(context, run, device, spent);
    context.run.set({macAddressProgress: undefined});
    if (end instanceof Outside) {
      context.fail(m, end.why);
      // Nobody waits for it: it has its next turn when the others are done.
      const {turns = 0} = run.tried.get(m) ?? {};
      if (turns < end.turns) waiting.splice(placeAfterOthers(device, waiting), 0, device);
      else run.hasFailed = true;
    } else run.end = end;
    if (!run.end) await radio.serveHouse();
  }
}

/** By what its row can be told from the others. */
const asListed = (node: ListedNode) => ({n: nameText(node) + marksText(node, {}, {debugFwPrint: false})});

function tellResult({order, claimed, hasFailed, refusals, end}: Run, failed: readonly ListedNode[]): void {
  const shortly = {ms: 1500};
  if (refusals.length && refusals.length === failed.length) say(refusalTexts[refusals[0]](), shortly);
  // Among those that have joined they would have to be looked for.
  else if (hasFailed && claimed.length) say('SomeClaimFail', {ms: NAMES_MS, more: someNames(failed.map(asListed))});
  else if (hasFailed) say('ClaimFail', shortly);
  // Those that had no turn are not claimed, and none of them has failed.
  else if (end === 'stopped') say(`${t('ClaimSuccess')}: ${claimed.length} / ${order.length}`, shortly);
  else say('ClaimSuccess', shortly);
}

/** Claims what is ticked. `showEditModal` lets the user name a device that was claimed alone. */
export async function claimRun(context: ListContext, showEditModal: (node: ListedNode) => void): Promise<void> {
  const {view} = context;
  const {device, deviceUI} = view();
  const {meshModule: driver, connected} = device;
  if (!driver) return;
  if (driver.needRefreshMeshNodesBeforeConfig && !deviceUI.meshUnclaimRefreshed) return say('ScanNewDeviceClick');
  if (!connected && !driver.canConfigEvenDisconnected) say('NotConnect');
  else if (driver.notDefaultAllGroupByGROUP_ADDRESS_MIN) say('Claiming', {ms: 20_000});

  const order = [...context.selected()].sort((one, other) => rankOf(one) - rankOf(other));
  const run: Run = {order, tried: new Map(), claimed: [], refusals: [], hasFailed: false};
  const endSearch = keepSearching(bleCentral, meshServices);
  const radio = createClaimRadio(context);
  radio.take();
  await underWay.until(takeTurns(context, radio, run)).finally(() => {
    radio.giveBack();
    endSearch();
  });
  context.run.set({macAddressProgress: undefined, ...(run.claimed.length && {claimedAt: uptime()})});
  if (run.end === 'abandoned') return;
  // Whoever has stopped the run waits for nothing that the next one can do.
  if (!context.run.get().isStopping)
    await tellServer(context).catch((failure) => log.warn('The server does not know all members yet:', failure));
  // One that could not be told to leave is a member that the server knows by now.
  const {mesh, nodesFetched, gateways} = view();
  const known = new Set(
    [...nodesFetched, ...gateways].flatMap((node) => (mesh && isRegistered(context, mesh, node) ? node.m : [])),
  );
  context.forgetFailures(order.filter(({m}) => known.has(m)));
  const {failures} = context.run.get();
  const failed = order.filter(({m}) => failures.has(m));
  run.hasFailed &&= failed.length > 0;

  const {claimed} = run;
  if (claimed.length) await afterClaim(context, claimed);
  if (run.end === 'noAddress') return say(`${t('TooManyBulbs')}${driver.MESH_ADDRESS_MAX}`);
  if (context.run.get().isStopping && !claimed.length) return toasts.hide();
  tellResult(run, failed);
  const gateway = claimed.find(isGateway);
  if (gateway) eventEmitter.emit('DeviceClaimedOneGateway', gateway.m);
  else if (order.length === 1 && claimed.length) showEditModal(context.current(claimed[0]));
}
