/*
 * Checks how total, online and faulty counts are summed over two meshes, the second of which never
 * reports its lamps and so adds the server's [2, 2, 0] to every expected sum.
 */
import {expect, test} from 'vitest';
import {macOf, sampleMesh, sampleNode, sampleState} from '../../../store/device/sampleMesh';
import type {RootState} from '../../../store/rootReducer';
import {countsOf} from './countLights';

test('the lights that have told how they are count, else what the server has counted', () => {
  const counted = {lightTotalCnt: 2, lightOnlineCnt: 2, lightFaultyCnt: 0};
  const mesh = sampleMesh(1, {...counted, b_virtual_screens: [sampleNode(5), sampleNode(6)]});
  const other = sampleMesh(2, {...counted, b_virtual_screens: [sampleNode(7), sampleNode(8)]});
  type Told = {macAddress: string; isOnline: boolean; isFailure?: boolean};
  const countsIn = (first: typeof mesh, ...meshOnline: Told[]) =>
    countsOf({
      device: sampleState([first, other], {meshOnline}),
      user: {secret: {token: 'T'}},
      localPersistence: {},
    } as unknown as RootState);
  const after = (...meshOnline: Told[]) => countsIn(mesh, ...meshOnline);
  const [one, two] = [5, 6].map((a) => ({macAddress: macOf(a), isOnline: true}));
  expect(after()).toEqual([4, 4, 0]);
  expect(after(one, two)).toEqual([4, 4, 0]);
  // Both lamps of the first mesh have reported, so they are counted one by one: 2 in total, 1
  // online, 1 faulty. With [2, 2, 0] from the other mesh that makes [4, 3, 1]. A faulty lamp still
  // counts as online.
  expect(after({...one, isOnline: false}, {...two, isFailure: true})).toEqual([4, 3, 1]);
  // One was removed since.
  expect(countsIn({...mesh, b_virtual_screens: [sampleNode(5)]}, one)).toEqual([3, 3, 0]);
  // Both were claimed since.
  expect(countsIn({...mesh, lightTotalCnt: 0, lightOnlineCnt: 0})).toEqual([4, 2, 0]);
});
