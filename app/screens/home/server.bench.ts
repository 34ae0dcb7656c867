/*
 * Measures rather than asserts: for each set of conditions two phones get random bursts of
 * presses, and the console shows how many screens are still wrong 10 s and 30 s later and after a
 * reading. No figure makes a case fail; an error or the time limit does.
 */
import {afterEach, beforeEach, test, vi} from 'vitest';
import {type Conditions, pressAtRandom} from './testBursts';

beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

/**
 * Unset, 0 or not a number gives 100, so the division by it below never meets zero.
 */
const BURSTS = Number(process.env.BURSTS) || 100;

test.each<[string, Conditions]>([
  ['answers after 0.05 s', {answerMs: 50}],
  ['answers after 1 s', {answerMs: 1000}],
  ['answers after 3 s', {answerMs: 3000}],
  ['answers after 5 s', {answerMs: 5000}],
  ['a tenth of the answers lost', {answerMs: 1000, lostAnswers: 0.1}],
  ['answers after 12 s', {answerMs: 12_000}],
  ['reports up to 4 s late, some twice', {answerMs: 1000, lateMs: 4000, doubled: 0.2}],
  ['no reports', {answerMs: 1000, isCutOff: true}],
])(
  '%s',
  async (name, conditions) => {
    const {after10s, underWay, after30s, afterReading, requests, notes} = await pressAtRandom(conditions, BURSTS);
    console.log(
      `two phones, ${name}: screens wrong after ${BURSTS} bursts of 6 presses (0): ${after10s} 10 s later (${underWay} more still under way), ${after30s} 30 s later,`,
      `${afterReading} after a reading; ${(requests / BURSTS).toFixed(1)} requests a burst, ${notes} rows with a failure`,
    );
  },
  600_000,
);
