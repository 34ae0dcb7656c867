// The network of a site has megabytes, and the phone's engine runs no loop fast. So these go through as few turns as can
// be, and leave the rest to functions of the engine.

import {binaryText} from '../base64';

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

let pairs: Uint16Array | undefined;

/** The twelve bits of two letters, by their codes as they lie in memory. */
function makePairs(): Uint16Array {
  const table = new Uint16Array(1 << 16);
  const codes = [...LETTERS].map((letter) => letter.charCodeAt(0));
  codes.forEach((first, high) => {
    table[first | ('='.charCodeAt(0) << 8)] = high << 6;
    codes.forEach((second, low) => {
      table[first | (second << 8)] = (high << 6) | low;
    });
  });
  return table;
}

/** Checks nothing: whoever opens the bytes finds out whether they are sound. */
export function bytesOfBase64(text: string): Uint8Array<ArrayBuffer> {
  pairs ??= makePairs();
  const table = pairs;
  const codes = new Uint16Array(new TextEncoder().encode(text).buffer, 0, (text.length >> 2) * 2);
  const bytes = new Uint8Array((codes.length >> 1) * 3);
  for (let i = 0, at = 0; i < codes.length; i += 2, at += 3) {
    const bits = (table[codes[i]] << 12) | table[codes[i + 1]];
    bytes[at] = bits >> 16;
    bytes[at + 1] = bits >> 8;
    bytes[at + 2] = bits;
  }
  const missing = text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0;
  return bytes.subarray(0, bytes.length - missing);
}

const utf8 = new TextDecoder();

/** `TextDecoder` goes letter by letter on phones: here only through those that are not plain ones. */
export function textOfUtf8(bytes: Uint8Array): string {
  const text = binaryText(bytes);
  // Only plain letters take one byte again.
  if (new TextEncoder().encode(text).length === bytes.length) return text;
  return text.replace(/[\x80-\xff]+/g, (letters) =>
    utf8.decode(Uint8Array.from(letters, (letter) => letter.charCodeAt(0))),
  );
}
