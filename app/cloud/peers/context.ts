// What the parts of the peers' service share.

import {peerGatewaysOf} from '../../common/busNodes';
import {currentMesh} from '../../store/device/meshes';
import type {RootState} from '../../store/rootReducer';
import type {Relay} from '../../store/textile';
import {LOG} from '../../utils/log';
import type {Actions} from '../actions';
import {peerNode} from '../services/peerNode';
import {topicOfHouse} from './messages';

export const log = LOG.extend('PEERS');

/** For a pass that has nothing to hurry for. */
export const REST_MS = 3000;

export function peersView(state: RootState) {
  const {device, textile} = state;
  const mesh = currentMesh(device);
  const gateways = peerGatewaysOf(mesh);
  const {ipfsPeer} = textile;
  return {
    device,
    textile,
    gateways,
    /** this node's record in the mesh: without it the node does not belong there */
    own: gateways.find(({peer}) => !!peer && peer === ipfsPeer),
    topic: topicOfHouse(state),
    relaysManual: (mesh?.ipfsRelaysManual ?? []) as unknown as readonly Relay[],
    driver: device.meshModule,
    /** Edits wait until they are written, as they are every few seconds. */
    isToShare: device.needSave && device.allowSaveCfg && !!textile.threads.length && device.configHistory.length > 0,
    /** The node is about to get the meshes as they are here. */
    isSaving: state.deviceUI.configDevPending,
  };
}

export interface PeersContext {
  view(): ReturnType<typeof peersView>;
  actions: Actions;
  /** Asks the next passes of the account loop to look for threads of other nodes. */
  setAutoSyncTimes(): void;
  /** A call to the node has failed: a stopped node is counted. */
  processNodeIsStopped(error: unknown): void;
}

let ofAccount: readonly string[] = [];

/** Asks the node. */
export async function readAccount(): Promise<readonly string[]> {
  ofAccount = await peerNode().accountPeers();
  return ofAccount;
}

/** full ids of all nodes of the account, as last read */
export const accountPeers = () => ofAccount;

/** Whether the node belongs to the mesh or to the account, which may have got it only now. */
export async function isFriend({view}: Pick<PeersContext, 'view'>, isIt: (peer: string) => boolean): Promise<boolean> {
  const known = [view().textile.ipfsPeer, ...view().gateways.map(({peer}) => peer), ...accountPeers()];
  return known.some((peer) => !!peer && isIt(peer)) || (await peerNode().accountPeers()).some(isIt);
}
