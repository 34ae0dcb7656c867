import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {provide} from '../platform/backing';
import type {PackageFacts} from '../platform/packageReader/types';
import {checkUpgradePackage, disableAppWatchdogdThenUpgrade, enableAppWatchdogd, relaunchApp} from './panelComputer';

const own: PackageFacts = {packageId: 'org.sample', certificate: 'aa'};
const PACKAGE = '/sdcard/FileServerUpload/upgrade.apk';
const COPY = '/cache/upgrade.apk';

let lines: string[];
let uploaded: PackageFacts | undefined;
let focus: string;
let installed: string;
let takeBack: () => void;

beforeEach(() => {
  lines = [];
  uploaded = own;
  focus = '  mCurrentFocus=Window{4a1 u0 org.sample/org.sample.MainActivity}\n';
  installed = 'Success\n';
  takeBack = provide({
    shell: {
      available: true,
      async run(line) {
        lines.push(line);
        if (line.includes('mCurrentFocus')) return focus;
        return line.includes('pm install') ? installed : '';
      },
    },
    packageReader: {available: true, own: async () => own, read: async () => uploaded},
    files: {copy: vi.fn(async () => {}), remove: async () => {}, append: async () => {}},
  });
});
afterEach(() => takeBack());

const install = (component: string) => `su -c touch ${PACKAGE}.lock; pm install -r ${COPY}; am start ${component}`;

it('stops the watchdog, marks, installs a copy and starts the app', async () => {
  expect(await disableAppWatchdogdThenUpgrade()).toBe(true);
  expect(lines).toEqual([
    'su -c /system/xbin/app_watchdogd.sh kill',
    'su -c dumpsys window | grep mCurrentFocus',
    install('org.sample/org.sample.MainActivity'),
  ]);
});

it.each([
  ['of another app', 'Window{4a1 u0 org.other/org.other.Main}'],
  ['that hides a command', 'Window{4a1 u0 org.sample/a;reboot}'],
  ['that is missing', ''],
])('starts its own first activity for a focus %s', async (_, text) => {
  focus = text;
  await disableAppWatchdogdThenUpgrade();
  expect(lines[2]).toBe(install('org.sample/.MainActivity'));
});

it('cleans up and goes on when the package does not install', async () => {
  installed = 'Failure [INSTALL_FAILED_VERSION_DOWNGRADE]';
  expect(await disableAppWatchdogdThenUpgrade({shPath: '/w.sh'})).toBe(false);
  expect(lines.slice(3)).toEqual([`su -c rm ${PACKAGE}.lock ${PACKAGE}`, 'su -c /w.sh org.sample MainActivity 5 &']);
});

it.each([
  ['another package', {...own, packageId: 'org.other'}],
  ['another signature', {...own, certificate: 'bb'}],
  ['no package', undefined],
])('deletes %s and leaves the watchdog alone', async (_, facts) => {
  uploaded = facts;
  expect(await checkUpgradePackage()).toBe(false);
  expect(await disableAppWatchdogdThenUpgrade()).toBe(false);
  expect(lines).toEqual([`su -c rm ${PACKAGE}`, `su -c rm ${PACKAGE}`]);
});

it('restarts only itself', async () => {
  await relaunchApp();
  expect(lines[1]).toBe('su -c am force-stop org.sample; am start org.sample/org.sample.MainActivity');
});

it('puts nothing into a command line that could change it', () => {
  expect(() => enableAppWatchdogd({pkg: 'org.sample; reboot'})).toThrow();
  expect(lines).toEqual([]);
});
