/*
 * Gives each action type input of the wrong kind, as data and as payload, and demands that the
 * reducer neither fails nor leaves a state that ordinary actions fail on. The reducer reports a
 * failure only in the log, so the mocked log is the witness: an error call means a broken case, a
 * warning a driver that failed. Each state that an input has changed goes through dailyWork before
 * the log is looked at.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {type ActionType, actionTypes} from '../actionTypes';
import {localMesh, macOf, run, sampleDriver, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';

/**
 * Hoisted, because vi.mock is lifted above the imports and its factory needs these functions.
 * `extend` returns the same object, so the calls of derived loggers are counted here too.
 */
const log = vi.hoisted(() => ({error: vi.fn(), warn: vi.fn(), info: vi.fn(), debug: vi.fn()}));
vi.mock('../../utils/log', () => ({LOG: {...log, extend: () => log}}));
// The tests count calls from zero; one error left over would condemn each type that follows.
afterEach(() => void vi.clearAllMocks());

/**
 * The inputs below name these records, such as group 7 and node 5, so that they find a target and
 * get deep into a case instead of missing at the first lookup.
 */
const mesh = sampleMesh(1, {
  b_screen_groups: [...sampleMesh(1).b_screen_groups, sampleGroup('Hall', {id: 7}, 5)],
  b_virtual_screens: [sampleNode(6), sampleNode(5)],
  gateways: [sampleNode(70)],
});

/**
 * From each of these 7 values come 19 inputs, the value itself among them, so 133 in all, and each
 * is tried in three ways per action type.
 */
const wrong = [5, 'text', null, [], {}, [null, 5, {}], true];
/** Records as they might come, with values of the wrong kind in the places that matter. */
const nearlyRight = wrong.flatMap((value) => [
  value,
  {m: macOf(5), a: value, g: value, p: value, n: value, k: value, i: value, t: value, cl: value, id: value},
  [{m: macOf(6), macAddress: macOf(6), level: value, levels: value, a: value, k: value, i: value}, {macAddress: value}],
  {groupId: 7, lightId: 1005, levels: value, nodes: value, offlineNodesInAs: value, offlineNodeIds: value},
  {group: {name: 'Hall', chnCfg: value, b_program_lists: value}, createAs: value, deleteIds: value},
  {name: 'Hall', group_address: value},
  {peer: 'x', name: value, buses: value, gateway: value, peers: value, nodesLength: value},
  {macAddress: macOf(5), particular: value, groupAddresses: value, nodeInfo: value, fileType: value, files: value},
  {meshSn: mesh.sn, meshConfig: value, meshAddressOfApp: value, snos: value, mesh: value},
  {nodes: [{m: macOf(9), g: value, p: value}], casG: value, meshPwd: value, meshName: value},
  {scene: value, scenes: value, mscenes: value, sceneIdsFavorite: value},
  {data: {snos: value, rows: value, groups: value, network: value}},
  {data: {rows: [{id: 3, netKey: value, appKey: value, name: value}, value]}},
  {data: {groups: [{id: 7, name: value, lights: value, networks: value, chnCfg: value}, value]}},
  {data: {groups: [{id: 7, lights: [value, {light: value}, {light: {networkId: 10, unicastAddress: value}}]}]}},
  {data: {network: {id: 10, netKey: mesh.sn, appKey: value}, gateways: value, lights: value, mobiles: value}},
  {
    data: {
      network: {id: 10, netKey: mesh.sn},
      gateways: [{sn: value, nodeInfo: value, staticInfo: value, dynamicInfo: value}],
      lights: [
        {macAddress: macOf(5), nodeInfo: value, staticInfo: {version: value}, chnCfg: value, failureMode: value},
      ],
      sensors: [{macAddress: value, failureMode: value}],
    },
  },
  {device: {current: value, ndata: [value, {...mesh, b_screen_groups: value, gateways: value}], mscenes: value}},
  {device: {ndata: [{id: value, b_virtual_screens: value}], meshAlarm: value, meshGroupSelected: value, guid: value}},
]);

/** Whatever came in, the slice must still do its daily work. */
const dailyWork: [ActionType, unknown, unknown?][] = [
  ['ADD_MESH_NODES_ONLINE', [{macAddress: macOf(5), level: 3, levels: [1]}]],
  ['CTRL_GROUP_SCREEN', {groupId: 7, levels: [5]}],
  ['ADD_MESH_NODES_UNCLAIMED_BATCH', [{m: macOf(50), n: '', t: 7}]],
  ['SAVE_MESH_GROUP', {group: {name: 'Hall', level: 3}}],
  ['JUST_REPLACE_MESH_SETTING', undefined],
  ['CLEAR_MESH_NODES_ONLINE', {}],
  ['CLOUD_GROUP_ADD_NODES', {groupId: 7, nodes: [sampleNode(5), sampleNode(6)]}],
  ['CLOUD_GROUP_REMOVE_NODES', {groupId: 7, nodes: [sampleNode(5)]}],
  ['CLAIM_MESH_NODE', {m: macOf(50), t: 7, a: 50}, {}],
  ['UNCLAIM_MESH_NODE', {m: macOf(50)}],
];

test.each(Object.values(actionTypes))('%s survives input of any shape', (type) => {
  // The sample mesh at place 1 is the current one; a local mesh stands before it.
  const state = sampleState([localMesh(), mesh], {current: 1, meshOnline: [{macAddress: macOf(5)}]});
  const survives = (data: unknown, payload: unknown) => {
    let next = run(state, type, data, payload);
    // The same object means that nothing was taken over, so there is nothing to try. Otherwise
    // each daily action builds on the result of the one before: the device that is claimed is then
    // unclaimed.
    if (next !== state) for (const [daily, ...rest] of dailyWork) next = run(next, daily, ...rest);
    // The reducer tells of a failure only in the log.
    return log.error.mock.calls.length === 0;
  };
  // Well-formed data for the third way: with empty data a case may turn back before it reads the
  // payload, as claiming does without an `m`.
  const device = {m: macOf(8), t: 7, p: {}};
  // Nothing compiles without data where a case needs it; what is in it may come from anywhere.
  const fatal = nearlyRight.find(
    (input) => !survives(input ?? {}, undefined) || !survives({}, input) || !survives(device, input),
  );
  // Holds the first input that failed, so the test report shows it. No input is itself undefined.
  expect(fatal).toBeUndefined();
});

test('a driver that fails does not undo the change', () => {
  const fail = () => {
    throw new Error('native stack');
  };
  const state = sampleState([mesh], {meshModule: sampleDriver({setNodeName: fail})});
  const next = run(state, 'SAVE_MESH_NODE', {m: macOf(5), n: 'Kitchen'});
  // Node 5 is second in the list, after node 6.
  expect(next.ndata[0].b_virtual_screens[1].n).toBe('Kitchen');
  expect(log.warn).toHaveBeenCalledOnce();
});
