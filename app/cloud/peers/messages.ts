// What phones and gateways of a mesh tell each other: JSON texts on the topic of the mesh's thread. Gateways of other makers
// read them too, so the keys keep their names and their order.

import {shortPeer} from '../../common/busNodes';
import type {RootState} from '../../store/rootReducer';
import {peerNode} from '../services/peerNode';

export const ANY = 'any';

export interface PeerCommand {
  /** ms, by the sender's clock */
  tim?: number;
  /** short ids of sender and receiver, or "any" */
  src?: string;
  gtw: string;
  /** port */
  bus?: number;
  /** on the bus */
  dst?: number;
  /** absent: a frame for a DALI bus */
  opc?: string | number;
  opd?: unknown;
}

export interface PeerCommandMessage {
  p: 'tc';
  cmd: PeerCommand;
  /** radio buses only: PAN id and channel */
  pan?: number;
  chn?: number;
}

/** How far an upgrade of a gateway has come, or that it has taken over a configuration. */
export interface PeerStateReport {
  ota?: 'start' | 'notUploaded' | 'notSupport';
  file?: 'updated';
}

export const publishMessage = (topic: string, message: PeerCommandMessage): Promise<void> =>
  peerNode().publish(topic, JSON.stringify(message));

/** A message from this node; `ownPeer` is its full id. */
export const messageFrom = (ownPeer: string, opc: string, gtw: string, opd?: unknown): PeerCommandMessage => ({
  p: 'tc',
  cmd: {opc, src: shortPeer(ownPeer), gtw, opd},
});

/** An account has one house. Where it has got several threads, all devices speak in the same one. */
export const topicOfHouse = ({textile}: Pick<RootState, 'textile'>): string | undefined => textile.threads[0]?.id;
