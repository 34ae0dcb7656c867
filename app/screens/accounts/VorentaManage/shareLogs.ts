// The app's log goes to the object storage, and the user gets its address to pass on.

import {replaceDomainHttp} from '../../../common/meshQueries';
import {config} from '../../../configs/config';
import {settings} from '../../../configs/settings';
import {t} from '../../../configs/t';
import {files} from '../../../platform/files';
import {objectStorage} from '../../../platform/objectStorage';
import {share} from '../../../platform/share';
import type {AppBaseCfg} from '../../../store/utils';
import {flushLog, LOG, logFileFullPath} from '../../../utils/log';
import {say} from '../../../utils/say';
import {whyFailed} from '../shared/whyFailed';

const log = LOG.extend('MANAGE');
const {ossLogBucket: bucket, ossLogEndPoint: endpoint} = settings;

/** Who, at which server, and when. */
export const logObjectName = (now: Date): string => {
  const name = config.loginName.replaceAll('@', '-');
  return `${name}-${replaceDomainHttp(config.domain)}-${now.toISOString().replaceAll(':', '')}.log.txt`;
};

/** The toast gives way to what came of it. */
const LONGEST_UPLOAD_MS = 600_000;

export type StorageKeys = Pick<AppBaseCfg, 'ossAccesskeyId' | 'ossAccesskeySecret'>;

export async function shareLogs({ossAccesskeyId, ossAccesskeySecret}: StorageKeys): Promise<void> {
  const access = {endpoint, accessKeyId: ossAccesskeyId, accessKeySecret: ossAccesskeySecret};
  const name = logObjectName(new Date());
  let isUploaded = false;
  say('Uploading', {ms: LONGEST_UPLOAD_MS});
  try {
    await flushLog();
    await objectStorage.upload(access, bucket, name, logFileFullPath);
    isUploaded = true;
    say('Uploaded', {ms: 100});
    const link = `${endpoint.replace('://', `://${bucket}.`)}/${name}`;
    if ((await share.text(link, t('ShareLogsToOtherApp'))) === 'copied') say('CopiedToClipboard');
    files.remove(logFileFullPath).then(
      () => log.info('log start'),
      () => undefined,
    );
  } catch (failure) {
    log.warn('The log was not shared:', whyFailed(failure));
    say(isUploaded ? 'ShareFailed' : 'UploadFailed', {isError: true});
  }
}
