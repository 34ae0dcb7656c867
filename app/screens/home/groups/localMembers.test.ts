/*
 * Checks which places in the node list `localMembers` gives for a group, and when it searches
 * anew. The first test edits one list step by step, so each count builds on the edits before it;
 * the second gives two records of one lamp.
 */
import {expect, test} from 'vitest';
import {moduleStatus} from '../../../common/status';
import {editList} from '../../../store/device/listEdit';
import {sampleGroup, sampleMesh, sampleNode} from '../../../store/device/sampleMesh';
import {localMembers} from './localMembers';

test('members are counted anew when one has come, left or moved, and not when it reports', () => {
  const group = sampleGroup('Hall', {}, 1, 2, 3);
  let nodes = [1, 2, 4].map((a) => sampleNode(a));
  const count = () => localMembers(group, sampleMesh(1, {b_virtual_screens: nodes})).length;
  const edit = (work: (list: ReturnType<typeof editList<(typeof nodes)[0]>>) => void) => {
    const list = editList(nodes);
    work(list);
    nodes = list.list;
    return count();
  };
  expect(count()).toBe(2);
  let isRead = false;
  // The getter tells whether the group's member list was read, and so whether a search took place.
  // Results are remembered per group object, so this copy needs a first call of its own before
  // `isRead` is reset.
  const watched = {
    ...group,
    get b_program_lists() {
      isRead = true;
      return group.b_program_lists;
    },
  };
  localMembers(watched, sampleMesh(1, {b_virtual_screens: nodes}));
  isRead = false;
  edit((list) => list.set(0, {...nodes[0], l: 5}));
  expect(localMembers(watched, sampleMesh(1, {b_virtual_screens: nodes}))).toHaveLength(2);
  expect(isRead).toBe(false);
  expect(edit((list) => list.add(sampleNode(3)))).toBe(3);
  expect(edit((list) => list.set(1, {...nodes[1], s: moduleStatus.virtualScreen.invalid.val}))).toBe(2);
  // Of addresses 1, 2 and 3, the invalid 2 has dropped out and 1 is now 9, which leaves 3.
  expect(edit((list) => list.set(0, {...nodes[0], a: 9}))).toBe(1);
});

test('a lamp that has joined anew is meant, and not its record of before', () => {
  const stale = {...sampleNode(1), s: moduleStatus.virtualScreen.invalid.val};
  // Both records share `m`, and both addresses belong to the group; the invalid one is passed
  // over. The result is the place 1 in the list, not an address.
  const nodes = [stale, {...stale, ...sampleNode(2), m: stale.m}];
  expect(localMembers(sampleGroup('Hall', {}, 1, 2), sampleMesh(1, {b_virtual_screens: nodes}))).toEqual([1]);
});
