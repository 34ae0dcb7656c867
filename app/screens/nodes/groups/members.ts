// Nodes join groups and leave them: over the mesh node by node, then on the server and in the group's record.

import {groupAddressIn} from '../../../cloud/vorenta/groupAddress';
import {learnChannels} from '../../../cloud/vorenta/learnChannels';
import {getNodesInGroup} from '../../../common/groupQueries';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {isEndOfLink, isSilence, reasonText} from '../../../mesh/driverFailure';
import {holdRadio} from '../../../mesh/holdRadio';
import {alerts} from '../../../platform/alerts';
import {joinGroup, leaveGroup} from '../../../store/device/programParts';
import {outcome} from '../../../store/outcome';
import {isUnanswered} from '../../../store/serverFailure';
import {sayNotConnected} from '../../../utils/nextStep';
import {Reason} from '../../../utils/reason';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {type ListContext, log} from '../list/context';
import {whileNoted} from './notes';
import {setNodeGroupAddr} from './slots';

const MESH_MS = 15_000;
const SERVER_MS = 5000;
/** Claims of other lamps take the link each time. */
const MOST_INTERRUPTIONS = 5;

/** Nodes are told over the mesh, unless membership is kept in the app alone. */
async function hasLink({view, untilLinked}: ListContext): Promise<boolean> {
  if (config.swGroup || view().device.connected) return true;
  say('Connecting', {ms: MESH_MS});
  return untilLinked();
}
const pause = async ({view}: ListContext) => {
  if (!config.swGroup) await sleepMs(view().device.meshModule?.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED ?? 0);
};

/**
 * One after the other; gives those that came through. Any other stays ticked, and its row says why. When the link ends, the
 * one that had its turn and those behind it wait for the next: the phone looks for that only while nobody holds the radio.
 * A node that stays silent has a second turn, unless `work` says that it has left another question unanswered too.
 */
async function eachInTurn(
  context: ListContext,
  nodes: readonly MeshNode[],
  work: (node: MeshNode, wasSilent: () => void) => Promise<unknown>,
  busy: 'Adding' | 'Removing',
): Promise<MeshNode[]> {
  const done: MeshNode[] = [];
  const waiting = [...nodes];
  const interruptions = new Map<MeshNode, number>();
  const silent = new Set<MeshNode>();
  const isLinkLost = () => !config.swGroup && !context.view().device.connected;
  const fail = (node: MeshNode, text: string) => {
    log.warn(`The groups of ${node.m} were not changed:`, text);
    context.fail(node.m, text);
  };
  const isHeard = ({m}: MeshNode) =>
    context.view().device.meshOnline.some(({macAddress, isOnline}) => isOnline && macAddress === m);

  /** One that may come through yet stands among the others again. */
  function judge(node: MeshNode, failure: unknown): void {
    const before = interruptions.get(node) ?? 0;
    if ((isLinkLost() || isEndOfLink(failure)) && before < MOST_INTERRUPTIONS) {
      interruptions.set(node, before + 1);
      waiting.unshift(node);
    } else if (isSilence(failure) && isHeard(node) && !silent.has(node)) {
      silent.add(node);
      waiting.push(node);
    } else fail(node, reasonText(failure));
  }

  /** Its row looks like running, from the press on: a lamp that stays silent takes long. */
  let inHand: MeshNode | undefined;
  function take(node?: MeshNode): void {
    const told = new Set(context.run.get().told);
    if (inHand) told.delete(inHand.m);
    if (node) told.add(node.m);
    inHand = node;
    context.run.set({told});
  }

  context.forgetFailures(nodes);
  take(nodes[0]);
  while (waiting.length && (await hasLink(context))) {
    say(busy, {ms: MESH_MS});
    await holdRadio({actions: context.actions, holdsNetwork: busy}, async () => {
      for (let node = waiting.shift(); node; node = isLinkLost() ? undefined : waiting.shift()) {
        const current = node;
        take(current);
        const failed = await work(current, () => silent.add(current)).then(
          () => {
            done.push(current);
            context.deselect(current.m);
          },
          (failure: unknown) => ({failure}),
        );
        // Whoever has used the link hears of its end before the store does.
        await pause(context);
        if (failed) judge(current, failed.failure);
      }
    });
  }
  for (const node of waiting) fail(node, t('NotConnect'));
  take();
  return done;
}

/** The last word on a run names those that have failed, with the cause where it is one alone. */
function lookOfEnd({run}: ListContext, nodes: readonly MeshNode[], done: readonly MeshNode[]) {
  const failed = nodes.filter((node) => !done.includes(node));
  if (!failed.length) return {};
  const [{m, n}] = failed;
  const more = failed.length > 1 ? failed.map((node) => node.n).join(', ') : `${n}: ${run.get().failures.get(m)}`;
  return {isError: true, ms: 4000, more};
}

/** Tells the server. What it does not take still waits in the group's record, and is told later. */
async function tellServer(
  {actions}: ListContext,
  request: (how: {groupId: number; isNoted: true}) => Promise<unknown>,
  {
    group,
    look,
    texts,
  }: {
    group: MeshGroup;
    look: ReturnType<typeof lookOfEnd>;
    texts: Record<'done' | 'failed', TextKey>;
  },
): Promise<void> {
  try {
    await request({groupId: Number(group.id), isNoted: true});
  } catch (failure) {
    log.warn(`The server has not changed the group ${group.name}:`, failure);
    // The lamps have agreed.
    if (isUnanswered(failure)) return say(texts.done, look);
    return say(texts.failed, {isError: true, about: group.name});
  }
  const end = () => say(texts.done, look);
  actions.updateDisGroup({}, end, end);
}

export async function addNodes2Group(
  context: ListContext,
  {nodes, group}: {nodes: readonly MeshNode[]; group?: MeshGroup},
): Promise<void> {
  const {view, actions} = context;
  if (!nodes.length) return say('SelectSomeDevices');
  if (!group) return say('SelectOneGroup');
  if (!(await hasLink(context))) return sayNotConnected();
  const {isCloudLogin, device, nodesFetched} = view();
  const isWithoutAddress =
    isCloudLogin &&
    group.group_address === config.groupAddress2GenLater &&
    // The list may show those that are not in the group.
    !getNodesInGroup({group, nodesFetched}).length;
  const groupAddress = isWithoutAddress ? await groupAddressIn(actions, () => view().mesh, group) : group.group_address;

  const isOnServer = isCloudLogin && !!group.id;
  const current = () => context.currentGroup({...group, group_address: groupAddress});
  /** Each shows at once: the next one may be silent for long. */
  const keep = ({a}: MeshNode) => {
    const now = current();
    if (!now) throw new Reason(t('GroupDeletedElsewhere'));
    const joined = joinGroup({...now, group_address: groupAddress}, [a], device.meshModule);
    // The user may have chosen another group by now.
    actions.saveMeshGroup(joined, true, [a]);
  };
  const work = async (node: MeshNode, wasSilent: () => void) => {
    // Whoever waits for one that is out of reach would wait twice as long.
    if (!(await learnChannels(context, node))) wasSilent();
    await setNodeGroupAddr(context, {node, groupAddress});
    keep(node);
  };
  const told = {nodes, group: {...group, group_address: groupAddress}, as: 'joining' as const};
  const added = await whileNoted(context, told, () => eachInTurn(context, nodes, work, 'Adding'));
  const done = added.length < nodes.length ? 'SomeAddFail' : 'AddSuccess';
  const look = lookOfEnd(context, nodes, added);
  if (!isOnServer || !added.length) return say(done, look);
  say('Adding', {ms: SERVER_MS});
  await tellServer(
    context,
    (how) => outcome(actions.cloudGroupAddNodes, {...how, groupAddress, nodes: added.map(context.current)}),
    {group, look, texts: {done, failed: 'SomeAddFail'}},
  );
}

export async function add2Group(context: ListContext): Promise<void> {
  const {mesh, isCloudLogin, device} = context.view();
  if (refusesEdits(mesh, isCloudLogin)) return;
  const remotes = device.meshModule?.remote ?? [];
  const nodes = (context.selected() as readonly MeshNode[]).filter(({t: type}) => !remotes.includes(type));
  await addNodes2Group(context, {nodes, group: context.group()});
}

/** Gives true when the group is about to be deleted and nobody is left in it. */
export async function del4Group(
  context: ListContext,
  nodes = context.selected() as readonly MeshNode[],
  isGroupDeleted = false,
): Promise<boolean | undefined> {
  const {mesh, isCloudLogin} = context.view();
  return refusesEdits(mesh, isCloudLogin) ? undefined : delNodes4Group(context, nodes, isGroupDeleted);
}

export async function delNodes4Group(
  context: ListContext,
  nodes: readonly MeshNode[],
  isGroupDeleted = false,
): Promise<boolean> {
  const {view, actions, members, props} = context;
  const group = context.group();
  if (!nodes.length || !group) {
    say(group ? 'SelectSomeDevices' : 'SelectOneGroup');
    return false;
  }
  if (!(await hasLink(context))) {
    sayNotConnected();
    return false;
  }
  const isOnServer = view().isCloudLogin && !!group.id;
  const memberCount = getNodesInGroup({group, nodesFetched: members()}).length;
  const work = async (node: MeshNode) => {
    await setNodeGroupAddr(context, {node, groupAddress: group.group_address, toDel: true});
    const now = context.currentGroup(group);
    if (now) actions.saveMeshGroup(leaveGroup(now, new Set([node.a])), true, undefined, node.id ? [node.id] : []);
  };
  const told = {nodes, group, as: 'leaving' as const};
  const removed = await whileNoted(context, told, () => eachInTurn(context, nodes, work, 'Removing'));
  props().cbAfterDel4Group?.({isAllNodesRemoved: memberCount === removed.length});

  const isComplete = removed.length === nodes.length;
  const done = isComplete ? 'RemoveSuccessfully' : 'SomeDeviceRemoveFromGroupFailed';
  const look = lookOfEnd(context, nodes, removed);
  if (isGroupDeleted && isComplete) {
    say(done);
    return true;
  }
  if (!isOnServer || !removed.length) {
    say(done, look);
    return false;
  }
  say('Removing', {ms: SERVER_MS});
  await tellServer(context, (how) => outcome(actions.cloudGroupRemoveNodes, {...how, nodes: removed}), {
    group,
    look,
    texts: {done, failed: 'SomeDeviceRemoveFromGroupFailed'},
  });
  return false;
}

export const delNode4Group = (context: ListContext, node: MeshNode): void =>
  alerts.alert(t('Remind'), t('RemoveThisDeviceFromGroup'), [
    {text: t('Cancel')},
    {text: t('Confirm'), onPress: () => void del4Group(context, [node])},
  ]);
