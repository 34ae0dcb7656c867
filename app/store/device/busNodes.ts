// Nodes on the wired buses of peer-to-peer gateways. The place of such a node is its address and its MAC in one: a text.

import type {MeshConfig, MeshNode} from '../../common/records';
import {isRecord} from './input';
import {changeFirst, put} from './keep';

export interface GatewayBus {
  port: number;
  /** number of nodes */
  length: number;
  /** type and radio settings, kept as they are */
  [more: string]: unknown;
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

interface BusNodeAddress {
  /** short id of the gateway's peer */
  p: string;
  /** bus port */
  b: number;
  /** index on the bus */
  a: number;
}

/** Seven characters in which real peer ids differ. */
export const shortPeer = (peer: string) => peer.slice(45, 52);

export const busNodeAddress = (p: string, b: number, a: number) => JSON.stringify({p, b, a} satisfies BusNodeAddress);

/** Undefined for a node that is on no bus. */
export function parseBusNodeAddress(address: unknown): BusNodeAddress | undefined {
  if (typeof address !== 'string' || !address.startsWith('{')) return undefined;
  try {
    const parsed: unknown = JSON.parse(address);
    return isRecord(parsed) ? (parsed as unknown as BusNodeAddress) : undefined;
  } catch {
    return undefined;
  }
}

// Meshes of the peer-to-peer editions hold these records in place of gateway nodes.
export const peerGatewaysOf = (mesh: MeshConfig) => (mesh.gateways ?? []) as unknown as PeerGateway[];
export const withPeerGateways = (mesh: MeshConfig, gateways: PeerGateway[]): MeshConfig =>
  put(mesh, 'gateways', gateways as unknown as MeshNode[]);

export const changeBus = (gateway: PeerGateway, port: number, change: (bus: GatewayBus) => GatewayBus): PeerGateway =>
  put(
    gateway,
    'buses',
    changeFirst(gateway.buses, (bus) => bus.port === port, change),
  );

/** The gateway's bus has one node less. */
export function withoutBusNode(mesh: MeshConfig, address: unknown): MeshConfig {
  const place = parseBusNodeAddress(address);
  if (!place) return mesh;
  const isIt = ({peer}: PeerGateway) => typeof peer === 'string' && shortPeer(peer) === place.p;
  const shorter = (gateway: PeerGateway) =>
    changeBus(gateway, place.b, (bus) => ({...bus, length: Math.max(0, bus.length - 1)}));
  return withPeerGateways(mesh, changeFirst(peerGatewaysOf(mesh), isIt, shorter));
}
