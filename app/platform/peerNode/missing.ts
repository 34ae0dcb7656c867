/*
 * A node for an app without one: the question whether it is initialized gets false, and the calls
 * that need a node reject.
 */
import type {PeerNode} from './types';

const reject = () => Promise.reject(new Error('This app has no peer-to-peer node.'));

export const missingPeerNode: PeerNode = {
  available: false,
  isInitialized: async () => false,
  initialize: reject,
  launch: reject,
  accountPeers: reject,
  syncAccount: reject,
  ownId: reject,
  peers: reject,
  connect: reject,
  publish: reject,
  subscribe: reject,
  // Returns its unsubscriber directly, not in a promise, so it cannot reject like the others.
  onFileAdded: () => () => undefined,
  addThread: reject,
  threads: reject,
  files: reject,
  fileContent: reject,
  addFile: reject,
  addMessage: reject,
  messages: reject,
};
