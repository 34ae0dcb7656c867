// How a light or group is set, as the server has agreed to or reports.

import {defaultChnCfg} from '../../common/newGroup';
import type {MeshGroup} from '../../common/records';
import type {GroupControlChange} from '../changes';
import {changeGroup, changeGroups} from './changeGroup';
import type {DeviceCase, DeviceCases} from './context';
import {asLevel} from './input';
import {patch, put, replaceAt} from './keep';
import {currentMesh, listedMeshes} from './meshes';
import {groupToldSince, lampsToldSince} from './toldSince';
import {upsert} from './upsert';

/**
 * These counts belong to the one group that a command names. When the all-group is told, no group
 * takes them, not even the all-group itself.
 */
const counters = ['gatewayOnlineCnt', 'gatewayOfflineCnt', 'totalCnt', 'onlineCnt', 'faultyCnt'] as const;

/**
 * Per-channel `levels` are no field of a group, so they are split off here and go into
 * `chnCfg.chn`: [30, 70] takes the place of `chn`, while the limits beside it stay. Without an
 * array `chnCfg` is left out of the changes, so that `false` never lands in the record.
 */
function controlled(group: MeshGroup, {levels, ...control}: GroupControlChange, more: typeof counters | [] = []) {
  // A group imported by an earlier version has no channels yet.
  const chnCfg = Array.isArray(levels) && {...(group.chnCfg ?? defaultChnCfg()), chn: levels.map(asLevel)};
  const fields = ['onOff', 'level', 'hasActiveLink', 'transitionTime', 'chnCfg', ...more] as const;
  return changeGroup(group, {...control, ...(chnCfg && {chnCfg})}, fields);
}

const ctrlGroupScreen: DeviceCase<'CTRL_GROUP_SCREEN'> = (state, {data: control, since}) => {
  const {groupId} = control;
  // A group that was told something while the answer was on its way keeps the newer setting.
  if (groupToldSince(since?.device, state, groupId)) return state;
  const groups = currentMesh(state)?.b_screen_groups ?? [];
  const target = groupId ? groups.find(({id}) => id === groupId) : undefined;
  // Without an id, or with one that the current mesh does not hold, no group changes and only
  // `needSave` is set.
  if (!target) return put(state, 'needSave', true);
  const next = changeGroups(state, ({b_screen_groups: before}, isCurrent) => {
    if (!isCurrent) return before;
    if (target.is_all_group) return before.map((group) => controlled(group, control));
    return before.map((group) => (group === target ? controlled(group, control, counters) : group));
  });
  // The fallback counts only while nothing is selected. The index from the old list fits the new
  // one, because `map` keeps order and length.
  const {meshGroupSelected = currentMesh(next)?.b_screen_groups[groups.indexOf(target)]} = next;
  return {...next, meshGroupSelected};
};

const ctrlLight: DeviceCase<'CTRL_LIGHT'> = (state, {data: control, since}) => {
  const {lightId, onOff, level, levels} = control;
  const meshes = [currentMesh(state), ...listedMeshes(state.ndata)];
  // The current mesh is searched first, then the listed ones; without a `lightId` or a match the
  // state comes back as it was.
  const mesh = lightId && meshes.find((one) => one?.b_virtual_screens.some(({id}) => id === lightId));
  if (!mesh) return state;
  const nodes = mesh.b_virtual_screens;
  const place = nodes.findIndex(({id}) => id === lightId);
  const {m: mac} = nodes[place];
  if (lampsToldSince(since?.device, state)(mac)) return state;
  // Level 0 is a value too, so only `undefined` leaves `l` untouched.
  const node = patch(nodes[place], {
    ...(level !== undefined && {l: asLevel(level)}),
    ...(Array.isArray(levels) && {cl: levels.map(asLevel)}),
  });
  const changed = put(mesh, 'b_virtual_screens', replaceAt(nodes, place, node));
  const next = put(state, 'ndata', replaceAt(state.ndata, state.ndata.indexOf(mesh), changed));
  if (onOff === undefined) return next;
  // A lamp without an entry in `meshOnline` counts as online.
  const {isOnline = true} = state.meshOnline.find(({macAddress}) => macAddress === mac) ?? {};
  // The server takes commands for lamps that it does not hear too.
  if (!isOnline) return next;
  const online = {macAddress: mac, isOnline, isOn: onOff as boolean, isUnconfirmed: true};
  return put(next, 'meshOnline', upsert(state.meshOnline, 'macAddress', online, ['isOn', 'isUnconfirmed']));
};

export const controlCases: DeviceCases = {
  CTRL_GROUP_SCREEN: ctrlGroupScreen,
  CTRL_LIGHT: ctrlLight,
};
