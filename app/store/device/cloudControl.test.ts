import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {pendingGroups, pendingLights} from './debounce';
import {macOf, run, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';
import type {DeviceState} from './state';

const [all] = sampleMesh(1).b_screen_groups;
const hall = sampleGroup('Hall', {id: 7});
const mesh = sampleMesh(1, {
  b_screen_groups: [{...all, id: 1}, hall],
  b_virtual_screens: [sampleNode(6), sampleNode(5)],
});

/** The part of a store that the delayed results come back through. */
function storeOf(state: DeviceState) {
  const changes: DeviceState[] = [];
  const dispatch = (type: 'CTRL_LIGHT' | 'CTRL_GROUP_SCREEN') => (data: object) => {
    const next = run(changes.at(-1) ?? state, type, data);
    if (next !== (changes.at(-1) ?? state)) changes.push(next);
  };
  return {
    changes,
    actions: {fakeCtrlLight: dispatch('CTRL_LIGHT'), fakeCtrlGroupScreen: dispatch('CTRL_GROUP_SCREEN')},
  };
}

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test.each([
  {
    what: 'light',
    creator: 'fakeCtrlLight',
    id: {lightId: 1005},
    timers: pendingLights,
    levelOf: (state: DeviceState) => state.ndata[0].b_virtual_screens[1].l,
  },
  {
    what: 'group',
    creator: 'fakeCtrlGroupScreen',
    id: {groupId: 7},
    timers: pendingGroups,
    levelOf: (state: DeviceState) => state.ndata[0].b_screen_groups[1].level,
  },
] as const)('of three quick commands to one $what the last is applied, once', ({creator, id, timers, levelOf}) => {
  const {changes, actions} = storeOf(sampleState([mesh]));
  for (const level of [10, 20, 30]) {
    actions[creator]({...id, level, actions, actionDelayMsInRedux: 3000});
    vi.advanceTimersByTime(1000);
  }
  expect(changes).toEqual([]);
  vi.advanceTimersByTime(1999);
  expect(Object.keys(timers)).toHaveLength(1);
  vi.advanceTimersByTime(1);
  expect(changes.map(levelOf)).toEqual([30]);
  expect(timers).toEqual({});
});

test('a light told at once does not fall back to what waited', () => {
  const {changes, actions} = storeOf(sampleState([mesh]));
  actions.fakeCtrlLight({lightId: 1005, level: 10, actions, actionDelayMsInRedux: 3000});
  actions.fakeCtrlLight({lightId: 1005, level: 50});
  vi.runAllTimers();
  expect(changes.at(-1)?.ndata[0].b_virtual_screens[1].l).toBe(50);
});

test('a group switched off right after it was dimmed stays off; its counts undo nothing', () => {
  const {changes, actions} = storeOf(sampleState([mesh]));
  const dim = () => actions.fakeCtrlGroupScreen({groupId: 7, onOff: 1, level: 10, actions, actionDelayMsInRedux: 3000});
  const latest = () => changes.at(-1)?.ndata[0].b_screen_groups[1];
  dim();
  actions.fakeCtrlGroupScreen({groupId: 7, onOff: 0, level: 10});
  vi.runAllTimers();
  expect(latest()).toMatchObject({onOff: 0, level: 10});
  dim();
  actions.fakeCtrlGroupScreen({groupId: 7, onlineCnt: 2});
  vi.runAllTimers();
  expect(latest()).toMatchObject({onOff: 1, onlineCnt: 2});
});

test('one light changes its node and its online entry, and nothing else', () => {
  const state = sampleState([mesh], {
    meshOnline: [
      {macAddress: macOf(6), isOn: true},
      {macAddress: macOf(5), isOn: true},
    ],
  });
  const next = run(state, 'CTRL_LIGHT', {lightId: 1005, onOff: false, level: '30', levels: [1, 2]});
  expect(next.ndata[0].b_virtual_screens[1]).toEqual(sampleNode(5, {l: 30, cl: [1, 2]}));
  expect(next.meshOnline.map(({isOn}) => isOn)).toEqual([true, false]);
  expect(next.ndata[0].b_virtual_screens[0]).toBe(mesh.b_virtual_screens[0]);
  expect(next.ndata[0].b_screen_groups).toBe(mesh.b_screen_groups);
  expect(next.meshOnline[0]).toBe(state.meshOnline[0]);
});

test('the All group passes its state on to every group, but not its counters', () => {
  const next = run(sampleState([mesh]), 'CTRL_GROUP_SCREEN', {groupId: 1, onOff: 1, levels: [9], onlineCnt: 5});
  for (const group of next.ndata[0].b_screen_groups) {
    expect(group).toMatchObject({onOff: 1, chnCfg: {chn: [9]}, onlineCnt: 0, level: 100});
  }
  const counted = run(next, 'CTRL_GROUP_SCREEN', {groupId: 7, onlineCnt: 5, transitionTime: null, level: undefined});
  expect(counted.ndata[0].b_screen_groups[1]).toMatchObject({name: 'Hall', onlineCnt: 5, level: 100});
});

test('the selected group follows its own reports, and no other group takes its place', () => {
  const state = sampleState([mesh], {meshGroupSelected: hall});
  const ofAnother = run(state, 'CTRL_GROUP_SCREEN', {groupId: 1, onlineCnt: 5});
  expect(ofAnother.meshGroupSelected).toMatchObject({name: 'Hall'});
  const own = run(ofAnother, 'CTRL_GROUP_SCREEN', {groupId: 7, level: 30});
  expect(own.meshGroupSelected).toMatchObject({name: 'Hall', level: 30});
});

test('a command without an id is for nobody', () => {
  const own = {...mesh, b_screen_groups: [all], b_virtual_screens: [sampleNode(5, {id: undefined})]};
  const state = sampleState([own]);
  expect(run(state, 'CTRL_LIGHT', {level: 1}).ndata).toBe(state.ndata);
  expect(run(state, 'CTRL_GROUP_SCREEN', {level: 1}).ndata).toBe(state.ndata);
});
