// What happens to a group when its card or its dialog is used. Its lamps act at one moment, by one command.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {goesByCloud, ifServerTakesTransitions} from '../../../cloud/vorenta/roadChoice';
import {getGroupNodesLengthInMeshs, getNodesInGroup} from '../../../common/groupQueries';
import {groupWith, type LightState, stateOfGroup} from '../../../common/lightState';
import type {MeshGroup} from '../../../common/records';
import {config} from '../../../configs/config';
import type {RootState} from '../../../store/rootReducer';
import {padArrayToLength} from '../../../utils/lists';
import {say} from '../../../utils/say';
import {answerTo} from '../shared/answer';
import {type HomeState, homeState, REPORTS_MAY_BE_OLD_MS} from '../shared/homeState';
import {gatewaysText, isDrivenByStrategy, strategyText} from '../shared/refusals';
import {whenSettled} from '../shared/whenSettled';
import type {Wishes} from '../shared/wishes';
import {findGroup, keyOfGroup} from './groupsShown';

const {changeGroupBrightness, changeGroupPower} = VorentaController;

export interface GroupsContext {
  getState(): RootState;
  actions: Actions;
  wishes: Wishes<LightState>;
}

export type GroupControl = ReturnType<typeof createGroupControl>;

const FULL = 100;
const LONG_MS = 5000;

/** Takes over into the records of the members what the group was told; under cloud control the server reports it. */
export function tellMembers(actions: Actions, {isCloudCtrl, meshFetched}: HomeState, group: MeshGroup): void {
  if (isCloudCtrl) return;
  const {level, ratios, transitionMs} = stateOfGroup(group);
  actions.saveMeshNodes(
    getNodesInGroup({group, nodesFetched: meshFetched}).map((node) => ({
      m: node.m,
      l: level,
      d: transitionMs,
      ...(node.c && ratios.length && {cl: padArrayToLength({arr: ratios, targetLength: node.c, fillValue: FULL})}),
    })),
  );
}

export function createGroupControl({getState, actions, wishes}: GroupsContext) {
  const look = () => homeState(getState());

  /** Says why the level or the channels of the group cannot be changed now, if so. */
  function isRefused(home: HomeState, group: MeshGroup): boolean {
    const {connected, isCloudCtrl, meshs} = home;
    const gateways = gatewaysText(group);
    if (isCloudCtrl && isDrivenByStrategy(group)) say(strategyText(group));
    else if (!connected && !isCloudCtrl) say('NotConnect', {about: group.name});
    else if (gateways) say(gateways.text, {more: gateways.more, ms: LONG_MS});
    else if (!getGroupNodesLengthInMeshs({meshs, group, isCloudCtrl})) say('NoDeviceInThisGroup', {about: group.name});
    else return false;
    return true;
  }

  /** The server has its own reasons to leave a group as it is. */
  function isSwitchRefused({isCloudCtrl, meshs}: HomeState, group: MeshGroup): boolean {
    if (!isCloudCtrl) return false;
    const gateways = gatewaysText(group);
    if (isDrivenByStrategy(group)) say(strategyText(group));
    else if (gateways) say(gateways.text, {more: gateways.more, ms: LONG_MS});
    else if (!(group.totalCnt ?? getGroupNodesLengthInMeshs({meshs, group}))) say('NoDeviceInThisGroup', {ms: 1000});
    else return false;
    return true;
  }

  /** Notes the state of a group without telling its lamps. */
  const record = (
    group: MeshGroup,
    isCloudLogin: boolean,
    fields: {onOff?: false; level?: number; transitionTime?: number | null},
  ): Promise<true | string> => {
    const {hasActiveLink: _, ...rest} = group;
    return answerTo(
      async (callbacks) => {
        actions.updateOneGroup({
          group: rest,
          groupId: group.id,
          groupName: group.name,
          chnCfg: group.chnCfg,
          ...fields,
          isCloud: isCloudLogin && !!group.id,
          ...callbacks,
        });
        return true;
      },
      {isByCloud: true, connected: true},
    );
  };

  /** `isShownAtOnce`: the store takes the answer over without delay. */
  const commandFor =
    (key: string, isShownAtOnce: boolean) =>
    async (changes: Partial<LightState>, asked: Partial<LightState>): Promise<true | string> => {
      const home = look();
      const known = findGroup(home.groups, key);
      if (!known) return '';
      const group = groupWith(known, asked);
      const isSwitched = changes.isOn !== undefined;
      if (!isSwitched && !group.onOff) {
        say('CurrentPowerIsOff', {about: group.name});
        const result = await record(group, home.isCloudLogin, {onOff: false, level: group.level});
        if (result === true) tellMembers(actions, home, group);
        return result;
      }
      const request = {...home, actions, group};
      const delay = isShownAtOnce || isSwitched ? {} : {actionDelayMsInRedux: config.actionDelayMsInRedux};
      const result = await answerTo(
        (callbacks) =>
          isSwitched
            ? changeGroupPower({...request, ...callbacks})
            : changeGroupBrightness({...request, ...delay, ...callbacks, isChnCfg: !!changes.ratios}),
        {isByCloud: goesByCloud(home, group), connected: home.connected},
      );
      if (changes.isOn && group.level === 0) say('CurrentBrightnessIs0', {about: group.name});
      if (result !== true) return result;
      if (isSwitched && !home.isCloudCtrl) {
        // A lamp that was not heard of lately may not have heard this either.
        const lost = new Set(home.meshOnline.filter(({isOnline}) => isOnline === false).map((each) => each.macAddress));
        const members = getNodesInGroup({group, nodesFetched: home.meshFetched}).filter(({m}) => !lost.has(m));
        actions.addMeshNodesOnline(members.map(({m: macAddress}) => ({macAddress, isOn: !!group.onOff})));
      }
      tellMembers(actions, home, group);
      return true;
    };

  const ask = (group: MeshGroup, changes: Partial<LightState>, {isAtOnce = false, isShownAtOnce = false} = {}) => {
    const key = keyOfGroup(group);
    const holdMs = look().isCloudLogin ? REPORTS_MAY_BE_OLD_MS : 0;
    wishes.ask(key, changes, {send: commandFor(key, isShownAtOnce), isAtOnce, holdMs});
  };

  return {
    switchTo(group: MeshGroup, isOn: boolean): void {
      if (!isSwitchRefused(look(), group)) ask(group, {isOn}, {isAtOnce: true});
    },

    dim(group: MeshGroup, level: number, isStep?: boolean): void {
      if (!isRefused(look(), group)) ask(group, {level}, {isAtOnce: !isStep});
    },

    /** From the dialog, whose values are shown as soon as they are accepted. */
    adjust(group: MeshGroup, changes: Partial<LightState>, isStep?: boolean): void {
      if (!isRefused(look(), group)) ask(group, changes, {isAtOnce: !isStep, isShownAtOnce: true});
    },

    /** Gives the group as it can be adjusted now, if it can. `showWaiting` while an earlier command is taken over. */
    async open(group: MeshGroup, showWaiting: (isWaiting: boolean) => void): Promise<MeshGroup | undefined> {
      const key = keyOfGroup(group);
      await whenSettled({wishes, key, timers: config.ctrlGroupScreenTimer, id: group.id, showWaiting});
      const {isCloudCtrl, groups, meshFetched} = look();
      const latest = findGroup(groups, key);
      if (!latest) return undefined;
      const count = isCloudCtrl ? latest.totalCnt : getNodesInGroup({group: latest, nodesFetched: meshFetched}).length;
      if (count !== 0) return latest;
      say('PleaseAddLightInGroupFirst');
      return undefined;
    },

    /** Makes what was set in the dialog the configuration of the group, after all its commands have been answered. */
    async keep(group: MeshGroup, transitionMs: LightState['transitionMs']): Promise<void> {
      const key = keyOfGroup(group);
      await wishes.finish(key);
      const home = look();
      const latest = findGroup(home.groups, key);
      if (!latest?.chnCfg) return;
      const kept = groupWith(latest, {...wishes.of(key)?.asked, transitionMs});
      const fields = {transitionTime: ifServerTakesTransitions(transitionMs)};
      if ((await record(kept, home.isCloudLogin, fields)) === true) tellMembers(actions, home, kept);
    },
  };
}
