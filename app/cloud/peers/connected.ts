// Who this node is connected to, as last read.

import {config} from '../../configs/config';

export interface ConnectedPeer {
  peer: string;
  addr: string;
}

export const connectedPeers = () => config.ipfsPeers as ConnectedPeer[];
export const isConnected = (peer: string) => connectedPeers().some((each) => each.peer === peer);
/** This node counts as one. */
export const isAlone = () => connectedPeers().length <= 1;

/** Of a peer that is reached without a relay. */
export const directIpOf = (peer: string): string | undefined => {
  const addr = connectedPeers().find((each) => each.peer === peer)?.addr ?? '';
  return addr.includes('p2p-circuit') ? undefined : /^\/ip4\/([\d.]+)\//.exec(addr)?.[1];
};
