// The object storage that holds the images.

import {t} from '../../configs/t';
import {files} from '../../platform/files';
import {objectStorage} from '../../platform/objectStorage';
import type {StorageAccess} from '../../platform/objectStorage/types';
import {random} from '../../platform/random';
import {type FirmwareListing, listFirmware} from '../../utils/firmwareListing';
import {Reason} from '../../utils/reason';

export interface FirmwareStore {
  /** its name */
  bucket: string;
  /** What it offers, or a failure: without an answer nobody knows what is new. */
  list(prefix: string): Promise<FirmwareListing>;
  /** the whole file, or a failure. `stalled`: nothing has come for a while, and it is tried once more */
  load(fullPath: string, stalled?: () => void): Promise<Uint8Array>;
}

/** `signal` ends what is being loaded. */
export const openFirmwareStore = (access: StorageAccess, bucket: string, signal?: AbortSignal): FirmwareStore => ({
  bucket,
  list: async (prefix) => listFirmware(await objectStorage.list(access, bucket, prefix)),

  async load(fullPath, stalled) {
    const path = `${files.folders.documents}/${random.uuid()}.bin`;
    try {
      await objectStorage.download(access, bucket, fullPath, path, {signal, stalled});
      const bytes = await files.readBytes(path);
      const size = await objectStorage.size(access, bucket, fullPath);
      if (!size || bytes.length !== size) throw new Reason(`${t('IncorrectDownloadedSize')}: ${bytes.length}/${size}`);
      return bytes;
    } finally {
      await files.remove(path).catch(() => undefined);
    }
  },
});
