// The operations of the phone's module for app packages, under their own names. The app itself needs no more than the door
// `packageReader` offers.

import {alerts} from '../platform/alerts';
import {packageReader} from '../platform/packageReader';
import {permissions} from '../platform/permissions';

/** Those that read or write package files ask for the storage first. */
const needsStorage = {
  getAPKInformation: true,
  getAPKMetaDataByKey: true,
  getAppInformation: false,
  getAppMetaDataByKey: false,
  getInstalledAppInfo: false,
  installApk: true,
  isAppInstalled: false,
  isAppsInstalled: false,
  isExpChannel: false,
  isExpChannels: false,
  openApk: false,
  uninstallApk: false,
} as const;

type Name = keyof typeof needsStorage;

function refuse(text: string): never {
  alerts.alert(text);
  throw new Error('auth fail');
}

const operation =
  (name: Name) =>
  async (...args: unknown[]): Promise<unknown> => {
    if (needsStorage[name]) {
      const isGranted = await permissions.request('writeStorage').catch(() => refuse('获取授权失败'));
      if (!isGranted) refuse('授权被拒绝');
    }
    const work = packageReader.operations[name];
    if (!work) throw new Error(`This phone has no ${name}.`);
    return work(...args);
  };

export const apkInfo = Object.fromEntries(
  (Object.keys(needsStorage) as Name[]).map((name) => [name, operation(name)]),
) as Record<Name, ReturnType<typeof operation>>;
