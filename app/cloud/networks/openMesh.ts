import {isUnread} from '../../common/meshQueries';
import {placeOfNetwork} from '../../common/networkKey';
import {cloudFlags} from '../../store/cloudFlags';
import {currentMesh} from '../../store/device/meshes';
import {outcome} from '../../store/outcome';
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

/** Learns from the server which devices and groups the network has. Rejects when that fails. */
export async function readMesh({actions}: Pick<NetworkContext, 'actions'>, meshCloudId: number): Promise<void> {
  await outcome(actions.getDevConfig, {meshCloudId});
  actions.updateDisGroup({});
}

/** A claim that is under way is for the mesh that is open; in another one the device's key would be lost. */
export function isMeshBusy({getState}: Pick<NetworkContext, 'getState'>): boolean {
  const {meshConfiging} = getState().device;
  if (meshConfiging) say('Waiting');
  return meshConfiging;
}

const latestChoice = new WeakMap<NetworkContext['actions'], object>();

/** The user wants another network open. What is returned tells whether that still holds: the latest choice counts. */
export function chooseAnew({actions}: Pick<NetworkContext, 'actions'>): () => boolean {
  const choice = {};
  latestChoice.set(actions, choice);
  return () => latestChoice.get(actions) === choice;
}

/** Without an answer the mesh stays as it is stored. */
async function readStored(context: NetworkContext, cloudId: number | undefined): Promise<void> {
  if (!cloudId || !cloudFlags(context.getState()).isCloudLogin) return;
  await readMesh(context, cloudId).catch((failure) =>
    LOG.extend('DEVICES').warn('The network could not be read:', failure),
  );
}

/** Of some networks the phone knows the name only until they are open. */
export async function completeOpenMesh(context: NetworkContext): Promise<void> {
  const mesh = currentMesh(context.getState().device);
  if (isUnread(mesh)) await readStored(context, mesh?.cloudId);
}

/** Makes another mesh current, as the server knows it now. */
export async function switchMesh(context: NetworkContext, key: string): Promise<void> {
  const {getState} = context;
  if (isMeshBusy(context)) return;
  const isWanted = chooseAnew(context);
  const {ndata, current} = getState().device;
  const place = placeOfNetwork(ndata, key);
  if (place === current) return completeOpenMesh(context);
  await readStored(context, ndata[place]?.cloudId);
  if (isWanted() && !isMeshBusy(context)) openMesh(context, key);
}
