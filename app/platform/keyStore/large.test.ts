/*
 * Takes bytes and texts through base64 and back. The counts 0 to 5 cover every padding, with the
 * eight letters of a turn half and wholly filled.
 */
import {expect, test} from 'vitest';
import {toBase64} from '../base64';
import {bytesOfBase64, textOfUtf8} from './large';

test.each([0, 1, 2, 3, 4, 5, 100_000])(
  '%i bytes come back from their base64, and their text with all its signs',
  (count) => {
    // As 7919 is odd, 256 steps in a row give each byte value once.
    const bytes = Uint8Array.from({length: count}, (_, i) => (i * 7919) % 256);
    expect(Buffer.from(bytesOfBase64(toBase64(bytes))).equals(bytes)).toBe(true);
    const text = `Küche 客厅 🔑 ห้อง${'Lamp '.repeat(count)}é`;
    expect(textOfUtf8(bytesOfBase64(toBase64(new TextEncoder().encode(text)))) === text).toBe(true);
  },
);
