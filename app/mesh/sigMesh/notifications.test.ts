/*
 * Feeds raw opcodes and bytes straight to the parser, without a mesh, and compares the whole
 * record that comes out. The first table holds messages that are understood, the second those that
 * yield an empty object because they are cut short, of a kind that is not read, or under an opcode
 * without a reader.
 */
import {expect, test} from 'vitest';
import {parseLightString} from './notifications';

const codes = (text: string) => Array.from(text, (letter) => letter.charCodeAt(0));
const parse = (opcode: number, params: number[]) => parseLightString({opcode, meshAddress: 4, params});
const [ON_OFF, DATA, SYNC, VERSION] = [0x0211e3, 0x0211e7, 0x0211f6, 0x0211fb];

test.each([
  ['off', ON_OFF, [0], {opcode: 'ONOFF_STATUS', isOnline: true, isOn: false}],
  ['on without a word', ON_OFF, [], {opcode: 'ONOFF_STATUS', isOnline: true, isOn: true}],
  [
    'files',
    DATA,
    [0xa1, 6, 9, 2, 5, 1, 3, ...codes('abc'), 2, 1, 0xe9],
    {
      opcode: 'FILES_STATUS',
      fileType: 5,
      files: [
        {version: 1, name: 'abc'},
        {version: 2, name: 'é'},
      ],
    },
  ],
  ['no files', DATA, [0xa1, 6, 0, 0, 1], {opcode: 'FILES_STATUS', fileType: 1, files: []}],
  [
    'lost chunks',
    DATA,
    [0xa1, 7, 0, 2, 9, 2, ...codes('ab'), 200, 0, 2, 3, 7],
    {
      opcode: 'LOST_CHUNKS_STATUS',
      fileType: 2,
      fileVersion: 9,
      fileName: 'ab',
      maxChunkLength: 200,
      lostChunks: [3, 7],
    },
  ],
  ['something else about files', DATA, [0xa2, 6], {}],
  ['no effect', SYNC, [1, 0], {opcode: 'SCENE_SYNC', isOnline: true, isOn: true, sceneID: 0, sceneSyncTime: 0}],
  ['a version', VERSION, [1, 0x36, 0x30], {opcode: 'notificationDataGetVersion', version: '60'}],
])('a string tells: %s', (_, opcode, params, record) => {
  // The address comes back even where there is nothing to tell: 0xa2 before the 6 is understood as
  // a message of no interest, so the record has the address alone.
  expect(parse(opcode, params)).toEqual({meshAddress: 4, ...record});
});

test.each([
  ['a name longer than the message', DATA, [0xa1, 6, 0, 1, 5, 1, 30, 0x61]],
  ['fewer files than counted', DATA, [0xa1, 6, 0, 3, 5, 1, 1, 0x61]],
  ['fewer lost chunks than counted', DATA, [0xa1, 7, 0, 2, 9, 1, 0x61, 200, 0, 5, 3]],
  ['half a scene', SYNC, [1]],
  ['another kind of version', VERSION, [2, 0x36, 0x30]],
  ['a message of another maker', 0x02e5d2, [1, 2, 3]],
])('%s says nothing', (_, opcode, params) => {
  // Not even the address is left, which sets these apart from the case of 0xa2 above.
  expect(parse(opcode, params)).toEqual({});
});
