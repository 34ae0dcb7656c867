import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {createScans, type Scan} from './scans';
import type {Peripheral, ScanOptions} from './types';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const lamp: Peripheral = {id: 'A4:C1:38:00:10:01', name: 'BLE-LIGHT-001001', rssi: -50};

function openPhone() {
  const calls: string[] = [];
  let heard: Scan | undefined;
  const scans = createScans({
    start(scan) {
      calls.push(`start ${scan.serviceUuids ?? 'all'}`);
      heard = scan;
    },
    stop: () => void calls.push('stop'),
  });
  const scan = (options: ScanOptions = {}) => {
    const heard = {found: vi.fn(), failed: vi.fn()};
    scans.start({...options, ...heard});
    return heard;
  };
  return {
    calls,
    scans,
    scan,
    hear: () => heard?.found(lamp),
    fail: () => heard?.failed(new Error('Bluetooth is off.')),
  };
}

test('a second page takes over the running scan, and the first hears nothing more', () => {
  const {calls, scans, scan, hear} = openPhone();
  const first = scan();
  const second = scan({allowDuplicates: true});
  hear();
  hear();
  scans.stop();
  expect([first.found, second.found].map(({mock}) => mock.calls.length)).toEqual([0, 2]);
  expect(calls).toEqual(['start all', 'stop']);
});

test('twenty hasty scans of all pages begin as far apart as phones want it, and none after its end', () => {
  const {calls, scans, scan} = openPhone();
  const starts: number[] = [];
  for (let n = 0; n < 20; n++) {
    scan({serviceUuids: [String(n % 2)], began: () => starts.push(Date.now())});
    vi.advanceTimersByTime(n % 3 ? 500 : 4000);
    if (n % 4 === 0) scans.stop();
  }
  vi.advanceTimersByTime(60_000);
  expect(starts.length).toBeGreaterThan(2);
  for (const [i, start] of starts.entries()) expect(start - (starts[i - 5] ?? 0)).toBeGreaterThan(30_000);
  scans.stop();
  expect(calls.filter((call) => call === 'stop')).toHaveLength(starts.length);
  expect(vi.getTimerCount()).toBe(0);
});

test('a scan that fails tells its page alone, which may begin again', () => {
  const {calls, scan, fail} = openPhone();
  const {failed} = scan();
  fail();
  fail();
  expect(failed).toHaveBeenCalledTimes(1);
  const began = vi.fn();
  scan({began});
  vi.advanceTimersByTime(6100);
  expect(began).toHaveBeenCalled();
  expect(calls).toEqual(['start all', 'stop', 'start all']);
});
