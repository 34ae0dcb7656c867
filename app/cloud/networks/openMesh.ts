import {config} from '../../configs/config';
import {cloudFlags} from '../../store/cloudFlags';
import {outcome} from '../../store/outcome';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import type {NetworkContext} from './context';

/** Makes the mesh with this serial current. */
export function openMesh({getState, actions}: NetworkContext, meshSn: string): void {
  const index = getState().device.ndata.findIndex(({sn}) => sn === meshSn);
  if (index < 0) return;
  actions.saveDevicePickerIndex(index);
  const [group] = getState().device.ndata[index].b_screen_groups;
  if (!group) return;
  actions.selectMeshGroup(group);
  actions.selectMeshNode(undefined);
}

/** Learns from the server which devices and groups the network has. Rejects when that fails. */
export async function readMesh({actions}: Pick<NetworkContext, 'actions'>, meshCloudId: number): Promise<void> {
  const {oldAppServerAddr, oldAppLoginName} = config;
  const owner = {oldAppServerAddr, oldAppLoginName};
  await outcome(actions.getDevConfig, {meshCloudId, ...owner});
  actions.updateDisGroup({}, owner);
}

/** A claim that is under way is for the mesh that is open; in another one the device's key would be lost. */
export function isMeshBusy({getState}: Pick<NetworkContext, 'getState'>): boolean {
  const {meshConfiging} = getState().device;
  if (meshConfiging) say('Waiting');
  return meshConfiging;
}

const latestWish = new WeakMap<NetworkContext['actions'], string>();

/**
 * Makes another mesh current, as the server knows it now; without an answer, as it is stored. When the user has chosen
 * yet another one meanwhile, that one counts.
 */
export async function switchMesh(context: NetworkContext, meshSn: string): Promise<void> {
  const {getState, actions} = context;
  if (isMeshBusy(context)) return;
  latestWish.set(actions, meshSn);
  const cloudId = getState().device.ndata.find(({sn}) => sn === meshSn)?.cloudId;
  if (cloudId && cloudFlags(getState()).isCloudLogin) {
    await readMesh(context, cloudId).catch((failure) =>
      LOG.extend('DEVICES').warn('The network could not be read before the switch:', failure),
    );
  }
  if (latestWish.get(actions) === meshSn && !isMeshBusy(context)) openMesh(context, meshSn);
}
