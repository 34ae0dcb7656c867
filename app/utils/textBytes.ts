/** One character a byte; a zero byte shows as U+A1AF. */
export function byteArray2Text(bytes: ArrayLike<number>): string {
  return Array.from(bytes, (byte) => (byte ? String.fromCharCode(byte) : '\ua1af')).join('');
}

export function byteArrayToTextUtf8(bytes: ArrayLike<number>): string {
  return new TextDecoder().decode(Uint8Array.from(bytes));
}

export function textUtf8ToByteArray(text: string): number[] {
  return Array.from(new TextEncoder().encode(text));
}

/** A text gives the code of each character, of a surrogate pair the first half. */
export function toBytes(source: string | Uint8Array | number[]): number[] {
  if (typeof source === 'string') return Array.from(source, (character) => character.charCodeAt(0));
  return Array.isArray(source) ? source : Array.from(source);
}

/** The number as an unsigned 32-bit integer. */
export function numberToBytes({num, isLittleEndian = true}: {num: number; isLittleEndian?: boolean}): number[] {
  if (typeof num !== 'number' || Number.isNaN(num)) throw new Error('Input must be a valid number');
  const bytes = [num & 0xff, (num >>> 8) & 0xff, (num >>> 16) & 0xff, (num >>> 24) & 0xff];
  return isLittleEndian ? bytes : bytes.reverse();
}
