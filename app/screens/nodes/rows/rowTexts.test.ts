/*
 * Pins down two texts of a row: the version with the state of its update, and the marks behind the
 * name.
 */
import {expect, test} from 'vitest';
import type {NodeUpdate} from '../list/context';
import type {ListedNode} from '../list/types';
import {marksText, versionTexts} from './rowTexts';

/**
 * Any state but 'idle' lets progress be shown. The two percentages differ, so the text tells which
 * of them was taken.
 */
const updates = {fileVersion: '61', otaSndState: 'meshOta', otaRcvMasterProgress: 40, otaRcvSlaveProgress: 0} as const;

// An update that is under way takes the 40; an empty one falls through to the tick and takes the
// 0.
test.each<[string, NodeUpdate | undefined, boolean, string]>([
  ['gets its image', {isUnderWay: true}, true, '60->61 40%'],
  ['has its turn later', {}, true, '60->61 0%'],
  ['is not ticked', undefined, false, '60->61'],
  ['was updated before', {status: 'success', version: '60'}, false, '60->61 success'],
])('while one light string is updated, one that %s says so', (_, update, isTicked, text) => {
  const situation = {isLink: false, isTicked, update, isUpdatable: () => true};
  const entry = {meshAddress: 4, version: '60'};
  expect(
    versionTexts(entry, updates, situation)
      .map((part) => part.text)
      .join(''),
  ).toBe(text);
});

// A name equal to the MAC gets no second copy of it.
test.each([
  ['Light String', 'Light String A4:C1:38:00:50:01'],
  ['A4:C1:38:00:50:01', 'A4:C1:38:00:50:01'],
])('a light string in reach that is called %s shows its MAC once', (n, text) => {
  const node = {n, m: 'A4:C1:38:00:50:01', t: 0xfa01} as ListedNode;
  expect(n + marksText(node, {}, {debugFwPrint: false})).toBe(text);
});
