// The upper transport layer: what is said, readable for those who hold the key of the application or of the device.

import {concatBytes} from '@noble/ciphers/utils.js';
import {ciphers} from '../../platform/ciphers';
import {u16be, u24be, u32be, writeFields} from '../packets/fields';
import type {AccessKey} from './derive';

export interface AccessHead {
  /** number of the first PDU of the message */
  seq: number;
  src: number;
  dst: number;
  ivIndex: number;
  /** the check value has eight octets; only in several segments */
  isLongMic?: boolean;
}

const nonceLayout = {seq: u24be, src: u16be, dst: u16be, ivIndex: u32be};

const options = ({isLongMic = false, ...head}: AccessHead, {key, aid}: AccessKey) => ({
  algorithm: 'aes-128-ccm' as const,
  key,
  iv: Uint8Array.from([aid === undefined ? 2 : 1, isLongMic ? 0x80 : 0, ...writeFields(nonceLayout, head)]),
  authTagLength: isLongMic ? 8 : 4,
});

export function sealAccess(message: Uint8Array, head: AccessHead, key: AccessKey): Uint8Array {
  const {data, tag = new Uint8Array(0)} = ciphers.encrypt(options(head, key), message);
  return concatBytes(data, tag);
}

/** Nothing when the key does not fit. */
export function openAccess(sealed: Uint8Array, head: AccessHead, key: AccessKey): Uint8Array | undefined {
  const how = options(head, key);
  const end = sealed.length - how.authTagLength;
  if (end < 1) return undefined;
  try {
    return ciphers.decrypt(how, sealed.subarray(0, end), sealed.subarray(end));
  } catch {
    return undefined;
  }
}

/** Octets as sent; the app writes an opcode as the number that they make, read little-endian. */
export function opcodeBytes(opcode: number): number[] {
  const first = opcode & 0xff;
  const length = first < 0x80 ? 1 : first < 0xc0 ? 2 : 3;
  return Array.from({length}, (_, i) => (opcode >> (8 * i)) & 0xff);
}

/** Nothing for a message that ends within its opcode, and for the opcode that the standard keeps back. */
export function readMessage(message: Uint8Array): {opcode: number; params: number[]} | undefined {
  const [first] = message;
  const length = first < 0x80 ? 1 : first < 0xc0 ? 2 : 3;
  if (message.length < length || first === 0x7f) return undefined;
  const opcode = message.subarray(0, length).reduce((sum, byte, i) => sum + byte * 256 ** i, 0);
  return {opcode, params: [...message.subarray(length)]};
}
