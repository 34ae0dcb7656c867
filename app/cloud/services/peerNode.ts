import {peerNode as node} from '../../platform/peerNode';
import type {PeerNode} from '../../platform/peerNode/types';

/** The peer-to-peer node; the service of the peer-to-peer editions starts it. */
export const platform: {textile?: PeerNode} = {textile: node};

export function peerNode(): PeerNode {
  if (!platform.textile) throw new Error('The peer-to-peer node is not running');
  return platform.textile;
}
