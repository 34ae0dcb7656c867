// Groups act at one moment: by one request to the server, or by one message a channel count into the mesh.

import {getGroupNodesLengthInMeshs, getMeshNamesInCloudGroupHasNodes, getNodesInGroup} from '../../common/groupQueries';
import type {MeshModule} from '../../common/meshModule';
import {getChannelCountArrayInNodes} from '../../common/nodeFilters';
import type {OnlineEntry} from '../../common/onlineQueries';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import {command} from '../../mesh/orders/command';
import type {Callbacks} from '../../store/commonActions';
import {padArrayToLength} from '../../utils/lists';
import {say} from '../../utils/say';
import type {Actions} from '../actions';
import {levelOrHalf} from './areas';
import {channelLevels, lampOrder, levelsMessage} from './levels';
import {lightsNow} from './lights';
import {goesByCloud, ifServerTakesGroupStates, ifServerTakesTransitions, mayOrder, type Road} from './roadChoice';

/**
 * The callbacks hear what the server has answered; over the mesh `rejected` gets the text of a failure, an empty one where
 * all is said.
 */
interface GroupControl extends Road, Callbacks {
  actions: Actions;
  /** the group as it shall be */
  group: MeshGroup;
  /** of this server and login */
  meshs: readonly MeshConfig[];
  /** valid nodes of the current mesh: each of their channel counts needs a message of its own */
  meshFetched: readonly MeshNode[];
  meshOnline?: readonly OnlineEntry[];
  meshModule: MeshModule;
  isCloudLogin?: boolean;
}

const LONG_MS = 5000;

interface Change {
  /** for the server and the records */
  level?: number;
  levels?: number[];
  /** percent at which the lamps shine */
  shine: number;
}

/** Where messages to the group go. */
export const addressOfGroup = (group: MeshGroup, {defaultAllGroupAddress}: MeshModule): number =>
  (group.is_all_group ? defaultAllGroupAddress : undefined) ?? group.group_address;

/**
 * The phone knows how its group is set, and the server hears of it. The records of the `members` follow, with the level
 * where they have it.
 */
export function noteGroup(
  {actions, group, isCloudLogin}: Pick<GroupControl, 'actions' | 'group' | 'isCloudLogin'>,
  members: readonly MeshNode[],
  level?: number,
): void {
  const {id: groupId, name, chnCfg, transitionTime} = group;
  const state = {onOff: !!group.onOff, level};
  const update = {groupId, groupName: name, chnCfg, transitionTime: ifServerTakesTransitions(transitionTime)};
  actions.noteOneGroup({group: level === undefined ? group : {...group, level}});
  // A late answer must not undo what the phone has noted since.
  if (isCloudLogin && groupId) {
    actions.updateOneGroup({...update, ...ifServerTakesGroupStates(state), group: {id: groupId, name}, isNoted: true});
  }
  const {chn = []} = chnCfg ?? {};
  actions.saveMeshNodes(
    members.map(({m, c}) => ({
      m,
      ...(level !== undefined && {l: level}),
      d: transitionTime ?? null,
      ...(c && chn.length && {cl: padArrayToLength({arr: chn, targetLength: c, fillValue: 100})}),
    })),
  );
}

/** Only the lamps of the open network can be told. */
function sayNoDevice({group, meshs, isCloudLogin}: GroupControl): void {
  const names = getMeshNamesInCloudGroupHasNodes({meshs, group, ignoreCompareGroupId: !isCloudLogin});
  // The phone may not have read those networks yet, while the server has counted the lamps.
  const isElsewhere = names.length > 0 || !!group.totalCnt;
  const more = isElsewhere
    ? [t('LightsAreInOtherMesh'), names.join(', ')].filter(Boolean).join(': ')
    : `${t('CurrentMesh')}: 0`;
  say('NoDeviceInThisGroup', {more, ms: isElsewhere ? LONG_MS : undefined});
}

/** One message for each channel count, so that the lamps act together. */
async function shineOverMesh(request: GroupControl, {shine, level}: Change): Promise<boolean> {
  const {group, actions, meshs, meshFetched, meshOnline, meshModule, rejected} = request;
  const {transitionTime, chnCfg} = group;
  const address = addressOfGroup(group, meshModule);
  const levelsOf = (channels: number) => channelLevels({level: shine, ratios: chnCfg?.chn, channels});
  const members = getNodesInGroup({group, nodesFetched: meshFetched}).filter(({c}) => c);
  if (!members.length) {
    say('NoChannelAmountInThisDevice');
    return false;
  }
  const messagesTo = (counts: readonly number[]) =>
    counts.map((channels) => {
      const message = levelsMessage(address, levelsOf(channels), transitionTime);
      return () => meshModule.sendCommand(message);
    });
  const counts = getChannelCountArrayInNodes({nodes: members});
  const others = getChannelCountArrayInNodes({nodes: meshFetched}).filter((count) => !counts.includes(count));
  const lamps = members.map(({a, c}) => {
    const levels = levelsOf(c ?? 1);
    return lampOrder(meshModule, levels, levelsMessage(a, levels, transitionTime), transitionTime);
  });
  return command(meshModule, {address, lamps, messages: messagesTo(counts), forUnknown: messagesTo(others)}, members, {
    note: (obeyed) => {
      noteGroup(request, obeyed, level);
      actions.addMeshNodesOnline(obeyed.map(({m: macAddress}) => ({macAddress, isOn: shine > 0})));
    },
    takeBack() {
      const groups = meshs.flatMap(({b_screen_groups}) => b_screen_groups);
      const before = groups.find(({group_address}) => group_address === group.group_address);
      if (before) noteGroup({...request, group: before}, [], before.level);
      actions.saveMeshNodes(members.map(({m, l, cl, d}) => ({m, l, cl, d})));
      actions.addMeshNodesOnline(lightsNow(members, meshOnline));
    },
    rejected,
  });
}

async function control(request: GroupControl, {shine, ...change}: Change): Promise<boolean> {
  const {group, actions, resolved, rejected} = request;
  if (goesByCloud(request, group)) {
    actions.ctrlGroupScreen({
      ...change,
      group,
      groupId: Number(group.id),
      onOff: !!group.onOff,
      transitionTime: ifServerTakesTransitions(group.transitionTime),
      resolved,
      rejected,
    });
    return true;
  }
  // It would wait in vain for a link to lamps that are elsewhere.
  if (!getNodesInGroup({group, nodesFetched: request.meshFetched}).length) {
    sayNoDevice(request);
    rejected?.('');
    return false;
  }
  return mayOrder(request) && shineOverMesh(request, {shine, ...change});
}

export async function changeGroupPower(request: GroupControl): Promise<boolean> {
  const {group} = request;
  if (!getGroupNodesLengthInMeshs(request)) {
    say('NoDeviceInThisGroup', {ms: 1000});
    request.rejected?.('');
    return false;
  }
  const level = group.onOff ? levelOrHalf(group.level) : undefined;
  return control(request, {level, shine: level ?? 0});
}

/** With `isChnCfg` the shares of the channels have changed, else the level. */
export function changeGroupBrightness({isChnCfg = false, ...request}: GroupControl & {isChnCfg?: boolean}) {
  const {group} = request;
  const shine = levelOrHalf(group.level);
  if (!goesByCloud(request, group)) return control(request, {level: shine, shine});
  return control(request, {...(isChnCfg ? {levels: group.chnCfg?.chn} : {level: group.level}), shine});
}
