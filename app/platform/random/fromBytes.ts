import type {Random} from './types';

/** `bytes` must be a secure source. */
export function randomFrom(bytes: (count: number) => Uint8Array): Random {
  return {
    bytes,
    uuid() {
      const b = bytes(16);
      b[6] = (b[6] & 0x0f) | 0x40;
      b[8] = (b[8] & 0x3f) | 0x80;
      const hex = Array.from(b, (byte) => byte.toString(16).padStart(2, '0')).join('');
      return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
    },
    fraction() {
      const [high, low] = new Uint32Array(bytes(8).buffer);
      // 53 bits, as many as a number holds
      return ((high >>> 5) * 2 ** 26 + (low >>> 6)) / 2 ** 53;
    },
  };
}
