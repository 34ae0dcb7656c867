/*
 * Plays a failed link and then a good one against a fake radio, to see when `createScans` halts
 * the shared scan and begins it again.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {createScans, type ScanReports} from './scans';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('after a link that failed while the phone listened it is quiet for the next one, and then listens again', async () => {
  let reports: ScanReports | undefined;
  const {scan, connecting} = createScans({
    start(_, heard) {
      reports = heard;
      heard.began();
    },
    stop() {
      reports = undefined;
    },
  });
  const found = vi.fn();
  // Reaches the listener only while the radio runs, as `stop` clears `reports`.
  const show = () => reports?.found({id: 'L', name: 'Lamp', rssi: -50});
  scan({found, failed: () => undefined});
  show();
  // The lamp was heard just before, so this failure makes the next link quiet.
  await expect(connecting('L', () => Promise.reject(new Error('133')))).rejects.toThrow('133');
  expect(reports).toBeDefined();
  await connecting('L', async () => expect(reports).toBeUndefined());
  show();
  expect(found).toHaveBeenCalledTimes(2);
});
