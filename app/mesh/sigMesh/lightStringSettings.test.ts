/*
 * Sends settings to a light string and checks both the bytes on the way and what the string keeps.
 */
import {expect, test} from 'vitest';
import {pass, startWithLightString} from './testPhone';

test('a string keeps its place among others and what bulbs it has', async () => {
  const {driver, string, sent} = await startWithLightString();
  driver.cascadeLightStringGroup({meshAddress: 4});
  driver.flashWriteAttr({meshAddress: 4, nodeBulbs: 1000, rgbSequence: 'GRB'});
  driver.flashWriteAttr({meshAddress: 4, rgbSequence: 'xyz'});
  driver.flashWriteAttrByUser({meshAddress: 4, nodeBulbs: 300});
  await pass(1000);
  // 384 is 0x0180 and goes out as 0x80, 1; the unknown 'xyz' falls back to 1, and 300 becomes 44,
  // 1 (44 + 256).
  expect(sent.map(({params}) => params)).toEqual([
    [1, 4, 0x80, 1, 0, 0, 96, ...Array(13).fill(0)],
    [0xe8, 1, 40, 100, 0, 3, 5],
    [96, 1, 40, 100, 0, 0, 1],
    [44, 1],
  ]);
  expect(string).toMatchObject({bulbs: 300, cascade: {groupBulbs: 384}});
});
