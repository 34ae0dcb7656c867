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
  // Eight letters make three words of two bytes, the lower one first.
  const words = new Uint16Array(Math.ceil(codes.length / 4) * 3);
  for (let i = 0, at = 0; i < codes.length; i += 4, at += 3) {
    const a = table[codes[i]];
    const b = table[codes[i + 1]];
    const c = table[codes[i + 2]];
    const d = table[codes[i + 3]];
    words[at] = (a >> 4) | (a << 12) | (b & 0xf00);
    words[at + 1] = (b & 0xff) | ((c & 0xff0) << 4);
    words[at + 2] = ((c & 0xf) << 4) | (d >> 8) | (d << 8);
  }
  const missing = text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0;
  return new Uint8Array(words.buffer, 0, (codes.length / 2) * 3 - missing);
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
