import {compareVersion} from './compareVersion';
import {isVersionCorrect} from './validators';

export interface FirmwareListing {
  /** newest first */
  versions: {version: string; fullPath: string}[];
  /** images that hold only what changed */
  diff: {diffVer: string; fullPath: string}[];
  latestVersion?: string;
}

/** Sorts the object keys of images, such as "lamp/sign/LAMP_V1.2.3_SIGN.bin". */
export function listFirmware(keys: readonly string[]): FirmwareListing {
  const listing: FirmwareListing = {versions: [], diff: []};
  for (const fullPath of keys) {
    if (!fullPath.endsWith('.bin')) continue;
    const path = fullPath.slice(0, -'.bin'.length);
    const name = (fullPath.includes('/sign/') ? path.replace(/_SIGN$/, '') : path).split('/').at(-1) ?? '';
    if (fullPath.includes('/diff/')) {
      listing.diff.push({diffVer: name, fullPath});
      continue;
    }
    const version = name.split('_V').at(-1) ?? '';
    listing.versions.push({version, fullPath});
    if (isVersionCorrect(version) && (!listing.latestVersion || compareVersion(version, listing.latestVersion) > 0)) {
      listing.latestVersion = version;
    }
  }
  listing.versions.sort((a, b) => compareVersion(b.version, a.version));
  return listing;
}
