/*
 * Checks how reports on one light or one group reach the state: which node, online entry, groups
 * and selection change, and which objects stay the very same. The tests start from a mesh with the
 * All group as id 1 and Hall as id 7. Node 6 stands before node 5, so a change at the wrong place
 * shows.
 */
import {expect, test} from 'vitest';
import {macOf, run, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';

const [all] = sampleMesh(1).b_screen_groups;
const hall = sampleGroup('Hall', {id: 7});
const mesh = sampleMesh(1, {
  b_screen_groups: [{...all, id: 1}, hall],
  b_virtual_screens: [sampleNode(6), sampleNode(5)],
});

test('one light changes its node and its online entry, and nothing else', () => {
  const state = sampleState([mesh], {
    meshOnline: [
      {macAddress: macOf(6), isOn: true},
      {macAddress: macOf(5), isOn: true},
    ],
  });
  // Id 1005 is that of node 5. The level comes as text and is stored as the number 30.
  const next = run(state, 'CTRL_LIGHT', {lightId: 1005, onOff: false, level: '30', levels: [1, 2]});
  expect(next.ndata[0].b_virtual_screens[1]).toEqual(sampleNode(5, {l: 30, cl: [1, 2]}));
  expect(next.meshOnline.map(({isOn}) => isOn)).toEqual([true, false]);
  expect(next.ndata[0].b_virtual_screens[0]).toBe(mesh.b_virtual_screens[0]);
  expect(next.ndata[0].b_screen_groups).toBe(mesh.b_screen_groups);
  expect(next.meshOnline[0]).toBe(state.meshOnline[0]);
});

test('the All group passes its state on to every group, but not its counters', () => {
  // The loop includes the All group: even there the reported count of 5 is not taken over.
  const next = run(sampleState([mesh]), 'CTRL_GROUP_SCREEN', {groupId: 1, onOff: 1, levels: [9], onlineCnt: 5});
  for (const group of next.ndata[0].b_screen_groups) {
    expect(group).toMatchObject({onOff: 1, chnCfg: {chn: [9]}, onlineCnt: 0, level: 100});
  }
  // An undefined level counts as not sent, so 100 stays, while Hall takes its own count.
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
  // The node has no id either, so simply comparing undefined with undefined would find it.
  const own = {...mesh, b_screen_groups: [all], b_virtual_screens: [sampleNode(5, {id: undefined})]};
  const state = sampleState([own]);
  expect(run(state, 'CTRL_LIGHT', {level: 1}).ndata).toBe(state.ndata);
  expect(run(state, 'CTRL_GROUP_SCREEN', {level: 1}).ndata).toBe(state.ndata);
});
