import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import type {MeshModule} from '../../common/meshModule';
import type {MeshNode} from '../../common/records';
import {putInUse} from '../../configs/inUse';
import type {Action} from '../../store/action';
import {scriptServer} from '../scriptedServer';
import {type Actions, bindActions} from '.';

const dispatched: Action[] = [];
const actions = bindActions(((action: Action) => dispatched.push(action)) as never);
const node = (fields: Partial<MeshNode>) => ({id: 5, m: 'A', t: 0, ...fields}) as MeshNode;

let server: ReturnType<typeof scriptServer>;
beforeEach(() => {
  putInUse({domain: 'https://cloud.example'});
  dispatched.length = 0;
  server = scriptServer(() => ({}));
});
afterEach(() => server.end());

const {group, light, change} = {
  group: {chnCfg: {chn: [70], chnMaxLimit: [100], chnSumLimit: 100}},
  light: {lightId: 5, onOff: true, level: 40, levels: [30]},
  change: {groupId: 3, onOff: true, level: 40, levels: [40, 50]},
};

it.each<[string, (bundle: Actions) => void, string, unknown?]>([
  [
    'a lamp of one channel',
    (a) => a.ctrlLight({...light, node: {c: 1}}),
    'POST /light/ctrl',
    {...light, levels: [100]},
  ],
  ['a lamp of several', (a) => a.ctrlLight({...light, node: {c: 2}}), 'POST /light/ctrl', light],
  [
    'a group of one channel',
    (a) => a.ctrlGroupScreen({...change, group}),
    'POST /group/ctrl',
    {...change, levels: [100]},
  ],
  [
    'a group',
    (a) => a.ctrlGroupScreen({...change, transitionTime: null}),
    'POST /group/ctrl',
    {...change, transitionTime: null},
  ],
  [
    'a node with its state',
    (a) => a.updateOneNode({node: {...node({l: 80, cl: [100, 50]}), o: 0}, isCloud: true}),
    'PUT /light',
    {lightId: 5, onOff: false, level: 80, levels: [100, 50]},
  ],
  [
    'members',
    (a) => a.cloudGroupAddNodes({groupId: 3, groupAddress: 0xd00a, nodes: [node({})]}),
    'POST /group/items',
    {groupId: 3, groupAddress: '0xD00A', lightIds: [5]},
  ],
  [
    'members added offline',
    (a) =>
      a.cloudGroupAddNodes({groupId: 3, groupAddress: 0xc000, nodes: [node({})], offlineNodesInAs: [node({id: 8})]}),
    'POST /group/items',
    {groupId: 3, groupAddress: '0xC000', lightIds: [8]},
  ],
  [
    'members removed offline',
    (a) => a.cloudGroupRemoveNodes({groupId: 3, nodes: [node({})], offlineNodeIds: [7, 9]}),
    'DELETE /group/items',
    {groupId: 3, lightIds: [7, 9]},
  ],
  [
    'a blink',
    (a) => a.blinkNode({node: node({})}),
    'POST /light/action/lightBlink',
    {lightId: 5, period: 500, dutyCycle: 50, count: 3},
  ],
  ['a gateway to reboot', (a) => a.rebootNode({node: node({t: 64})}), 'POST /gateway/actions/reboot', {gatewayId: 5}],
  ['a sensor to reboot', (a) => a.rebootNode({node: node({t: 32})}), 'POST /sensor/reboot', {deviceIds: [5]}],
  [
    'a module to describe',
    (a) => a.getNodeStaticInfo({node: node({t: 48})}),
    'GET /flexModule/device/detail?deviceId=5',
  ],
  [
    'a page of groups',
    (a) => a.getDisGroup({page: 2, pageSize: 20, keyword: ''}),
    'GET /groups/list?pageSize=20&page=2&isAllGroup=false',
  ],
  ['a group to delete', (a) => a.deleteDisGroup({groupId: 3}), 'DELETE /group?groupId=3'],
  [
    'a new password',
    (a) => a.changeUserPasswd({oldpasswd: 'a', newpasswd: 'b'}),
    'PUT /user/0',
    {oldPassword: 'a', password: 'b'},
  ],
  [
    'a code by e-mail',
    (a) => a.getVcode({serverAddr: 'https://cloud.example', phoneOrEmail: 'a@b.example'}),
    'POST /register/request',
    {email: 'a@b.example'},
  ],
  [
    'a code by phone',
    (a) => a.getVcode({serverAddr: 'https://cloud.example', phoneOrEmail: '123'}),
    'POST /register/request',
    {phone: '123'},
  ],
])('asks the server for %s', (_, call, request, json) => {
  call(actions);
  const [{method, url, json: sent}] = server.asked;
  expect([`${method} ${url.replace('https://cloud.example/api/v1', '')}`, sent]).toEqual([request, json]);
});

it('keeps the levels as they were chosen, whatever the server gets', () => {
  actions.ctrlGroupScreen({...change, group});
  actions.ctrlLight({...light, node: {c: 1}});
  expect(dispatched.map(({meta}) => meta?.data)).toMatchObject([change, light]);
});

it.each<[string, (bundle: Actions) => void, unknown, unknown]>([
  ['a mesh that no server knows', (a) => a.delMeshConfig({mesh: {sn: 'S'}}), {}, {mesh: {sn: 'S'}}],
  ['the record of a group', (a) => a.noteOneGroup({group: {name: 'G'}}), undefined, {group: {name: 'G'}}],
  [
    'numbers read from a node',
    (a) => a.getSnos({justSave: true, justSavePayload: {data: {snos: []}}}),
    {data: {snos: []}},
    undefined,
  ],
  ['a mesh to save', (a) => a.saveMeshConfig({}), undefined, {needPushNewMesh: false, meshId: 1, meshConfig: {}}],
])('needs no server for %s', async (_, call, payload, data) => {
  call(actions);
  expect([await dispatched[0].payload, dispatched[0].meta?.data]).toEqual([payload, data]);
  expect(server.asked).toEqual([]);
});

it('sends a typed opcode as it is written, and calls nobody back for a driver that does not answer', () => {
  const module = {sendCommand: vi.fn()} as unknown as MeshModule;
  actions.testMeshOpcode({module, opcode: '0x0211E6', address: '1f', value: '0x0A0B0'});
  expect(module.sendCommand).toHaveBeenCalledWith({opcode: 0x0211e6, meshAddress: 0x1f, valueArray: [0x0a, 0x0b, 0]});
  expect(dispatched[0].payload).toBeUndefined();
});

it('keeps the callbacks out of what is stored and sent', () => {
  const module = {setAlarm: vi.fn()} as unknown as MeshModule;
  const alarm = {meshAddress: 9, alarmId: 1, dayOrweek: 127, hour: 7};
  const callbacks = {resolved() {}, rejected() {}};
  actions.setMeshAlarm({module, ...alarm, crud: 0, ...callbacks});
  expect(dispatched[0].meta?.data).toEqual(alarm);
  actions.updateOneGroup({group: {name: 'G'}, groupId: 3, transitionTime: null, ...callbacks});
  expect(server.asked[0].json).toEqual({groupId: 3, transitionTime: null});
});

it('tells the slices of a claimed node under their own names, the answer of the driver beside it', async () => {
  const answer = {dhmKey: 'K', nodeInfo: 'I', meshAddress: 9};
  const module = {configNode: async () => answer} as unknown as MeshModule;
  const device = {name: 'Lamp', macAddress: 'A', meshAddress: 9, type: 0, particular: {t: 1}};
  actions.claimMeshNode({module, node: device, isToClaim: true});
  const [{payload, meta}] = dispatched;
  expect([await payload, meta?.data]).toEqual([answer, {n: 'Lamp', m: 'A', a: 9, t: 0, p: {t: 1}}]);
});

it('refreshes the groups with all of them, and ends where a server repeats itself', async () => {
  const groups = Array.from({length: 25}, (_, index) => ({id: index + 1}));
  server.end();
  server = scriptServer(({url}) => {
    const page = Number(new URL(url).searchParams.get('page'));
    return {success: true, data: {groups: groups.slice((page - 1) * 10, page * 10)}};
  });
  actions.updateDisGroup({});
  expect(await dispatched[0].payload).toEqual({success: true, data: {groups}});
  server.end();
  server = scriptServer(() => ({data: {groups: groups.slice(0, 10)}}));
  actions.updateDisGroup({});
  expect(await dispatched[1].payload).toEqual({data: {groups: groups.slice(0, 10)}});
});
