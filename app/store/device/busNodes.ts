// Edits of the buses of peer-to-peer gateways, and of the nodes on these.

import {type GatewayBus, type PeerGateway, parseBusNodeAddress, peerGatewaysOf, shortPeer} from '../../common/busNodes';
import type {MeshConfig, MeshNode} from '../../common/records';
import {changeFirst, put} from './keep';

export const withPeerGateways = (mesh: MeshConfig, gateways: PeerGateway[]): MeshConfig =>
  put(mesh, 'gateways', gateways as unknown as MeshNode[]);

/** Gateway by gateway and bus by bus, in the order of their numbers. */
export function byPlace(x: MeshNode, y: MeshNode): number {
  const [one, other] = [x, y].map(({a}) => parseBusNodeAddress(a) ?? {p: '', b: 0, a: Number(a)});
  return one.p.localeCompare(other.p) || one.b - other.b || one.a - other.a;
}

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
