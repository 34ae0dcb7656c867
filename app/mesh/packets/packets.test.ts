/*
 * Checks the packet layouts byte for byte, in both directions. A table pairs a layout and its
 * values with the exact bytes, and one shared body writes the values, compares, then reads the
 * same bytes back. Separate tests hold what such a round trip doesn't show: the empty address list
 * and packets that break off early.
 */
import {expect, test} from 'vitest';
import {type Given, type Layout, readFields, writeFields} from './fields';
import {bigDataSteps, dataReports, lightStringPackets} from './lightString';
import {telemetryLayouts, vorentaPackets} from './vorenta';

const codes = (text: string) => Array.from(text, (letter) => letter.charCodeAt(0));
/**
 * The type parameter ties the values to their layout when a row is written; both are then widened
 * so that rows of different layouts fit into one table.
 */
const row = <L extends Layout>(name: string, layout: L, values: Given<L>, bytes: number[]) =>
  [name, layout as Layout, values as object, bytes] as const;

// Numbers mostly go low byte first: 1500 is 0x05DC and becomes 0xdc, 5, 0, 0 behind its marker
// 0xff. The energy puts its top byte first, then two halves, each low byte first: 1, then 0x0102
// as 2, 1, then 0x0304 as 4, 3.
test.each([
  row(
    'levels with a transition',
    vorentaPackets.VD_NODE_LEVELS_SET.request,
    {levels: [30, 40], transitionMs: 1500},
    [30, 40, 0xff, 0xdc, 5, 0, 0],
  ),
  row('levels alone', vorentaPackets.VD_NODE_LEVELS_SET.request, {levels: [100]}, [100]),
  row('blink', vorentaPackets.VD_NODE_BLINK.request, {period: 6000, dutyCycle: 50, count: 3}, [0x70, 0x17, 50, 3, 0]),
  row('question', vorentaPackets.VD_NODE_STATIC_INFO_GET.request, {}, [0x7b]),
  row(
    'energy beyond 32 bits, its halves swapped',
    {activeEnergy: telemetryLayouts.light3.activeEnergy, lampOnTime: telemetryLayouts.light3.lampOnTime},
    {activeEnergy: 2 ** 32 + 0x01020304, lampOnTime: 0x0a0b0c},
    [1, 2, 1, 4, 3, 0x0a, 0x0b, 0x0c],
  ),
  row('on for two strings', lightStringPackets.onOff.request, {onOff: 1, addresses: [3, 7]}, [1, 2, 2, 3, 7]),
  row('on, nobody named', lightStringPackets.onOff.request, {onOff: 1}, [1]),
  row(
    'place in a cascade',
    lightStringPackets.cascade.request,
    {
      cascadeSeq: 2,
      groupNodes: 3,
      groupBulbs: 600,
      bulbOffset: 200,
      largestBulbs: 200,
      groupWidth: 60,
      groupHeight: 20,
      nodeX: 20,
      nodeY: 0,
      nodeWidth: 20,
      nodeHeight: 20,
      largestWidth: 20,
      largestHeight: 20,
    },
    [2, 3, 0x58, 2, 0xc8, 0, 0xc8, 0, 60, 0, 20, 0, 20, 0, 0, 0, 20, 20, 20, 20],
  ),
  row(
    'stored files',
    dataReports.files,
    {
      count: 2,
      fileType: 5,
      files: [
        {version: 1, name: 'abc'},
        {version: 2, name: 'z'},
      ],
    },
    [0xa1, 6, 0, 2, 5, 1, 3, ...codes('abc'), 2, 1, ...codes('z')],
  ),
  row('a file to delete', bigDataSteps.remove, {scene: 161, name: 'a.gif', addresses: [4]}, [
    161,
    4,
    0,
    ...codes('a.gif'),
    0,
    2,
    1,
    4,
  ]),
])('%s: written and read back', (_, layout, values, bytes) => {
  expect(writeFields(layout, values)).toEqual(bytes);
  // Compares only the fields that the row names; anything else the reader returns goes unnoticed.
  expect(readFields(layout, bytes)).toMatchObject(values);
});

// An empty list differs from an absent one: absent writes no tail at all, empty writes marker 2,
// count 0 and 0xff.
test('an empty list of addresses means everybody', () => {
  expect(writeFields(lightStringPackets.onOff.request, {onOff: 0, addresses: []})).toEqual([0, 2, 0, 0xff]);
});

test('a packet that announces more than it holds ends where it ends', () => {
  // Announces 200 files and a name of 9 letters, but a single letter follows: one file named 'a'
  // remains.
  expect(readFields(dataReports.files, [0xa1, 6, 0, 200, 5, 1, 9, 0x61])).toMatchObject({
    files: [{version: 1, name: 'a'}],
  });
  // The third byte begins the low half of the minutes; its missing partner counts as zero, so the
  // value is 1.
  const {channels, uptimeMin} = readFields(telemetryLayouts.light1, [0, 0, 1]);
  expect([channels, uptimeMin]).toEqual([[], 1]);
});
