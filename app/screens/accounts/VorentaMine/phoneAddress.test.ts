import {expect, it} from 'vitest';
import {readEditor, snoTextFor} from './phoneAddress';

const own = (meshAddressOfApp: number, meshSnoOfApp: number) => ({meshAddressOfApp, meshSnoOfApp});

it.each([
  ['7f00', '0', own(0x7f00, 0)],
  ['7F0f', '5000000', own(0x7f0f, 5_000_000)],
  ['7f05', '12.9', own(0x7f05, 12)],
  ['7f05', '', own(0x7f05, 0)],
  ['7f10', '0', {refused: 'address'}],
  ['', '0', {refused: 'address'}],
  ['0x7f05', '0', {refused: 'address'}],
  ['7f05', '5000001', {refused: 'sno'}],
  ['7f05', '-1', {refused: 'sno'}],
  ['7f05', 'abc', {refused: 'sno'}],
])('address "%s" with number "%s" is read as %j', (address, sno, read) => {
  expect(readEditor(address, sno)).toEqual(read);
});

it('goes on from the number that the address has used last', () => {
  const snos = [
    {src: 0x7f05, sno: 77},
    {src: 0x10, sno: 5},
  ];
  expect(['7F05', '7f06', '10', 'x'].map((text) => snoTextFor(text, snos))).toEqual(['77', '0', '0', '0']);
});
