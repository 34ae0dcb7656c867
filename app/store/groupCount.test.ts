/*
 * Checks both ways of counting a group's lamps across networks: the phone's own sum and the
 * server's total.
 */
import {expect, test} from 'vitest';
import {sampleGroup, sampleMesh, sampleState} from './device/sampleMesh';
import {countOfGroup} from './groupCount';
import type {RootState} from './rootReducer';

test.each([
  ['without a login those of the other private networks', undefined, 3],
  ['under one those that the server counts', {token: 'T'}, 7],
])('a group counts %s too', (_, secret, expected) => {
  const hall = sampleGroup('Hall', {id: 4, totalCnt: 7}, 1);
  // The open network brings the 1 passed in, the second adds its 2 nodes and the third, without a
  // Hall, adds 0, which makes 3.
  const groups = [[hall], [sampleGroup('Hall', {}, 1, 2)], [sampleGroup('Attic', {}, 1)]];
  const ndata = groups.map((b_screen_groups, i) => sampleMesh(i + 1, {createType: 'offlineCreated', b_screen_groups}));
  const state = {device: sampleState(ndata), user: {secret}} as unknown as RootState;
  expect(countOfGroup(state, hall, 1)).toBe(expected);
});
