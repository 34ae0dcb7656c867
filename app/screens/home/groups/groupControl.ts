// What happens to a group when its card or its dialog is used.

import {getGroupNodesLengthInMeshs, getNodesInCloudGroup, getNodesInGroup} from '../../../common/groupQueries';
import type {LightState} from '../../../common/lightState';
import type {MeshGroup} from '../../../common/records';
import {say} from '../../../utils/say';
import {type HomeState, homeState, REPORTS_MAY_BE_OLD_MS} from '../shared/homeState';
import {gatewaysText, isDrivenByStrategy, strategyText} from '../shared/refusals';
import {whenSettled} from '../shared/whenSettled';
import {findGroup, keyOfGroup} from './groupsShown';
import {commandTo, type GroupsContext, type Manner} from './tellGroup';

export type GroupControl = ReturnType<typeof createGroupControl>;

const LONG_MS = 5000;

/** Says why the level or the channels of the group cannot be changed now, if so. */
function isRefused({isCloudCtrl, meshs}: HomeState, group: MeshGroup): boolean {
  const gateways = gatewaysText(group);
  if (isCloudCtrl && isDrivenByStrategy(group)) say(strategyText(group));
  else if (gateways) say(gateways.text, {more: gateways.more, ms: LONG_MS});
  else if (!getGroupNodesLengthInMeshs({meshs, group, isCloudCtrl})) say('NoDeviceInThisGroup', {about: group.name});
  else return false;
  return true;
}

/** The same for its switch, which only the server may refuse beforehand. */
function isSwitchRefused({isCloudCtrl, meshs}: HomeState, group: MeshGroup): boolean {
  if (!isCloudCtrl) return false;
  const gateways = gatewaysText(group);
  if (isDrivenByStrategy(group)) say(strategyText(group));
  else if (gateways) say(gateways.text, {more: gateways.more, ms: LONG_MS});
  else if (!(group.totalCnt ?? getGroupNodesLengthInMeshs({meshs, group}))) say('NoDeviceInThisGroup', {ms: 1000});
  else return false;
  return true;
}

export function createGroupControl(context: GroupsContext) {
  const {getState, wishes} = context;
  const look = () => homeState(getState());

  function ask(
    group: MeshGroup,
    changes: Partial<LightState>,
    {isAtOnce, ...manner}: Manner & {isAtOnce: boolean},
  ): void {
    const key = keyOfGroup(group);
    const {isCloudCtrl, meshs} = look();
    const overServer = {
      concerns: new Set([key, ...getNodesInCloudGroup({meshs, group}).map(({m}) => m)]),
      holdMs: REPORTS_MAY_BE_OLD_MS,
      records: () => [findGroup(look().groups, key)],
    };
    const road = isCloudCtrl ? overServer : {overtakes: true};
    wishes.ask(key, changes, {send: commandTo(context, key, manner), isAtOnce, ...road});
  }

  return {
    switchTo(group: MeshGroup, isOn: boolean): void {
      if (!isSwitchRefused(look(), group)) ask(group, {isOn}, {isAtOnce: true});
    },

    dim(group: MeshGroup, level: number, isStep?: boolean): void {
      if (!isRefused(look(), group)) ask(group, {level}, {isAtOnce: !isStep});
    },

    // The dialog

    /** Gives the group as it can be adjusted now, if it can. `showWaiting` while an earlier command is taken over. */
    async open(group: MeshGroup, showWaiting: (isWaiting: boolean) => void): Promise<MeshGroup | undefined> {
      const key = keyOfGroup(group);
      await whenSettled({wishes, key, showWaiting});
      const {isCloudCtrl, groups, meshFetched} = look();
      const latest = findGroup(groups, key);
      if (!latest) return undefined;
      const count = isCloudCtrl ? latest.totalCnt : getNodesInGroup({group: latest, nodesFetched: meshFetched}).length;
      if (count !== 0) return latest;
      say('PleaseAddLightInGroupFirst');
      return undefined;
    },

    adjust(group: MeshGroup, changes: Partial<LightState>, isStep?: boolean): void {
      if (!isRefused(look(), group)) ask(group, changes, {isAtOnce: !isStep});
    },

    /** When it has closed after a change: what still waits goes to the lamps first. */
    async keep(group: MeshGroup, transitionMs: LightState['transitionMs']): Promise<void> {
      await wishes.finish(keyOfGroup(group));
      ask(group, {transitionMs}, {isAtOnce: true, isKept: true});
    },
  };
}
