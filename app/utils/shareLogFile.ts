import {settings} from '../configs/settings';
import {t} from '../configs/t';
import {objectStorage} from '../platform/objectStorage';
import {share} from '../platform/share';
import {LOG} from './log';
import {messageOf} from './messageOf';
import {say} from './say';

const {ossLogBucket: bucket, ossLogEndPoint: endpoint} = settings;

/** The toast gives way to what came of it. */
const LONGEST_UPLOAD_MS = 600_000;

export interface StorageKeys {
  ossAccesskeyId: string;
  ossAccesskeySecret: string;
}

/** `name`: in the object storage; `title`: of what is shared */
interface LogFile {
  name: string;
  path: string;
  title?: string;
}

/** A log goes to the object storage, and the user gets its address to pass on. Tells whether that was offered. */
export async function shareLogFile(keys: StorageKeys, {name, path, title}: LogFile): Promise<boolean> {
  const access = {endpoint, accessKeyId: keys.ossAccesskeyId, accessKeySecret: keys.ossAccesskeySecret};
  let isUploaded = false;
  say('Uploading', {ms: LONGEST_UPLOAD_MS});
  try {
    const stalled = () => say('ServerSilentTryingAgain', {ms: LONGEST_UPLOAD_MS});
    await objectStorage.upload(access, bucket, name, path, {stalled});
    isUploaded = true;
    say('Uploaded', {ms: 100});
    const link = `${endpoint.replace('://', `://${bucket}.`)}/${name}`;
    if ((await share.text(link, title ?? t('ShareLogsToOtherApp'))) === 'copied') say('CopiedToClipboard');
    return true;
  } catch (failure) {
    LOG.warn('The log was not shared:', messageOf(failure));
    say(isUploaded ? 'ShareFailed' : 'UploadFailed', {isError: true});
    return false;
  }
}
