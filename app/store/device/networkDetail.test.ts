/*
 * Runs server answers about one network through the store and checks what becomes of the recorded
 * meshes. Each test builds a state from sample meshes, in some cases first runs a local action
 * such as a claim or removal, and then hands `run` an answer wrapped by `answer`. The rows find
 * their mesh by the network key and their devices by MAC address, so the samples and the rows have
 * to agree on both. Several expectations use `toBe`, because records that an answer does not
 * change must stay the same objects.
 */
import {beforeEach, expect, test} from 'vitest';
import type {CloudLight} from '../../common/cloudRecords';
import {putInUse} from '../../configs/inUse';
import {string2HexString} from '../../utils/hex';
import {localMesh, macOf, run, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';

// One test below switches to another domain. Setting domain and login name again before each test
// keeps that switch from reaching the next one.
beforeEach(() => putInUse({domain: 'https://server.example', loginName: 'ann'}));

const KEY = 'AB'.repeat(16);
/** address, elements, key, length, company, product id */
const nodeInfo = (pid: string, elements = '02') => `0500${elements}00${KEY}1800E502${pid}01000002`;
/**
 * The key is that of `sampleMesh(1)`, so answers land in that mesh unless a test overrides it.
 * `appKey` is hex text, which the store decodes before it becomes `user_mesh_name`.
 */
const network = {
  id: 10,
  name: 'Hall',
  netKey: sampleMesh(1).sn,
  appKey: string2HexString('NEWAPP'),
  createType: 'onlineCreated',
};
/**
 * The address is text with four hex digits, so 11 becomes '0x000b'. There is no `nodeInfo` by
 * default, and such a row brings no device key. `more` is spread last and can replace any field.
 */
const light = (a: number, more: Partial<CloudLight> = {}): CloudLight => ({
  id: 1000 + a,
  name: `Light ${a}`,
  macAddress: macOf(a),
  unicastAddress: `0x${a.toString(16).padStart(4, '0')}`,
  status: 'online',
  onOff: 1,
  ...more,
});
/**
 * `detail` is spread last, so a test can replace the network or any list. Sensors and flex modules
 * are absent unless a test names them.
 */
const answer = (detail: object) => ({data: {network, gateways: [], lights: [], mobiles: [], ...detail}});

test('the devices of the server take the place of those recorded, and what only the phone has stays', () => {
  const onlyHere = sampleNode(9, {id: undefined, l: 30});
  const uploaded = sampleNode(5, {id: undefined, l: 30, cl: [1, 2, 3]});
  const ownGateway = sampleNode(70, {id: undefined, t: 64});
  // Three cases meet here: 8 and 71 have a server id but are in no list and must go, 9 and 70 have
  // no id and must stay, and 5 has no id yet but is listed, so its two records must merge.
  const mesh = sampleMesh(1, {
    b_virtual_screens: [sampleNode(8), onlyHere, uploaded],
    gateways: [sampleNode(71), ownGateway],
  });
  const state = sampleState([localMesh(), mesh], {current: 1, needSave: true});
  const payload = answer({
    lights: [
      light(5, {nodeInfo: nodeInfo('2000'), level: 90}),
      light(6, {
        level: '45',
        status: 'faulty',
        onOff: 0,
        staticInfo: {version: [{type: 'BASE', model: 'QM_T7_D2FM'}]},
        deviceType: 'sensor',
      }),
    ],
    sensors: [
      {id: 3, name: 'Eye', macAddress: macOf(7), unicastAddress: 7, nodeInfo: nodeInfo('2000'), failureMode: [0, 4]},
    ],
    gateways: [
      {
        id: 2,
        sn: 'a1b2c3d4e5f6',
        unicastAddress: '0x0030',
        status: 'online',
        staticInfo: {
          version: [
            {type: 'BASE', model: 'GW_VELK_ESA0'},
            {type: 'COMPONENT', model: 'GW_VELK_ESC1'},
          ],
        },
        dynamicInfo: {},
      },
    ],
  });
  const next = run(state, 'GET_DEVICES_CONFIG', undefined, payload);
  const rebuilt = next.ndata[1];

  // Nodes are sorted from the highest address down, whatever order the rows came in. The indexes
  // used further below rely on this.
  expect(rebuilt.b_virtual_screens.map(({a}) => a)).toEqual([9, 7, 6, 5]);
  const [kept, sensor, flexModule, joined] = rebuilt.b_virtual_screens;
  expect(kept).toBe(onlyHere);
  // The server says level 90, but the phone's 30 holds while the lamp had no server id. Identity,
  // key and the two elements come from the row, and the colour list is cut to two entries to fit
  // `c`.
  expect(joined).toMatchObject({id: 1005, n: 'Light 5', k: KEY, e: 2, if: 0, l: 30, c: 2, cl: [1, 2], t: 32, mid: 10});
  // The model in `staticInfo` decides the type, although the row sits among the lights and calls
  // itself a sensor. The level '45' arrives as text and is stored as a number.
  expect(flexModule).toMatchObject({t: 48, p: {t: 2}, l: 45, c: 5, if: 1, k: '0'.repeat(32), e: 1, g: [], d: null});
  expect(sensor).toMatchObject({t: 32, n: 'Eye'});
  expect(sensor).not.toHaveProperty('l');

  expect(rebuilt.gateways).toHaveLength(2);
  // This row has no MAC address, so it is formed from the serial number in upper case with colons.
  // The address '0x0030' is read as 48.
  expect(rebuilt.gateways[0]).toMatchObject({m: 'A1:B2:C3:D4:E5:F6', a: 48, t: 67, p: {t: 64}, if: 1});
  expect(rebuilt.gateways[1]).toBe(ownGateway);
  expect(rebuilt.c_client_config).toMatchObject({name: 'Hall', user_mesh_name: 'NEWAPP'});

  // Entries are added in the order of processing: gateways, then lights, then sensors. An empty
  // `dynamicInfo` object already counts as configured, a faulty lamp still counts as online, and
  // the sensor row without a status counts as offline.
  expect(next.meshOnline).toEqual([
    {macAddress: 'A1:B2:C3:D4:E5:F6', isConfiged: true, isOnline: true},
    {macAddress: macOf(5), isOnline: true, isFailure: false, isOn: 1},
    {macAddress: macOf(6), isOnline: true, isFailure: true, isOn: 0},
    {macAddress: macOf(7), isOnline: false, isFailure: true},
  ]);
  expect(next.needSave).toBe(true);

  // From now on the server's levels count for the lamp that it has come to know.
  const known = run(next, 'GET_DEVICES_CONFIG', undefined, payload);
  expect(known.ndata[1].b_virtual_screens[3].l).toBe(90);
  const again = run(known, 'GET_DEVICES_CONFIG', undefined, payload);
  // The same answer once more must change nothing: both lists stay the same objects, and
  // `needSave` is worked out afresh from that comparison instead of being carried over.
  expect(again.ndata).toBe(known.ndata);
  expect(again.meshOnline).toBe(next.meshOnline);
  expect(again.needSave).toBe(false);
});

test.each([
  ['with a gateway', [{id: 2, macAddress: macOf(70), unicastAddress: 70, status: 'online', dynamicInfo: {}}], true, 90],
  ['without one', [], false, 30],
])('%s the server knows how lamps are', (_, gateways, isOn, level) => {
  // The two lamps cover both sources of the local on state: 5 has an entry in `meshOnline`, while
  // 6 has none and falls back on `wasOn`. Without a gateway both stay off at level 30, with one
  // the server's on and 90 win.
  const mesh = sampleMesh(1, {b_virtual_screens: [sampleNode(5, {l: 30}), sampleNode(6, {l: 30, wasOn: false})]});
  const heard = sampleState([mesh], {meshOnline: [{macAddress: macOf(5), isOnline: true, isOn: false}]});
  const lights = [light(5, {level: 90, onOff: true}), light(6, {level: 90, onOff: true})];
  const {ndata, meshOnline} = run(heard, 'GET_DEVICES_CONFIG', undefined, answer({gateways, lights}));
  const lampAt = (address: number) => [
    meshOnline.find(({macAddress}) => macAddress === macOf(address))?.isOn,
    ndata[0].b_virtual_screens.find(({a}) => a === address)?.l,
  ];
  expect([lampAt(5), lampAt(6)]).toEqual([
    [isOn, level],
    [isOn, level],
  ]);
  expect(meshOnline.find(({macAddress}) => macAddress === macOf(5))?.isOnline).toBe(true);
});

test('a device key that only the phone knows outlives a server that has none', () => {
  const i = nodeInfo('0700');
  const mesh = sampleMesh(1, {b_virtual_screens: [sampleNode(5, {i, k: KEY})]});
  const next = run(sampleState([mesh]), 'GET_DEVICES_CONFIG', undefined, answer({lights: [light(5)]}));
  // The row has no `nodeInfo`, so a plain overwrite would lose the key, and with it the phone's
  // only copy.
  expect(next.ndata[0].b_virtual_screens[0]).toMatchObject({i, k: KEY, if: 0});
});

test('the phone takes its own address in the mesh that was asked for', () => {
  const asked = sampleMesh(1, {snos: [{src: 0x7f03, sno: 99}]});
  // The phone's serial number is the part of `guid` from position 24 to 36, so 24 filler
  // characters must precede it to match the second mobile.
  const guid = `${'0'.repeat(24)}ABCDEF012345`;
  const state = sampleState([localMesh(), asked, sampleMesh(2)], {current: 2, guid});
  const mobiles = [
    {id: 1, sn: 'OTHER', macAddress: 'x', unicastAddress: 4, isValid: false},
    {id: 2, sn: 'ABCDEF012345', macAddress: 'y', unicastAddress: '0x7F03', isValid: true},
  ];
  const next = run(state, 'GET_DEVICES_CONFIG', undefined, answer({mobiles}));
  // The sequence number 99 is taken from the `snos` entry recorded for the new address. The phone
  // at address 4 sets the highest address handed out, and the app's own 0x7f03 does not raise it.
  expect(next.ndata[1]).toMatchObject({meshAddressOfApp: 0x7f03, meshSnoOfApp: 99, maxAllocedAddr: 4});
  expect(next.ndata[1].phones).toMatchObject([
    {a: 4, s: 2, t: 1949},
    {a: 0x7f03, s: 1},
  ]);
  // Another mesh is current while the answer comes in. It must neither change nor lose its place
  // as the current one.
  expect(next.ndata[2]).toBe(state.ndata[2]);
  expect(next.current).toBe(2);
});

test.each([
  [40, 39],
  ['0x000A', 12],
])('with address 12 in use and %s next at the server, %s is the highest handed out', (nodeAddrOffset, highest) => {
  // Lamp 11 has two elements and so holds 11 and 12. The result is the larger of that and the
  // server's next address less one: 40 gives 39, while '0x000A' gives 9 and 12 stays.
  const detail = {network: {...network, nodeAddrOffset}, lights: [light(11, {nodeInfo: nodeInfo('0700')})]};
  const next = run(sampleState([sampleMesh(1)]), 'GET_DEVICES_CONFIG', undefined, answer(detail));
  expect(next.ndata[0].maxAllocedAddr).toBe(highest);
});

test('after a change of server the old meshes go, a network that is new comes', () => {
  putInUse({domain: 'https://next.example'});
  // Without a `cloudId` this mesh belongs to no server and survives the switch, unlike
  // `sampleMesh(1)`. The new mesh gets the highest id plus one, 3 + 1 = 4, which also fills in for
  // its empty name.
  const neverUploaded = sampleMesh(3, {cloudId: undefined});
  const state = sampleState([localMesh(), sampleMesh(1), neverUploaded], {current: 1});
  const detail = {network: {...network, id: 5, name: '', netKey: 'F'.repeat(32)}, lights: [light(5)]};
  const next = run(state, 'GET_DEVICES_CONFIG', undefined, answer(detail));
  expect(next.ndata.map(({id, c_client_config}) => [id, c_client_config.name])).toEqual([
    [0, 'Mesh 0'],
    [3, 'Mesh 3'],
    [4, 'MeshNet4'],
  ]);
  expect(next.current).toBe(2);
  expect(next.meshGroupSelected).toBe(next.ndata[2].b_screen_groups[0]);
});

test('light counts go to the mesh of the network', () => {
  const state = sampleState([sampleMesh(1), sampleMesh(2)]);
  const counts = {lightTotalCnt: 4, lightOnlineCnt: 3, lightFaultyCnt: 1};
  const next = run(state, 'GET_LIGHT_TOTAL_CNT', undefined, answer({network: {...network, ...counts}}));
  expect(next.ndata).toEqual([{...state.ndata[0], ...counts}, state.ndata[1]]);
  // Without a network key no mesh can be matched, so the very same state comes back.
  expect(run(state, 'GET_LIGHT_TOTAL_CNT', undefined, answer({network: {}}))).toBe(state);
});

test('a device that was removed here does not come back before the server knows of it', () => {
  // The node holds the MAC address of light 5 but has no id. If the stale row 1005 were let
  // through, it would be merged into this node by that address.
  const claimedAnew = sampleNode(9, {id: undefined, m: macOf(5)});
  const mesh = sampleMesh(1, {b_virtual_screens: [claimedAnew], uploadDeleteNodeIds: [1005]});
  const next = run(sampleState([mesh]), 'GET_DEVICES_CONFIG', undefined, answer({lights: [light(5), light(6)]}));
  expect(next.ndata[0].b_virtual_screens.map(({a, id}) => [a, id])).toEqual([
    [9, undefined],
    [6, 1006],
  ]);
});

test('a lamp that was removed here and claimed anew by another phone is listed again', () => {
  const before = sampleState([sampleMesh(1, {b_virtual_screens: [sampleNode(5, {id: 1005, k: '5C'.repeat(16)})]})]);
  const removed = run(before, 'UNCLAIM_MESH_NODE', {m: macOf(5), id: 1005, k: '5C'.repeat(16), isCloudLogin: false});
  const listed = (key: string) => {
    const lights = [light(5, {nodeInfo: nodeInfo('0100').replace(KEY, key)})];
    return run(removed, 'GET_DEVICES_CONFIG', undefined, answer({lights})).ndata[0].b_virtual_screens.length;
  };
  // The same key, even in other letter case, means the server still lists the old claim, so the
  // row is held back. A different key proves a new claim, and the lamp is listed.
  expect([listed('5c'.repeat(16)), listed(KEY)]).toEqual([0, 1]);
});

test('a gateway keeps the model that its claim has told until the server knows it', () => {
  const claimed = sampleNode(70, {id: 2, t: 64, p: {t: 64}});
  const before = sampleState([sampleMesh(1, {gateways: [claimed]})]);
  const row = {id: 2, macAddress: claimed.m, unicastAddress: 70, staticInfo: {}};
  const modelAfter = (more: object) =>
    run(before, 'GET_DEVICES_CONFIG', undefined, answer({gateways: [{...row, ...more}]})).ndata[0].gateways[0].p?.t;
  // An empty `staticInfo` tells no model, so 64 stays. Once the server names one, its 65 replaces
  // what the claim told.
  expect(modelAfter({})).toBe(64);
  expect(modelAfter({staticInfo: {version: [{type: 'BASE', model: 'GW_VELK_ESB0'}]}})).toBe(65);
});

// Lights and gateways are numbered separately on the server, so a removal has to match the kind of
// device as well as the id 1005.
test('a removed gateway takes no light with it that has the same number on the server', () => {
  const gateway = {id: 1005, macAddress: macOf(70), unicastAddress: 70};
  const before = sampleState([sampleMesh(1, {gateways: [sampleNode(70, {id: 1005, t: 64})]})]);
  const removed = run(before, 'UNCLAIM_MESH_NODE', {m: macOf(70), id: 1005, t: 64, isCloudLogin: false});
  const detail = answer({lights: [light(5)], gateways: [gateway]});
  const [mesh] = run(removed, 'GET_DEVICES_CONFIG', undefined, detail).ndata;
  expect([mesh.gateways, mesh.b_virtual_screens.map(({id}) => id)]).toEqual([[], [1005]]);
});

test('a member that a stranger has called unclaimed comes back from the server with its key', () => {
  const lamp = sampleNode(5);
  const hall = sampleGroup('Hall', {}, 5);
  const joining = {...sampleNode(9), id: undefined};
  const before = sampleMesh(1, {b_virtual_screens: [lamp], b_screen_groups: [hall], aside: [joining]});
  const hoax = run(sampleState([before]), 'ADD_MESH_NODES_UNCLAIMED', {m: lamp.m, n: '', t: 7});
  // The row brings no key, so it must come from the phone's own record, which is looked up by MAC
  // address among members and those set aside. The address is still 5, which a record set aside
  // must match to rejoin its group.
  const lights = [{id: lamp.id, macAddress: lamp.m, unicastAddress: 5}];

  const [mesh] = run(hoax, 'GET_DEVICES_CONFIG', undefined, answer({lights})).ndata;
  expect(mesh.b_virtual_screens).toMatchObject([{m: lamp.m, k: lamp.k, s: 1}]);
  expect(mesh.b_screen_groups).toEqual([hall]);
  // A record aside without an id belongs to a claim unknown to the server, so the answer must not
  // clear it.
  expect(mesh.aside).toEqual([joining]);
});

test.each(['onlineCreated', 'offlineCreated'])(
  'a lamp that answers as the member of a claim that was cut short keeps its new key until the server learns of it, %s',
  (createType) => {
    // The same lamp is recorded twice: as a member at address 5 with the old key, and aside at 9
    // with the new one. Hearing address 9 shows that the newer claim took hold.
    const joined = {...sampleNode(9, {m: macOf(5), k: '5C'.repeat(16)}), id: undefined};
    const mesh = sampleMesh(1, {createType, b_virtual_screens: [sampleNode(5, {id: 1005, k: KEY})], aside: [joined]});
    const heard = run(sampleState([mesh]), 'ADD_MESH_NODES_ONLINE', [{meshAddress: 9}]);
    // The server still sends address 5 with the old key. Comparing addresses, 9 above 5, exposes
    // an old row only where the server hands them out, so both ways of creating a network are
    // tried.
    const detail = {network: {...network, createType}, lights: [light(5, {nodeInfo: nodeInfo('0700')})]};
    const [lamp] = run(heard, 'GET_DEVICES_CONFIG', undefined, answer(detail)).ndata[0].b_virtual_screens;
    expect([lamp.a, lamp.k, lamp.id]).toEqual([9, joined.k, undefined]);
  },
);

test.each(['onlineCreated', 'offlineCreated'])(
  'a member that is claimed anew without a login keeps its new key until the server learns of it, %s',
  (createType) => {
    const mesh = sampleMesh(1, {createType, b_virtual_screens: [sampleNode(5, {id: 1005, k: KEY})]});
    const payload = {meshAddress: 9, dhmKey: '5C'.repeat(16)};
    const claimed = run(
      sampleState([mesh], {isCloudLogin: false}),
      'CLAIM_MESH_NODE',
      {m: macOf(5), n: 'Lamp', a: 9, t: 32},
      payload,
    );
    const detail = {network: {...network, createType}, lights: [light(5, {nodeInfo: nodeInfo('0700')})]};
    const [lamp] = run(claimed, 'GET_DEVICES_CONFIG', undefined, answer(detail)).ndata[0].b_virtual_screens;
    // Taking the old row would bring back a key that the lamp no longer uses. The id stays
    // undefined until the server lists the new claim.
    expect([lamp.a, lamp.k, lamp.id]).toEqual([9, payload.dhmKey, undefined]);
  },
);
