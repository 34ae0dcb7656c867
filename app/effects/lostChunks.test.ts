/*
 * Checks that a failed attempt to help a string leaves nothing behind that would fail the next
 * wait.
 */
import {expect, test} from 'vitest';
import {changeSceneDatasLostChunks, whenWhole} from './lostChunks';

// The slash in the name makes the round end with false; once it is deleted, whenWhole finds
// nothing open and gives true.
test('a string that could not be helped once is not given up for good', async () => {
  const report = {fileName: '../secret', fileType: 1, fileVersion: 3, maxChunkLength: 200, lostChunks: [0]};
  const context = {nodeSelected: {a: 2}, scenes: [], nodesFetched: []};
  const helped = changeSceneDatasLostChunks({...context, ...report} as never);
  expect(await whenWhole([2])).toBe(false);
  await helped;
  expect(await whenWhole([2])).toBe(true);
});
