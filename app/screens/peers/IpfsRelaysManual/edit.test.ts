/*
 * Runs `changeRow` over a table of rows, place, typed text and expected rows; each result ends
 * with exactly one blank row.
 */
import {expect, it} from 'vitest';
import {changeRow} from './edit';

it.each([
  ['begins a new row below what is typed', ['a', ''], 1, ' b ', ['a', 'b', '']],
  ['changes a row in its place', ['a', 'b', ''], 0, 'c', ['c', 'b', '']],
  ['takes a row away with its last letter', ['a', 'b', ''], 0, ' ', ['b', '']],
  ['keeps the blank row at the end', ['a', ''], 1, ' ', ['a', '']],
])('%s', (_, rows, index, typed, expected) => {
  // `typed` comes with blanks around it in some cases, which have to be gone from the result.
  expect(changeRow(rows, index, typed)).toEqual(expected);
});
