// How a device takes firmware over a direct connection: image by image, frame by frame. When the phone has gone, it starts
// anew with what it has got.

import {ciphers} from '../../app/platform/ciphers';
import {byteArray2HexString} from '../../app/utils/hex';
import {headOf} from '../firmwareImages';
import type {Building} from './building';
import {type Device, type DeviceKind, kindOf, restart} from './device';
import type {Fields, Work} from './maintenance';

const NONCE = Uint8Array.of(9, 200, 47, 133, 18, 76, 251, 69, 15, 190, 33, 112);
/**
 * A frame for a member ends with this many bytes of CCM tag, which do not become part of the
 * image.
 */
const TAG_SIZE = 4;
/** The device says of a long image that it keeps up, whenever it has another twentieth. */
const STRETCHES = 20;

/**
 * Holds until install gives the device images of its own. The first entry of a kind is also what
 * softwareOf falls back to.
 */
const delivered: Record<DeviceKind, Record<string, string>> = {
  light: {LIGHT_PROXY: '0.2.1.0', LIGHT_BASE: '0.2.3.0'},
  lightString: {LIGHT_PROXY: '0.2.1.0'},
  sensor: {LIGHT_PROXY: '0.2.3.0', LIGHT_BASE: '0.2.3.0'},
  flexModule: {FLEX_BASE: '0.2.9.1'},
  gateway: {GW_MAIN: '0.1.5.3'},
};

/** Versions by the type of the image. */
const imagesOf = (device: Device): Record<string, string> => device.images ?? delivered[kindOf(device)];

/** Numbers of the version whose type ends so; of a device without one, those of its first image. */
export function softwareOf(device: Device, ending: string): number[] {
  const images = Object.entries(imagesOf(device));
  const [, version] = images.find(([type]) => type.endsWith(ending)) ?? images[0];
  return version.split('.').map(Number);
}

interface Incoming {
  type: string;
  size: number;
  md5: string;
  isDelta: boolean;
  bytes: number[];
  nextFrame: number;
}

/**
 * One transfer for each device: a further accepted ImageInfo replaces it and starts again at frame
 * 0.
 */
const incoming = new WeakMap<Device, Incoming>();
/** Whole images that wait for the restart. */
const waiting = new WeakMap<Device, Record<string, string>>();

const refusal = (StatusDesc: string): Fields => ({StatusCode: -1, StatusDesc});
const accepted: Fields = {StatusCode: 0, StatusDesc: 'OK'};

function begin(device: Device, {ImageType, ImageSize, MD5, DeltaOta}: Fields): Fields {
  const type = String(ImageType);
  // A device takes just the types it already has. A refusal here leaves a transfer that is under
  // way as it was.
  if (!imagesOf(device)[type]) return refusal('Unknown image');
  const [size, md5] = [Number(ImageSize), String(MD5)];
  incoming.set(device, {type, size, md5, isDelta: DeltaOta === true, bytes: [], nextFrame: 0});
  return accepted;
}

function decipher({membership}: Device, payload: Uint8Array): Uint8Array | undefined {
  if (!membership) return payload;
  // The 16 characters of the network key serve as the 16 bytes that AES-128 needs, by their
  // character codes.
  const key = Uint8Array.from(membership.netKey, (character) => character.charCodeAt(0));
  const [data, tag] = [payload.slice(0, -TAG_SIZE), payload.slice(-TAG_SIZE)];
  try {
    return ciphers.decrypt({algorithm: 'aes-128-ccm', key, iv: NONCE, authTagLength: TAG_SIZE}, data, tag);
  } catch {
    return undefined;
  }
}

function finish(device: Device, {type, md5, isDelta, bytes}: Incoming): Fields {
  // Comes before the checks, so that a refused image is gone as well and has to be announced anew.
  incoming.delete(device);
  const image = Uint8Array.from(bytes);
  const head = headOf(image);
  if (byteArray2HexString(ciphers.md5(image)).toLowerCase() !== md5) return refusal('Wrong checksum');
  // A delta must start from the version now installed, not from one that waits; a whole image must
  // name no version to start from.
  const fits = head?.type === type && (isDelta ? head.from === imagesOf(device)[type] : !head.from);
  if (!fits) return refusal('Wrong image');
  // Keeps other types that wait already, so a light can get both its images before one restart.
  waiting.set(device, {...waiting.get(device), [type]: head.version});
  return accepted;
}

function takeFrame(device: Device, {CurFrame, payload}: Fields): Fields | undefined {
  const image = incoming.get(device);
  if (!image) return undefined;
  const bytes = decipher(device, payload as Uint8Array);
  // Frames count from 0 without gaps; one that comes twice is refused, since its number has
  // passed.
  if (!bytes || CurFrame !== image.nextFrame++) return refusal('Failed');
  const before = image.bytes.length;
  image.bytes.push(...bytes);
  const now = image.bytes.length;
  if (now >= image.size) return finish(device, image);
  // With 100000 bytes a stretch is 5000: a frame that leads from 4900 to 5390 goes from stretch 0
  // to 1 and is answered, the next one to 5880 is not. LIGHT_PROXY has every frame answered.
  const stretch = (length: number) => Math.floor((length * STRETCHES) / image.size);
  return image.type === 'LIGHT_PROXY' || stretch(before) !== stretch(now) ? accepted : undefined;
}

export const firmwareWorks = {
  Version: {
    answer: (device) => ({
      VerInfo: Object.entries(imagesOf(device)).map(([ImageType, Version]) => ({
        ImageType,
        Version,
        SecureBootEnable: ImageType === 'FLEX_BASE',
        DeltaOtaSupport: ImageType === 'LIGHT_PROXY',
      })),
      TransEncryption: !!device.membership,
    }),
  },
  ImageInfo: {answer: begin},
  ImageSend: {answer: takeFrame, isQuick: true},
} satisfies Record<string, Work>;

/** The phone has gone. */
export function install(device: Device, building: Building): void {
  // Runs whenever the connection closes. A half-sent image is lost, while finished ones are merged
  // over the present versions and cause a restart.
  incoming.delete(device);
  const images = waiting.get(device);
  if (!images) return;
  waiting.delete(device);
  device.images = {...imagesOf(device), ...images};
  restart(device);
  building.touch();
}
