// Keys, addresses and node information of thousands of nodes pass through here, so both directions use tables.

const UPPER = Array.from({length: 256}, (_, byte) => byte.toString(16).toUpperCase().padStart(2, '0'));
const LOWER = UPPER.map((pair) => pair.toLowerCase());

/** value by character code; a character that is no hex digit has none and counts as 0 */
const DIGITS = new Uint8Array(128);
for (let value = 0; value < 16; value++) {
  const digit = value.toString(16);
  DIGITS[digit.charCodeAt(0)] = value;
  DIGITS[digit.toUpperCase().charCodeAt(0)] = value;
}

export function byteArray2HexString(bytes: ArrayLike<number>): string {
  let hex = '';
  for (let i = 0; i < bytes.length; i++) hex += UPPER[bytes[i] & 0xff];
  return hex;
}

export function byteArray2HexArray(bytes: ArrayLike<number>): string {
  return Array.from(bytes, (byte) => LOWER[byte & 0xff]).join(',');
}

/** A last single digit is a byte of its own. */
export function hexString2ByteArray(hex: string): number[] {
  const bytes: number[] = [];
  const pairs = hex.length & ~1;
  for (let i = 0; i < pairs; i += 2) bytes.push((DIGITS[hex.charCodeAt(i)] << 4) | DIGITS[hex.charCodeAt(i + 1)]);
  if (pairs < hex.length) bytes.push(DIGITS[hex.charCodeAt(pairs)] | 0);
  return bytes;
}

/** The key text of a key given as hex. */
export function hexString2String(hex: string): string {
  return String.fromCharCode(...hexString2ByteArray(hex));
}

export function string2HexString(text: string): string {
  let hex = '';
  for (let i = 0; i < text.length; i++) hex += UPPER[text.charCodeAt(i) & 0xff];
  return hex;
}

const pad = (hex: string, width: number) => (hex ? hex.padStart(width, '0') : hex);
export const padHexString = (hex: string) => pad(hex, 2);
export const padHexString4 = (hex: string) => pad(hex, 4);
export const padHexString8 = (hex: string) => pad(hex, 8);

export function toHex(value: number, width = 0): string {
  return `0x${value.toString(16).toUpperCase().padStart(width, '0')}`;
}

/** The serial number of a device is its MAC without colons. */
export const macOfSerial = (serial: string): string => serial.toUpperCase().match(/../g)?.join(':') ?? '';
