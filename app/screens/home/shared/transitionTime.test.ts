/*
 * Checks that typed text counts by its leading digits, blanks give null, 4294967295 is the cap and
 * the rest is refused.
 */
import {expect, it} from 'vitest';
import {readTransition} from './transitionTime';

it.each([
  ['250', {text: '250', ms: 250}],
  ['12abc', {text: '12', ms: 12}],
  ['007', {text: '7', ms: 7}],
  [' ', {text: '', ms: null}],
  ['9999999999', {text: '4294967295', ms: 4294967295}],
  ['-5', undefined],
  ['abc', undefined],
])('"%s" as transition time', (text, read) => {
  expect(readTransition(text)).toEqual(read);
});
