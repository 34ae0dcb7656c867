import {buildComposition, PrivateDevice} from '../../app/mesh/deviceCompositions';
import {NodeInfo} from '../../app/mesh/nodeInfo';
import type {StackScan} from '../../app/platform/meshStack/types';
import {hexString2ByteArray} from '../../app/utils/hex';
import {type Device, type DeviceKind, kindOf, type LightString} from './device';

const COMPANY = 0x02e5;
const VENDOR_MODEL = 0x010002e5;
/** product id of firmware that does not tell its model */
const OLD_PRODUCT = 1;

const nameWords: Record<Exclude<DeviceKind, 'lightString'>, string> = {
  light: 'LIGHT',
  sensor: 'SENSOR',
  flexModule: 'FLEXMOD',
  gateway: 'GATEWAY',
};

const hexByte = (value: number) => value.toString(16).toUpperCase().padStart(2, '0');
const codes = (text: string) => Array.from(text, (character) => character.charCodeAt(0));

const nameWith = (device: Device, model: string) => {
  const kind = kindOf(device);
  const end = device.mac.replaceAll(':', '').slice(-6);
  return kind === 'lightString' ? 'lightstring' : `BLE-${nameWords[kind]}-${model}${end}`;
};

/** Name of a device that belongs to no network; from it the phone learns the model. */
export const scanNameOf = (device: Device) => nameWith(device, device.isOld ? '' : hexByte(device.type));
/** Name of a woken device that waits for a direct connection. */
export const maintenanceNameOf = (device: Device) => nameWith(device, '');

/**
 * What the QR code on a device says. Lamps give their MAC; the radio module of a gateway gives its own, whose last byte
 * is two lower, behind four characters and before more.
 */
export function codeOf(device: Device): string {
  const serial = device.mac.replaceAll(':', '');
  if (kindOf(device) !== 'gateway') return serial;
  const last = (Number.parseInt(serial.slice(-2), 16) - 2) & 0xff;
  return `GWM1${serial.slice(0, -2)}${hexByte(last)}-${device.version}-${String(device.type).padStart(18, '0')}`;
}

export const productOf = ({type, isOld}: Device) => (isOld ? OLD_PRODUCT : type);

export function compositionOf(device: Device): number[] {
  const {version, type} = device;
  const kind = kindOf(device);
  if (kind === 'lightString') {
    const head = [type & 0xff, type >> 8, ...codes(version)];
    const composition = PrivateDevice.filterWithPid(type)?.cpsData ?? [];
    return [...composition.slice(0, 2), ...head, ...composition.slice(6)];
  }
  return buildComposition({
    cid: COMPANY,
    pid: productOf(device),
    version,
    elements: [
      [
        ...(['CFG_SERVER', 'HEALTH_SERVER', 'HEALTH_CLIENT', 'G_ONOFF_S', 'G_LEVEL_S'] as const),
        ...(device.isOfOthers ? (['LIGHTNESS_S', 'LIGHT_CTL_S'] as const) : []),
        VENDOR_MODEL,
      ],
      ...(device.isOfOthers ? [['LIGHT_CTL_TEMP_S' as const]] : []),
      // A flexible module has its second output on an element of its own.
      ...(kind === 'flexModule' ? [['G_ONOFF_S' as const, VENDOR_MODEL]] : []),
    ],
  });
}

/** What the network notes down about a member. */
export const nodeInfoFor = (composition: number[], address: number, deviceKey: string): NodeInfo =>
  NodeInfo.of(composition, address, hexString2ByteArray(deviceKey));

/** Advertised attributes: of no certain app, a plain string of plug lights, with three colours or with white beside them. */
export const attributesOf = ({bulbs, hasWhite}: LightString) => {
  const colorType = hasWhite ? 2 : 1;
  return [0, 0, 0, 1, (1 << 5) | colorType, 0, 80, bulbs & 0xff, bulbs >> 8, 1, 1];
};

export const scanRecordOf = (device: Device): StackScan => ({
  macAddress: device.mac,
  deviceName: scanNameOf(device),
  productUUID: productOf(device),
  version: codes(device.version),
  rssi: device.rssi,
  ...(device.string && {rsvUser: attributesOf(device.string)}),
});
