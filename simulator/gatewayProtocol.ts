// What a gateway and the server say to each other.

import type {Reply} from './building/answers/reply';
import type {NodeReport} from './building/gateway';

type Done<T> = (result: T) => void;

/** What the server has a gateway do in its mesh. */
export interface ServerEvents {
  send(message: Reply, to: number): void;
  /** The parameters of the answer, nothing without one. */
  ask(message: Reply, to: number, done: Done<number[] | null>): void;
  setGroup(to: number, deviceKey: string, group: number, isRemoved: boolean, done: Done<boolean>): void;
  release(to: number, deviceKey: string): void;
}

export interface GatewayEvents {
  report(reports: NodeReport[]): void;
}

export interface GatewayAuth {
  /** serial number: the digits of the MAC */
  sn: string;
  /** how it is connected */
  uplinks: Record<'ethInfo' | 'wifiInfo', Record<string, unknown>>;
}

export const GATEWAYS = '/gateways';
export const SOCKET_PATH = '/ws';
