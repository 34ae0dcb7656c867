/*
 * Checks how the device reducer moves a device between the unclaimed list, the claimed list, the
 * records of a mesh and the records kept aside, as it is heard, answers or is claimed. Tests build
 * a state from the meshes below, send actions through `run` and compare the outcome. Those meshes
 * are shared and get frozen on first use, so variants are made by spreading. Where `toBe` stands,
 * the very same object must come back: an action that changes nothing must not make new records.
 */
import {expect, test} from 'vitest';
import {networkKey} from '../../common/networkKey';
import {buildWith} from '../../configs/testBuild';
import {
  localMesh,
  macOf,
  partsOf,
  run,
  sampleDriver,
  sampleGroup,
  sampleMesh,
  sampleNode,
  sampleState,
} from './sampleMesh';

/**
 * Stands second in `mesh`, behind the group of all, hence the index 1 in the tests.
 */
const hall = sampleGroup('Hall', {}, 5, 6);
/**
 * Node 6 comes before node 5 on purpose: expected lists keep this order, not that of the
 * addresses.
 */
const mesh = sampleMesh(1, {
  b_screen_groups: [...sampleMesh(1).b_screen_groups, hall],
  b_virtual_screens: [sampleNode(6, {g: [0xc001]}), sampleNode(5)],
  gateways: [sampleNode(70, {t: 64})],
});
const other = sampleMesh(2, {b_virtual_screens: [sampleNode(30)]});
/**
 * The address shows only in the MAC; a test that needs the field `a` passes it in `more`.
 */
const heard = (a: number, more = {}) => ({n: 'new', m: macOf(a), t: 7, p: {}, ...more});

test('a batch lists each device once, as it was heard first', () => {
  const state = sampleState([mesh], {meshUnclaimed: [heard(40)], meshClaimed: [{m: macOf(41)}, {m: macOf(42)}]});
  // Repeated devices, a row without a MAC and a null are mixed in; 40 is known already, and 41
  // stands in the claimed list.
  const batch = [heard(40, {n: 'again'}), heard(41), heard(41, {n: 'again'}), {n: 'no MAC', t: 0}, null, heard(43)];
  const next = run(state, 'ADD_MESH_NODES_UNCLAIMED_BATCH', batch);
  expect(next.meshUnclaimed).toEqual([heard(40), heard(41), heard(43)]);
  // 41 has changed lists, so it is in one of them only.
  expect(next.meshClaimed).toEqual([{m: macOf(42)}]);
  expect(next.ndata).toBe(state.ndata);
  expect(next.needSave).toBe(false);
  // A device that is listed already gives back the same state.
  expect(run(next, 'ADD_MESH_NODES_UNCLAIMED', heard(43))).toBe(next);
});

test.each([
  {name: 'in no mesh', meshName: undefined, leaves: true},
  {name: 'in another mesh', meshName: 'APPKEY9', leaves: true},
  {name: 'where its record is', meshName: 'APPKEY2', leaves: false},
])('a device heard $name: its record goes: $leaves', ({meshName, leaves}) => {
  const state = sampleState([mesh, other], {isCloudLogin: false});
  // Device 30 has its record in `other`, whose key text is APPKEY2. Only that text keeps the
  // record; no text at all counts as outside.
  const next = run(state, 'ADD_MESH_NODES_UNCLAIMED_BATCH', [heard(30, {meshName})]);
  expect(next.ndata[1].b_virtual_screens).toEqual(leaves ? [] : other.b_virtual_screens);
  // Being heard elsewhere is no removal, so nothing is queued for the server.
  expect(next.ndata[1].uploadDeleteNodeIds).toBeUndefined();
  expect(next.needSave).toBe(leaves);
  expect(next.ndata[0]).toBe(mesh);
});

test.each([
  ['its answer', 'ADD_MESH_NODES_ONLINE', [{meshAddress: 6}, {meshAddress: 5, isOnline: false}]],
  ['the server', 'ADD_MESH_NODES_ONLINE', [{macAddress: macOf(6), isOnline: true}]],
  ['its own advertisement', 'ADD_MESH_NODES_CLAIMED', heard(6, {t: 0xff00})],
] as const)('what a stranger has said of a member is forgotten with %s', (_, type, answer) => {
  const state = sampleState([mesh], {isCloudLogin: false});
  // None of the three names a mesh, so two lamps and a gateway lose their records at once.
  const hoax = run(state, 'ADD_MESH_NODES_UNCLAIMED_BATCH', [heard(6), heard(5), heard(70)]);
  expect([...hoax.ndata[0].b_virtual_screens, ...hoax.ndata[0].gateways]).toEqual([]);
  const [after] = run(hoax, type, answer).ndata;
  // Only 6 returns, complete with its former values. In the first case 5 is reported as offline,
  // which is no sign of life.
  expect(after.b_virtual_screens).toEqual([mesh.b_virtual_screens[0]]);
  // The part in the group comes back along with the record.
  expect(after.b_screen_groups[1].b_program_lists[0].b_program_parts).toEqual(partsOf(6));
  expect(after.aside?.map(({m}) => m)).toEqual([macOf(5), macOf(70)]);
  expect(after.uploadDeleteNodeIds).toBeUndefined();
});

test('only a new claim takes the keys of a device that was heard outside, and tells the server', () => {
  const state = sampleState([mesh, other], {isCloudLogin: false});
  const outside = run(state, 'ADD_MESH_NODES_UNCLAIMED_BATCH', [heard(30)]);
  // Key and id (1000 + 30) wait in the mesh that the device seemed to leave.
  expect(outside.ndata[1].aside?.[0]).toMatchObject({k: sampleNode(30).k, id: 1030});
  const {ndata} = run(outside, 'CLAIM_MESH_NODE', heard(30, {a: 9}), {meshAddress: 9, dhmKey: 'K'});
  // The new claim makes the old key worthless: the record kept aside goes, and its id is queued
  // for removal.
  expect([ndata[1].aside, ndata[1].uploadDeleteNodeIds]).toEqual([undefined, [1030]]);
  expect(ndata[0].b_virtual_screens[0]).toMatchObject({m: macOf(30), a: 9, k: 'K'});
});

test('a released member leaves its groups; the keys stay where records can be recovered', () => {
  buildWith({recoverableNodes: true});
  const state = sampleState([mesh]);
  const next = run(state, 'ADD_MESH_NODES_UNCLAIMED_BATCH', [heard(6), heard(70)]);
  // Takes off the fields that a released record loses; identity, address and key remain.
  const {id: _, l: __, cl: ___, cm: ____, cs: _____, d: ______, ...identity} = sampleNode(6);
  // The invalid record keeps its place in the list.
  expect(next.ndata[0].b_virtual_screens).toEqual([{...identity, s: 2, g: [], c: null}, sampleNode(5)]);
  expect(next.ndata[0].gateways[0].s).toBe(2);
  expect(next.ndata[0].b_screen_groups[1].b_program_lists[0].b_program_parts).toEqual(partsOf(5));
  expect(next.ndata[0].uploadDeleteNodeIds).toBeUndefined();
  // A record released once is not released again.
  expect(run({...next, meshUnclaimed: []}, 'ADD_MESH_NODES_UNCLAIMED_BATCH', [heard(6)]).ndata).toBe(next.ndata);
});

test('hearing a member of the current mesh again costs it nothing', () => {
  const known = sampleNode(5, {n: 'Kitchen', p: {t: 1, l: 50}});
  const state = sampleState([{...mesh, b_virtual_screens: [known]}], {meshUnclaimed: [heard(5)]});
  // An advertisement with a type of 0xff00 and without an address must overwrite neither.
  const next = run(state, 'ADD_MESH_NODES_CLAIMED', heard(5, {t: 0xff00, p: {t: 0xff00, l: 60}, a: undefined}));
  // Only the level in `p` moves, from 50 to 60; name, type and keys stay.
  expect(next.ndata[0].b_virtual_screens).toEqual([{...known, p: {t: 1, l: 60}}]);
  expect(next.ndata[0].b_screen_groups).toBe(mesh.b_screen_groups);
  expect(next.meshUnclaimed).toEqual([]);
  expect(next.meshClaimed).toHaveLength(1);
});

test('a device claimed over NFC takes the place of every earlier record', () => {
  // With an id and a key of its own the row is a full record, not just an advertisement.
  const record = {id: 3, n: 'New', m: macOf(30), a: 9, i: '09', k: '2'.repeat(32), e: 1, t: 7, p: {}};
  const next = run(sampleState([mesh, other]), 'ADD_MESH_NODES_CLAIMED', record);
  expect(next.ndata[1].b_virtual_screens).toEqual([]);
  // A new lamp goes to the front.
  expect(next.ndata[0].b_virtual_screens.map(({a}) => a)).toEqual([9, 6, 5]);
  expect(next.ndata[0].b_virtual_screens[0]).toMatchObject({
    ...record,
    s: 1,
    l: 100,
    cl: [100, 100, 100, 100, 100],
    g: [],
  });
  expect(next.needSave).toBe(true);

  // Type 65 is a gateway, and gateways are added at the end.
  const gateway = run(sampleState([mesh]), 'ADD_MESH_NODES_CLAIMED', {...record, t: 65});
  expect(gateway.ndata[0].gateways.map(({m}) => m)).toEqual([macOf(70), macOf(30)]);
});

test('of two meshes with one key text the device stays in that of its record', () => {
  // Both meshes now answer to APPKEY1, so the text alone cannot tell where device 30 belongs.
  const twin = {...other, c_client_config: mesh.c_client_config};
  const next = run(sampleState([mesh, twin]), 'ADD_MESH_NODES_CLAIMED', heard(30));
  expect(next.ndata).toEqual([mesh, twin]);
});

test('a claimed device joins the mesh, the groups and the list of the driver', () => {
  // Another device holds address 40 in the driver; it must outlast the claim of the one whose MAC
  // comes from 40.
  const meshModule = sampleDriver({
    devices: [{meshAddress: 40, macAddress: 'old', elementCnt: 1, dhmKey: '', nodeInfo: ''}],
  });
  // No request names this group: the lamp has to join it by its category.
  const vines = sampleGroup('linearLightFlex');
  const state = sampleState([{...mesh, b_screen_groups: [...mesh.b_screen_groups, vines]}], {
    meshModule,
    meshUnclaimed: [heard(40)],
    meshGroupSelected: mesh.b_screen_groups[0],
  });
  // Asks for address 21 while the answer says 22; the answer counts.
  const request = heard(40, {a: 21, p: {t: 2}});
  const payload = {meshAddress: 22, dhmKey: 'AB'.repeat(16), elementCnt: 3, nodeInfo: 'FFFF', type: 7};
  const next = run(state, 'CLAIM_MESH_NODE', request, payload);
  const [node] = next.ndata[0].b_virtual_screens;
  expect(node).toMatchObject({m: macOf(40), a: 22, k: 'AB'.repeat(16), e: 3, i: 'FFFF', n: macOf(40), s: 1, g: []});
  // Three elements from 22 on take up 22, 23 and 24.
  expect(next.ndata[0].maxAllocedAddr).toBe(24);
  const [all, , ofCategory] = next.ndata[0].b_screen_groups;
  // `m` is the place of each list, as the lists were empty before.
  expect(all.b_program_lists.map((list) => list.b_program_parts)).toEqual(
    [0, 1, 2, 3].map((m) => [{a: 22, o: 1, h: 0, s: 100, b: 100, t: 100, m}]),
  );
  expect(ofCategory.b_program_lists[0].b_program_parts).toEqual(partsOf(22));
  // The selection must follow to the new group object, not hold the one from before the claim.
  expect(next.meshGroupSelected).toBe(all);
  expect(next.meshUnclaimed).toEqual([]);
  expect(next.meshOta).toEqual([{meshAddress: 22, version: '51'}]);
  // The new device leads, then come the lamps and the gateway of the mesh, then what the driver
  // had before.
  expect(meshModule.devices?.map(({meshAddress}) => meshAddress)).toEqual([22, 6, 5, 70, 40]);
  expect(next.needSave).toBe(true);

  // Claimed once more after a reset: levels stay, the keys are new.
  const again = run(next, 'CLAIM_MESH_NODE', request, {...payload, dhmKey: 'CD'.repeat(16)});
  expect(again.ndata[0].b_virtual_screens).toEqual([{...node, k: 'CD'.repeat(16)}, ...mesh.b_virtual_screens]);
  // The lamp has its parts already, so the groups are not even copied.
  expect(again.ndata[0].b_screen_groups).toBe(next.ndata[0].b_screen_groups);
});

test.each(['CLAIM_MESH_NODE', 'ADD_MESH_NODES_CLAIMED'] as const)(
  '%s: a device joins the mesh whose keys it was given, whichever is open',
  (type) => {
    const meshModule = sampleDriver({devices: []});
    const state = sampleState([mesh, other], {current: 1, meshModule, meshUnclaimed: [heard(40)]});
    // `network` names the mesh that gave the keys, here the first, while the second is open.
    const claimed = {...heard(40, {a: 9}), k: 'K', i: 'FF', e: 1, network: networkKey(mesh)};
    const next = run(state, type, claimed);
    expect(next.ndata[0].b_virtual_screens[0]).toMatchObject({m: macOf(40), a: 9, k: 'K'});
    // It only shows the way and is not stored.
    expect(next.ndata[0].b_virtual_screens[0]).not.toHaveProperty('network');
    expect([next.ndata[1], next.current, next.meshUnclaimed]).toEqual([other, 1, []]);
    // The driver works with the open mesh, so a device of another one stays out of its list.
    expect(meshModule.devices).toEqual([]);
    // With no mesh of that key the claim changes nothing.
    expect(run(state, type, {...claimed, network: 'gone'})).toBe(state);
  },
);

test('where nodes are not called by their MAC the product names them, and a remote control steers groups only', () => {
  buildWith({macAddressAsName: false});
  const state = sampleState([{...mesh, b_virtual_screens: []}]);
  const next = run(state, 'CLAIM_MESH_NODE', heard(40, {t: 0, a: 5}), {meshAddress: 5, type: 0});
  expect(next.ndata[0].b_virtual_screens[0].n).toBe('Light 5');
  // 99 is the type that `sampleDriver` lists as a remote control.
  const remote = run(state, 'CLAIM_MESH_NODE', heard(40, {t: 99, a: 5}), {meshAddress: 5});
  expect(remote.ndata[0].b_screen_groups).toBe(mesh.b_screen_groups);
});

test('a device that reports its key while all are claimed at once keeps its row', () => {
  const state = sampleState([localMesh(), other], {meshUnclaimed: [heard(29), heard(30)]});
  const next = run(state, 'UPDATE_MESH_NODES_UNCLAIMED', {m: macOf(30), a: 8, k: 'K', e: 2, i: 'I'});
  // Address, key and the rest are merged into the row where it stands.
  expect(next.meshUnclaimed).toEqual([heard(29), heard(30, {a: 8, k: 'K', e: 2, i: 'I'})]);
  // The reported key also ends the earlier record in the other mesh.
  expect(next.ndata[1].b_virtual_screens).toEqual([]);
  expect(run(next, 'UPDATE_MESH_NODES_UNCLAIMED', {m: 'nobody'})).toBe(next);
});
