import {beforeEach, expect, test, vi} from 'vitest';
import type {MeshModule} from '../common/meshModule';
import type {MeshGroup, MeshNode} from '../common/records';
import {provide} from '../platform/backing';
import {cascadeSwitch} from './cascade';

const node = (a: number, l?: number) => ({a, m: `m${a}`, n: `String ${a}`, p: {l}}) as MeshNode;
const strings = [node(1, 100), node(2, 200), node(3, 150)];
const layout = {
  groupWidth: 60,
  groupHeight: 20,
  nodeXs: [0, 20, 40],
  nodeYs: [0, 0, 0],
  nodeWidths: [20, 20, 20],
  nodeHeights: [20, 20, 20],
  largestWidth: 20,
  largestHeight: 20,
};
const group = (name: string, more: object = {}) => ({name, ...more}) as MeshGroup;

const told = vi.fn();
const saved = vi.fn();
const toast = vi.fn();
const ask = vi.fn();
beforeEach(() => {
  vi.clearAllMocks();
  provide({alerts: {alert: (_title, _message, buttons) => ask(buttons)}});
});

const switchCascade = (more: Partial<Parameters<typeof cascadeSwitch>[0]> = {}) =>
  cascadeSwitch({
    actions: {toast, saveMeshGroup: saved, alignSomeNodes: vi.fn()},
    groupsFetched: [group('All', {is_all_group: true}), group('Hall')],
    groupSelected: group('Hall'),
    meshModule: {
      cascadeLightStringGroup: told,
      DELAY_MS_COMMAND: 0,
      DELAY_MS_AFTER_UPDATE_MESH_COMPLETED: 0,
    } as unknown as MeshModule,
    nodesOnline: strings.map(({m: macAddress}) => ({macAddress, isOnline: true})),
    toOn: true,
    notSetNodeGroupAddr: true,
    nodes: strings,
    layout2d: layout,
    ...more,
  } as Parameters<typeof cascadeSwitch>[0]);

test('each string learns its place, counted from the last one', async () => {
  expect(await switchCascade()).toBe(true);
  const places = told.mock.calls.map(([{meshAddress, cascadeSeq, bulbOffset, nodeX}]) => [
    meshAddress,
    cascadeSeq,
    bulbOffset,
    nodeX,
  ]);
  expect(places).toEqual([
    [1, 3, 350, 0],
    [2, 2, 150, 20],
    [3, 1, 0, 40],
  ]);
  expect(told.mock.calls[0][0]).toMatchObject({groupNodes: 3, groupBulbs: 450, largestBulbs: 200});
  expect(saved).toHaveBeenCalledWith({name: 'Hall', is_cascaded: true});
});

test('a string that falls out while a cascade begins is named, and the group counts as none', async () => {
  told.mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  expect(await switchCascade()).toBeUndefined();
  expect([toast.mock.lastCall, saved.mock.calls]).toEqual([['Some device offline(String 2)'], []]);
});

const online = [{macAddress: 'm1', isOnline: true}];
test.each<[string, Partial<Parameters<typeof cascadeSwitch>[0]>]>([
  ['"All"Group need be discascaded first', {groupsFetched: [group('All', {is_all_group: true, is_cascaded: true})]}],
  ['Some device incompatible(String 4)', {nodes: [...strings, node(4)]}],
  ['Some device offline(String 2,String 3)', {nodesOnline: online}],
])('nothing is told, and the user reads %j', async (text, more) => {
  expect(await switchCascade(more)).toBeUndefined();
  expect([toast.mock.calls, told.mock.calls, saved.mock.calls]).toEqual([[[text]], [], []]);
});

test.each([
  ['Cancel', 0],
  ['Confirm', 3],
])(
  'a cascade with strings out of reach ends only if the user insists: after "%s" %i are told',
  async (answer, count) => {
    ask.mockImplementation((buttons) => buttons.find(({text}: {text: string}) => text === answer).onPress());
    await switchCascade({toOn: false, notSetNodeGroupAddr: false, nodesOnline: online});
    expect(told).toHaveBeenCalledTimes(count);
    expect(saved).toHaveBeenCalledTimes(count ? 1 : 0);
  },
);

test.each([
  [true, undefined],
  [false, true],
])('a group without strings is not cascaded, whether it is switched on or off (%s)', async (toOn, result) => {
  expect(await switchCascade({toOn, nodes: []})).toBe(result);
  expect(saved.mock.calls).toEqual(toOn ? [] : [[{name: 'Hall', is_cascaded: false}]]);
});
