// Hands one image after the other to a device, each loaded from the store when its turn comes.

import {t} from '../../configs/t';
import {compareVersion} from '../../utils/compareVersion';
import {LOG} from '../../utils/log';
import {Reason} from '../../utils/reason';
import {isRefusal, type LinkMessage} from '../deviceLink/messages';
import {type ChosenImage, fileOf, type ImageFile, isPowerSensitive} from './images';
import {ImageRefused, refusalText, sendImage} from './sendImage';
import type {UpdateContext} from './updateContext';

const log = LOG.extend('OTA');

/** Devices with it or a newer one speak "V2". */
const FIRST_V2 = '0.2.9.1';
const BETWEEN_IMAGES_MS = 3000;
/** A device may refuse an image as a whole when it has all of it. */
const VERDICT_MS = 1000;

interface Device {
  reach(): Promise<string>;
  isEnciphered(): boolean;
}

export function createSending({options, link, state, tell}: UpdateContext, {reach, isEnciphered}: Device) {
  const {mac, store, isPlain} = options;
  let refusal: LinkMessage | undefined;
  /** the first one of a run: a device may refuse an image only when the next one is under way */
  let firstRefusal: LinkMessage | undefined;

  async function download({fullPath, label}: ImageFile): Promise<Uint8Array> {
    const {bucket, load} = store();
    tell(`${bucket} ${t('DownloadingFwFromServer')} ${label}`);
    return link.whileOpen(load(fullPath, () => tell(t('ServerSilentTryingAgain')))).catch((failure) => {
      if (link.isClosed) throw failure;
      log.warn(`${fullPath} was not loaded:`, failure);
      const text = t('CanNotGetVersionsFromServerPleaseCheckTheNetworkOfYourPhone');
      throw new ImageRefused(failure instanceof Reason ? failure.message : text);
    });
  }

  async function send(chosen: ChosenImage, mayDelta: boolean): Promise<void> {
    const {image, target} = chosen;
    const {ImageType, Version} = image;
    if (mayDelta && image.DeltaOtaSupport && target === Version) throw new ImageRefused(t('DeltaOtaIgnoreSameVersion'));
    const file = fileOf(chosen, mayDelta);
    if (!file) throw new ImageRefused(t('CanNotGetVersionsFromServerPleaseCheckTheNetworkOfYourPhone'));
    const bytes = await download(file);
    const key = isEnciphered() ? await link.whileOpen(options.netKey()) : undefined;
    if (isEnciphered() && key === undefined) throw new ImageRefused(t('PleaseUseThisAppAddThisDeviceFirst'));

    const id = await reach();
    const {bucket} = store();
    const name = state().device?.name.toUpperCase() ?? '';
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
        if (percent === state().status?.percent) return;
        tell(`${bucket} ${warning}${ImageType} ${file.label}: ${percent}%`, {percent});
      },
    });
  }

  return {
    /** The device may refuse an image at any time. */
    hear(message: LinkMessage): void {
      if (message.MsgType !== 'ImageSendAck' || !isRefusal(message)) return;
      refusal = message;
      firstRefusal ??= message;
    },

    /** Gives how many went out, and why the first one that failed did. `over`: nothing more will be sent */
    async sendAll(
      chosen: readonly ChosenImage[],
      mayDelta: boolean,
      over?: () => void,
    ): Promise<{sent: number; failure?: string}> {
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
          failure ??= error instanceof Reason ? error.message : t('OtaFailedPleaseTryAgainNearTheDevice');
          if (!(error instanceof ImageRefused)) break;
        }
      }
      over?.();
      if (sent) await link.pause(VERDICT_MS);
      await link.release();
      return {sent, failure: failure ?? (firstRefusal && refusalText(firstRefusal))};
    },
  };
}
