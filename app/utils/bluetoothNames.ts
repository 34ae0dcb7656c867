import {byteArray2HexString, macOfSerial} from './hex';
import {isMacAddress} from './validators';

/** The Bluetooth MAC of a module whose code holds its base MAC. A text too short for one gives no MAC. */
export function esp32QrToBtMac(text: string): string {
  const pairs = text.slice(4, 16).match(/..?/g) ?? [];
  const last = Number.parseInt(pairs.pop() ?? '', 16) || 0;
  return [...pairs, byteArray2HexString([last + 2])].join(':');
}

/**
 * The Bluetooth MAC of the device with this QR code, upper case with colons: the code is a MAC, 12 hex digits, or that of
 * a radio module. Nothing for any other text.
 */
export function macOfDeviceCode(text: string): string | undefined {
  const code = text.trim().toUpperCase();
  if (isMacAddress(code)) return code.replaceAll('-', ':');
  if (/^.{4}[\dA-F]{12}/.test(code)) return esp32QrToBtMac(code);
  return /^[\dA-F]{12}$/.test(code) ? macOfSerial(code) : undefined;
}

/** Codes of modules hold more than a MAC and are longer than this. */
const LONGEST_SERIAL = 36;

/** As `macOfDeviceCode`, but the length tells the code of a module from a serial, whose odd last character is dropped. */
export function macOfSerialOrCode(text: string): string | undefined {
  const code = text.trim().toUpperCase();
  if (code.length > LONGEST_SERIAL) return macOfDeviceCode(code);
  const mac = isMacAddress(code) ? code.replaceAll('-', ':') : macOfSerial(code);
  return isMacAddress(mac) ? mac : undefined;
}

/** Devices advertise names that end in the last six digits of their MAC. */
export function canUseGattPeripheral({
  maybeUndefinedMac,
  peripheral,
}: {
  maybeUndefinedMac?: string;
  peripheral: {name?: string | null};
}): boolean {
  if (!maybeUndefinedMac) return true;
  return peripheral.name?.endsWith(maybeUndefinedMac.replaceAll(':', '').slice(-6)) ?? false;
}
