// The app's log goes to the object storage, and the user gets its address to pass on.

import {replaceDomainHttp} from '../../../common/meshQueries';
import {config} from '../../../configs/config';
import {files} from '../../../platform/files';
import {flushLog, LOG, logFileFullPath} from '../../../utils/log';
import {type StorageKeys, shareLogFile} from '../../../utils/shareLogFile';

/** Who, at which server, and when. */
export const logObjectName = (now: Date): string => {
  const name = config.loginName.replaceAll('@', '-');
  return `${name}-${replaceDomainHttp(config.domain)}-${now.toISOString().replaceAll(':', '')}.log.txt`;
};

export async function shareLogs(keys: StorageKeys): Promise<void> {
  await flushLog();
  if (!(await shareLogFile(keys, {name: logObjectName(new Date()), path: logFileFullPath}))) return;
  files.remove(logFileFullPath).then(
    () => LOG.extend('MANAGE').info('log start'),
    () => undefined,
  );
}
