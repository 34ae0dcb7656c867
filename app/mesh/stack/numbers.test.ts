/*
 * Checks that no pair of number and index is handed out twice, by driving `createNumbers` with
 * beacons, hand-overs and tried numbers. The cases start from `open`, which sets the counter
 * through `take` as for another network and address, and keeps the last report for comparison.
 */
import {expect, test} from 'vitest';
import {createNumbers} from './numbers';

const SAME = {isSameNetwork: true, isSameSource: true};
const OTHER = {isSameNetwork: false, isSameSource: false};
const beacon = (ivIndex: number, isIvUpdate = false, isKeyRefresh = false) => ({ivIndex, isIvUpdate, isKeyRefresh});

/**
 * The `report` given back hides the method of that name: it reads what was told last, zeros until
 * then.
 */
function open(seq: number, ivIndex: number) {
  let report = {provisionerSno: 0, provisionerIvIndex: 0};
  const numbers = createNumbers((told) => {
    report = told;
  });
  numbers.take(seq, ivIndex, OTHER);
  return {...numbers, report: () => report};
}

test.each([
  ['an update begins and ends', [beacon(6, true), beacon(6)], [5, 6]],
  ['a node is late with an update that has ended', [beacon(6, true), beacon(6), beacon(6, true)], [5, 6, 6]],
  ['a node tells an older index', [beacon(7), beacon(6), beacon(6, true)], [7, 7, 7]],
  ['a beacon is made up', [beacon(5 + 43)], [5]],
  ['the phone was away for long', [beacon(5 + 42)], [47]],
])('%s: the index used for sending never returns', (_, beacons, expected) => {
  const {rise, next} = open(100, 5);
  const used = beacons.map((told) => {
    rise(told);
    // During an update this is one below the beacon's index: 6 gives 5. From 5, a beacon of 47 is
    // followed, 48 is not.
    return next().ivIndex;
  });
  expect(used).toEqual(expected);
});

test('hand-overs of the same mesh cost no numbers, and none is used before it was reported', () => {
  const {next, take, report} = open(1000, 5);
  for (let n = 1; n <= 2000; n++) {
    expect(next().seq).toBe(1000 + n);
    expect(report().provisionerSno).toBeGreaterThanOrEqual(1000 + n);
    // 1001 reports 1129, and 1098 is the next to report. A number handed back is not above the
    // reported one, so `seq` stays.
    take(report().provisionerSno, 5, SAME);
  }
  // Somebody knows better, as when the phone was given another number by hand.
  take(50_000, 5, SAME);
  expect(next().seq).toBe(50_001);
});

test('numbers begin anew with the next index only, and an old record does not bring them back', () => {
  const {next, rise, take, report} = open(0xfffffe, 5);
  next();
  expect(next).toThrow('used up');
  // Sending goes on with 5 until the update ends, so no numbers are freed yet.
  rise(beacon(6, true));
  expect(next).toThrow('used up');
  rise(beacon(6));
  expect(next()).toEqual({seq: 1, ivIndex: 6});
  take(0xffffff, 5, SAME);
  expect(next()).toEqual({seq: 2, ivIndex: 6});
  expect(report().provisionerIvIndex).toBe(6);
});

test('a number that was tried is spent with its answer only, and never used again', () => {
  const {next, ahead, goOnAbove} = open(0, 5);
  const tried = [ahead(4), ahead(4), ahead(4096)].map((number) => number?.seq);
  expect(tried).toEqual([4, 5, 4096]);
  expect([1, 2, 3, 4].map(() => next().seq)).toEqual([1, 2, 3, 6]);
  goOnAbove(4096);
  expect(next().seq).toBe(4097);
});

test('no node brings the phone near its last number', () => {
  const {next, ahead, goOnAbove} = open(0, 5);
  // The first step reaches 2 ** 22. A second would land on 2 ** 23, so `ahead` must refuse it.
  for (let number = ahead(2 ** 22); number; number = ahead(2 ** 22)) goOnAbove(number.seq);
  expect(next().seq).toBeLessThan(2 ** 23);
});

test('a joining device is told what is under way', () => {
  const {rise, iv} = open(0, 5);
  rise(beacon(5, false, true));
  // The key refresh flag is taken over even where the index stays.
  expect(iv()).toEqual({ivIndex: 5, flags: 1});
  rise(beacon(6, true, true));
  expect(iv()).toEqual({ivIndex: 6, flags: 3});
});
