/** Octets of a whole number, the highest first. */
export const big = (value: number, count: number) =>
  Uint8Array.from({length: count}, (_, index) => Math.floor(value / 2 ** (8 * (count - 1 - index))) & 0xff);
/** Octets of a whole number, the lowest first. */
export const little = (value: number, count: number) => big(value, count).reverse();

export const readBig = (bytes: ArrayLike<number>, at: number, count: number) =>
  Array.from({length: count}, (_, index) => bytes[at + index] ?? 0).reduce((sum, octet) => sum * 256 + octet, 0);
export const readLittle = (bytes: ArrayLike<number>, at: number, count: number) =>
  Array.from({length: count}, (_, index) => bytes[at + index] ?? 0).reduceRight((sum, octet) => sum * 256 + octet, 0);

export function join(...parts: ArrayLike<number>[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((sum, {length}) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

export const isSame = (a: Uint8Array, b: Uint8Array) =>
  a.length === b.length && a.every((octet, index) => octet === b[index]);

/** Keys of a network are kept as texts whose character codes are the octets. */
export const ofText = (text: string) => Uint8Array.from(text, (character) => character.charCodeAt(0));
export const toText = (bytes: Uint8Array) => String.fromCharCode(...bytes);
