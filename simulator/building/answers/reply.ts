import type {Device} from '../device';

export interface Reply {
  opcode: number;
  params: number[];
}

export interface Circumstances {
  isRefused: boolean;
  /** AES-128 key of the laser lights */
  laserKey?: number[];
}

/** What a device does with the parameters of one message, and what it says to it. */
export type Answer = (device: Device, params: number[], circumstances: Circumstances) => Reply | undefined;
