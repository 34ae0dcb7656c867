import {useEffect} from 'react';
import {config} from '../../configs/config';
import {fileServer} from '../../platform/fileServer';
import {LOG} from '../../utils/log';

const DEFAULT_PORT = 8080;
const RESERVED_PORT = 80;

/** Anyone in the network may send a file, so only an upgrade package is taken, and only where packages belong. */
export const acceptUpload = (folder: string, name: string): string | undefined =>
  folder === config.upgradeApkFolder && name === config.upgradeApkName ? config.upgradeApk : undefined;

export async function startFileServer({port = DEFAULT_PORT}: {port?: number} = {}): Promise<void> {
  const isReserved = port === RESERVED_PORT;
  if (isReserved) {
    LOG.warn('Invalid server port specified. Port 80 is reserved. Using default 8080 now');
  }
  fileServer.setVersion(`${config.package.name}/${config.package.version}`);
  await fileServer.clearParts(config.upgradeApk).catch((error) => LOG.warn('Parts of uploads were left:', error));
  await fileServer.start(isReserved ? DEFAULT_PORT : port, acceptUpload);
}

/** Receives upgrade packages for as long as it is mounted. It belongs on the panel computer alone, and shows nothing. */
export const HttpServer = () => {
  useEffect(() => {
    startFileServer().catch((error) => LOG.warn('The file server does not run:', error));
    return fileServer.stop;
  }, []);
  return null;
};
