// Peer-to-peer gateways, their buses, and the lamps on these. The place of such a lamp is its address and its MAC in one: a
// text. Groups on a bus are called the same way.

import type {MeshConfig} from './records';

export interface GatewayBus {
  port: number;
  /** number of nodes */
  length: number;
  type?: 'dali' | 'lora';
  /** radio buses only: PAN id and channel */
  pan?: number;
  chn?: number;
}

export interface PeerGateway {
  /** peer id */
  peer: string;
  name: string;
  /** by port */
  buses: GatewayBus[];
  /** 1 switched on, 0 off */
  status: number;
}

export interface BusNodeAddress {
  /** short id of the gateway's peer */
  p: string;
  /** bus port */
  b: number;
  /** index on the bus */
  a: number;
}

/** the numbers that groups on a bus may have */
export const groupNumbers: Record<NonNullable<GatewayBus['type']>, readonly [first: number, last: number]> = {
  dali: [64, 79],
  lora: [0, 255],
};

/** Seven characters in which real peer ids differ. */
export const shortPeer = (peer: string) => peer.slice(45, 52);

export const busNodeAddress = (p: string, b: number, a: number) => JSON.stringify({p, b, a} satisfies BusNodeAddress);

/** Undefined for a node that is on no bus. */
export function parseBusNodeAddress(address: unknown): BusNodeAddress | undefined {
  if (typeof address !== 'string' || !address.startsWith('{')) return undefined;
  try {
    return JSON.parse(address);
  } catch {
    return undefined;
  }
}

/** Of which nobody knows more than that it is there. */
export const newPeerGateway = (peer: string): PeerGateway => ({peer, name: shortPeer(peer), buses: [], status: 1});

/** Meshes of the peer-to-peer editions hold these records in place of gateway nodes. */
export const peerGatewaysOf = (mesh: MeshConfig | undefined) => (mesh?.gateways ?? []) as unknown as PeerGateway[];

/** Those that are switched on. Commands for others are dropped. */
export const gatewaysOn = (mesh: MeshConfig | undefined) => peerGatewaysOf(mesh).filter(({status}) => status > 0);

export const gatewayWith = (gateways: readonly PeerGateway[], short: string) =>
  gateways.find(({peer}) => !!peer && shortPeer(peer) === short);
