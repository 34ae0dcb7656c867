/*
 * Checks how the two texts of the editor become an address and a number, or a refusal that names
 * the culprit.
 */
import {expect, it} from 'vitest';
import {readEditor, snoTextFor} from './phoneAddress';

const own = (meshAddressOfApp: number, meshSnoOfApp: number) => ({meshAddressOfApp, meshSnoOfApp});

it.each([
  ['1', '0', own(1, 0)],
  ['7Eff', '5000000', own(0x7eff, 5_000_000)],
  ['105', '12.9', own(0x105, 12)],
  ['105', '', own(0x105, 0)],
  // Nobody keeps a provisional one, unless it is the phone's own.
  ['7f00', '0', {refused: 'address'}],
  ['7f01', '0', own(0x7f01, 0)],
  // a lamp's
  ['20', '0', {refused: 'address'}],
  ['', '0', {refused: 'address'}],
  ['0x105', '0', {refused: 'address'}],
  ['105', '5000001', {refused: 'sno'}],
  ['105', '-1', {refused: 'sno'}],
  ['105', 'abc', {refused: 'sno'}],
])('address "%s" with number "%s" is read as %j', (address, sno, read) => {
  // The same mesh holds for all rows: 7f01 passes as the phone's own, while 7f00 is refused.
  expect(readEditor(address, sno, {own: 0x7f01, taken: [0x20]})).toEqual(read);
});

it('goes on from the number that the address has used last', () => {
  const snos = [
    {src: 0x105, sno: 77},
    {src: 0x10, sno: 5},
  ];
  // '10' is looked up as hex, 0x10; 'x' reads as 0, which no entry has.
  expect(['105', '106', '10', 'x'].map((text) => snoTextFor(text, snos))).toEqual(['77', '0', '5', '0']);
});
