// What goes out to a group, as one command for all its lamps, and what the phone notes of it afterwards.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {noteGroup} from '../../../cloud/vorenta/groups';
import {goesByCloud, ifServerTakesTransitions} from '../../../cloud/vorenta/roadChoice';
import {getNodesInGroup} from '../../../common/groupQueries';
import {groupWith, type LightState, stateOfGroup} from '../../../common/lightState';
import type {MeshGroup} from '../../../common/records';
import {untilDriver} from '../../../runtime/untilDriver';
import {cloudFlags} from '../../../store/cloudFlags';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {answerTo, type Target} from '../shared/answer';
import {type HomeState, homeState, REPORT_MS} from '../shared/homeState';
import {readGroups} from '../shared/serverReads';
import type {Errand, Wishes} from '../shared/wishes';
import {findGroup} from './groupsShown';
import {type Shine, shineOf} from './shine';

const {changeGroupBrightness, changeGroupPower} = VorentaController;

export interface GroupsContext {
  getState(): RootState;
  actions: Actions;
  wishes: Wishes<LightState>;
}

export interface Manner {
  /** how the group is set then becomes its configuration */
  isKept?: boolean;
}

/** Notes how a group is set without telling its lamps. */
async function record(
  actions: Actions,
  {isCloudLogin, isCloudCtrl, meshFetched}: HomeState,
  {hasActiveLink: _, ...group}: MeshGroup,
  fields: {onOff?: false; level?: number; transitionTime?: number | null},
): Promise<true | string> {
  const {id: groupId, name: groupName, chnCfg} = group;
  if (!isCloudCtrl) {
    noteGroup({actions, group, isCloudLogin}, getNodesInGroup({group, nodesFetched: meshFetched}), fields.level);
    return true;
  }
  if (!groupId) {
    actions.noteOneGroup({group});
    return true;
  }
  const update = async (callbacks: object) => {
    actions.updateOneGroup({group, groupId, groupName, chnCfg, ...fields, ...callbacks});
    return true;
  };
  return answerTo(update, {name: groupName, isByCloud: true, connected: true});
}

async function tell(
  actions: Actions,
  home: HomeState,
  group: MeshGroup,
  {isOn, ratios}: Partial<LightState>,
  target: Target,
): Promise<true | string> {
  const isSwitched = isOn !== undefined;
  const request = {...home, actions, group};
  const isByCloud = goesByCloud(home, group);
  const result = await answerTo(
    (callbacks) =>
      isSwitched
        ? changeGroupPower({...request, ...callbacks})
        : changeGroupBrightness({...request, ...callbacks, isChnCfg: !!ratios}),
    {name: group.name, isByCloud, connected: home.connected, ...(isByCloud && {target})},
  );
  if (isOn && group.level === 0) say('CurrentBrightnessIs0', {about: group.name});
  return result;
}

export const commandTo =
  ({getState, actions}: GroupsContext, key: string, {isKept}: Manner): Errand<LightState>['send'] =>
  async ({transitionMs: _, ...changes}, asked, isNewest) => {
    if (!cloudFlags(getState()).isCloudCtrl) await untilDriver(getState);
    if (!isNewest()) return true;
    const home = homeState(getState());
    const known = findGroup(home.groups, key);
    if (!known) return '';
    const {isOn, ...settings} = changes;
    const isSet = Object.keys(settings).length > 0;
    const now: Partial<Shine> = home.isCloudCtrl ? {isOn: !!known.onOff} : shineOf(known, home.mesh, home);
    // Whoever shifts the channels leaves the level as it is. A group that is switched on comes back as it was switched off.
    const level = isOn === false || (isSet && isOn === undefined) ? now.level : undefined;
    const group = groupWith(known, {isOn: now.isOn, level, ...asked});

    const latest = () => findGroup(homeState(getState()).groups, key);
    const target = {
      wanted: stateOfGroup(group),
      now: () => stateOfGroup(latest() ?? {}),
      read: () => readGroups(actions),
    };

    let result: true | string = true;
    const isTold = isOn !== undefined || (!!group.onOff && isSet);
    if (isTold) result = await tell(actions, home, group, changes, target);
    else if (isSet) say('CurrentPowerIsOff', {about: group.name});
    // A group that is off, or goes off with this, gets no level: it is noted for the next time.
    if (result === true && isSet && !group.onOff) {
      result = await record(actions, home, group, {...(isTold && {onOff: false}), level: group.level});
      // Somebody else may have switched it on just before, and the report of that takes a moment.
      if (home.isCloudCtrl && !isTold) {
        await sleepMs(REPORT_MS);
        if (result === true && latest()?.onOff) {
          result = await tell(actions, home, {...group, onOff: 1}, changes, target);
        }
      }
    }
    if (result === true && isKept && group.chnCfg) {
      const transitionTime = ifServerTakesTransitions(group.transitionTime);
      result = await record(actions, home, group, {transitionTime});
    }
    return result;
  };
