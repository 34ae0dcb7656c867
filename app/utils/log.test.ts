import 'fake-indexeddb/auto';
import {afterEach, expect, test, vi} from 'vitest';
import {files} from '../platform/files';
import {flushLog, LOG, logFileFullPath} from './log';

afterEach(() => void vi.useRealTimers());

test('the log holds one day, also where the app goes on overnight', async () => {
  vi.useFakeTimers({toFake: ['Date']});
  const write = async (time: string, text: string) => {
    vi.setSystemTime(new Date(time));
    LOG.info(text);
    await flushLog();
  };
  const read = async () => (await files.readText(logFileFullPath)).match(/\w+$/gm);
  vi.setSystemTime(new Date('2026-03-04T23:00'));
  await files.write(logFileFullPath, 'earlier start\n');
  await write('2026-03-04T23:50', 'evening');
  expect(await read()).toEqual(['start', 'evening']);
  await write('2026-03-05T00:10', 'night');
  await write('2026-03-05T08:00', 'morning');
  expect(await read()).toEqual(['night', 'morning']);
});
