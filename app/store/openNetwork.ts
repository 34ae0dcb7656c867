// Which network is open, and what the phone knows of it. Pages and whoever acts on a network ask here: what a user has
// chosen, and what a server has yet to answer, is no state.

import {isUnread} from '../common/meshQueries';
import type {MeshConfig} from '../common/records';
import {cloudFlags} from './cloudFlags';
import {currentMesh, isPrivate, listedMeshes, validMeshes} from './device/meshes';
import type {RootState} from './rootReducer';

/**
 * `complete`: all that there is to know. `old`: what was stored, until the server tells how it is now. `coming`: nothing, and
 * the server has been asked. `unread`: nothing, and nobody asks; of this network one may only say that it is there.
 */
export type Knowledge = 'complete' | 'old' | 'coming' | 'unread';

type Known = Pick<RootState, 'user' | 'device' | 'deviceUI' | 'localPersistence'>;

export const isBeingRead = ({deviceUI}: Pick<Known, 'deviceUI'>, {cloudId}: MeshConfig): boolean =>
  !!cloudId && deviceUI.beingRead.includes(cloudId);

export function knowledgeOf(state: Known, mesh: MeshConfig): Knowledge {
  if (isUnread(mesh)) return isBeingRead(state, mesh) ? 'coming' : 'unread';
  // Without a login nobody tells more than the phone has.
  const isTold = !mesh.cloudId || !cloudFlags(state).isCloudLogin || state.deviceUI.told.includes(mesh.cloudId);
  return isTold ? 'complete' : 'old';
}

function knowledgeOfList(state: Known): Knowledge {
  const {flag, pullRefreshPending} = state.deviceUI;
  if (!cloudFlags(state).isCloudLogin || flag) return 'complete';
  return pullRefreshPending || !state.device.gotDataFromServer ? 'coming' : 'unread';
}

/** `mesh` is absent where none is open; then it is told what the phone knows of the list of networks. */
export function openNetwork(state: Known): {mesh?: MeshConfig; knowledge: Knowledge} {
  const {device} = state;
  const mesh = currentMesh(device);
  // The phone's own mesh has no serial, and one of another login closes with the first answer of the server.
  const isOffered = mesh?.sn && (listedMeshes([mesh]).length || validMeshes([mesh], device).length);
  if (isOffered) return {mesh, knowledge: knowledgeOf(state, mesh)};
  return {knowledge: knowledgeOfList(state)};
}

/** Nothing can be done in a network of which the phone knows no more than the name. */
export const isKnown = (knowledge: Knowledge): boolean => knowledge === 'complete' || knowledge === 'old';

/** Then the server tells nothing until the user logs in again. */
export const isLoginExpired = (state: Known & Pick<RootState, 'utils'>): boolean =>
  state.utils.isLoginExpired && cloudFlags(state).isCloudLogin;

/** Those that were set up without a server: under a login the phone does not offer them, and nobody should take them for lost. */
export function hiddenNetworks(state: Known): MeshConfig[] {
  const {device} = state;
  if (!cloudFlags(state).isCloudLogin) return [];
  const offered = validMeshes(device.ndata, device);
  return device.ndata.filter((mesh) => mesh.sn && isPrivate(mesh) && !mesh.uploadDeletion && !offered.includes(mesh));
}
