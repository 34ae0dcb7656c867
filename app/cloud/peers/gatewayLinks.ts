/*
 * Each pass dials, one after another, the gateways that are switched on by their status but not
 * connected, and gives the ms to wait before the next pass.
 */
import {peerNode} from '../services/peerNode';
import {isAlone, isConnected} from './connected';
import {log, type PeersContext, REST_MS} from './context';
import type {createRelays} from './relays';

const SOON_MS = 500;

/** Keeps the gateways of the mesh connected, over whichever relay they answer. */
export function createGatewayLinks({view, actions}: PeersContext, relays: ReturnType<typeof createRelays>) {
  async function connect(peer: string, hasBuses: boolean): Promise<void> {
    // The empty way comes last and names no relay: the address then begins with /p2p-circuit,
    // where the others begin with /p2p/ and a relay.
    const ways = [...relays.connected().map((relay) => `/p2p/${relay}`), ''];
    for (const way of ways) {
      try {
        await peerNode().connect(`${way}/p2p-circuit/p2p/${peer}`);
        if (hasBuses) await relays.countPeers();
        return;
      } catch (failure) {
        // A failure only leads on to the next way. When all have failed, connect still ends
        // normally, so the remaining gateways get their turn.
        log.debug('No way to a gateway:', failure);
      }
    }
  }

  return async function connectGateways(): Promise<number> {
    const {gateways, textile} = view();
    if (isAlone() || gateways.length <= 1) return SOON_MS;
    const isWanted = ({peer, status}: (typeof gateways)[number]) =>
      !!peer && status > 0 && peer !== textile.ipfsPeer && !isConnected(peer);
    for (const {peer, buses} of gateways.filter(isWanted)) {
      actions.setIpfsPeerConnecting(peer);
      try {
        await connect(peer, buses.length > 0);
      } finally {
        actions.setIpfsPeerConnecting(undefined);
      }
      await relays.countPeers();
    }
    return REST_MS;
  };
}
