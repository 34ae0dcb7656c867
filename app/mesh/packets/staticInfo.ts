// What a device is, as it tells it, in the form in which servers keep it.

import {modelLabel} from '../../common/models';
import {byteArray2HexString} from '../../utils/hex';
import {readFields} from './fields';
import {staticInfoLayout} from './vorenta';

export interface VersionInfo {
  /**
   * The last member lets any string through while editors still suggest the four known names.
   */
  type: 'BASE' | 'PROXY' | 'COMPONENT' | 'PROFILE' | (string & {});
  model?: string;
  swvr?: string;
  hwvr?: string;
  deltaOtaSupport?: boolean;
  secureBootEnable?: boolean;
  flashEncryptionEnable?: boolean;
}

export interface StaticInfo {
  lightSn?: string | null;
  series?: string | null;
  model?: string | null;
  maxPower?: number | null;
  maxVoltage?: number | null;
  channel?: number | null;
  commType?: string | null;
  /** seconds since 1970 */
  manuDate?: number | null;
  version?: VersionInfo[] | null;
}

// A short answer lacks its last parts. Numbers of bytes up to the end of each:
const BASE_END = 9;
/**
 * The base takes bytes 0 to 8, six fields shared with the proxy model 9 to 16, and the proxy's
 * versions and flag 17 to 25. These ends must move with staticInfoLayout.
 */
const PROXY_END = 26;
const SERIAL_END = 37;
/**
 * Twelve serial bytes at two hex digits each.
 */
const SERIAL_DIGITS = 24;
/** where the model of the proxy stands */
const PROXY_MODEL = [9, 17] as const;

/**
 * Adds no leading zeros: 10 becomes 0xA.
 */
const hex = (value: number) => `0x${value.toString(16).toUpperCase()}`;

export function readStaticInfo(bytes: readonly number[]): StaticInfo {
  const info = readFields(staticInfoLayout, bytes);
  // `place` is the byte's offset in the answer. The length decides, not the value, so a zero that
  // was sent shows as 0x0 and a byte that never came as an empty text.
  const textAt = (place: number, value: number) => (place < bytes.length ? hex(value) : '');
  // Built even from an answer that is too short; the length check at the end decides whether it is
  // listed.
  const base: VersionInfo = {
    type: 'BASE',
    model: modelLabel(info.baseModel) ?? '',
    swvr: info.baseSoftware.join('.'),
    hwvr: info.baseHardware.join('.'),
    deltaOtaSupport: (info.baseFlags & 1) !== 0,
    secureBootEnable: (info.baseFlags & 2) !== 0,
    flashEncryptionEnable: (info.baseFlags & 4) !== 0,
  };
  // The model is the hex text of eight raw bytes, the same ones that are also read as series,
  // model, power, voltage, channel and commType.
  const proxy: VersionInfo = {
    type: 'PROXY',
    model: byteArray2HexString(bytes.slice(...PROXY_MODEL)),
    swvr: info.proxySoftware.join('.'),
    hwvr: info.proxyHardware.join('.'),
    deltaOtaSupport: info.proxyDelta === 1,
    secureBootEnable: false,
    flashEncryptionEnable: false,
  };
  // Texts and versions depend on the length, while the numbers are passed on just as readFields
  // returns them. With 20 bytes the base is listed, the proxy is not, and lightSn is empty.
  return {
    lightSn: bytes.length >= SERIAL_END ? byteArray2HexString(info.serial).padEnd(SERIAL_DIGITS, '0') : '',
    series: textAt(9, info.series),
    model: textAt(10, info.model),
    maxPower: info.maxPower,
    maxVoltage: info.maxVoltage,
    channel: info.channel,
    commType: textAt(16, info.commType),
    manuDate: info.manuDate,
    version: [...(bytes.length >= BASE_END ? [base] : []), ...(bytes.length >= PROXY_END ? [proxy] : [])],
  };
}
