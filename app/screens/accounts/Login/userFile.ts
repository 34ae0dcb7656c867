// Accounts of the object storage: one file a user, named by the e-mail address.

import {settings} from '../../../configs/settings';
import {files} from '../../../platform/files';
import {objectStorage} from '../../../platform/objectStorage';
import type {LoginRecord} from '../../../store/user';
import type {AppBaseCfg} from '../../../store/utils';
import {encrypt} from '../../../utils/texts';

/** The name that a user types never becomes a path on the phone. */
const COPY = `${files.folders.documents}/login.json`;

export async function readUserFile(
  name: string,
  {ossAccesskeyId: accessKeyId, ossAccesskeySecret: accessKeySecret, ossEndPoint: endpoint}: AppBaseCfg,
): Promise<string> {
  try {
    await objectStorage.download({accessKeyId, accessKeySecret, endpoint}, settings.ossUsersBucket, name, COPY);
    return await files.readText(COPY);
  } finally {
    await files.remove(COPY).catch(() => undefined);
  }
}

/** The record to log in with, without the password; nothing when that is another. */
export function openUserFile(text: string, password: string): LoginRecord | undefined {
  const {password: stored, ...record} = JSON.parse(text);
  return stored === encrypt(password) ? record : undefined;
}
