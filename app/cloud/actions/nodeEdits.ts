// What the driver and the devices report, and changes of single nodes, that the slices take over at once.

import type {MeshNode, UnclaimedNode} from '../../common/records';
import type {Action} from '../../store/action';
import {pick} from '../../store/device/keep';
import type {DriverDevice, InMesh} from './changes';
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

const ofScan = ['n', 'm', 'a', 'k', 't', 'p', 'rssi', 'meshName'] as const satisfies (keyof UnclaimedNode)[];
const ofClaimAll = ['m', 'a', 'k', 'e', 'i'] as const satisfies (keyof UnclaimedNode)[];
const ofMember = ['id', 'n', 'm', 'a', 'i', 'k', 'e', 't', 'p'] as const satisfies (keyof MeshNode)[];

const scanned = (device: DriverDevice) => pick(nodeFields(device), ofScan);

export const nodeEdits = {
  setMeshModule: local('SET_MESH_MODULE'),
  setBluetoothStatus: local('SET_BLUETOOTH_STATUS'),
  setSystemLocationStatus: local('SET_SYSTEM_LOCATION_STATUS'),
  setMeshModuleServiceConnectStatus: local('SET_MESH_MODULE_SERVICE_CONNECT_STATUS'),
  setAutoConnectParams: local('SET_AUTO_CONNECT_PARAMS'),
  setReconnect: local('SET_RECONNECT'),
  setMeshConnectStatus: local('SET_MESH_CONNECT_STATUS'),
  setRefreshCompleted: local('SET_REFRESH_COMPLETED'),
  setAllowSaveCFG: local('SET_ALLOW_SAVE_CFG'),
  setMeshConfigStatus: local('SET_MESH_CONFIG_STATUS'),
  setNodeSwGroupAddr: local('SET_NODE_GROUP_ADDR'),
  setNodeParticular: local('SET_NODE_PARTICULAR'),
  addMeshNodesBulbsShape: local('ADD_MESH_NODES_BULBS_SHAPE'),
  addMeshNodesOnline: local('ADD_MESH_NODES_ONLINE'),
  addMeshNodeFiles: local('ADD_MESH_NODE_FILES'),
  addMeshNodesOta: local('ADD_MESH_NODES_OTA'),
  updateMeshNodeInfo: local('UPDATE_MESH_NODE_INFO'),
  addMeshNodesUnclaimedBatch: (devices: DriverDevice[]): Action<'ADD_MESH_NODES_UNCLAIMED_BATCH'> => ({
    type: 'ADD_MESH_NODES_UNCLAIMED_BATCH',
    meta: {data: devices.map(scanned)},
  }),
  addMeshNodesUnclaimed: (device: DriverDevice): Action<'ADD_MESH_NODES_UNCLAIMED'> => ({
    type: 'ADD_MESH_NODES_UNCLAIMED',
    meta: {data: scanned(device)},
  }),
  updateMeshNodesUnclaimed: (
    device: Pick<DriverDevice, 'macAddress'> & Partial<DriverDevice>,
  ): Action<'UPDATE_MESH_NODES_UNCLAIMED'> => ({
    type: 'UPDATE_MESH_NODES_UNCLAIMED',
    meta: {data: pick(nodeFields(device), ofClaimAll)},
  }),
  addMeshNodesClaimed: ({network, ...device}: DriverDevice & InMesh): Action<'ADD_MESH_NODES_CLAIMED'> => ({
    type: 'ADD_MESH_NODES_CLAIMED',
    meta: {
      data: {...pick(nodeFields(device), ofMember), network},
    },
  }),
  /** Removes the record of a node that does not answer. */
  forceDelMeshNode: (node: MeshNode, isCloudLogin = true): Action<'UNCLAIM_MESH_NODE'> => ({
    type: 'UNCLAIM_MESH_NODE',
    meta: {data: {...pick(node, ['n', 'm', 'id', 'a', 'k', 't']), isCloudLogin}},
  }),
  /** Forgets the deletions that the server has carried out; without a list, all that wait. */
  clearAllUploadDeleteNodeIds: local('CLEAR_ALL_UPLOAD_DELETE_NODE_IDS'),
  /** The link is gone: the phone's, or that of one gateway. */
  clearMeshNodesOnline: (data: {gatewayMac?: string} = {}): Action<'CLEAR_MESH_NODES_ONLINE'> => ({
    type: 'CLEAR_MESH_NODES_ONLINE',
    meta: {data},
  }),
};
