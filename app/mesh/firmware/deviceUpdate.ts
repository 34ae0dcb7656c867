// Reads the firmware of one device over a direct link, and replaces it. A device is up to date when it says so itself,
// after it has started again.

import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import {compareVersion} from '../../utils/compareVersion';
import {LOG} from '../../utils/log';
import {isVersionCorrect} from '../../utils/validators';
import {DeviceLink, type FoundDevice, LinkClosed} from '../deviceLink/link';
import {isRefusal, type LinkMessage} from '../deviceLink/messages';
import type {LinkUse} from '../deviceLink/uses';
import {
  type ChosenImage,
  chooseImages,
  type DeviceImage,
  fileOf,
  isPowerSensitive,
  obstacleOf,
  ossBucketPrefixOf,
  readImages,
} from './images';
import {Reason} from './reason';
import {ImageRefused, refusalText, sendImage} from './sendImage';
import type {FirmwareStore} from './store';

const log = LOG.extend('OTA');

/** Devices with it or a newer one speak "V2". */
const FIRST_V2 = '0.2.9.1';
const FORBIDDEN = 'PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings';

const BETWEEN_IMAGES_MS = 3000;
/** A device may refuse an image as a whole when it has all of it. */
const VERDICT_MS = 1000;
export const RESTART_MS = 7000;

export interface UpdateStatus {
  text: string;
  /** of the image that is under way */
  percent?: number;
  /** how it ended; absent while it goes on */
  end?: 'done' | 'failed';
}

export interface DeviceUpdateState {
  /** with colons */
  mac: string;
  /** absent until it was found */
  device?: FoundDevice;
  /** It was looked for in vain. */
  isMissing: boolean;
  /** It is looked for, read or updated. */
  isBusy: boolean;
  images: readonly DeviceImage[];
  status?: UpdateStatus;
}

export interface DeviceUpdateOptions {
  mac: string;
  use: LinkUse;
  /** The user picks every image to be replaced; else all are that are not up to date. */
  isByHand(): boolean;
  /** as all devices understand it, without pauses; else each in the way that suits its version */
  isPlain?: boolean;
  /** Somebody else holds it connected. */
  held?: FoundDevice;
  store(): FirmwareStore;
  /** key of the mesh that the device is in */
  netKey(): Promise<string | undefined>;
  /** Rejects with the reason when the user may not work on the device. */
  checkPermission(): Promise<void>;
  changed(state: DeviceUpdateState): void;
}

export type DeviceUpdate = ReturnType<typeof createDeviceUpdate>;

export function createDeviceUpdate(options: DeviceUpdateOptions) {
  const {mac, store, isByHand, isPlain} = options;
  let state: DeviceUpdateState = {mac, device: options.held, isMissing: false, isBusy: false, images: []};
  let isEnciphered = false;
  let refusal: LinkMessage | undefined;
  /** the first one of a run: a device may refuse an image only when the next one is under way */
  let firstRefusal: LinkMessage | undefined;
  let isHeld = !!options.held;

  function change(changes: Partial<DeviceUpdateState>): void {
    state = {...state, ...changes};
    if (!link.isClosed) options.changed(state);
  }
  const tell = (text: string, more?: Omit<UpdateStatus, 'text'>) => change({status: {text, ...more}});

  const link = new DeviceLink({
    use: options.use,
    mac,
    changed({peripherals}) {
      const device = peripherals[0];
      // It stays in its place while it is looked for again.
      if (device) change({device});
      else if (state.device?.connected) change({device: {...state.device, connected: false}});
    },
    heard(message) {
      if (message.MsgType === 'ImageSendAck' && isRefusal(message)) {
        refusal = message;
        firstRefusal ??= message;
      }
      if (message.MsgType === 'VersionAck' && !state.isBusy) void takeVersions(message);
    },
  });

  async function find(): Promise<string> {
    change({isMissing: false, status: {text: t('Scanning')}});
    try {
      return (await link.find()).id;
    } catch (failure) {
      if (link.isClosed) throw failure;
      const isForbidden = link.state.mode === 'forbidden';
      change({isMissing: !isForbidden});
      const text = isForbidden ? FORBIDDEN : 'CanNotScanTheDevicePleaseLetTheDevicePowerOffThenOn';
      throw new Reason(t(text));
    }
  }

  /** Gives the id of the device, which is connected then. */
  async function reach(): Promise<string> {
    const isNear = isHeld || link.isAwake() || (await link.isConnected());
    isHeld = false;
    const id = state.device && isNear ? state.device.id : await find();
    await link.whileOpen(link.connect(id));
    return id;
  }

  async function takeVersions({VerInfo, TransEncryption}: LinkMessage): Promise<void> {
    isEnciphered = TransEncryption === true;
    const images = await Promise.all(
      readImages(VerInfo).map(async (image): Promise<DeviceImage> => {
        const prefix = ossBucketPrefixOf(image);
        const picked = state.images.find(({ImageType}) => ImageType === image.ImageType)?.ver2Ota;
        const listing = prefix === undefined ? undefined : await store().list(prefix);
        return {...image, ...listing, ver2Ota: picked === image.Version ? '' : picked};
      }),
    );
    change({images, status: undefined});
  }

  async function readVersions(): Promise<void> {
    const id = await reach();
    tell(t('GettingVersion'));
    await takeVersions(await link.whileOpen(link.conversation.ask(id, 'Version', {})));
  }

  async function send(chosen: ChosenImage, mayDelta: boolean): Promise<void> {
    const {image, target} = chosen;
    const {ImageType, Version} = image;
    if (mayDelta && image.DeltaOtaSupport && target === Version) throw new ImageRefused(t('DeltaOtaIgnoreSameVersion'));
    const file = fileOf(chosen, mayDelta);
    if (!file) throw new ImageRefused(t('CanNotGetVersionsFromServerPleaseCheckTheNetworkOfYourPhone'));
    const {bucket, load} = store();
    tell(`${bucket} ${t('DownloadingFwFromServer')} ${file.label}`);
    const bytes = await link.whileOpen(load(file.fullPath)).catch((failure) => {
      if (link.isClosed) throw failure;
      log.warn(`${file.fullPath} was not loaded:`, failure);
      const text = t('CanNotGetVersionsFromServerPleaseCheckTheNetworkOfYourPhone');
      throw new ImageRefused(failure instanceof Reason ? failure.message : text);
    });
    const key = isEnciphered ? await link.whileOpen(options.netKey()) : undefined;
    if (isEnciphered && key === undefined) throw new ImageRefused(t('PleaseUseThisAppAddThisDeviceFirst'));

    const id = await reach();
    const name = state.device?.name.toUpperCase() ?? '';
    const warning = isPowerSensitive(image) ? `(${t('MustNotPowerOffTheGateway')})` : '';
    refusal = undefined;
    tell(`${bucket} ${t('OtaBegin')}`, {percent: 0});
    await sendImage({
      link,
      id,
      ImageType,
      bytes,
      isDelta: file.isDelta,
      protocol: !isPlain && compareVersion(Version, FIRST_V2) >= 0 ? 'V2' : 'V1',
      key,
      isFast: name.startsWith('BLE-GATEWAY'),
      refusal: () => refusal,
      progress(percent) {
        if (percent === state.status?.percent) return;
        tell(`${bucket} ${warning}${ImageType} ${file.label}: ${percent}%`, {percent});
      },
    });
  }

  /** Sends one after the other; gives why the first one that failed did. */
  async function sendAll(chosen: readonly ChosenImage[], mayDelta: boolean): Promise<{sent: number; failure?: string}> {
    let sent = 0;
    let failure: string | undefined;
    firstRefusal = undefined;
    for (const each of chosen) {
      try {
        if (sent && !isPlain) await link.pause(BETWEEN_IMAGES_MS);
        await send(each, mayDelta);
        sent++;
      } catch (error) {
        if (link.isClosed) throw error;
        log.warn(`${mac}: ${each.image.ImageType} was not sent:`, error);
        const isRefused = error instanceof ImageRefused;
        failure ??= error instanceof Reason ? error.message : t('OtaFailedPleaseTryAgainNearTheDevice');
        if (!isRefused) break;
      }
    }
    if (sent) await link.pause(VERDICT_MS);
    await link.release();
    return {sent, failure: failure ?? (firstRefusal && refusalText(firstRefusal))};
  }

  async function updateAll(mayDelta: boolean, restarted: () => Promise<void>): Promise<void> {
    const chosen = chooseImages(state.images, isByHand());
    await link.whileOpen(options.checkPermission()).catch(({message}) => {
      throw new Reason(message);
    });
    const {sent, failure} = await sendAll(chosen, mayDelta);
    if (sent) {
      tell(t('OtaEndDeviceIsRebootingPleaseWaitASecondToGetVersionAgain'));
      await link.whileOpen(restarted());
      await find();
      // What counts is its new version, so it is asked once more.
      await readVersions().catch(readVersions);
    }
    const isNew = ({image, target}: ChosenImage) =>
      !isVersionCorrect(target) ||
      state.images.some(({ImageType, Version}) => ImageType === image.ImageType && Version === target);
    if (failure) throw new Reason(failure);
    if (!chosen.every(isNew)) throw new Error('The device shows another version.');
  }

  interface Work {
    steps(): Promise<unknown>;
    /** said when it has gone well */
    done?: TextKey;
    /** said when it has not, and the device has not told why */
    failed: TextKey;
    /** The connection stays for what comes next. */
    isKept?: boolean;
  }

  /** Gives whether the work was done; what went wrong stands in the status then. */
  async function work({steps, done, failed, isKept}: Work): Promise<boolean> {
    if (state.isBusy) return false;
    change({isBusy: true, status: undefined});
    try {
      await steps();
      change({status: done && {text: t(done), end: 'done'}});
      return true;
    } catch (failure) {
      if (failure instanceof LinkClosed) return false;
      log.warn(`${mac}:`, failure);
      tell(failure instanceof Reason ? failure.message : t(failed), {end: 'failed'});
      return false;
    } finally {
      if (!isKept) await link.release();
      change({isBusy: false});
    }
  }

  return {
    mac,
    state: () => state,
    /** Gives whether the device is there. */
    find: () => work({steps: find, failed: 'Fail'}),
    /** `isKept`: an update is likely to follow */
    readVersions: (isKept: boolean) => work({steps: readVersions, failed: 'TimeoutPleaseTryAgain', isKept}),
    pick(ImageType: string, ver2Ota: string): void {
      change({images: state.images.map((image) => (image.ImageType === ImageType ? {...image, ver2Ota} : image))});
    },
    /** `mayDelta`: images may go out that hold only what changed. `restarted`: waits until the device has started again */
    update: (mayDelta: boolean, restarted = () => link.pause(RESTART_MS)) =>
      work({
        steps: () => updateAll(mayDelta, restarted),
        done: 'OtaSuccessful',
        failed: 'OtaFailedPleaseTryAgainNearTheDevice',
      }),
    obstacle: () => obstacleOf(state.images, isByHand()),
    /** Its update was not begun. */
    refuse: (why: TextKey) => tell(t(why), {end: 'failed'}),
    release: () => link.release(),
    close: () => link.close(),
  };
}
