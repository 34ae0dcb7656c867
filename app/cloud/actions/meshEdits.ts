// Changes of networks, groups and gateways that the slices take over at once.

import type {Action} from '../../store/action';
import type {GroupChange} from './changes';
import {local, value} from './creators';

/**
 * No row here starts a request or calls anybody back. Those made by `local` carry their value in
 * `meta.data`, while `saveDevicePickerIndex` carries it as the payload, so a row can change its
 * maker only together with the slice that reads it. `saveMeshGroup` gathers its separate arguments
 * into one `data`, where those left out stand as undefined. `deviceActions` spreads these rows
 * first and adds its own: one of the same name there would win silently, and the test for double
 * names would miss it, as it sees only the merged object.
 */
export const meshEdits = {
  justReplaceMeshSetting: local('JUST_REPLACE_MESH_SETTING'),
  replaceMeshSetting: local('REPLACE_MESH_SETTING'),
  saveMisc: local('SAVE_MISC'),
  setMeshNoEditable: local('SET_MESH_NO_EDITABLE'),
  saveRemovals: local('SAVE_REMOVALS'),
  saveMeshNode: local('SAVE_MESH_NODE'),
  saveMeshNodes: local('SAVE_MESH_NODES'),
  saveNodesLocationMap: local('SAVE_NODES_LOCATION_MAP'),
  alignSomeNodes: local('ALIGN_SOME_NODES'),
  selectMeshGroup: local('SELECT_MESH_GROUP'),
  selectMeshNode: local('SELECT_MESH_NODE'),
  delMeshGroup: local('DEL_MESH_GROUP'),
  saveScene: local('SAVE_SCENE'),
  saveContextIs3d: local('SAVE_CONTEXT_IS_3D'),
  saveShapeIs2d: local('SAVE_SHAPE_IS_2D'),
  saveFileVersion: local('SAVE_FILE_VERSION'),
  resetAppOtaFileInfo: local('RESET_APP_OTA_FILE_INFO'),
  saveOtaSndState: local('SAVE_OTA_SND_STATE'),
  saveOtaRcvMasterComplete: local('SAVE_OTA_RCV_MASTER_COMPLETE'),
  saveOtaRcvSlaveComplete: local('SAVE_OTA_RCV_SLAVE_COMPLETE'),
  saveOtaRcvMasterProgress: local('SAVE_OTA_RCV_MASTER_PROGRESS'),
  saveOtaRcvSlaveProgress: local('SAVE_OTA_RCV_SLAVE_PROGRESS'),
  saveIsMeshOtaMode: local('SAVE_IS_MESH_OTA_MODE'),
  setGatewaySn: local('SET_GATEWAY_SN'),
  saveGateway: local('SAVE_GATEWAY'),
  setGatewaysAvailableCount: local('SET_GATEWAYS_AVAILABLE_COUNT'),
  saveGotDataFromServer: local('SAVE_GOT_DATA_FROM_SERVER'),
  delBusOfGateway: local('DEL_BUS_OF_GATEWAY'),
  initBusNodes: local('INIT_BUS_NODES'),
  setNeedSaveStatus: local('SET_NEED_SAVE_STATUS'),
  saveIpfsRelaysManual: local('SAVE_IPFS_RELAYS_MANUAL'),
  saveDevicePickerIndex: value('SAVE_DEVICE_PICKER_INDEX'),
  removeDeviceCacheById: local('REMOVE_DEVICE_CACHE_BY_ID'),
  /** `createAs`: addresses of nodes added; `deleteIds`: the server's ids of those removed; the server learns of them later. */
  saveMeshGroup: (
    group: GroupChange,
    notChangeGroupSelected?: boolean,
    createAs?: number[],
    deleteIds?: number[],
  ): Action<'SAVE_MESH_GROUP'> => ({
    type: 'SAVE_MESH_GROUP',
    meta: {data: {group, notChangeGroupSelected, createAs, deleteIds}},
  }),
};
