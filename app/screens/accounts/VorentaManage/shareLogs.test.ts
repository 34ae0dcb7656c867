/*
 * Checks the name under which a log is stored, and that the log file is removed only after its
 * link has been shared. Files, network and share sheet are replaced through the platform's
 * provide, and the toasts are caught to see what the user was told.
 */
import {afterEach, expect, it, vi} from 'vitest';
import {putInUse} from '../../../configs/inUse';
import {provide} from '../../../platform/backing';
import {toasts} from '../../../platform/toasts';
import {flushLog, logFileFullPath} from '../../../utils/log';
import {logObjectName, shareLogs} from './shareLogs';

/**
 * Undo functions of what a test has installed; splice(0) empties the list while they run, so none
 * is called again after a later test.
 */
const ends: (() => void)[] = [];
afterEach(() => {
  vi.restoreAllMocks();
  for (const end of ends.splice(0)) end();
});

it('names the object by login, server and time', () => {
  putInUse({loginName: 'ann@x', domain: 'http://srv:8080'});
  const now = new Date('2024-05-01T08:30:15.123Z');
  // The @ becomes a dash and the scheme goes. Colons are taken out of the time only, so the port
  // keeps its own.
  expect(logObjectName(now)).toBe('ann-x-srv:8080-2024-05-01T083015.123Z.log.txt');
});

it.each([
  ['the link is shared', 200, async () => 'shared' as const, 'Uploaded', [logFileFullPath]],
  ['the upload fails', 403, async () => 'shared' as const, 'Upload failed', []],
  ['nothing can be shared', 200, () => Promise.reject(new Error('no sheet')), 'Share failed', []],
])('when %s the log is deleted only if somebody got it', async (_, status, text, told, deleted) => {
  const removed: string[] = [];
  const shown: string[] = [];
  ends.push(
    provide({
      files: {append: async () => {}, remove: async (path) => void removed.push(path)},
      http: async () => ({status, text: async () => ''}) as never,
      share: {text},
    }),
    toasts.host({overlay: (toast) => shown.push(toast?.text1 ?? '')}),
  );
  await shareLogs({ossAccesskeyId: 'id', ossAccesskeySecret: 'secret'});
  await flushLog();
  // Only the last toast counts, since others may come before the outcome is known.
  expect([shown.at(-1), removed]).toEqual([told, deleted]);
});
