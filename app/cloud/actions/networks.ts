// Networks, gateways and sequence numbers, here and on the server.

import type {ControlledNode} from '../../common/records';
import type {Action} from '../../store/action';
import type {Callbacks} from '../../store/commonActions';
import {deviceService} from '../services/deviceService';
import type {MeshToUpload} from '../services/meshFile';
import type {MeshConfigChange} from './changes';
import {afterwards, request} from './creators';
import {meshEdits} from './meshEdits';

/**
 * Picks the fields one by one, because the object given to the creator also holds the callbacks,
 * which have no place in the data. A field added to `MeshConfigChange` has to be added to both
 * lists, or it is dropped here. Defaults stand in for undefined, not for null: `{cloudId: 5}`
 * becomes `needPushNewMesh` false, `meshId` 1, `cloudId` 5 and an empty `meshConfig`, with the
 * rest undefined.
 */
const withDefaults = ({
  needPushNewMesh = false,
  meshId = 1,
  cloudId,
  idOfGroupAll,
  createType,
  meshSn,
  meshAddressOfApp,
  meshConfig = {},
  notReplaceMeshSetting,
}: MeshConfigChange): MeshConfigChange => ({
  needPushNewMesh,
  meshId,
  cloudId,
  idOfGroupAll,
  createType,
  meshSn,
  meshAddressOfApp,
  meshConfig,
  notReplaceMeshSetting,
});

/**
 * Some types have two creators. `updateDevices` and `updateDevicesFromData` both send
 * UPDATE_DEVICES, but only the second adds `data`; `updateOneNode` shares SAVE_MESH_NODE with the
 * local `saveMeshNode`. A change to such a case in a slice touches both.
 */
export const deviceActions = {
  ...meshEdits,
  // Takes its arguments by position, unlike the rows made by `request`, and sends as soon as it is
  // called.
  registerDev: (
    id2: string,
    sign: string,
    key: string,
    resolved?: Callbacks['resolved'],
    rejected?: Callbacks['rejected'],
  ): Action<'REGISTER_DEV'> => ({
    type: 'REGISTER_DEV',
    payload: deviceService.registerDev(id2, sign, key),
    meta: {resolved, rejected},
  }),
  unregisterDev: request('UNREGISTER_DEV', deviceService.unregisterDev),
  getSnos: request('GET_SNOS', deviceService.getSnos),
  updateGateway: request('UPDATE_GATEWAY', deviceService.updateGateway),
  delGateway: request('DEL_GATEWAY', deviceService.delGateway, ({gatewaySN}) => ({
    data: {gatewaySN},
    // Whoever asks knows what it means.
    suppressErrorToast: true,
  })),
  delMeshConfig: request('DEL_MESH_CONFIG', deviceService.delMeshConfig, ({mesh}) => ({
    data: {mesh},
    // Whoever asks knows what it means.
    suppressErrorToast: true,
  })),
  // What the slices learn comes from the same `cfg` that is sent, so they can record what this
  // upload held even if the network has been edited since. `saved` is the object itself and not a
  // copy, so changing it in place before the answer would change that record too. `extra` goes to
  // the service alone.
  configDev: (
    networkId: number | undefined,
    cfg: MeshToUpload,
    extra?: unknown,
    resolved?: Callbacks['resolved'],
    rejected?: Callbacks['rejected'],
  ): Action<'CONFIG_DEV'> => ({
    type: 'CONFIG_DEV',
    payload: deviceService.configDev(networkId, cfg, extra),
    meta: {resolved, rejected, data: {saved: cfg.meshSettings, mark: cfg.mark, follows: cfg.follows}},
  }),
  getDevConfig: request(
    'GET_DEVICES_CONFIG',
    ({meshCloudId, after}: {meshCloudId?: number; isUnasked?: boolean; after?: Promise<unknown>}) =>
      afterwards(deviceService.getDevConfig(meshCloudId), after),
    // No user waits for what the app reads by itself.
    ({meshCloudId, isUnasked}) => ({data: {meshCloudId}, suppressErrorToast: isUnasked}),
  ),
  getLightTotalCnt: request('GET_LIGHT_TOTAL_CNT', ({meshCloudId}: {meshCloudId?: number}) =>
    deviceService.getDevConfig(meshCloudId),
  ),
  getDevices: request('GET_DEVICES', deviceService.getDevices),
  updateDevices: request(
    'UPDATE_DEVICES',
    (asked: {perpage?: number; page?: number; isUnasked?: boolean}) => deviceService.getDevices(asked),
    ({isUnasked}) => ({suppressErrorToast: isUnasked}),
  ),
  updateDevicesFromData: request('UPDATE_DEVICES', deviceService.updateDevicesFromData, ({base, followed}) => ({
    data: {base, followed},
  })),
  saveMeshConfig: request(
    'SAVE_MESH_CONFIG',
    (_: MeshConfigChange) => deviceService.saveMeshConfig(),
    (change) => ({data: withDefaults(change)}),
  ),
  putMeshName: request('PUT_MESH_NAME', deviceService.putMeshName, ({cloudId, name, isNoted}) => ({
    data: {cloudId, name},
    ...(isNoted && {suppressErrorToast: 'unanswered'}),
  })),
  updateOneNode: request(
    'SAVE_MESH_NODE',
    (asked: {node: ControlledNode; isCloud?: boolean; isNoted?: boolean}) => deviceService.updateOneNode(asked),
    // A late answer must not undo what the phone has noted since.
    ({node: {o: _, ...node}, isNoted}) => ({
      data: isNoted ? {m: node.m} : node,
      ...(isNoted && {suppressErrorToast: 'unanswered'}),
    }),
  ),
  share: request('SHARE', deviceService.share),
  modifyDeviceOwner: request('MODIFY_DEVICE_OWNER', deviceService.modifyDeviceOwner),
};
