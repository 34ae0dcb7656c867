/*
 * Checks which command lines the start of the app runs on a phone and on the panel computer, and
 * whether the app goes on. A test first sets outputs and there, then calls on() to put the fake
 * platform in place, and then startApp(); the fake shell collects the commands in lines. Time is
 * fake, because the watchdog step waits 10 s.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {config, PANEL_COMPUTER} from '../../configs/config';
import {buildWith} from '../../configs/testBuild';
import {provide} from '../../platform/backing';
import {startApp} from './startApp';

const {upgradeApk, upgradeApkLock} = config;
const own = {packageId: 'org.sample', certificate: 'aa'};

let lines: string[];
let outputs: Record<string, string>;
let there: string[];
let takeBack: () => void;

/**
 * Every test has to call this, as afterEach takes back what it provided. The key-value store is
 * empty, so the start finds no older data, address or language.
 */
function on(name: string, more: Parameters<typeof buildWith>[0] = {}) {
  const facts = {name, apiLevel: 30, localeTag: '', statusBarHeight: 24, hasNotch: false, appVersion: '1'};
  const back = provide({
    device: {facts},
    shell: {
      available: true,
      async run(line) {
        lines.push(line);
        // The first key that is part of the line decides: "getprop service" answers "getprop
        // service.adb.tcp.port". A line without a match prints nothing.
        return Object.entries(outputs).find(([part]) => line.includes(part))?.[1] ?? '';
      },
    },
    packageReader: {available: true, own: async () => own, read: async () => own},
    files: {
      exists: async (path) => there.includes(path),
      copy: async () => {},
      remove: async () => {},
      append: async () => {},
      stat: async () => Promise.reject(new Error('none')),
    },
    keyValueStore: {getItem: async () => null, getAllKeys: async () => []},
  });
  buildWith(more);
  takeBack = back;
}

beforeEach(() => {
  vi.useFakeTimers();
  lines = [];
  outputs = {};
  there = [];
});
afterEach(() => {
  takeBack();
  vi.useRealTimers();
});

it('runs no command line on a phone', async () => {
  // Files, port and underclocking would each give a reason for a command, so only the kind of
  // device holds them back. The 20 s go past the watchdog's wait, to catch a late command too.
  there = [upgradeApk, upgradeApkLock];
  on('Phone', {adbTcpPort: 5000, underclocking: true});
  expect(await startApp()).toBe(true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(lines).toEqual([]);
});

describe('on the panel computer', () => {
  it('switches on the watchdog, and network debugging on the port that is set', async () => {
    // 5555 does not contain 5000, so the port is set and adbd restarted.
    outputs = {'getprop service': '5555\n'};
    on(PANEL_COMPUTER, {adbTcpPort: 5000});
    expect(await startApp()).toBe(true);
    await vi.advanceTimersByTimeAsync(9_999);
    // Both services start in the background, so their order is left open by sorting. The sort is
    // in place, and the line added one millisecond later still comes last.
    expect(lines.sort()).toEqual([
      'getprop service.adb.tcp.port',
      'su -c ps | grep watchdog',
      'su -c setprop service.adb.tcp.port 5000; su -c stop adbd; su -c start adbd',
    ]);
    await vi.advanceTimersByTimeAsync(1);
    expect(lines.at(-1)).toBe('su -c /sbin/watchdogd 10 20 &');
  });

  it('leaves alone what runs already or has no port', async () => {
    outputs = {'grep watchdog': 'root 12 watchdogd'};
    on(PANEL_COMPUTER);
    await startApp();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(lines).toEqual(['su -c ps | grep watchdog']);
  });

  it('cleans up after an upgrade', async () => {
    there = [upgradeApk, upgradeApkLock];
    on(PANEL_COMPUTER, {underclocking: true});
    expect(await startApp()).toBe(true);
    // Only the first two, since the services add their own lines after the upgrade step.
    expect(lines.slice(0, 2)).toEqual([
      `su -c rm ${upgradeApkLock} ${upgradeApk}`,
      'su -c echo interactive > /sys/devices/system/cpu/cpu0/cpufreq/scaling_governor',
    ]);
  });

  it.each([
    ['gives way to a new version', 'Success', false],
    ['goes on when the new version does not install', 'Failure', true],
  ])('%s', async (_, output, goesOn) => {
    // Without the lock file the package counts as not yet installed, so the start tries to install
    // it.
    there = [upgradeApk];
    outputs = {'pm install': output};
    on(PANEL_COMPUTER);
    expect(await startApp()).toBe(goesOn);
  });
});
