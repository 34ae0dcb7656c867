// Ids of peers are multihashes in Base58: a code, the length of the digest, and the digest itself.

const LETTERS = '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz';

function fromBase58(text: string): number[] | undefined {
  /** the lowest first */
  const bytes: number[] = [];
  for (const character of text) {
    let carry = LETTERS.indexOf(character);
    if (carry < 0) return undefined;
    for (let place = 0; place < bytes.length; place++) {
      carry += bytes[place] * 58;
      bytes[place] = carry & 0xff;
      carry >>= 8;
    }
    for (; carry; carry >>= 8) bytes.push(carry & 0xff);
  }
  // Zeros in front are written as such.
  const zeros = text.length - text.replace(/^1+/, '').length;
  return [...Array<number>(zeros).fill(0), ...bytes.reverse()];
}

const VARINT_MAX = 9;

/** Gives the number at the start and what follows it. */
function varint(bytes: readonly number[]): [value: number, rest: readonly number[]] | undefined {
  const last = bytes.findIndex((byte) => byte < 0x80);
  if (last < 0 || last >= VARINT_MAX) return undefined;
  const value = bytes.slice(0, last + 1).reduceRight((sum, byte) => sum * 0x80 + (byte & 0x7f), 0);
  return [value, bytes.slice(last + 1)];
}

export function isPeerId(text: string): boolean {
  const code = varint(fromBase58(text) ?? []);
  const length = code && varint(code[1]);
  return !!length && length[0] === length[1].length;
}
