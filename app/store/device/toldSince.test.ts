/*
 * Plays answers into the reducer together with the state in which their question was asked,
 * carried as `since`, and checks what survives. `asked` is the common start. Newer changes are run
 * on it first; then `answer` delivers what the server says, based on an older or on the current
 * state. The first test is about levels and switches, the second about which lamps belong to the
 * network.
 */
import {expect, test} from 'vitest';
import type {Action} from '../action';
import type {ActionType} from '../actionTypes';
import {deviceReducer} from './index';
import {macOf, run, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';
import type {DeviceState} from './state';

const NET_KEY = '4E45544B4559312D2D2D2D2D2D2D2D2D';
/**
 * Hall follows the group that `sampleMesh(1)` brings, so `hall` finds it at index 1. It starts at
 * level 50, which is neither the 70 of the reports nor the 10 of the answers.
 */
const mesh = sampleMesh(1, {
  b_screen_groups: [...sampleMesh(1).b_screen_groups, sampleGroup('Hall', {id: 7, onOff: 0, level: 50})],
  b_virtual_screens: [sampleNode(5)],
});
const asked = sampleState([mesh], {meshOnline: [{macAddress: macOf(5), isOnline: true, isOn: false}]});

/** What comes of a question that was asked when `since` was known. */
const answer = (state: DeviceState, since: DeviceState, type: ActionType, data: object, payload?: object) =>
  deviceReducer(state, {type, payload, meta: {data, since: {device: since}}} as unknown as Action);

/**
 * The level stands in the node and the switch in the online entry: two records, and a change of
 * either counts as news of the lamp.
 */
const lamp = ({ndata, meshOnline}: DeviceState) => [ndata[0].b_virtual_screens[0].l, meshOnline[0].isOn];
/**
 * The sample has a number for `onOff` and the commands have a boolean, hence the `!!`.
 */
const hall = ({ndata}: DeviceState) => {
  const {onOff, level} = ndata[0].b_screen_groups[1];
  return [level, !!onOff];
};

const row = {id: 1005, macAddress: macOf(5), unicastAddress: 5, status: 'online', onOff: false, level: 10};
const gateways = [{id: 1, macAddress: macOf(70), unicastAddress: 70, status: 'online', dynamicInfo: {}}];
const network = {id: 10, name: 'Mesh 1', netKey: NET_KEY, appKey: NET_KEY};
// Each answer says level 10 and off, the opposite of what is reported before it.
test.each<[string, typeof lamp, ActionType, object, object?]>([
  ['a command to a lamp', lamp, 'CTRL_LIGHT', {lightId: 1005, onOff: false, level: 10}],
  ['the network', lamp, 'GET_DEVICES_CONFIG', {}, {data: {network, gateways, lights: [row]}}],
  ['a command to a group', hall, 'CTRL_GROUP_SCREEN', {groupId: 7, onOff: false, level: 10}],
  ['an update of a group', hall, 'CLOUD_GROUP_UPDATE', {group: {id: 7, name: 'Hall', onOff: 0, level: 10}}],
])('a report outlives the answer about %s that was asked for before it, and no later one', (_, shown, ...action) => {
  const reported = [
    ['ADD_MESH_NODES_ONLINE', [{macAddress: macOf(5), isOn: true, level: 70}]],
    ['CTRL_GROUP_SCREEN', {groupId: 7, onOff: true, level: 70}],
  ].reduce((state, [type, data]) => run(state, type as ActionType, data), asked);
  expect(shown(reported)).toEqual([70, true]);
  // The question dates from `asked`, and the record has been replaced since, so 70 stays. In the
  // next line the question dates from `reported` itself: nothing is newer, and 10 gets through.
  expect(shown(answer(reported, asked, ...action))).toEqual([70, true]);
  expect(shown(answer(reported, reported, ...action))).toEqual([10, false]);
});

test('a device that was claimed since the question stays in its network, and among all lamps', () => {
  const all = {id: 3, name: 'All', isAllGroup: true, lights: [{light: {...row, networkId: 10}}]};
  // Without `id` the lamp is claimed on the phone only; `registered` adds the number afterwards.
  // In neither case did `asked` hold the lamp, so an answer that leaves it out proves nothing.
  const {id, ...claimed} = sampleNode(6);
  const joined = run(asked, 'CLAIM_MESH_NODE', {...claimed, node: claimed});
  const registered = run(joined, 'SAVE_MESH_NODE', {...claimed, id});
  for (const now of [joined, registered]) {
    const listed = answer(now, asked, 'GET_DEVICES_CONFIG', {}, {data: {network, gateways, lights: [row]}});
    const [{b_virtual_screens: nodes, b_screen_groups: groups}] = answer(
      listed,
      asked,
      'UPDATE_MY_DISGROUP',
      {},
      {data: {groups: [all]}},
    ).ndata;
    expect(nodes.map(({a}) => a)).toEqual([6, 5]);
    expect(groups[0].b_program_lists[0].b_program_parts.map(({a}) => a)).toEqual([6, 5]);
  }
});
