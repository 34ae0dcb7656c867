import {isUnread} from '../../common/meshQueries';
import {isSameNetwork, placeOfNetwork} from '../../common/networkKey';
import {isLeaving, untilLeft, workInNetwork} from '../../mesh/holdRadio';
import {cloudFlags} from '../../store/cloudFlags';
import {currentMesh, currentNetwork} from '../../store/device/meshes';
import {outcome} from '../../store/outcome';
import {isUnknownThere} from '../../store/serverFailure';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import type {NetworkContext} from './context';

/** Makes the mesh with this key current. */
export function openMesh({getState, actions}: NetworkContext, key: string): void {
  const index = placeOfNetwork(getState().device.ndata, key);
  if (index < 0) return;
  actions.saveDevicePickerIndex(index);
  const [group] = getState().device.ndata[index].b_screen_groups;
  if (!group) return;
  actions.selectMeshGroup(group);
  actions.selectMeshNode(undefined);
}

/** Another phone may have deleted the network that is open, which the list tells. Then another one opens. */
export const closeGone = (context: NetworkContext): Promise<void> =>
  outcome(context.actions.updateDevices, {}).then(
    () => completeOpenMesh(context),
    () => undefined,
  );

/** What is asked of a network on the server. Where that does not know it any more, another one opens. */
export async function askOfNetwork(context: NetworkContext, asked: Promise<unknown>): Promise<void> {
  try {
    await asked;
  } catch (failure) {
    if (isUnknownThere(failure)) void closeGone(context);
    throw failure;
  }
}

/** Learns from the server which devices and groups the network has. Rejects when that fails. */
export async function readMesh(context: NetworkContext, meshCloudId: number): Promise<void> {
  const {actions} = context;
  const devices = outcome(actions.getDevConfig, {meshCloudId});
  actions.updateDisGroup({after: devices});
  await askOfNetwork(context, devices);
}

/** A claim that is under way is for the mesh that is open; in another one the device's key would be lost. */
export function isMeshBusy({getState, actions}: Pick<NetworkContext, 'getState' | 'actions'>): boolean {
  const work = isLeaving(actions) ? 'Removing' : workInNetwork(actions);
  const isBusy = !!work || getState().device.meshConfiging;
  if (isBusy) say(work ?? 'Waiting');
  return isBusy;
}

const latestChoice = new WeakMap<NetworkContext['actions'], object>();

/** The user wants another network open. What is returned tells whether that still holds: the latest choice counts. */
export function chooseAnew({actions}: Pick<NetworkContext, 'actions'>): () => boolean {
  const choice = {};
  latestChoice.set(actions, choice);
  return () => latestChoice.get(actions) === choice;
}

/** Learns what the server knows of the mesh that is open. Without an answer that stays as it is stored. */
async function readOpenMesh(context: NetworkContext): Promise<void> {
  const {getState, actions} = context;
  const before = currentMesh(getState().device);
  if (!before?.cloudId || !cloudFlags(getState()).isCloudLogin) return;
  try {
    await readMesh(context, before.cloudId);
    // The driver learns of new devices, and of the address that the phone has there.
    if (isSameNetwork(currentMesh(getState().device), before)) actions.justReplaceMeshSetting();
  } catch (failure) {
    LOG.extend('DEVICES').warn('The network could not be read:', failure);
  }
}

/** Of some networks the phone knows the name only until they are open. */
export async function completeOpenMesh(context: NetworkContext): Promise<void> {
  if (isUnread(currentMesh(context.getState().device))) await readOpenMesh(context);
}

/**
 * Makes another mesh current, at once and as it is stored: what a page shows and what is done there are for the same mesh.
 * Ends when the server has told how it is now, or has not. A device that is leaving is the last one: the others go on when
 * their mesh is open again.
 */
export async function switchMesh(context: NetworkContext, key: string): Promise<void> {
  const leaving = untilLeft(context.actions);
  if (leaving) {
    const isWanted = chooseAnew(context);
    await leaving;
    if (!isWanted()) return;
  }
  if (isMeshBusy(context)) return;
  chooseAnew(context);
  if (currentNetwork(context.getState().device) === key) return completeOpenMesh(context);
  openMesh(context, key);
  await readOpenMesh(context);
}
