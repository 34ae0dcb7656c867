/*
 * Checks how the device slice reacts to actions on its list of meshes: the list a server answers
 * with, logins, picking, naming and deleting, and configurations that are stored or shared. Tests
 * build a slice from sample meshes, pass actions through the reducer and compare what comes out,
 * often with toBe, because whatever has not changed must stay the same object. Several feed one
 * result into the next action, so that what a step leaves behind is tested too. The login and
 * server in use are module state outside the slice, and sample drivers show what has been handed
 * over to them.
 */
import {beforeEach, expect, test, vi} from 'vitest';
import type {MeshConfig} from '../../common/records';
import {putInUse} from '../../configs/inUse';
import {buildWith} from '../../configs/testBuild';
import {isUploadWaiting} from '../../screens/home/upload/waiting';
import {eventEmitter} from '../../utils/eventEmitter';
import {string2HexString} from '../../utils/hex';
import {deviceReducer} from './index';
import {listedMeshes} from './meshes';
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
import type {DeviceState} from './state';

const local = localMesh();
const [a, b] = [sampleMesh(1), sampleMesh(2)];
const rowOf = (mesh: MeshConfig, more = {}) => ({
  id: mesh.cloudId,
  name: mesh.c_client_config.name,
  netKey: mesh.sn,
  appKey: string2HexString('APPKEY'),
  createType: 'onlineCreated',
  ...more,
});
/**
 * The shape in which UPDATE_DEVICES reads an answer. Called without arguments it gives an empty
 * list, which says that the account has no network.
 */
const rows = (...list: unknown[]) => ({data: {rows: list}});

beforeEach(() => {
  // Some tests put another login or domain in use and do not put the former one back, so both are
  // set again here.
  putInUse({domain: 'https://server.example', loginName: 'ann'});
});

test('only what an action has brought about changes the slice', () => {
  const state = sampleState([local, a]);
  const change = {type: 'SET_NEED_SAVE_STATUS', meta: {data: true}} as const;
  // Carries the same data as the finished action, so only the sequence mark can keep it from
  // taking effect.
  const start = {...change, meta: {...change.meta, sequence: {type: 'start', id: '1'}}} as const;
  expect(deviceReducer(state, start)).toBe(state);
  expect(deviceReducer(state, {...change, error: true})).toBe(state);
  expect(deviceReducer(state, {type: 'TOAST'})).toBe(state);
  expect(deviceReducer(state, change).needSave).toBe(true);
});

test('the list of the server updates, adds and drops meshes, and keeps what exists only here', () => {
  const gone = sampleMesh(3);
  const ofBob = sampleMesh(4, {appLoginName: 'bob'});
  const neverUploaded = sampleMesh(5, {cloudId: undefined, appLoginName: '', sn: 'GW-SERIAL'});
  // Place 4 is that of a. It moves to place 2 once gone and ofBob have dropped out, and current
  // has to follow it.
  const state = sampleState([local, gone, ofBob, neverUploaded, a], {current: 4, needSave: true});
  // Has no name and a key that no mesh here has, so a mesh must be made for it.
  const unnamed = {
    id: 77,
    netKey: 'F'.repeat(32),
    appKey: string2HexString('KEY'),
    createType: 'offlineCreated',
    pid: 9,
  };
  const next = run(state, 'UPDATE_DEVICES', undefined, rows(rowOf(a, {name: 'Hall'}), unnamed));

  // Five meshes less gone and ofBob, plus one for the unnamed row, make four. What stays keeps its
  // order, and new ones are added at the end.
  expect(next.ndata.map((mesh) => mesh.c_client_config.name)).toEqual(['Mesh 0', 'Mesh 5', 'Hall', 'MeshNet6']);
  expect(next.ndata[next.current].sn).toBe(a.sn);
  // The highest id among the meshes kept is 5, so the new one gets 6, which its made-up name ends
  // with as well. The appKey arrives as hex and is stored as text.
  expect(next.ndata[3]).toMatchObject({
    id: 6,
    cloudId: 77,
    noEditable: true,
    appServerAddr: 'server.example',
    appLoginName: 'ann',
    c_client_config: {user_mesh_name: 'KEY'},
  });
  expect(next.ndata[3]).not.toHaveProperty('snos');
  // Collected from the rows that have a pid; the row of a has none and adds nothing.
  expect(next.pids).toEqual([9]);
  expect(next.needSave).toBe(true);
  expect(next.ndata[0]).toBe(local);

  const again = run(next, 'UPDATE_DEVICES', undefined, rows(rowOf(a, {name: 'Hall'}), unnamed));
  // The same answer again builds an equal list, and then the former array is kept. needSave is set
  // from that comparison, not carried over from the slice before.
  expect(again.ndata).toBe(next.ndata);
  expect(again.needSave).toBe(false);
});

test('a network made by the serial of its gateway is the one that the server lists by its key', () => {
  const made = sampleMesh(3, {sn: 'GATEWAY', cloudId: undefined, appServerAddr: '', appLoginName: ''});
  // The netKey of this row is the sn of sampleMesh(3), not GATEWAY. The match is therefore made by
  // networkKey, which fills in cloudId 30 and leaves the serial alone; compared by sn, the network
  // would appear twice.
  const next = run(sampleState([local, made]), 'UPDATE_DEVICES', undefined, rows(rowOf(sampleMesh(3))));
  expect(next.ndata.map(({sn, cloudId}) => [sn, cloudId])).toEqual([
    [undefined, undefined],
    ['GATEWAY', 30],
  ]);
  // As earlier versions have left it.
  const filled = {...made, b_virtual_screens: [sampleNode(5)]};
  const empty = sampleMesh(3, {meshSnoOfApp: 5000});
  // Both orders are tried, since the merged mesh must not depend on which twin comes first.
  for (const twins of [
    [empty, filled],
    [filled, empty],
  ]) {
    const {ndata} = run(sampleState([local, ...twins]), 'UPDATE_DEVICES', undefined, rows(rowOf(sampleMesh(3))));
    expect(ndata.map(({sn, b_virtual_screens}) => [sn, b_virtual_screens.length])).toEqual([
      [undefined, 0],
      ['GATEWAY', 1],
    ]);
    // The number comes from one twin and the lamp from the other. Nodes of a Bluetooth mesh ignore
    // messages whose sequence number is not above the last one they saw, so the higher number has
    // to survive.
    expect(ndata[1].meshSnoOfApp).toBe(5000);
  }
});

test('networks without a serial are told apart, and the group chosen in one is still chosen at the next start', () => {
  const home = {...local, b_screen_groups: [...local.b_screen_groups, sampleGroup('Table')]};
  // Takes the serial out, so that neither mesh has an sn and something else must tell them apart.
  const {sn: _, ...other} = sampleMesh(1, {b_screen_groups: [sampleGroup('All'), sampleGroup('Hall')]});
  const stored = {ndata: [home, other], current: 0, meshGroupSelected: sampleGroup('Table')};
  // Restores a stored slice into an empty one. In the second case home has a Table too, yet All is
  // selected, because the stored group was chosen in the mesh at place 1, which is not there.
  const chosenAfter = (device: object) => {
    const next = run(sampleState([]), 'GET_REDUCER_FROM_ASYNC_STORAGE', undefined, {device});
    return [next.current, next.meshGroupSelected?.name];
  };
  expect(chosenAfter(stored)).toEqual([0, 'Table']);
  // The first of them takes the place of one that cannot be had.
  expect(chosenAfter({...stored, current: 1, ndata: [home]})).toEqual([0, 'All']);
});

test.each([
  ['deleted here', 'DEL_MESH_CONFIG', {mesh: b}, undefined],
  ['gone from the server', 'UPDATE_DEVICES', undefined, rows(rowOf(a))],
] as const)(
  'a network that was %s, and is made there again by another phone, goes on with its numbers',
  (_, type, data, payload) => {
    const state = sampleState([local, a, {...b, meshSnoOfApp: 900}]);
    const without = run(state, type, data, payload);
    // A deletion without an account would leave b in the list, marked with uploadDeletion. Two
    // meshes show that it is really out, so 900 can no longer come from the mesh itself.
    expect(without.ndata).toHaveLength(2);
    // The row has another id but the same netKey. The mesh made for it takes its number from
    // formerSnos, where it was noted when b went.
    const {ndata} = run(without, 'UPDATE_DEVICES', undefined, rows(rowOf(a), {...rowOf(b), id: 77}));
    expect(ndata[2]).toMatchObject({cloudId: 77, meshSnoOfApp: 900});
  },
);

test('the user stays in the mesh that was current when an earlier one disappears', () => {
  const c = sampleMesh(3);
  // b is current at place 2 and moves to place 1 when a goes. Keeping the bare index would open c.
  const next = run(sampleState([local, a, b, c], {current: 2}), 'UPDATE_DEVICES', undefined, rows(rowOf(b), rowOf(c)));
  expect(next.ndata[next.current].sn).toBe(b.sn);
});

test('coming back to a login costs neither sequence numbers nor devices and names that only the phone knows', () => {
  // Changes the login first and then lets the server answer, as the reducer judges by the login in
  // use which meshes are its own.
  const visitedBy = (state: DeviceState, loginName: string, ...listed: MeshConfig[]) => {
    putInUse({loginName});
    return run(state, 'UPDATE_DEVICES', undefined, rows(...listed.map((mesh) => rowOf(mesh))));
  };
  // A lamp without an id is one that the server has not recorded yet.
  const withNewLamp = {...b, b_virtual_screens: [sampleNode(5, {id: undefined})]};
  const renamed = {...sampleMesh(4), b_screen_groups: [sampleGroup('Attic', {id: 7, uploadName: true})]};
  const withRemoval = {...sampleMesh(5), uploadDeleteNodeIds: [7]};
  const withoutRemoval = {...sampleMesh(6), uploadDeleteNodeIds: []};
  const others = [withNewLamp, renamed, withRemoval, withoutRemoval];
  const before = sampleState([local, {...a, meshSnoOfApp: 5000}, ...others]);
  const asBob = visitedBy(before, 'bob', sampleMesh(3));
  // a has nothing but its number to keep, and the empty removal list of withoutRemoval means that
  // nothing waits, so these two go. The other three hold a lamp, a group name or a removal that
  // the server has not been told.
  expect(asBob.ndata.map(({sn}) => sn)).toEqual([undefined, b.sn, renamed.sn, withRemoval.sn, sampleMesh(3).sn]);
  const again = visitedBy(asBob, 'ann', a, b);
  // a itself was dropped during the visit of bob, so 5000 can only have come back through
  // formerSnos.
  expect(again.ndata.find(({sn}) => sn === a.sn)?.meshSnoOfApp).toBe(5000);
  expect(again.ndata.find(({sn}) => sn === b.sn)?.b_virtual_screens).toEqual(withNewLamp.b_virtual_screens);
});

test('a network that the server has lost stays while it holds a lamp whose key only the phone knows', () => {
  const withNewLamp = {...b, b_virtual_screens: [sampleNode(5, {id: undefined})]};
  // The empty list drops a, while the lamp without an id keeps b.
  const next = run(sampleState([local, a, withNewLamp]), 'UPDATE_DEVICES', undefined, rows());
  expect(next.ndata.map(({sn}) => sn)).toEqual([undefined, b.sn]);
});

test('what waits for the server of one house does not go to that of another at the same address', () => {
  putInUse({domain: 'http://192.168.1.10'});
  const here = {appServerAddr: '192.168.1.10'};
  const waiting = sampleMesh(2, {
    ...here,
    createType: 'offlineCreated',
    b_virtual_screens: [sampleNode(5, {id: undefined})],
  });
  const made = sampleMesh(3, {...here, createType: 'offlineCreated', cloudId: undefined});
  const renamed = sampleMesh(5, {...here, uploadName: true});
  const state = sampleState([local, sampleMesh(1, here), waiting, made, renamed]);
  const isWaiting = (device: DeviceState) => isUploadWaiting({device, user: {refusedUploads: []} as never});
  // Has a key of its own but the cloudId of waiting, because servers count alike. The id alone
  // would take the two for one network.
  const theirs = {...sampleMesh(4), cloudId: waiting.cloudId};

  const left = vi.fn();
  eventEmitter.on('NetworkGone', left);
  // No key in this answer is known here, although address and login are the same as before. That
  // is what sets the meshes of the first house apart.
  const there = run({...state, current: 2}, 'UPDATE_DEVICES', undefined, rows(rowOf(theirs)));
  // Pages of a lamp that is not there close.
  expect(left).toHaveBeenCalledWith(waiting.c_client_config.user_mesh_pwd);
  // The emitter is shared, so a listener left on it would go on hearing the events of later tests.
  eventEmitter.off('NetworkGone', left);
  expect([isWaiting(state), isWaiting(there)]).toEqual([true, false]);
  expect(listedMeshes(there.ndata).map(({sn}) => sn)).toEqual([theirs.sn]);
  // Two meshes in the slice carry this cloudId now. Only the one that belongs to the server in use
  // may take the name.
  const called = run(there, 'PUT_MESH_NAME', {cloudId: theirs.cloudId, name: 'Hotel'});
  expect(called.ndata.filter(({c_client_config: {name}}) => name === 'Hotel').map(({sn}) => sn)).toEqual([theirs.sn]);

  // The key of a is known, which brings back what was set apart. made is not in the answer and has
  // to return all the same.
  const back = run(called, 'UPDATE_DEVICES', undefined, rows(rowOf(a), rowOf(waiting), rowOf(renamed)));
  expect(
    listedMeshes(back.ndata)
      .map(({sn}) => sn)
      .sort(),
  ).toEqual([a, waiting, made, renamed].map(({sn}) => sn));
  // The lamp, the address and the name still to be uploaded are all back, so each upload can go on
  // where it stopped.
  expect([waiting, made, renamed].map(({sn}) => back.ndata.find((mesh) => mesh.sn === sn))).toMatchObject([
    {b_virtual_screens: waiting.b_virtual_screens},
    here,
    {uploadName: true},
  ]);
});

test('a record without a list of rows, or a row that cannot be told apart, changes no mesh', () => {
  const state = sampleState([local, a]);
  expect(run(state, 'UPDATE_DEVICES', undefined, {ndata: []})).toBe(state);
  const next = run(state, 'UPDATE_DEVICES', undefined, rows({...rowOf(a), id: undefined}, null, {id: 5}, {netKey: 12}));
  // Keys are collected from all rows before the unusable ones are left out, so a still counts as
  // listed by its netKey although its row has no id.
  expect(next.ndata).toBe(state.ndata);
});

test('a mesh of another login gives way to one of this, which the driver is then handed', () => {
  const calls: string[] = [];
  const meshModule = sampleDriver({replaceMeshSetting: () => calls.push('replace') as never});
  const ofBob = sampleMesh(4, {appLoginName: 'bob'});
  const state = sampleState([local, ofBob, a], {current: 1, meshModule, meshGroupSelected: sampleGroup('Of Bob')});
  // The slice is still on the mesh of bob at place 1. The group goes along with the mesh, as Of
  // Bob means nothing in the one that opens.
  const next = run(state, 'JUST_REPLACE_MESH_SETTING');
  expect(next.current).toBe(2);
  expect(next.meshGroupSelected?.name).toBe('All');
  expect(calls).toEqual(['replace']);
  expect(meshModule).toMatchObject({netKey: a.c_client_config.user_mesh_pwd, appKey: 'APPKEY1'});
});

test('each login opens a network that it offers, and leaves open what the user has opened in it', () => {
  const made = sampleMesh(5, {cloudId: undefined, createType: 'offlineCreated', appServerAddr: '', appLoginName: ''});
  const ofAccount = sampleState([local, made, a, b], {current: 3, meshGroupSelected: sampleGroup('Of b')});
  // A login comes first and settles which networks are offered; the second action then hands over
  // the one that is open.
  const openAfter = (state: DeviceState, secret: object) => {
    const next = run(run(state, 'SAVE_LOGIN', undefined, {secret}), 'JUST_REPLACE_MESH_SETTING');
    return [next.ndata[next.current].c_client_config.name, next.meshGroupSelected?.name];
  };
  // b is offered to an account, so mesh and group stay. Under local control the open mesh is not
  // offered, and made opens with its All group. Where only local and a exist, local is what
  // remains.
  expect(openAfter(ofAccount, {token: 'T'})).toEqual(['Mesh 2', 'Of b']);
  expect(openAfter(ofAccount, {localControl: true})).toEqual(['Mesh 5', 'All']);
  expect(openAfter(sampleState([local, a]), {localControl: true})).toEqual(['Mesh 0', 'All']);
  expect(openAfter(sampleState([local, made, a], {current: 1}), {token: 'T'})).toEqual(['Mesh 1', 'All']);

  // The list of all networks leads to one that was made without the account.
  const uploaded = {...made, cloudId: 50, appServerAddr: a.appServerAddr, appLoginName: a.appLoginName};
  // Still has the createType of a network made without the account, but now also a cloudId. The
  // list of the server must not move the user to a.
  const chosen = sampleState([local, uploaded, a], {current: 1});
  expect(run(chosen, 'UPDATE_DEVICES', undefined, rows(rowOf(uploaded), rowOf(a)))).toMatchObject({current: 1});
});

test('deleting the current mesh selects the All group of the next one and hands that over', () => {
  const meshModule = sampleDriver();
  const state = sampleState([a, b], {current: 1, meshModule, meshGroupSelected: sampleGroup('Of b')});
  const next = run(state, 'DEL_MESH_CONFIG', {mesh: b});
  expect(next.ndata).toEqual([a]);
  expect(next.meshGroupSelected).toBe(a.b_screen_groups[0]);
  expect(meshModule.netKey).toBe(a.c_client_config.user_mesh_pwd);

  // The last mesh cannot be deleted, and local has no sn to be found by; both requests give back
  // the same slice.
  expect(run(next, 'DEL_MESH_CONFIG', {mesh: a})).toBe(next);
  expect(run(state, 'DEL_MESH_CONFIG', {mesh: local})).toBe(state);
  // b moves from place 1 to 0 as a goes. It stays open, and so does the group chosen in it.
  const other = run(state, 'DEL_MESH_CONFIG', {mesh: a});
  expect(other).toMatchObject({current: 0, ndata: [b], meshGroupSelected: {name: 'Of b'}});
});

test('a new mesh stands behind the local one, is current and shares its number with none', () => {
  const {meshModule} = sampleState([]);
  const request = {
    needPushNewMesh: true,
    meshId: 1,
    meshSn: 'NEW',
    idOfGroupAll: 5,
    meshAddressOfApp: undefined,
    meshConfig: {name: 'New', user_mesh_pwd: 'NETKEYNEW'},
  };
  const next = run(sampleState([local, a], {meshModule}), 'SAVE_MESH_CONFIG', request);
  expect(next.current).toBe(1);
  // The request asks for id 1, which a already has, so the new mesh gets 2. It stands at place 1,
  // between local and a.
  expect(next.ndata.map(({id}) => id)).toEqual([0, 2, 1]);
  // No address was given, so the phone takes 0x7f00, and its own entry in snos starts at 0.
  expect(next.ndata[1]).toMatchObject({
    sn: 'NEW',
    meshAddressOfApp: 0x7f00,
    snos: [{sno: 0, src: 0x7f00}],
    c_client_attribute: {fpga_id: 'kq4m0070'},
  });
  expect(next.meshGroupSelected).toMatchObject({name: 'All', id: 5, group_address: 0xffff});
  expect(meshModule?.netKey).toBe('NETKEYNEW');
});

test.each([
  [undefined, 7],
  [20, 20],
])('renaming a mesh leaves the phone in it as it was, and no address free that was given: %s', (given, highest) => {
  // The node at 5 with e 3 reaches up to 5 + 3 - 1 = 7, and the one with s 2 does not raise that
  // to 9. A recorded 20 is higher than 7 and stays.
  const nodes = [sampleNode(5, {e: 3}), sampleNode(9, {s: 2})];
  const mesh = sampleMesh(1, {b_virtual_screens: nodes, maxAllocedAddr: given});
  const meshModule = sampleDriver();
  const state = sampleState([local, mesh], {current: 1, meshModule});
  const next = run(state, 'SAVE_MESH_CONFIG', {meshId: 1, meshConfig: {name: 'Hall'}, meshAddressOfApp: undefined});
  expect(next.ndata[1]).toMatchObject({meshAddressOfApp: 0x7f00, meshSnoOfApp: 10, maxAllocedAddr: highest});
  expect(next.ndata[1].c_client_config).toEqual({...mesh.c_client_config, name: 'Hall'});
  // A new name alone is no reason to hand the mesh to the driver again.
  expect(meshModule.netKey).toBe('');
});

// The phone itself stands at 10. A recorded 11 leaves it there, while 12 is taken over, so the
// border lies between one and two above its own number.
test.each([
  {sno: 11, own: 10},
  {sno: 12, own: 12},
])('of the number $sno recorded for the phone $own is what it goes on from', ({sno, own}) => {
  const meshModule = sampleDriver();
  const state = sampleState([a], {meshModule});
  const next = run(state, 'GET_SNOS', undefined, {
    data: {
      snos: [
        {src: '0x7F00', sno},
        {src: 5, sno: 3},
      ],
    },
  });
  expect(next.ndata[0].meshSnoOfApp).toBe(own);
  // The address came as the text 0x7F00 and is stored as a number, so that it can be compared with
  // the address of the phone. The record is kept as told, also when the phone does not go on from
  // it.
  expect(next.ndata[0].snos).toEqual([
    {src: 0x7f00, sno},
    {src: 5, sno: 3},
  ]);
  // The driver hears of the number only if it was taken over; otherwise it keeps its initial 0.
  expect(meshModule.provisionerSno).toBe(own === 12 ? 12 : 0);
});

test('a mesh that the driver gets only when location is on again comes with the numbers and devices of then', () => {
  vi.useFakeTimers();
  let isLocationOn = false;
  // Reads the variable at each call, so switching it below is noticed by a handover that is
  // already waiting.
  const meshModule = sampleDriver({isSystemLocationEnabled: () => isLocationOn});
  const picked = run(sampleState([a, b], {meshModule}), 'SAVE_DEVICE_PICKER_INDEX', undefined, 1);
  // Both changes come after the mesh was picked and before the driver has it. A handover that kept
  // the mesh as picked would bring neither the 3000 nor the lamp.
  const sent = run(picked, 'SAVE_MISC', {meshSnoOfApp: 3000, ivIndex: 1});
  run(sent, 'CLAIM_MESH_NODE', {m: macOf(5), t: 7, a: 5});
  isLocationOn = true;
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  expect(meshModule).toMatchObject({
    netKey: b.c_client_config.user_mesh_pwd,
    provisionerSno: 3000,
    devices: [{macAddress: macOf(5)}],
  });
});

test('picking a mesh completes what the phone needs in it', () => {
  const bare = sampleMesh(2, {
    meshAddressOfApp: undefined,
    meshSnoOfApp: undefined,
    maxAllocedAddr: undefined,
    snos: [{src: 0x7f00, sno: 44}],
    b_virtual_screens: [sampleNode(6, {e: 2})],
  });
  delete bare.meshSnoOfApp;
  const state = sampleState([a, bare]);
  const next = run(state, 'SAVE_DEVICE_PICKER_INDEX', undefined, 1);
  expect(next.current).toBe(1);
  // 44 is what snos records for 0x7f00, the address that is filled in as well. The node at 6 with
  // e 2 takes addresses 6 and 7, which makes 7 the highest.
  expect(next.ndata[1]).toMatchObject({meshAddressOfApp: 0x7f00, meshSnoOfApp: 44, maxAllocedAddr: 7});
  expect(next.ndata[0]).toBe(a);
  // There is no mesh at place 7, so not even current changes.
  expect(run(state, 'SAVE_DEVICE_PICKER_INDEX', undefined, 7)).toBe(state);
});

test('the stored state is taken over, but nothing that cannot be used', () => {
  const dimmed = sampleNode(5, {l: 0, s: undefined, c: 0, mid: 3});
  const stored = {
    guid: 'GUID',
    num: 4,
    current: 1,
    ndata: [local, {...a, b_virtual_screens: [dimmed, null, 'rubbish'], gateways: undefined}],
    meshAlarm: [],
    lightStringType: undefined,
    sceneCadenceOn: false,
    msceneIdsFavorite: 'rubbish',
    mscenes: {linearLightPvc: 5},
    meshOnline: [{macAddress: 'x'}],
  };
  // Each value differs from the stored one, which shows which side wins: a stored false or empty
  // list replaces it, a stored undefined does not.
  const before = sampleState([], {sceneCadenceOn: true, meshAlarm: [{alarmId: 1}], lightStringType: 'netLight'});
  const next = run(before, 'GET_REDUCER_FROM_ASYNC_STORAGE', undefined, {device: stored, user: {secret: {token: 'T'}}});
  expect(next).toMatchObject({
    gotReducerFromAsyncStorage: true,
    guid: 'GUID',
    devicesCount: 4,
    current: 1,
    sceneCadenceOn: false,
    meshAlarm: [],
    lightStringType: 'netLight',
    meshOnline: [],
  });
  expect(next.msceneIdsFavorite).toBe(before.msceneIdsFavorite);
  expect(next.mscenes.linearLightPvc.length).toBeGreaterThan(1);
  // Entries that are no records drop out of the list. An l of 0 is kept as a value, while a c of 0
  // becomes null.
  expect(next.ndata[1].b_virtual_screens).toEqual([sampleNode(5, {l: 0, c: null})]);

  for (const payload of [undefined, {}, {device: {ndata: []}}]) {
    const empty = run(before, 'GET_REDUCER_FROM_ASYNC_STORAGE', undefined, payload);
    // Without a usable mesh the slice stays as it was, but it is marked as read all the same, so
    // nothing goes on waiting for storage.
    expect(empty).toEqual({...before, gotReducerFromAsyncStorage: true, isCloudLogin: false});
  }
});

test('a shared configuration brings its groups along as addresses of its nodes', () => {
  const share = {
    agent: 'kq4m0030',
    meshName: 'APP',
    meshPwd: 'NET',
    nodes: [sampleNode(5, {g: [0xc001, 0xffff, 0xd001], p: {t: 2}}), sampleNode(6, {g: undefined})],
    casG: ['all', 0xc001],
    sno: 5,
  };
  // Neither the phone nor what it used in other networks has changed.
  const own = {guid: 'PHONE', formerSnos: {'server/7': 900}, isCloudLogin: true};
  const state = sampleState([local, a], {current: 1, meshOnline: [{macAddress: 'x'}], ...own});
  const next = run(state, 'REPLACE_MESH_SETTING', share);
  // Groups come from the g lists of the nodes. 0xffff stands for all nodes and makes no group of
  // its own, and 0xd001 makes none either, so only 0xc001 follows All.
  const [all, group, ...others] = next.ndata[1].b_screen_groups;
  expect(others).toEqual([]);
  // All holds both nodes, also the one without a g. The two entries of casG mark this group and
  // Group1 as cascaded.
  expect(all).toMatchObject({
    is_all_group: true,
    is_cascaded: true,
    b_program_lists: [{b_program_parts: partsOf(5, 6)}],
  });
  expect(group).toMatchObject({name: 'Group1', group_address: 0xc001, is_cascaded: true, location_image: 'washroom'});
  expect(group.b_program_lists).toEqual([{name: 'Scene0', b_program_parts: partsOf(5)}]);
  expect(next).toMatchObject({
    current: 1,
    lightStringType: 'linearLightFlex',
    connect: {meshName: 'APP', meshPwd: 'NET'},
    meshOnline: [],
    ...own,
    meshGroupSelected: all,
  });
  expect(next.ndata[1]).toMatchObject({meshSnoOfApp: 5, maxAllocedAddr: 6, c_client_config: {user_mesh_pwd: 'NET'}});
  expect(next.meshModule).toBe(state.meshModule);

  // The All group of such a mesh can be controlled like any other.
  const withId = {...next, ndata: [local, {...next.ndata[1], b_screen_groups: [{...all, id: 3}, group]}]};
  const dimmed = run(withId, 'CTRL_GROUP_SCREEN', {groupId: 3, levels: [30]});
  // A level set for All reaches the other group of the mesh as well, so both show 30.
  expect(dimmed.ndata[1].b_screen_groups.map(({chnCfg}) => chnCfg?.chn)).toEqual([[30], [30]]);
});

test('registering makes the first mesh only where the phone is its own server', () => {
  const withKey = (user_mesh_pwd: string) => ({...local, c_client_config: {...local.c_client_config, user_mesh_pwd}});
  // Nobody has read yet that they are lost.
  const untold = {lostNetworks: ['Hall'], formerSnos: {'s/5': 900}};
  const state = sampleState([withKey(''), a], {...untold, current: 1, meshOnline: [{macAddress: 'x'}]});
  // The local mesh in the slice has no key, so the one brought by the action takes its place. a
  // has another id and stays behind it.
  const next = run(state, 'REGISTER', undefined, {ndata: [local]});
  const made = {ndata: [local, a], current: 0, gotReducerFromAsyncStorage: true, meshOnline: []};
  expect(next).toMatchObject({...made, ...untold});
  const keyed = {...state, ndata: [a, local]};
  // Here the local mesh has a key already, so the NEW one is dropped and only the order changes:
  // the local mesh moves to the front.
  expect(run(keyed, 'REGISTER', undefined, {ndata: [withKey('NEW')]}).ndata).toEqual([local, a]);

  buildWith({configDevLocal1st: false});
  // register also looks at config.ipfsBackend, so the slice stays the same only where neither of
  // the two is set.
  expect(run(state, 'REGISTER', undefined, {ndata: [local]})).toBe(state);
});
