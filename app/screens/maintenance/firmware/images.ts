// Where the images of firmware come from.

import {VorentaController} from '../../../cloud/vorenta';
import {settings} from '../../../configs/settings';
import {type FirmwareStore, openFirmwareStore} from '../../../mesh/firmware/store';
import type {RootState} from '../../../store/rootReducer';

export function createImages(getState: () => RootState) {
  /** by path; the next device of the same kind needs no internet */
  const loaded = new Map<string, Promise<Uint8Array>>();
  /** Nobody waits for images any more. */
  const closing = new AbortController();

  return {
    /** the store that belongs to the server in use */
    store(): FirmwareStore {
      const {utils, localPersistence} = getState();
      const {ossEndPoint, ossAccesskeyId, ossAccesskeySecret} = utils.appBaseCfg;
      const {ossEndPointUrl, ossBucketName} = VorentaController.getOssStuffToMatchServerAddress({
        serverUrl: localPersistence.serverAddr,
      });
      const opened = openFirmwareStore(
        {endpoint: ossEndPointUrl ?? ossEndPoint, accessKeyId: ossAccesskeyId, accessKeySecret: ossAccesskeySecret},
        ossBucketName ?? settings.ossOtaBucket,
        closing.signal,
      );
      return {
        ...opened,
        load(path, stalled) {
          const image = loaded.get(path) ?? opened.load(path, stalled);
          loaded.set(path, image);
          image.catch(() => loaded.delete(path));
          return image;
        },
      };
    },
    close: () => closing.abort(),
  };
}
