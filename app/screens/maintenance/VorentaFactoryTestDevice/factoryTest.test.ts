/*
 * Runs `agrees` over a table of device answers and server records, each row ending in the expected
 * verdict.
 */
import {expect, test} from 'vitest';
import {agrees} from './factoryTest';

/**
 * The addresses are `unknown` so that rows can hold text or nothing, as a server might send.
 */
const record = (unicastAddress: unknown, groupAddress: unknown[] = []) => ({device: {unicastAddress}, groupAddress});

// In the third row both lists have two entries and start with 1, so 2 against 3 doesn't matter. In
// the last row both addresses would count as 0 and match, so the missing one has to be refused
// beforehand.
test.each([
  ['a number as text', {UnicastAddress: 5, GroupAddress: []}, record('5'), true],
  ['another address', {UnicastAddress: 5, GroupAddress: []}, record(6), false],
  ['another second group', {UnicastAddress: 5, GroupAddress: [1, 2]}, record(5, ['1', 3]), true],
  ['another first group', {UnicastAddress: 5, GroupAddress: [1]}, record(5, [2]), false],
  ['fewer groups', {UnicastAddress: 5, GroupAddress: [1, 2]}, record(5, [1]), false],
  ['no list of groups', {UnicastAddress: 5}, record(5), false],
  ['no address, and none on record', {GroupAddress: []}, record(undefined), false],
])('a device with %s', (_, answer, onRecord, isPassed) => expect(agrees(answer, onRecord)).toBe(isPassed));
