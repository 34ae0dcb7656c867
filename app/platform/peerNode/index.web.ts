/*
 * Passes the rejecting node to `door` and exports the result.
 */
import {door} from '../backing';
import {missingPeerNode} from './missing';

export const peerNode = door('peerNode', missingPeerNode);
