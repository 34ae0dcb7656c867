/*
 * Checks `mergeEdits` by its results: first a table of base, mine, theirs and the expected merge,
 * then two new values that the earlier configurations decide between. Theirs come first in a
 * merged list, so the order of the expected records counts too.
 */
import {expect, test} from 'vitest';
import {mergeEdits} from './mergeEdits';

const hall = {name: 'Hall', level: 10, icon: 'room'};
/**
 * With a number in `m`, members are told apart by `a`; the same text in each would give them one
 * name.
 */
const member = (a: number) => ({a, m: 0});
const [bar, attic] = ['Bar', 'Attic'].map((name) => ({...hall, name}));

// Without former values the greater JSON text wins: level 7 over 5, and `[1]` over `[1,2,3]`, as
// "]" sorts after ",".
test.each([
  ['fields of one record', [hall], [{...hall, level: 5}], [{...hall, icon: 'all'}], [{...hall, level: 5, icon: 'all'}]],
  ['the same field: one on all devices', [hall], [{...hall, level: 5}], [{...hall, level: 7}], [{...hall, level: 7}]],
  ['new records', [hall], [hall, bar], [hall, attic], [hall, attic, bar]],
  ['one taken away there', [hall, bar], [{...hall, level: 5}, bar], [hall], [{...hall, level: 5}]],
  ['one taken away here', [hall, bar], [hall], [hall, bar, attic], [hall, attic]],
  ['one taken away there and changed here', [hall], [{...hall, level: 5}], [], [{...hall, level: 5}]],
  ['one taken away here and changed there', [hall], [], [{...hall, level: 5}], [{...hall, level: 5}]],
  ['the first members of a group', [], [member(1)], [member(2)], [member(2), member(1)]],
  ['more of them', [member(1)], [member(1), member(2)], [member(1), member(3)], [1, 3, 2].map(member)],
  ['values without names', [1, 2], [1], [1, 2, 3], [1]],
])('keeps what both have changed: %s', (_, base, mine, theirs, merged) => {
  expect(mergeEdits<unknown>(base, mine, theirs)).toEqual(merged);
});

test('of two new values the one that was entered later counts', () => {
  const former = ['Bar', 'Attic'].map((value) => ({value: [{...hall, icon: value}], isCommon: false}));
  const [bar, attic] = former.map(({value}) => value);
  // Attic stands at place 1 and Bar at 0, so Attic wins from either side; by text alone Bar would.
  expect([mergeEdits([hall], bar, attic, {former}), mergeEdits([hall], attic, bar, {former})]).toEqual([attic, attic]);
});
