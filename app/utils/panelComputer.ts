import {config} from '../configs/config';
import {files} from '../platform/files';
import {packageReader} from '../platform/packageReader';
import {shell} from '../platform/shell';
import {LOG} from './log';

// On the panel computer the app has root rights. A script keeps it running, and uploaded packages upgrade it.

const log = LOG.extend('UTILS');

/** Everything put into a command line with root rights passes here, so that no text can change what the line does. */
function word(text: string | number): string {
  if (!/^[\w./-]+$/.test(String(text))) throw new Error('This text does not belong into a command line.');
  return String(text);
}

/** Gives the output, and nothing when the line cannot run. */
async function run(line: string): Promise<string> {
  try {
    return await shell.run(line);
  } catch (error) {
    log.error('A command line failed:', error);
    return '';
  }
}

const WATCHDOG = '/system/xbin/app_watchdogd.sh';
const ACTIVITY = 'MainActivity';

/** `pkg` is the package id of the app. */
export const enableAppWatchdogd = ({
  shPath = WATCHDOG,
  pkg,
  activity = ACTIVITY,
  timeoutSec = 5,
}: {
  shPath?: string;
  pkg: string;
  activity?: string;
  timeoutSec?: number;
}): Promise<string> => run(`su -c ${word(shPath)} ${word(pkg)} ${word(activity)} ${word(timeoutSec)} &`);

/** Ends with the command, whatever came of it. */
export const disableAppWatchdogd = ({shPath = WATCHDOG}: {shPath?: string} = {}): Promise<string> =>
  run(`su -c ${word(shPath)} kill`);

/** Whether the package is a version of this app, signed by its maker. The installer refuses one that is older. */
export async function isOwnPackage(path: string): Promise<boolean> {
  const [own, other] = await Promise.all([packageReader.own(), packageReader.read(path)]);
  return !!own && own.packageId === other?.packageId && own.certificate === other.certificate;
}

async function refuse(upgradeApk: string): Promise<false> {
  log.warn('This package is no version of the app and is deleted:', upgradeApk);
  await run(`su -c rm ${word(upgradeApk)}`);
  return false;
}

/** The same of an uploaded package. One that is none is deleted. */
export const checkUpgradePackage = async ({upgradeApk = config.upgradeApk} = {}): Promise<boolean> =>
  (await isOwnPackage(upgradeApk)) || refuse(upgradeApk);

/** The activity of this app that is in front, else its first one. Any app can write into the line that tells. */
async function ownComponent(packageId: string): Promise<string> {
  const focus = await run('su -c dumpsys window | grep mCurrentFocus');
  const component = /(\S+)\}/.exec(focus)?.[1] ?? '';
  return component.startsWith(`${packageId}/`) && /^[\w.]+\/[\w.]+$/.test(component)
    ? component
    : `${word(packageId)}/.${ACTIVITY}`;
}

/**
 * Installs the package over the running app, which ends with it. The lock file tells the next start that this was done.
 * When the app lives on, the answer is false: nothing was installed, package and lock are gone, the watchdog runs.
 */
export async function disableAppWatchdogdThenUpgrade({
  upgradeApk = config.upgradeApk,
  upgradeApkLock = config.upgradeApkLock,
  shPath = WATCHDOG,
} = {}): Promise<boolean> {
  // Others can write where packages arrive, so what is checked and installed is a copy that only the app can change.
  const copy = `${files.folders.cache}/${config.upgradeApkName}`;
  try {
    await files.copy(upgradeApk, copy);
    const own = await packageReader.own();
    if (!own || !(await isOwnPackage(copy))) return await refuse(upgradeApk);

    await disableAppWatchdogd({shPath});
    const component = await ownComponent(own.packageId);
    const output = await run(
      `su -c touch ${word(upgradeApkLock)}; pm install -r ${word(copy)}; am start ${word(component)}`,
    );
    if (/^Success/m.test(output)) return true;

    log.error('The upgrade was not installed:', output);
    await run(`su -c rm ${word(upgradeApkLock)} ${word(upgradeApk)}`);
    await enableAppWatchdogd({shPath, pkg: own.packageId});
  } catch (error) {
    log.error('The upgrade could not begin:', error);
  } finally {
    await files.remove(copy).catch(() => {});
  }
  return false;
}

export async function relaunchApp(): Promise<void> {
  const own = await packageReader.own();
  if (!own) return;
  const component = await ownComponent(own.packageId);
  await run(`su -c am force-stop ${word(own.packageId)}; am start ${component}`);
}
