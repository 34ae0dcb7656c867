// Groups act at one moment: by one request to the server, or by one message a channel count into the mesh.

import {getGroupNodesLengthInMeshs} from '../../common/groupQueries';
import type {MeshModule} from '../../common/meshModule';
import {getChannelCountArrayInNodes} from '../../common/nodeFilters';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import type {Callbacks} from '../../store/commonActions';
import {say} from '../../utils/say';
import type {Actions} from '../actions';
import {levelOrHalf} from './areas';
import {levelsMessage, sendLevels} from './levels';
import {goesByCloud, hasLink, ifServerTakesGroupStates, ifServerTakesTransitions, type Road} from './roadChoice';

/** The callbacks hear what the server has answered; over the mesh the result tells everything. */
export interface GroupControl extends Road, Callbacks {
  actions: Actions;
  /** the group as it shall be */
  group: MeshGroup;
  /** of this server and login */
  meshs: readonly MeshConfig[];
  /** valid nodes of the current mesh: each of their channel counts needs a message of its own */
  meshFetched: readonly MeshNode[];
  meshModule: MeshModule;
  isCloudLogin?: boolean;
  /** ms until the store takes over what the server has accepted */
  actionDelayMsInRedux?: number;
}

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

/** Notes the state on the server, whose answer changes the phone's record; without it the phone notes it alone. */
function record({actions, group, isCloudLogin}: GroupControl, level: number | undefined) {
  const {id: groupId, name: groupName, chnCfg} = group;
  const state = {onOff: !!group.onOff, level};
  const update = {
    group: level === undefined ? group : {...group, level},
    groupId,
    groupName,
    chnCfg,
    transitionTime: ifServerTakesTransitions(group.transitionTime),
  };
  actions.updateOneGroup({
    ...update,
    ...ifServerTakesGroupStates(state),
    isCloud: !!isCloudLogin && !!groupId,
    rejected: () => actions.updateOneGroup({...update, ...state, isCloud: false}),
  });
}

async function control(request: GroupControl, {shine, ...change}: Change): Promise<boolean> {
  const {group, actions, actionDelayMsInRedux = 0, meshFetched, meshModule, resolved, rejected} = request;
  if (goesByCloud(request, group)) {
    actions.ctrlGroupScreen({
      ...change,
      group,
      groupId: Number(group.id),
      onOff: !!group.onOff,
      transitionTime: ifServerTakesTransitions(group.transitionTime),
      actionDelayMsInRedux,
      actions,
      resolved,
      rejected,
    });
    return true;
  }
  if (!hasLink(request)) return false;
  const address = addressOfGroup(group, meshModule);
  const messages = getChannelCountArrayInNodes({nodes: meshFetched}).map((channels) =>
    levelsMessage(address, {level: shine, ratios: group.chnCfg?.chn, channels}, group.transitionTime),
  );
  if (!messages.length) {
    say('NoChannelAmountInThisDevice');
    return false;
  }
  if (await sendLevels(meshModule, address, messages)) record(request, change.level);
  return true;
}

export async function changeGroupPower(request: GroupControl): Promise<boolean> {
  const {group} = request;
  if (!getGroupNodesLengthInMeshs(request)) {
    say('NoDeviceInThisGroup', {ms: 1000});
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
