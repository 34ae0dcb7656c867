import {files} from '../../platform/files';
import {getDate} from '../../utils/dates';
import {logFileFullPath} from '../../utils/log';

/** The log holds one day. */
export async function deleteOldLog(): Promise<void> {
  try {
    const {createdAt} = await files.stat(logFileFullPath);
    if (getDate(createdAt) !== getDate()) await files.remove(logFileFullPath);
  } catch {
    // there is none yet
  }
}
