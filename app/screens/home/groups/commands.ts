// What goes out to a group, as one command for all its lamps, and what the phone notes of it afterwards.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {goesByCloud, ifServerTakesTransitions} from '../../../cloud/vorenta/roadChoice';
import {getNodesInGroup} from '../../../common/groupQueries';
import {groupWith, type LightState, stateOfGroup} from '../../../common/lightState';
import type {MeshGroup} from '../../../common/records';
import {config} from '../../../configs/config';
import type {RootState} from '../../../store/rootReducer';
import {padArrayToLength} from '../../../utils/lists';
import {say} from '../../../utils/say';
import {answerTo} from '../shared/answer';
import {type HomeState, homeState} from '../shared/homeState';
import type {Errand, Wishes} from '../shared/wishes';
import {findGroup} from './groupsShown';

const {changeGroupBrightness, changeGroupPower} = VorentaController;

export interface GroupsContext {
  getState(): RootState;
  actions: Actions;
  wishes: Wishes<LightState>;
}

export interface Manner {
  /** the store takes the answer over without delay */
  isShownAtOnce?: boolean;
  /** how the group is set then becomes its configuration */
  isKept?: boolean;
}

const FULL = 100;

/** Takes over into the records of the members what the group was told; under cloud control the server reports it. */
function tellMembers(actions: Actions, {isCloudCtrl, meshFetched}: HomeState, group: MeshGroup): void {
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

function switchMembers(actions: Actions, {meshOnline, meshFetched}: HomeState, group: MeshGroup): void {
  // A lamp that was not heard of lately may not have heard this either.
  const lost = new Set(meshOnline.filter(({isOnline}) => isOnline === false).map(({macAddress}) => macAddress));
  const members = getNodesInGroup({group, nodesFetched: meshFetched}).filter(({m}) => !lost.has(m));
  actions.addMeshNodesOnline(members.map(({m: macAddress}) => ({macAddress, isOn: !!group.onOff})));
}

/** Notes how a group is set without telling its lamps. */
function record(
  actions: Actions,
  {hasActiveLink: _, ...group}: MeshGroup,
  isCloudLogin: boolean,
  fields: {onOff?: false; level?: number; transitionTime?: number | null},
): Promise<true | string> {
  const {id: groupId, name: groupName, chnCfg} = group;
  const update = async (callbacks: object) => {
    const isCloud = isCloudLogin && !!groupId;
    actions.updateOneGroup({group, groupId, groupName, chnCfg, ...fields, isCloud, ...callbacks});
    return true;
  };
  return answerTo(update, {name: groupName, isByCloud: true, connected: true});
}

async function tell(
  actions: Actions,
  home: HomeState,
  group: MeshGroup,
  {isOn, ratios}: Partial<LightState>,
  isShownAtOnce?: boolean,
): Promise<true | string> {
  const isSwitched = isOn !== undefined;
  const request = {...home, actions, group};
  const delay = isShownAtOnce ? {} : {actionDelayMsInRedux: config.actionDelayMsInRedux};
  const result = await answerTo(
    (callbacks) =>
      isSwitched
        ? changeGroupPower({...request, ...callbacks})
        : changeGroupBrightness({...request, ...delay, ...callbacks, isChnCfg: !!ratios}),
    {name: group.name, isByCloud: goesByCloud(home, group), connected: home.connected},
  );
  if (isOn && group.level === 0) say('CurrentBrightnessIs0', {about: group.name});
  if (result === true && isSwitched && !home.isCloudCtrl) switchMembers(actions, home, group);
  return result;
}

export const commandTo =
  ({getState, actions}: GroupsContext, key: string, {isShownAtOnce, isKept}: Manner): Errand<LightState>['send'] =>
  async ({transitionMs: _, ...changes}, asked) => {
    const home = homeState(getState());
    const known = findGroup(home.groups, key);
    if (!known) return '';
    const group = groupWith(known, asked);
    const {isCloudLogin} = home;

    const {isOn, ...settings} = changes;
    const isSet = Object.keys(settings).length > 0;

    let result: true | string = true;
    if (isOn !== undefined || (group.onOff && isSet)) {
      result = await tell(actions, home, group, changes, isShownAtOnce);
    } else if (isSet) say('CurrentPowerIsOff', {about: group.name});
    // A group that is off, or goes off with this, gets no level: it is noted for the next time.
    if (result === true && isSet && !group.onOff) {
      result = await record(actions, group, isCloudLogin, {onOff: false, level: group.level});
    }
    if (result === true && isKept && group.chnCfg) {
      const transitionTime = ifServerTakesTransitions(group.transitionTime);
      result = await record(actions, group, isCloudLogin, {transitionTime});
    }
    if (result === true) tellMembers(actions, home, group);
    return result;
  };
