/*
 * Runs typed texts through reading and checking in one go, so a row expects either the two numbers
 * or the message that refuses them.
 */
import {expect, it} from 'vitest';
import {readRadio, whyNotRadio} from './radioRules';

// '12xyz' is read up to the x as hexadecimal 12, which is 18.
it.each([
  ['1000', '20', {pan: 4096, chn: 20}],
  ['0x1A2b', '40', {pan: 6699, chn: 40}],
  ['12xyz', '7th', {pan: 18, chn: 7}],
  ['0', '1', {pan: 0, chn: 1}],
  ['xyz', '20', 'Invalid panId'],
  ['-1', '20', 'Invalid panId'],
  ['1000', '41', 'Channel range[1~40]'],
  ['1000', '0', 'Channel range[1~40]'],
  ['1000', '', 'Channel range[1~40]'],
])('PAN id "%s" and channel "%s"', (pan, chn, expected) => {
  const radio = readRadio({pan, chn});
  expect(whyNotRadio(radio) ?? radio).toEqual(expected);
});
