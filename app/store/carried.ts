// What each action carries: `data` is what its creator tells the slices, `payload` what its work has brought, or a value
// that a creator hands over as such. Creators, slices and middleware have their types from here. A payload from outside
// has had its fields checked where it came in (answers of the server: `common/serverFields.ts`); any may be missing.

import type {PeerGateway} from '../common/busNodes';
import type {CloudGroup, CloudNetwork, NetworkDetail} from '../common/cloudRecords';
import type {ClaimPayload} from '../common/meshModule';
import type {MeshShareRecord} from '../common/meshShare';
import type {MeshConfig, MeshNode, NodeParticular, SnoEntry, UnclaimedNode} from '../common/records';
import type {StackAlarm} from '../platform/meshStack/types';
import type {PeerThread} from '../platform/peerNode/types';
import type {DebugPrintEntry} from '../utils/debugPrints';
import type {ActionType, PersistedSlice} from './actionTypes';
import type {AliossState} from './alioss';
import type {
  FilesOfNode,
  GroupChange,
  GroupControlChange,
  GroupEdit,
  InMesh,
  LightControlChange,
  MemberChange,
  MeshConfigChange,
  NodeChange,
  NodeReport,
} from './changes';
import type {ConfigHistory, Followed} from './device/configHistory';
import type {SceneChanges} from './device/effectScenes';
import type {BusRequest} from './device/gateways';
import type {AutoConnectParams, DeviceState, MeshAlarm, MeshNodeBulbsShape, MeshNodeOta} from './device/state';
import type {UnfinishedUpdate} from './localPersistence';
import type {PeerAppOta, Relay} from './textile';
import type {Login, PublicInfo, ServerCfg, UserState} from './user';
import type {AppBaseCfg, StoreToast, WindowShape} from './utils';

interface Answer<T> {
  data?: T;
}

/** Rows of the server, or the meshes of another device of the account. */
export interface NetworkList extends Answer<{rows?: CloudNetwork[]}> {
  ndata?: MeshConfig[];
  num?: number;
}

export interface GroupList extends Answer<{groups?: CloudGroup[]}> {
  success?: boolean;
}

export interface ScreenList {
  count?: number;
  screens?: object[];
}

interface Items<T> {
  items?: T[];
}

/** A field of the device slice that the action sets. */
type Field<F extends keyof DeviceState> = {data: DeviceState[F]};

interface Carried {
  SAVE_MODE: {payload: number};
  /** each is checked by its slice */
  GET_REDUCER_FROM_ASYNC_STORAGE: {payload: {[Slice in PersistedSlice]?: unknown}};

  GET_BIND_PHONE_SEND: {payload: Partial<UserState>};
  GET_BIND_PHONE_VERIFY: {payload: Partial<UserState>};
  EMAIL_SEND: {payload: Partial<UserState>};
  SET_ALLOW_USER_REGISTER: {data: boolean};
  GET_SERVER_CFG: {payload: Answer<ServerCfg>};
  CHECK_TOKEN: {payload: Login};
  LOGIN: {payload: Login};
  SAVE_LOGIN: {payload: Login};
  LOGIN_CODE: {payload: Login};
  CHECK_LOGIN: {payload: Login};
  /** key of the network, in hex */
  REFUSE_UPLOAD: {data: string};
  SAVE_AREA_MAP: {data: UserState['areaMap']};
  UPDATE_CLIENT_USER_INFO: {payload: PublicInfo};
  GET_USER_INFO: {data: {userId: number | string}; payload: PublicInfo};
  UPDATE_USER_NAME_LOCAL: {data: string};
  UPDATE_USER_ADDR_LOCAL: {data: string};
  UPDATE_USER_EMAIL_LOCAL: {data: string};
  UPDATE_USER_HEAD_IMAGE_LOCAL: {data: string};
  UPDATE_USER_PHONE_LOCAL: {data: string};
  GET_ALI_OSS_TOKEN_OF_USER_SETTING: {payload: Partial<AliossState>};

  TOAST: {payload: StoreToast};
  /** ms */
  FORBIDDEN403: {payload: number};
  SAVE_FONT_NAMES: {data: string[]};
  SAVE_APP_BASE_CFG: {data: Partial<AppBaseCfg>};
  APPEND_DEBUG_FW_PRINT: {data: DebugPrintEntry};
  LAYOUT: {data: WindowShape};

  REGISTER: {payload: {ndata?: MeshConfig[]}};
  /** place in the list of meshes */
  SAVE_DEVICE_PICKER_INDEX: {payload: number};
  REPLACE_MESH_SETTING: {data: MeshShareRecord};
  /** `mark` of the shared configuration that was written, and those that it follows */
  CONFIG_DEV: {data: {saved?: MeshConfig[]; mark?: string; follows?: ConfigHistory}};
  GET_SNOS: {payload: Answer<{snos?: SnoEntry[]}>};
  DEL_GATEWAY: {data: {gatewaySN?: string}};
  GET_DEVICES: {payload: NetworkList};
  /** `followed`: which shared configurations it is made of; `base`: the meshes before the edits that only this device knows */
  UPDATE_DEVICES: {data: {base?: MeshConfig[]; followed?: Followed} | undefined; payload: NetworkList};
  GET_DEVICES_CONFIG: {data: {meshCloudId?: number}; payload: Answer<NetworkDetail>};
  GET_LIGHT_TOTAL_CNT: {payload: Answer<NetworkDetail>};
  SAVE_MESH_CONFIG: {data: MeshConfigChange};
  SET_MESH_NO_EDITABLE: {data: {cloudId: number; noEditable: boolean}};
  PUT_MESH_NAME: {data: {cloudId: number; name: string}};
  DEL_MESH_CONFIG: {data: {mesh: Partial<MeshConfig>}};
  /** `isOnServer`: it has the name already; else it is told later */
  SAVE_MESH_NODE: {data: NodeChange & InMesh & {isOnServer?: boolean}};
  SAVE_MESH_NODES: {data: NodeChange[]};
  SAVE_NODES_LOCATION_MAP: Field<'nodesLocationMap'>;
  ALIGN_SOME_NODES: {data: Pick<MeshNode, 'm'>[]};
  SAVE_SCENE: {data: Partial<SceneChanges>};
  SAVE_CONTEXT_IS_3D: {data: Pick<DeviceState, 'contextIs3d'>};
  SAVE_SHAPE_IS_2D: {data: Pick<DeviceState, 'shapeIs2d'>};
  SAVE_FILE_VERSION: Field<'fileVersion'>;
  SAVE_OTA_SND_STATE: Field<'otaSndState'>;
  SAVE_OTA_RCV_MASTER_COMPLETE: Field<'otaRcvMasterComplete'>;
  SAVE_OTA_RCV_SLAVE_COMPLETE: Field<'otaRcvSlaveComplete'>;
  SAVE_OTA_RCV_MASTER_PROGRESS: Field<'otaRcvMasterProgress'>;
  SAVE_OTA_RCV_SLAVE_PROGRESS: Field<'otaRcvSlaveProgress'>;
  SAVE_IS_MESH_OTA_MODE: Field<'isMeshOtaMode'>;
  SET_NEED_SAVE_STATUS: Field<'needSave'>;
  /** `joining`: a device that is about to join the mesh, with as much of it as is known */
  SAVE_MISC: {
    data: Partial<Pick<MeshConfig, 'snos' | 'meshAddressOfApp' | 'meshSnoOfApp' | 'ivIndex' | 'maxAllocedAddr'>> &
      Partial<Pick<DeviceState, 'configDate' | 'configHeads' | 'configHistory' | 'filesRead' | 'ordersObeyed'>> & {
        joining?: NodeChange;
      };
  };
  SET_MESH_MODULE: Field<'meshModule'>;
  SET_BLUETOOTH_STATUS: Field<'bluetoothEnabled'>;
  SET_SYSTEM_LOCATION_STATUS: Field<'systemLocationEnabled'>;
  SET_MESH_MODULE_SERVICE_CONNECT_STATUS: Field<'meshModuleServiceConnected'>;
  SET_AUTO_CONNECT_PARAMS: {data: AutoConnectParams};
  SET_RECONNECT: Field<'reconnect'>;
  SET_MESH_CONNECT_STATUS: {data: {connected: boolean; connectMeshAddress?: number}};
  ADD_MESH_NODES_UNCLAIMED_BATCH: {data: Partial<UnclaimedNode>[]};
  ADD_MESH_NODES_UNCLAIMED: {data: Partial<UnclaimedNode>};
  UPDATE_MESH_NODES_UNCLAIMED: {data: Partial<UnclaimedNode>};
  ADD_MESH_NODES_CLAIMED: {data: Partial<MeshNode> & InMesh};
  SET_ALLOW_SAVE_CFG: Field<'allowSaveCfg'>;
  SET_MESH_CONFIG_STATUS: Field<'meshConfiging'>;
  CLAIM_MESH_NODE: {data: Partial<MeshNode> & InMesh; payload: Partial<ClaimPayload>};
  UNCLAIM_MESH_NODE: {data: Partial<MeshNode> & {isCloudLogin?: boolean}};
  /** absent: all */
  CLEAR_ALL_UPLOAD_DELETE_NODE_IDS: {data: number[] | undefined};
  SAVE_REMOVALS: Field<'removals'>;
  GET_TOTAL_OF_GROUP_INDEX: {payload: {numGroupIds?: number}};
  SET_NODE_GROUP_ADDR: {data: {macAddress: string; groupAddresses: number[]; name?: string}};
  CLOUD_GROUP_ADD_NODES: {data: MemberChange};
  CLOUD_GROUP_REMOVE_NODES: {data: MemberChange};
  SET_NODE_PARTICULAR: {data: {macAddress: string; particular: NodeParticular}};
  ADD_MESH_NODES_BULBS_SHAPE: {data: MeshNodeBulbsShape};
  SET_MESH_ALARM: {data: Partial<MeshAlarm>};
  GET_MESH_ALARM: {data: Pick<MeshAlarm, 'meshAddress'>; payload: StackAlarm};
  CTRL_LIGHT: {data: LightControlChange};
  CLEAR_MESH_NODES_ONLINE: {data: {gatewayMac?: string}};
  ADD_MESH_NODES_ONLINE: {data: NodeReport[]};
  ADD_MESH_NODE_FILES: {data: FilesOfNode};
  ADD_MESH_NODES_OTA: {data: MeshNodeOta | MeshNodeOta[]};
  UPDATE_MESH_NODE_INFO: {data: {macAddress: string; nodeInfo: string}};
  /** as typed, in hex */
  TEST_MESH_OPCODE: {data: {opcode: string; address: string; value: string}};
  SET_GATEWAY_SN: {data: MeshConfig['sn']};
  SAVE_GATEWAY: {data: Pick<PeerGateway, 'peer'> & Partial<PeerGateway>};
  SET_GATEWAYS_AVAILABLE_COUNT: Field<'gatewaysAvailableCount'>;
  SAVE_GOT_DATA_FROM_SERVER: Field<'gotDataFromServer'>;
  DEL_BUS_OF_GATEWAY: {data: {peer: string; busPort: number}};
  INIT_BUS_NODES: {data: BusRequest};
  SAVE_IPFS_RELAYS_MANUAL: {data: MeshConfig['ipfsRelaysManual']};
  SELECT_MESH_GROUP: Field<'meshGroupSelected'>;
  SELECT_MESH_NODE: Field<'nodeSelected'>;
  SAVE_MESH_GROUP: {data: GroupEdit};
  DEL_MESH_GROUP: {data: GroupChange & {ignoreCompareGroupId?: boolean; isCloudLogin?: boolean}};
  /** `isOnServer`: it has just been told; else the phone alone knows */
  CLOUD_GROUP_UPDATE: {data: {group: GroupChange; isOnServer?: boolean}};
  UPDATE_MY_DISGROUP: {payload: GroupList};
  GET_MY_DISGROUP: {payload: GroupList};
  /** the server's number of the group */
  DELETE_DISGROUP: {data: number};
  KEEP_DISGROUP: {data: number};
  RENAME_NEW_GROUP: {data: {name: string; newName: string}};
  CTRL_GROUP_SCREEN: {data: GroupControlChange};
  TEXTILE_ACCOUNT_GET: {data: {needSave?: boolean}; payload: {peers?: {id: string}[]}};
  REMOVE_DEVICE_CACHE_BY_ID: {data: number | string};

  SET_REFRESH_COMPLETED: {data: boolean};
  UPDATA_GROUP_SCREEN: {payload: ScreenList};
  GET_GROUP_SCREEN: {payload: ScreenList};

  SAVE_DEBUG_FW_PRINT: {payload: boolean};
  SAVE_FORCE_BT_DIMMING: {payload: boolean};
  SAVE_UNFINISHED_UPDATES: {payload: UnfinishedUpdate[]};
  SAVE_USER_PHONE: {payload: string};
  SAVE_SERVER_ADDRESS_CHANGEABLE: {payload: boolean};
  SAVE_APP_ONCE_VALUES: {data: {appOnceEditScene?: boolean}};
  SAVE_SERVER_ADDRESS: {payload: string};
  SAVE_DNS: {data: {domain: string; ip: string}};
  SAVE_LOCALE: {data: string};
  SAVE_CITY: {payload: string};
  SAVE_SEARCHER_HISTORYS: {payload: string[]};

  GET_ALI_OSS_TOKEN: {payload: Partial<AliossState>};

  SET_TEXTILE_INIT_STATUS: {data: boolean};
  TEXTILE_IPFS_PEER: {payload: string};
  SET_RELAYS_AUTO: {data: Relay[]};
  SET_IPFS_PEER_CONNECTING: {data: string | undefined};
  TEXTILE_THREADS_LIST: {payload: Items<PeerThread>};
  TEXTILE_MESSAGES_LIST: {payload: Items<object>};
  TEXTILE_FILE_UPDATE: {payload: object[]};
  TEXTILE_FILES_LIST: {data: {thread?: string}; payload: object[]};
  ADD_IPFS_NODES_APP_OTA: {data: PeerAppOta};

  SYNC_REDUCER_TO_ASYNC_STORAGE: {payload: PersistedSlice};
}

/** Actions that are not listed tell the slices no more than that they happen. */
export type DataOf<T extends ActionType> = T extends keyof Carried
  ? Carried[T] extends {data: infer Data}
    ? Data
    : undefined
  : undefined;

export type PayloadOf<T extends ActionType> = T extends keyof Carried
  ? Carried[T] extends {payload: infer Payload}
    ? Payload
    : unknown
  : unknown;
