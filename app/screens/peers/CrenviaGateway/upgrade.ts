// Brings a new version of the app onto a gateway: the package goes to its file server, and then it is told to install it.

import {directIpOf} from '../../../cloud/peers/connected';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {reasonText} from '../../../mesh/driverFailure';
import {http} from '../../../platform/http';
import {packageReader} from '../../../platform/packageReader';
import {pickers} from '../../../platform/pickers';
import {LOG} from '../../../utils/log';
import {isOwnPackage} from '../../../utils/panelComputer';

const PACKAGE_TYPE = 'application/vnd.android.package-archive';
const FILE_SERVER = 8080;
/** ms without progress, or without an answer at the end */
const PATIENCE = 30_000;

/** Why nothing is uploaded; the words are for the user. Where packages cannot be read, the gateway alone looks into them. */
async function obstacleOf(path: string): Promise<TextKey | undefined> {
  if (!packageReader.available) return undefined;
  if (!(await packageReader.read(path))) return 'NotAnApk';
  return (await isOwnPackage(path)) ? undefined : 'NotOurApk';
}

async function upload(path: string, ip: string, progress: (percent: number) => void): Promise<boolean> {
  const controller = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const waitOn = () => {
    clearTimeout(timer);
    timer = setTimeout(() => controller.abort(), PATIENCE);
  };
  waitOn();
  try {
    const answer = await http(`http://${ip}:${FILE_SERVER}/api/uploadtodir`, {
      method: 'POST',
      signal: controller.signal,
      form: [
        {name: 'path', value: config.upgradeApkFolder},
        {name: 'uploadfile', path, fileName: config.upgradeApkName, type: 'a/b'},
      ],
      onUploadProgress(sent, total) {
        waitOn();
        progress(Math.trunc((100 * sent) / total));
      },
    });
    return (await answer.text()).trim() === 'Suss';
  } catch (failure) {
    LOG.extend('PEERS').warn('The package was not uploaded:', failure);
    return false;
  } finally {
    clearTimeout(timer);
  }
}

/** Gives true when the gateway has the whole package. */
export async function sendPackage(peer: string, tell: (text: string) => void): Promise<boolean> {
  const picked = await pickers.document(PACKAGE_TYPE).catch((failure) => tell(reasonText(failure)));
  if (!picked) return false;
  const obstacle = await obstacleOf(picked.path);
  const ip = directIpOf(peer);
  if (obstacle || !ip) {
    tell(t(obstacle ?? 'PeerOffline'));
    return false;
  }
  const isThere = await upload(picked.path, ip, (percent) => percent < 100 && tell(`${t('Uploading')} ${percent}%`));
  if (!isThere) tell(t('UploadFailed'));
  return isThere;
}
