// Who this node is connected to, as last read, and whether more are about to be.

import {uptime} from '../../platform/uptime';
import {sleepMs} from '../../utils/timing';
import {peerNode} from '../services/peerNode';

export interface ConnectedPeer {
  peer: string;
  addr: string;
}

const START_MS = 20_000;
const LOOK_MS = 200;
let expectedUntil = 0;

/** The app has begun, or come back: its links are on their way. */
export const expectLinks = () => {
  expectedUntil = uptime() + START_MS;
};
export const areLinksExpected = () => uptime() < expectedUntil;

/** Waits for what a press needs, as long as it may still be on its way. */
export async function untilThere(isThere: () => boolean): Promise<void> {
  while (!isThere() && areLinksExpected()) await sleepMs(LOOK_MS);
}

let connected: readonly ConnectedPeer[] = [];

/** Asks the node. */
export async function readPeers(): Promise<readonly ConnectedPeer[]> {
  connected = await peerNode().peers();
  return connected;
}

export const connectedPeers = () => connected;
export const isConnected = (peer: string) => connectedPeers().some((each) => each.peer === peer);
/** This node counts as one. */
export const isAlone = () => connectedPeers().length <= 1;

/** Of a peer that is reached without a relay. */
export const directIpOf = (peer: string): string | undefined => {
  const addr = connectedPeers().find((each) => each.peer === peer)?.addr ?? '';
  return addr.includes('p2p-circuit') ? undefined : /^\/ip4\/([\d.]+)\//.exec(addr)?.[1];
};
