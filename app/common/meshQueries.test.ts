/*
 * Checks the queries over lists of meshes, nodes and groups against small hand-built records,
 * without a server, a radio or mocks. The builders below make partial records and cast them to the
 * full types, so a field that no builder or test sets is undefined at run time. Expectations are
 * mostly reduced to addresses or mesh names, which pins down both membership and order. Fixtures
 * are shared by the tests of a describe block, so changing one record can shift the expected
 * values of several tests.
 */
import {describe, expect, it} from 'vitest';
import {getAddressArrayInNodes, getMeshAddresses4Par} from './addressQueries';
import {getMaxFwVer} from './firmwareVersions';
import {
  calcGroupMaxChannel,
  getGroupIndexInGroups,
  getGroupNodesLengthInMeshs,
  getGroupOfNode,
  getMeshNamesInCloudGroupHasNodes,
  getNodesInCloudGroup,
  getNodesInGroup,
} from './groupQueries';
import type {MeshModule} from './meshModule';
import {
  careAboutNoEditable,
  getGatewaysInMeshs,
  getInfoOfDevice,
  getNetKeyInMeshs,
  getNodesInMeshs,
  ndata2ValidMeshs,
  replaceDomainHttp,
} from './meshQueries';
import {getLightsInMeshs, getNodesWithoutAnyGroupInMeshs, getNodesWithoutGroupInMeshs} from './nodeFilters';
import {getNodesFailureCount, getNodesOn, getNodesOnline} from './onlineQueries';
import type {MeshConfig, MeshGroup, MeshNode} from './records';

/**
 * The overrides are spread last, so `{s: undefined}` really removes the default 1 instead of
 * keeping it. The MAC follows the address: two nodes with the same number in different meshes
 * stand for the same device.
 */
const node = (a: number, more: Partial<MeshNode> = {}) =>
  ({a, m: `M${a}`, n: `Lamp ${a}`, t: 0, s: 1, ...more}) as MeshNode;
/**
 * Unless overridden, groups share the address 49153, which lets tests prove that equal addresses
 * alone do not join groups of different meshes. Members are listed by address and need not exist
 * as nodes.
 */
const group = (name: string, members: number[], more: Partial<MeshGroup> = {}) =>
  ({
    name,
    group_address: 49153,
    b_program_lists: [{name: '', b_program_parts: members.map((a) => ({a}))}],
    ...more,
  }) as MeshGroup;
const mesh = (name: string, more: Partial<MeshConfig> = {}) =>
  ({sn: name, c_client_config: {name, user_mesh_pwd: `key ${name}`}, ...more}) as MeshConfig;
const names = (meshes: MeshConfig[]) => meshes.map(({sn}) => sn).join(' ');
const addresses = (nodes: MeshNode[]) => nodes.map(({a}) => a);

describe('meshes on offer', () => {
  const mine = {appServerAddr: 'a.example:80', appLoginName: 'me'};
  // Apart from the first, the records start from the same owner and differ in one respect or two.
  // "old" names neither server nor login and therefore counts as own; the one with an empty serial
  // must not appear in any result.
  const ndata = [
    mesh('old', {cloudId: 2}),
    mesh('mine', {...mine, cloudId: 9}),
    mesh('https', {...mine, appServerAddr: 'https://a.example:80', cloudId: 12}),
    mesh('port', {...mine, appServerAddr: 'a.example:81'}),
    mesh('other', {...mine, appLoginName: 'you'}),
    mesh('', {...mine}),
    mesh('offline', {...mine, createType: 'offlineCreated'}),
  ];
  const server = {appServerAddr: 'http://a.example:80', appLoginName: 'me'};

  // The order comes from cloudId: 12, 9, 2, then the meshes without one, which count as −1 and
  // keep their order in the list. An empty login switches the owner check off, so "port" and
  // "other" come in as well.
  it.each([
    ['of the server and login, newest first', {...server}, 'https mine old offline'],
    ['under a cloud login', {...server, isCareCreateType: true, isCloudLogin: true}, 'https mine old'],
    ['without one', {...server, isCareCreateType: true}, 'offline'],
    ['of every login while none is known', {...server, appLoginName: ''}, 'https mine old port other offline'],
  ])('are those %s', (_, owner, expected) => {
    expect(names(ndata2ValidMeshs({ndata, ...owner}))).toBe(expected);
  });

  it('are locked where they were made on the other side', () => {
    expect(careAboutNoEditable({mesh: mesh('a', {createType: 'offlineCreated'}), isCloudLogin: true})).toBe(false);
    // For a mesh created offline the cloudId decides and the login is ignored; for the others only
    // the login counts.
    expect(careAboutNoEditable({mesh: mesh('a', {createType: 'offlineCreated', cloudId: 3}), isCloudLogin: true})).toBe(
      true,
    );
    expect(careAboutNoEditable({mesh: mesh('a'), isCloudLogin: false})).toBe(true);
    expect(careAboutNoEditable({mesh: mesh('a'), isCloudLogin: true})).toBe(false);
  });

  it('cuts the scheme only where there is one', () => {
    expect(replaceDomainHttp('https://a.example:80/x')).toBe('a.example:80/x');
    // Double slashes are cut only after a leading "http", so those within a path survive.
    expect(replaceDomainHttp('a.example//b')).toBe('a.example//b');
    expect(replaceDomainHttp(undefined)).toBeUndefined();
  });
});

describe('devices in meshes', () => {
  // M1 is released (s 2) in A and claimed in B. M2 has no status in A but is a valid gateway in B,
  // which separates the lenient check from the strict one.
  const meshs = [
    mesh('A', {b_virtual_screens: [node(1, {s: 2}), node(2, {s: undefined})]}),
    mesh('B', {b_virtual_screens: [node(1)], gateways: [node(2), node(3, {t: 64})]}),
  ];

  it('passes released records over', () => {
    expect(addresses(getNodesInMeshs({meshs}))).toEqual([2, 1]);
    expect(addresses(getGatewaysInMeshs({meshs}))).toEqual([2, 3]);
    expect(getInfoOfDevice({meshs, macAddress: 'M1'})).toEqual({
      mesh: meshs[1],
      device: meshs[1].b_virtual_screens[0],
      deviceType: 'node',
    });
    expect(getInfoOfDevice({meshs, macAddress: 'M3'})?.deviceType).toBe('gateway');
    expect(getInfoOfDevice({meshs, macAddress: 'M9'})).toBeUndefined();
  });

  // A comes first, but its M2 has no status. That would do for getInfoOfDevice, not for a key, so
  // the search goes on to the gateway in B.
  it('takes keys only from valid records', () => expect(getNetKeyInMeshs({meshs, macAddress: 'M2'})).toBe('key B'));
});

describe('groups', () => {
  const nodes = [node(1), node(2, {s: 2, c: 3}), node(3, {c: 0})];

  // Listed members count even when released, as node 2 shows, and the unknown address 9 is
  // skipped. The All group ignores its own empty list but leaves the released node out.
  it('has its listed members, the All group everybody', () => {
    expect(addresses(getNodesInGroup({group: group('G', [2, 9]), nodesFetched: nodes}))).toEqual([2]);
    expect(addresses(getNodesInGroup({group: group('All', [], {is_all_group: true}), nodesFetched: nodes}))).toEqual([
      1, 3,
    ]);
  });

  // A member's own channel count of 3 prevails over the group's 2. A count of 0 says nothing, so
  // the group's value holds, and without that the result is 5.
  it.each([
    [[2], 2, 3],
    [[3], 2, 2],
    [[3], undefined, 5],
  ])('takes the channels of its members %j', (members, maxChannel, expected) => {
    expect(calcGroupMaxChannel({group: group('G', members, {maxChannel}), nodesFetched: nodes})).toBe(expected);
  });

  const groups = [group('G', [], {id: 7}), group('H', [], {id: 8, group_address: 49154})];
  it.each([
    ['id before name', {id: 8, name: 'G'}, {}, 1],
    ['name alone under local control', {id: 8, name: 'G'}, {ignoreCompareGroupId: true}, 0],
    ['address at last', {name: 'X', group_address: 49154}, {}, 1],
    ['never the address in another mesh', {name: 'X', group_address: 49154}, {isOtherMesh: true}, -1],
    ['never the address that stands for none', {name: 'X', group_address: 49152}, {}, -1],
  ])('are found by %s', (_, wanted, options, index) => {
    // The placeholder group really holds 49152, so the last row shows that this address is
    // refused, not merely absent. It is appended at the end to keep the indexes 0 and 1 of the
    // others.
    const withPlaceholder = [...groups, group('P', [], {group_address: 49152})];
    expect(getGroupIndexInGroups({groups: withPlaceholder, group: wanted, ...options})).toBe(index);
  });

  const meshs = [
    mesh('A', {
      b_virtual_screens: [node(1), node(2)],
      b_screen_groups: [group('All', [1], {is_all_group: true}), group('G', [1, 2], {id: 7})],
    }),
    mesh('B', {b_virtual_screens: [node(5)], b_screen_groups: [group('Other', [5])]}),
    mesh('C', {b_virtual_screens: [node(6, {s: 2}), node(8)], b_screen_groups: [group('G', [6, 8], {id: 7})]}),
  ];

  it('spans meshes by id or name, not by address', () => {
    // "Other" in B has the same address as G and still adds nothing. Node 6 is listed in C's group
    // but released there, hence 1, 2, 8.
    expect(addresses(getNodesInCloudGroup({meshs, group: groups[0]}))).toEqual([1, 2, 8]);
    expect(getMeshNamesInCloudGroupHasNodes({meshs, group: {name: 'G', group_address: 49153}})).toEqual(['A', 'C']);
    // The All group stands first in A and lists node 1 too, yet the ordinary group is the answer.
    expect(getGroupOfNode({meshs, node: node(1)})?.name).toBe('G');
    expect(getGroupOfNode({meshs, node: node(6)})).toBeUndefined();
  });

  // The 4 is two listed members in A plus two in C, including the released node 6. The total from
  // the record counts only under cloud control, and a group without an id has just its own list.
  it.each([
    [{id: 7}, false, 4],
    [{id: 7, totalCnt: 9}, true, 9],
    [{id: 7, totalCnt: 9}, false, 4],
    [{}, true, 1],
  ])('counts the members of %j', (more, isCloudCtrl, expected) => {
    expect(getGroupNodesLengthInMeshs({meshs, group: group('G', [1], more), isCloudCtrl})).toBe(expected);
  });
});

describe('lists that the user narrows down', () => {
  const nodesOnline = [
    {macAddress: 'M1', isOnline: true},
    {macAddress: 'M2', isFailure: true},
    {macAddress: 'M4', isOnline: true, isOn: true},
  ];
  const meshs = [
    mesh('A', {
      gateways: [node(90, {t: 64})],
      b_virtual_screens: [
        node(1, {g: [49153]}),
        node(2, {n: 'HALL'}),
        node(3, {t: 32, g: []}),
        node(4, {t: 48, p: {t: 1}}),
      ],
      b_screen_groups: [group('G', [1, 3], {id: 7})],
    }),
    mesh('B', {b_virtual_screens: [node(5)]}),
  ];

  // The sensor, type 32, is no light, even as a member of G. Node 5 is missing from nodesOnline
  // and counts as offline, just like M2, which is listed without isOnline.
  it.each([
    [{}, [1, 2, 4, 5]],
    [{meshName: 'A', groupName: 'G'}, [1]],
    [{lightName: 'hall'}, [2]],
    [{lightStatus: 'online', nodesOnline}, [1, 4]],
    [{lightStatus: 'offline', nodesOnline}, [2, 5]],
  ])('shows the lights with %j', (filters, expected) => {
    expect(addresses(getLightsInMeshs({meshs, ...filters}))).toEqual(expected);
  });

  it('offers nodes outside groups in meshes with a gateway', () => {
    // Node 5 has no group either, but its mesh has no gateway.
    expect(addresses(getNodesWithoutAnyGroupInMeshs({meshs}))).toEqual([2, 3, 4]);
    expect(addresses(getNodesWithoutAnyGroupInMeshs({meshs, modelId: 32}))).toEqual([3]);
    expect(
      addresses(getNodesWithoutAnyGroupInMeshs({meshs, modelId: 1949, lightStatus: 'online', nodesOnline})),
    ).toEqual([4]);
    // Node 3 stands in the member list of G while its own `g` is empty, and it is still offered.
    expect(addresses(getNodesWithoutGroupInMeshs({meshs, group: {id: 7}}))).toEqual([2, 3, 4]);
  });

  it('counts faulty nodes whether they are online or not', () => {
    const lists = {nodes: meshs[0].b_virtual_screens, nodesOnline};
    expect(addresses(getNodesOnline(lists))).toEqual([1, 4]);
    expect(addresses(getNodesOn(lists))).toEqual([4]);
    expect(getNodesFailureCount(lists)).toBe(1);
  });
});

describe('addresses', () => {
  it('are taken by every element below the threshold', () => {
    const lists = {nodes: [node(5, {e: 3, s: 2})], gateways: [node(8, {e: 1})], phones: [node(32512)]};
    // Node 5 has three elements and so holds 5, 6 and 7, although it is released. The phone sits
    // exactly at the threshold, which is exclusive.
    expect(getAddressArrayInNodes({...lists, addressThreshold: 32512})).toEqual([5, 6, 7, 8]);
  });

  const all = group('All', [], {is_all_group: true});
  const typed = node(1, {p: {t: 2}});
  const untyped = node(2, {p: {}});
  const plain = node(3);
  // An empty list addresses all nodes, while undefined means that there is no selection. A group
  // without strings therefore must not yield an empty list, or the command would reach everybody;
  // it yields [255].
  it.each([
    ['a selected node', {nodeSelected: typed, groupSelected: all, nodesFetched: [typed, plain]}, [1]],
    ['nothing selected', {nodesFetched: [typed]}, undefined],
    ['all strings, which are all nodes', {groupSelected: all, nodesFetched: [typed, untyped]}, []],
    ['strings among other nodes', {groupSelected: all, nodesFetched: [typed, untyped, plain]}, [1]],
    [
      'strings of another category',
      {groupSelected: all, lightStringType: 'curtainLight' as const, nodesFetched: [typed, untyped]},
      [2],
    ],
    ['a group without strings', {groupSelected: group('G', [3]), nodesFetched: [typed, plain]}, [255]],
    ['a group', {groupSelected: group('G', [1, 2]), nodesFetched: [typed, untyped, plain]}, [1]],
  ])('restrict a command to %s', (_, selection, expected) => {
    expect(getMeshAddresses4Par({meshModule: {} as MeshModule, ...selection})).toEqual(expected);
  });
});

// "5A" loses to "60" at the first character, and it could not be compared as a decimal number. An
// empty list gives "51" rather than undefined.
it('compares firmware versions as text', () => {
  const nodesOta = ['51', '60', '5A', '10'].map((version) => ({version}));
  expect(getMaxFwVer({nodesOta})).toBe('60');
  expect(getMaxFwVer({nodesOta: []})).toBe('51');
});

// The cast hides that the record has no node, gateway or group lists and no serial. The queries
// must treat missing lists as empty, and the missing serial keeps the mesh from being offered.
it('survives records without their lists', () => {
  const meshs = [{} as MeshConfig];
  expect(getInfoOfDevice({meshs, macAddress: undefined})).toBeUndefined();
  expect(getNodesInCloudGroup({meshs, group: {name: 'G'}})).toEqual([]);
  expect(getLightsInMeshs({meshs, groupName: 'G'})).toEqual([]);
  expect(ndata2ValidMeshs({ndata: meshs})).toEqual([]);
});
