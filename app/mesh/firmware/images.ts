// The firmware images that a device runs, and which of them can be replaced by what.

import type {TextKey} from '../../i18n';
import {compareVersion} from '../../utils/compareVersion';
import type {FirmwareListing} from '../../utils/firmwareListing';
import {isVersionCorrect} from '../../utils/validators';

/** As the device reports it; the rest is the phone's. Without a listing nobody knows whether there is a newer one. */
export interface DeviceImage extends Partial<FirmwareListing> {
  ImageType: string;
  Version: string;
  /** It runs signed images only. */
  SecureBootEnable: boolean;
  /** It takes images that hold only what changed. */
  DeltaOtaSupport: boolean;
  /** what the user has picked; "" for: leave it */
  ver2Ota?: string;
  /** The store was asked for a listing, and has not answered. */
  hasNoAnswer?: boolean;
}

/** The bootloader and whatever else the other images stand on. */
const isBase = ({ImageType}: DeviceImage) => ImageType.endsWith('_BASE');

const NEW_LAYOUT = '0.2.0.0';
const POWER_SENSITIVE = /^0\.1\.5\.[0-7]$/;

export function readImages(reported: unknown): DeviceImage[] {
  const entries: unknown[] = Array.isArray(reported) ? reported : [];
  return entries.flatMap((entry) => {
    const {ImageType, Version, SecureBootEnable, DeltaOtaSupport} = (entry ?? {}) as Partial<DeviceImage>;
    if (typeof ImageType !== 'string' || typeof Version !== 'string') return [];
    return {ImageType, Version, SecureBootEnable: !!SecureBootEnable, DeltaOtaSupport: !!DeltaOtaSupport};
  });
}

/** Where the images for this one lie in the store; nothing for one that cannot be replaced. */
export function ossBucketPrefixOf({ImageType, Version, SecureBootEnable}: DeviceImage): string | undefined {
  if (ImageType === 'LIGHT_PROXY') return 'bld/';
  if (!isVersionCorrect(Version)) return undefined;
  if (compareVersion(Version, NEW_LAYOUT) < 0) return `xelv/${ImageType}/`;
  return `xelv_ota/${SecureBootEnable ? 'sign' : 'unsign'}/${ImageType}/`;
}

export const isNeedOta = ({latestVersion, Version}: DeviceImage): boolean =>
  !!latestVersion && compareVersion(latestVersion, Version) > 0;

export const isLatest = (image: DeviceImage): boolean => !!image.versions && !isNeedOta(image);

/** Without power these gateways would not start again. */
export const isPowerSensitive = ({ImageType, Version}: DeviceImage) =>
  ImageType.startsWith('GW_') && POWER_SENSITIVE.test(Version);

export interface ChosenImage {
  image: DeviceImage;
  target: string;
}

/** What is to be sent, in this order: what the user has picked, or everything that is not up to date. */
export function chooseImages(images: readonly DeviceImage[], isByHand: boolean): ChosenImage[] {
  const chosen = images.flatMap((image): ChosenImage[] => {
    const target = isByHand ? image.ver2Ota : isNeedOta(image) && image.latestVersion;
    return target ? [{image, target}] : [];
  });
  const base = chosen.find(({image}) => isBase(image));
  return base ? [...chosen.filter((each) => each !== base), base] : chosen;
}

/** Why there is nothing to send. */
export function obstacleOf(images: readonly DeviceImage[], isByHand: boolean): TextKey | undefined {
  if (!images.length) return 'NotGetVersionFromDeviceYet';
  if (chooseImages(images, isByHand).length) return undefined;
  if (isByHand) return 'PleaseSelectAVersionFirst';
  const isOffered = images.some(({latestVersion}) => latestVersion) && !images.some(({hasNoAnswer}) => hasNoAnswer);
  return isOffered ? 'AlreadyLatestVersion' : 'CanNotGetVersionsFromServerPleaseCheckTheNetworkOfYourPhone';
}

export interface ImageFile {
  fullPath: string;
  /** as the user reads it */
  label: string;
  isDelta: boolean;
}

/** The smallest file that leads there; nothing when the store has none. */
export function fileOf({image, target}: ChosenImage, mayDelta: boolean): ImageFile | undefined {
  const {Version, DeltaOtaSupport, diff = [], versions = []} = image;
  const label = `V${Version}-V${target}`;
  const delta = mayDelta && DeltaOtaSupport ? diff.find(({diffVer}) => diffVer === label) : undefined;
  if (delta) return {fullPath: delta.fullPath, label, isDelta: true};
  const whole = versions.find(({version}) => version === target);
  return whole && {fullPath: whole.fullPath, label: target, isDelta: false};
}
