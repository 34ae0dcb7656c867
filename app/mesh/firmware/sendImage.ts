// Hands one image to a device over a direct link.

import {t} from '../../configs/t';
import {ciphers} from '../../platform/ciphers';
import {byteArray2HexString} from '../../utils/hex';
import {LOG} from '../../utils/log';
import {Reason} from '../../utils/reason';
import type {DeviceLink} from '../deviceLink/link';
import {isRefusal, type LinkMessage} from '../deviceLink/messages';
import {frameCount, frameOf, isAnswered, type Protocol, refusalOf} from './frames';

const BREATH_MS = 10;
/** A long image asks this often at most; a device that is silent longer has gone. */
const MOST_SILENCES = 20;

/** The device takes this image not, but maybe the next one. */
export class ImageRefused extends Reason {
  name = 'ImageRefused';
}

interface ImageTransfer {
  link: DeviceLink;
  id: string;
  ImageType: string;
  bytes: Uint8Array;
  isDelta: boolean;
  protocol: Protocol;
  /** of the mesh, for a device that wants its frames enciphered */
  key?: string;
  /** It takes frames as fast as they come. */
  isFast: boolean;
  /** what the device has refused without being asked */
  refusal(): LinkMessage | undefined;
  progress(percent: number): void;
}

/** What the user can do. The device's own words are for the log. */
export function refusalText({MsgType, StatusDesc}: LinkMessage): string {
  LOG.extend('OTA').warn(`The device refuses its image: ${MsgType}, ${StatusDesc}`);
  return t('OtaFailedPleaseTryAgainNearTheDevice');
}

export async function sendImage(transfer: ImageTransfer): Promise<void> {
  const {link, id, ImageType, bytes, isDelta, protocol, key, isFast, refusal, progress} = transfer;
  const size = bytes.length;
  const MaxFrame = frameCount(size);
  const tooLong = refusalOf(size);
  if (tooLong) throw new ImageRefused(tooLong);

  const {conversation} = link;
  const MD5 = byteArray2HexString(ciphers.md5(bytes)).toLowerCase();
  const info = {ProtocolVer: protocol, ImageType, DeltaOta: isDelta, MD5, ImageSize: size, MaxFrame};
  const answer = await link.whileOpen(conversation.ask(id, 'ImageInfo', info)).catch((failure) => {
    if (link.isClosed) throw failure;
    // The next image may find the device awake.
    throw new ImageRefused(t('OtaFailedPleaseTryAgainNearTheDevice'));
  });
  if (isRefusal(answer)) throw new ImageRefused(refusalText(answer));
  // It was meant for the image before.
  const earlier = refusal();
  const stopWhenRefused = () => {
    const unasked = refusal();
    if (unasked && unasked !== earlier) throw new ImageRefused(refusalText(unasked));
  };

  let silences = 0;
  for (let frame = 0; frame < MaxFrame; frame++) {
    progress(Math.floor(((frame + 1) * 100) / MaxFrame));
    const packet = await frameOf(bytes, frame, key);
    stopWhenRefused();
    if (isAnswered(frame, size, {ImageType, protocol})) {
      const text = 'imageSend2Peripheral timeout';
      const answer = await link.whileOpen(
        conversation.askWith(id, 'ImageSendAck', packet, text).catch((failure: Error) => {
          // Newer devices may keep to themselves that all is well.
          if (protocol === 'V1' || failure.message !== text || ++silences > MOST_SILENCES) throw failure;
        }),
      );
      if (answer && isRefusal(answer)) throw new Reason(refusalText(answer));
    } else await link.whileOpen(conversation.write(id, packet, true));
    if (protocol === 'V2' && !isFast) await link.pause(BREATH_MS);
  }
  stopWhenRefused();
}
