/*
 * Checks which bytes `partOf` gives for a beacon behind other parts, behind the end, or cut off.
 */
import {expect, test} from 'vitest';
import {MESH_BEACON, partOf} from './scanRecord';

const beacon = [1, 0, 0x3e, 0xca];
const flags = [2, 1, 6];

// In the second row the zero length ends the record, so the beacon after it stays unseen.
test.each([
  ['behind other parts', [...flags, 5, MESH_BEACON, ...beacon, 0, 0, 0], beacon],
  ['nowhere', [...flags, 0, 5, MESH_BEACON, ...beacon], undefined],
  ['cut off', [...flags, 5, MESH_BEACON, 1, 0], [1, 0]],
  ['beyond the end', [...flags, 200, 9, 0], undefined],
])('a beacon is found %s', (_, record, expected) => {
  expect(partOf(Uint8Array.from(record), MESH_BEACON)).toEqual(expected && Uint8Array.from(expected));
});
