// What the driver and the devices report, and changes of single nodes, that the slices take over at once.

import type {MeshModule} from '../../common/meshModule';
import type {MeshNode, NodeParticular} from '../../common/records';
import type {Action} from '../../store/action';
import {pick} from '../../store/device/keep';
import type {AutoConnectParams, MeshNodeBulbsShape, MeshNodeOta} from '../../store/device/state';
import type {DriverDevice, FilesOfNode, InMesh, LightControlChange, NodeReport} from './changes';
import {local} from './creators';

/** The fields of a device as node records name them. */
export const nodeFields = (device: Partial<DriverDevice>) => ({
  id: device.id,
  sn: device.sn,
  n: device.name,
  m: device.macAddress,
  a: device.meshAddress,
  k: device.dhmKey,
  e: device.elementCnt,
  i: device.nodeInfo,
  t: device.type,
  p: device.particular,
  rssi: device.rssi,
  meshName: device.meshName,
});

const scanned = (device: DriverDevice) => pick(nodeFields(device), ['n', 'm', 'a', 'k', 't', 'p', 'rssi', 'meshName']);

export const nodeEdits = {
  setMeshModule: local<MeshModule | undefined>('SET_MESH_MODULE'),
  setBluetoothStatus: local<boolean>('SET_BLUETOOTH_STATUS'),
  setSystemLocationStatus: local<boolean>('SET_SYSTEM_LOCATION_STATUS'),
  setMeshModuleServiceConnectStatus: local<boolean>('SET_MESH_MODULE_SERVICE_CONNECT_STATUS'),
  setAutoConnectParams: local<AutoConnectParams>('SET_AUTO_CONNECT_PARAMS'),
  setReconnect: local<boolean>('SET_RECONNECT'),
  setMeshConnectStatus: local<{connected: boolean; connectMeshAddress?: number}>('SET_MESH_CONNECT_STATUS'),
  setRefreshCompleted: local<boolean>('SET_REFRESH_COMPLETED'),
  setAllowSaveCFG: local<boolean>('SET_ALLOW_SAVE_CFG'),
  setMeshConfigStatus: local<boolean>('SET_MESH_CONFIG_STATUS'),
  setNodeSwGroupAddr: local<{macAddress: string; groupAddresses: number[]}>('SET_NODE_GROUP_ADDR', 'device'),
  setNodeParticular: local<{macAddress: string; particular: NodeParticular}>('SET_NODE_PARTICULAR', 'device'),
  addMeshNodesBulbsShape: local<MeshNodeBulbsShape>('ADD_MESH_NODES_BULBS_SHAPE', 'device'),
  fakeCtrlLight: local<LightControlChange>('CTRL_LIGHT', 'device'),
  addMeshNodesOnline: local<NodeReport[]>('ADD_MESH_NODES_ONLINE'),
  addMeshNodeFiles: local<FilesOfNode>('ADD_MESH_NODE_FILES'),
  addMeshNodesOta: local<MeshNodeOta | MeshNodeOta[]>('ADD_MESH_NODES_OTA'),
  updateMeshNodeInfo: local<{macAddress: string; nodeInfo: string}>('UPDATE_MESH_NODE_INFO', 'device'),
  addMeshNodesUnclaimedBatch: (devices: DriverDevice[]): Action => ({
    type: 'ADD_MESH_NODES_UNCLAIMED_BATCH',
    meta: {data: devices.map(scanned), sync: 'device'},
  }),
  addMeshNodesUnclaimed: (device: DriverDevice): Action => ({
    type: 'ADD_MESH_NODES_UNCLAIMED',
    meta: {data: scanned(device), sync: 'device'},
  }),
  updateMeshNodesUnclaimed: (device: Pick<DriverDevice, 'macAddress'> & Partial<DriverDevice>): Action => ({
    type: 'UPDATE_MESH_NODES_UNCLAIMED',
    meta: {data: pick(nodeFields(device), ['m', 'a', 'k', 'e', 'i']), sync: 'device'},
  }),
  addMeshNodesClaimed: ({network, ...device}: DriverDevice & InMesh): Action => ({
    type: 'ADD_MESH_NODES_CLAIMED',
    meta: {
      data: {...pick(nodeFields(device), ['id', 'n', 'm', 'a', 'i', 'k', 'e', 't', 'p']), network},
      sync: 'device',
    },
  }),
  /** Removes the record of a node that does not answer. */
  forceDelMeshNode: (node: MeshNode, isCloudLogin = true): Action => ({
    type: 'UNCLAIM_MESH_NODE',
    meta: {data: {...pick(node, ['n', 'm', 'id', 'a', 'k', 't']), isCloudLogin}, sync: 'device'},
  }),
  /** Forgets the deletions that the server has carried out; without a list, all that wait. */
  clearAllUploadDeleteNodeIds: (ids?: number[]): Action => ({
    type: 'CLEAR_ALL_UPLOAD_DELETE_NODE_IDS',
    meta: {data: ids, sync: 'device'},
  }),
  /** The link is gone: the phone's, or that of one gateway. */
  clearMeshNodesOnline: (data: {gatewayMac?: string} = {}): Action => ({type: 'CLEAR_MESH_NODES_ONLINE', meta: {data}}),
};
