// What the stand-in server takes from Node.js, in an engine without it.

// With the slash it is the package and not the module of Node.js.
import {Buffer} from 'buffer/';
import {fill} from './standIns/expo';

export const randomBytes = (count: number) => Buffer.from(fill(new Uint8Array(count)));
export const randomInt = (low: number, high: number) => low + (randomBytes(4).readUInt32LE(0) % (high - low));
export const scryptSync = (password: string, salt: string, length: number) =>
  Buffer.alloc(length, `${password}${salt}`);
export const timingSafeEqual = (one: Buffer, other: Buffer) => one.equals(other);

export const createHmac = () => {
  throw new Error('There is no Node.js in this engine.');
};
export {Buffer};
