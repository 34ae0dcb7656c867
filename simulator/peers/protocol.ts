// Apps in several browsers are nodes of one network when the stand-in server holds it.

import type {PeerFile, PeerNode} from '../../app/platform/peerNode/types';

export const PEERS = '/peers';

/** Calls that give back a promise of plain data. */
export type PlainCall = Exclude<keyof PeerNode, 'available' | 'subscribe' | 'onFileAdded'>;

export const plainCalls: readonly PlainCall[] = [
  'isInitialized',
  'initialize',
  'launch',
  'accountPeers',
  'syncAccount',
  'ownId',
  'peers',
  'connect',
  'publish',
  'addThread',
  'threads',
  'files',
  'fileContent',
  'addFile',
  'addMessage',
  'messages',
];

export interface NodeEvents {
  call(name: PlainCall, args: unknown[], done: (result: {data?: unknown; error?: string}) => void): void;
  subscribe(topic: string, done: (result: {error?: string}) => void): void;
  unsubscribe(topic: string): void;
}

export interface NetworkEvents {
  text(topic: string, text: string): void;
  file(file: PeerFile): void;
}

export interface NodeAuth {
  /** peer id */
  id: string;
  /** of its account */
  seed?: string;
}
