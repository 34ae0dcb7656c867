/*
 * Compares the check that pauses with the one that runs in a single go, on the same data.
 */
import {expect, it} from 'vitest';
import {soundAnswer, soundLongAnswer} from './serverFields';

it('a long answer is mended as a short one, and other work goes on meanwhile', async () => {
  const light = (i: number) => ({id: i, level: i % 7 ? 50 : 400, levels: [i, null, 'x'], dynamicInfo: {voltage: [[]]}});
  const rows = Array.from({length: 40_000}, (_, i) => [light(i), null, [light(i)], 'lamp'][i % 9] ?? light(i));
  const answer = {data: {rows: rows.slice(0, 15_000), groups: [{lights: rows.slice(0, 99)}]}, lights: rows, id: {}};
  // Works on a copy, because soundLongAnswer replaces rows inside the answer it is given.
  const wanted = soundAnswer(structuredClone(answer));
  let turns = 0;
  // Counts only when the check lets timers run.
  const other = setInterval(() => turns++);
  const found = await soundLongAnswer(answer);
  clearInterval(other);
  expect(found).toEqual(wanted);
  expect(turns).toBeGreaterThan(0);
});
