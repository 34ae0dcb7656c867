// Changes of networks, groups and gateways that the slices take over at once.

import type {PeerGateway} from '../../common/busNodes';
import type {MeshShareRecord} from '../../common/meshShare';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import type {Action} from '../../store/action';
import type {SceneChanges} from '../../store/device/effectScenes';
import type {BusRequest} from '../../store/device/gateways';
import type {GroupRequest} from '../../store/device/groups';
import type {DeviceState, NodesLocationMap, OtaSndState} from '../../store/device/state';
import type {InMesh, NodeChange} from './changes';
import {local, value} from './creators';

export const meshEdits = {
  justReplaceMeshSetting: local<void>('JUST_REPLACE_MESH_SETTING'),
  replaceMeshSetting: local<MeshShareRecord>('REPLACE_MESH_SETTING', 'device'),
  /** `joining`: a device that is about to join the mesh, with as much of it as is known. */
  saveMisc: local<
    Partial<Pick<MeshConfig, 'snos' | 'meshAddressOfApp' | 'meshSnoOfApp' | 'ivIndex' | 'maxAllocedAddr'>> & {
      joining?: NodeChange;
    } & Partial<Pick<DeviceState, 'configDate' | 'ordersObeyed'>>
  >('SAVE_MISC', 'device'),
  setMeshNoEditable: local<{cloudId: number; noEditable: boolean}>('SET_MESH_NO_EDITABLE', 'device'),
  saveMeshNode: local<NodeChange & InMesh>('SAVE_MESH_NODE', 'device'),
  saveMeshNodes: local<NodeChange[]>('SAVE_MESH_NODES', 'device'),
  saveNodesLocationMap: local<NodesLocationMap>('SAVE_NODES_LOCATION_MAP', 'device'),
  alignSomeNodes: local<Pick<MeshNode, 'm'>[]>('ALIGN_SOME_NODES', 'device'),
  selectMeshGroup: local<MeshGroup | undefined>('SELECT_MESH_GROUP', 'device'),
  selectMeshNode: local<MeshNode | undefined>('SELECT_MESH_NODE'),
  delMeshGroup: local<GroupRequest>('DEL_MESH_GROUP', 'device'),
  saveScene: local<Partial<SceneChanges>>('SAVE_SCENE', 'device'),
  saveContextIs3d: local<{contextIs3d: boolean}>('SAVE_CONTEXT_IS_3D', 'device'),
  saveShapeIs2d: local<{shapeIs2d: boolean}>('SAVE_SHAPE_IS_2D', 'device'),
  saveFileVersion: local<string>('SAVE_FILE_VERSION'),
  resetAppOtaFileInfo: local<void>('RESET_APP_OTA_FILE_INFO'),
  saveOtaSndState: local<OtaSndState>('SAVE_OTA_SND_STATE'),
  saveOtaRcvMasterComplete: local<boolean>('SAVE_OTA_RCV_MASTER_COMPLETE'),
  saveOtaRcvSlaveComplete: local<boolean>('SAVE_OTA_RCV_SLAVE_COMPLETE'),
  saveOtaRcvMasterProgress: local<number>('SAVE_OTA_RCV_MASTER_PROGRESS'),
  saveOtaRcvSlaveProgress: local<number>('SAVE_OTA_RCV_SLAVE_PROGRESS'),
  saveIsMeshOtaMode: local<boolean>('SAVE_IS_MESH_OTA_MODE'),
  setGatewaySn: local<string>('SET_GATEWAY_SN', 'device'),
  saveGateway: local<Pick<PeerGateway, 'peer'> & Partial<PeerGateway>>('SAVE_GATEWAY', 'device'),
  setGatewaysAvailableCount: local<number>('SET_GATEWAYS_AVAILABLE_COUNT'),
  saveGotDataFromServer: local<boolean>('SAVE_GOT_DATA_FROM_SERVER'),
  delBusOfGateway: local<{peer: string; busPort: number}>('DEL_BUS_OF_GATEWAY', 'device'),
  initBusNodes: local<BusRequest>('INIT_BUS_NODES', 'device'),
  setNeedSaveStatus: local<boolean>('SET_NEED_SAVE_STATUS', 'device'),
  saveIpfsRelaysManual: local<{peer: string}[]>('SAVE_IPFS_RELAYS_MANUAL', 'device'),
  saveDevicePickerIndex: value<number>('SAVE_DEVICE_PICKER_INDEX', 'device'),
  removeDeviceCacheById: (id: number | string): Action => ({
    type: 'REMOVE_DEVICE_CACHE_BY_ID',
    meta: {id, sync: 'device'},
  }),
  /** `createAs`: addresses of nodes added; `deleteIds`: the server's ids of those removed; the server learns of them later. */
  saveMeshGroup: (
    group: GroupRequest,
    notChangeGroupSelected?: boolean,
    createAs?: number[],
    deleteIds?: number[],
  ): Action => ({
    type: 'SAVE_MESH_GROUP',
    meta: {data: {group, notChangeGroupSelected, createAs, deleteIds}, sync: 'device'},
  }),
};
