// Steps for the one model of panel computer that the app also runs on, with root rights.

import {config} from '../../configs/config';
import {files} from '../../platform/files';
import {shell} from '../../platform/shell';
import {LOG} from '../../utils/log';
import {checkUpgradePackage, disableAppWatchdogdThenUpgrade} from '../../utils/panelComputer';
import {sleepMs} from '../../utils/timing';

const log = LOG.extend('UTILS');

/** Nothing waits for these commands, and the app runs without them too. */
const inBackground = (work: Promise<unknown>) => void work.catch((error) => log.warn('A command line failed:', error));

async function enableAdbTcp(port: number) {
  if ((await shell.run('getprop service.adb.tcp.port')).includes(String(port))) return;
  await shell.run(`su -c setprop service.adb.tcp.port ${port}; su -c stop adbd; su -c start adbd`);
}

/** ms that the system gets to start its own watchdog */
const WATCHDOG_WAIT_MS = 10_000;

async function enableWatchdogd() {
  if ((await shell.run('su -c ps | grep watchdog')).trim()) return;
  await sleepMs(WATCHDOG_WAIT_MS);
  const line = 'su -c /sbin/watchdogd 10 20 &';
  log.warn(line);
  await shell.run(line);
}

export function enableServices() {
  if (config.adbTcpPort) inBackground(enableAdbTcp(config.adbTcpPort));
  inBackground(enableWatchdogd());
}

/** Whether the app goes on: a package that was uploaded and is installed now ends it. */
export async function finishUpgrade(): Promise<boolean> {
  const {upgradeApk, upgradeApkLock, underclocking} = config;
  if (await files.exists(upgradeApkLock)) {
    inBackground(shell.run(`su -c rm ${upgradeApkLock} ${upgradeApk}`));
  } else if ((await files.exists(upgradeApk)) && (await checkUpgradePackage())) {
    if (await disableAppWatchdogdThenUpgrade({shPath: config.appWatchdogdPath})) return false;
  }
  if (underclocking) {
    inBackground(shell.run('su -c echo interactive > /sys/devices/system/cpu/cpu0/cpufreq/scaling_governor'));
  }
  return true;
}
