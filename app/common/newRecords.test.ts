/*
 * Checks how fresh records come about: the local mesh with its keys, new groups, claimed nodes and
 * items of the building map, and how stored nodes are migrated. Most cases call the real functions
 * on small literals; only saving a group goes through mocked actions, whose calls the helper
 * `saved` reads back. The migration case switches the build halfway, so its steps depend on their
 * order.
 */
import {expect, it, vi} from 'vitest';
import {config} from '../configs/config';
import {editionOf} from '../configs/editions';
import {settings} from '../configs/settings';
import {buildWith} from '../configs/testBuild';
import {default3dInnerGirder, genNew3dInnerGirder} from './locationMap';
import {genDefaultMeshSetting, genDefaultRegisterBody, genNamePwd} from './newMesh';
import {migrateNode, payload2Node} from './newNode';
import {devAttrParams} from './products';
import type {MeshGroup, MeshNode} from './records';
import {saveNewGroup} from './saveNewGroup';

it('builds the local mesh, which a server knows nothing of', () => {
  const mesh = genDefaultMeshSetting({config, body: genDefaultRegisterBody({config, devAttrParams})});
  expect(mesh).toMatchObject({
    id: 0,
    c_client_attribute: {fpga_id: 'kq4m0070'},
    meshAddressOfApp: 32512,
    snos: [{sno: 0, src: 32512}],
    b_screen_groups: [{name: 'All', is_all_group: true, group_address: 65535, is_cascaded: false}],
  });
  // `toMatchObject` ignores extra properties, so the absence of a serial number needs its own
  // check.
  expect(mesh).not.toHaveProperty('sn');
  expect(mesh.b_screen_groups[0].b_program_lists.map((list) => list.name)).toEqual([
    'Scene0',
    'Scene1',
    'Scene2',
    'Scene3',
  ]);
});

it('makes keys of 16 characters, each its own unless the deployment shares one', () => {
  const [one, other] = [genNamePwd({config}), genNamePwd({config})];
  // A UUID has groups of 8, 4, 4, 4 and 12 digits: the first three make one key of 16, the last
  // two the other.
  for (const key of [...Object.values(one), ...Object.values(other)]) expect(key).toMatch(/^[0-9A-F]{16}$/);
  expect(new Set([...Object.values(one), ...Object.values(other)]).size).toBe(4);
});

it('shares the application key of the deployment', async () => {
  vi.stubEnv('EXPO_PUBLIC_APP_KEY_VORENTA', 'SharedByTheHouse');
  // The table of application keys is built when the module loads, so the stubbed variable is seen
  // only by a copy imported after the reset.
  vi.resetModules();
  const fresh = await import('./newMesh');
  expect(fresh.genNamePwd({config}).user_mesh_name).toBe('SHAREDBYTHEHOUSE');
  expect(settings.appKeyVorenta).toBe('');
  vi.unstubAllEnvs();
});

const group = (group_address: number, location_image = 'all', more: Partial<MeshGroup> = {}) =>
  ({name: `G${group_address}`, group_address, location_image, ...more}) as MeshGroup;
const allGroup = group(65535, 'all', {is_all_group: true});

/**
 * Gives the first argument of the first call to each action. One that was not called yields
 * undefined, which is how a refusal shows that nothing was saved.
 */
function saved(groupsFetched: MeshGroup[], meshModule = {GROUP_ADDRESS_MIN: 49152, GROUP_ADDRESS_MAX: 49407}) {
  const actions = {toast: vi.fn(), saveMeshGroup: vi.fn()};
  saveNewGroup({actions, config, groupsFetched, meshModule});
  return {group: actions.saveMeshGroup.mock.calls[0]?.[0], toast: actions.toast.mock.calls[0]?.[0]};
}

it('gives a new group the next name, icon and address', () => {
  expect(saved([allGroup]).group).toMatchObject({name: 'Group1', location_image: 'washroom', group_address: 49153});
  // The next address follows the highest one within the range, 49160, although 49154 is free.
  // 0xd001 is 53249, beyond the maximum, and does not count.
  const later = [allGroup, group(49160), group(49155, 'parlour'), group(0xd001, 'parlour')];
  expect(saved(later).group).toMatchObject({location_image: 'corridor', group_address: 49161});
});

it('fills gaps at the end of the address range, and says when groups or addresses run out', () => {
  const range = {GROUP_ADDRESS_MIN: 10, GROUP_ADDRESS_MAX: 14};
  // After 13 would come 14, the maximum, which is not given out, so the search falls back to the
  // gap at 12. With 11 to 13 taken nothing is left, as 10 is not given out either.
  expect(saved([allGroup, group(11), group(13)], range).group.group_address).toBe(12);
  expect(saved([allGroup, group(11), group(12), group(13)], range)).toEqual({
    group: undefined,
    toast: 'No available group address',
  });
  // Addresses are plentiful here; the number of groups alone, the All group included, causes the
  // refusal.
  expect(saved(Array.from({length: 8}, () => allGroup))).toEqual({group: undefined, toast: 'Groups number max 8'});
});

const scanned = {n: 'old', m: 'AA:BB:CC:00:11:22', a: 5, k: 'key', t: 0xff00, p: {l: 1}};
it.each([
  ['a light by its MAC', {meshAddress: 0x2f, type: 2}, false, {a: 0x2f, t: 2, n: scanned.m}],
  ['a light by its address', {meshAddress: 0x2f, type: 2}, true, {n: '#002F'}],
  ['a laser light by a sparkle', {type: 8}, true, {a: 5, n: '✨'}],
  ['a sensor by its address', {meshAddress: 0x1a, type: 32}, false, {n: '〒001A'}],
  ['a gateway by its kind', {type: 64}, true, {n: 'Gateway'}],
])('names %s', (_, payload, shortAddressHexAsName, expected) => {
  // The claim brings no key, so the scanned one must survive, and both halves of `p` must be
  // merged. The row without `meshAddress` likewise keeps the scanned address 5.
  const node = payload2Node({shortAddressHexAsName, payload: {...payload, particular: {x: 2}}, data: scanned});
  expect(node).toMatchObject({sn: 'AABBCC001122', k: 'key', p: {l: 1, x: 2}, g: [], ...expected});
});

it('brings nodes of earlier versions to the present form', () => {
  const oldest = {t: {p: 5, a: 9, c: 32, l: 200}} as unknown as MeshNode;
  expect(migrateNode(oldest)).toBe(true);
  expect(oldest).toEqual({t: 5, p: {l: 200, f: 450, o: 2}});
  // The type is a plain number by now, and this build does not complete stored strings, so the
  // missing x and y are left alone.
  expect(migrateNode(oldest)).toBe(false);

  buildWith(editionOf('orvik'));
  // The same node changes once more, because the build now asks for the size of a string.
  expect(migrateNode(oldest)).toBe(true);
  expect(oldest.p).toMatchObject({x: 200, y: 1});
  const curtain = {t: 0, p: {t: 5, l: 410}} as MeshNode;
  expect(migrateNode(curtain)).toBe(true);
  expect(curtain.p).toMatchObject({x: 20, y: 20});
  // With neither `p` nor a length, everything comes from the type: its low byte 0x28 is the 40
  // bulbs.
  const bare = {t: 0x8028} as MeshNode;
  expect(migrateNode(bare)).toBe(true);
  expect(bare.p).toEqual({l: 40, f: 360, o: 1, x: 40, y: 1});
});

it('copies the items of the building map', () => {
  const girders = [genNew3dInnerGirder(), genNew3dInnerGirder()];
  expect(girders[0].uuidSn).not.toBe(girders[1].uuidSn);
  expect(girders[0].position).toEqual({x: 0, y: 2, z: 0});
  // The girders stand at x 0; a position written into the shared template instead of a copy would
  // show here.
  expect(default3dInnerGirder.position.x).toBe(1);
});
