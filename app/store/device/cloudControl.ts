// What a light or group was told over the cloud. The screens ask for a delay, so that of several quick commands only the
// last one reaches the store: a slider does not jump back while one drags it.

import {defaultChnCfg} from '../../common/newGroup';
import type {MeshGroup} from '../../common/records';
import type {GroupControlChange} from '../changes';
import {changeGroup, changeGroups} from './changeGroup';
import type {DeviceCase, DeviceCases} from './context';
import {cancelPending, debounce, pendingGroups, pendingLights} from './debounce';
import {asLevel} from './input';
import {changeFirst, patch, put, replaceAt} from './keep';
import {changeCurrentMesh, currentMesh} from './meshes';
import type {MeshNodeOnline} from './state';

const shining = ['onOff', 'level', 'levels'] as const;
const counters = ['gatewayOnlineCnt', 'gatewayOfflineCnt', 'totalCnt', 'onlineCnt', 'faultyCnt'] as const;

function controlled(group: MeshGroup, {levels, ...control}: GroupControlChange, more: typeof counters | [] = []) {
  // A group imported by an earlier version has no channels yet.
  const chnCfg = Array.isArray(levels) && {...(group.chnCfg ?? defaultChnCfg()), chn: levels.map(asLevel)};
  const fields = ['onOff', 'level', 'hasActiveLink', 'transitionTime', 'chnCfg', ...more] as const;
  return changeGroup(group, {...control, ...(chnCfg && {chnCfg})}, fields);
}

const ctrlGroupScreen: DeviceCase<'CTRL_GROUP_SCREEN'> = (state, {data: control, after}) => {
  const {groupId, actionDelayMsInRedux: delay, actions} = control;
  if (delay && groupId && actions) {
    const apply = () => actions.fakeCtrlGroupScreen?.({...control, actionDelayMsInRedux: 0});
    after(() => debounce(pendingGroups, groupId, delay, apply));
    return state;
  }
  // An older result that still waits would undo this one; counts say nothing of how the group shines.
  if (groupId && shining.some((field) => control[field] !== undefined)) {
    after(() => cancelPending(pendingGroups, groupId));
  }
  const groups = currentMesh(state)?.b_screen_groups ?? [];
  const target = groupId ? groups.find(({id}) => id === groupId) : undefined;
  if (!target) return put(state, 'needSave', true);
  const next = changeGroups(state, ({b_screen_groups: before}, isCurrent) => {
    if (!isCurrent) return before;
    if (target.is_all_group) return before.map((group) => controlled(group, control));
    return before.map((group) => (group === target ? controlled(group, control, counters) : group));
  });
  const {meshGroupSelected = currentMesh(next)?.b_screen_groups[groups.indexOf(target)]} = next;
  return {...next, meshGroupSelected};
};

const ctrlLight: DeviceCase<'CTRL_LIGHT'> = (state, {data: control, after}) => {
  const {lightId, actionDelayMsInRedux: delay, actions, onOff, level, levels} = control;
  if (!lightId) return state;
  if (delay && actions) {
    const apply = () => actions.fakeCtrlLight?.({...control, actionDelayMsInRedux: 0});
    after(() => debounce(pendingLights, lightId, delay, apply));
    return state;
  }
  // An older result that still waits would undo this one.
  after(() => cancelPending(pendingLights, lightId));
  const nodes = currentMesh(state)?.b_virtual_screens ?? [];
  const place = nodes.findIndex(({id}) => id === lightId);
  if (place < 0) return state;
  const node = patch(nodes[place], {
    ...(level !== undefined && {l: asLevel(level)}),
    ...(Array.isArray(levels) && {cl: levels.map(asLevel)}),
  });
  const next = put(
    state,
    'ndata',
    changeCurrentMesh(state, (mesh) => put(mesh, 'b_virtual_screens', replaceAt(nodes, place, node))),
  );
  if (onOff === undefined) return next;
  // The server takes commands for lamps that it does not hear too.
  const isIt = ({macAddress, isOnline}: MeshNodeOnline) => macAddress === node.m && isOnline !== false;
  return put(
    next,
    'meshOnline',
    changeFirst(state.meshOnline, isIt, (online) => patch(online, {isOn: onOff as boolean})),
  );
};

export const controlCases: DeviceCases = {
  CTRL_GROUP_SCREEN: ctrlGroupScreen,
  CTRL_LIGHT: ctrlLight,
};
