// Everything the phone knows of its meshes, and the run-time picture of their nodes.

import type {EffectScene} from '../../common/effectRecords';
import type {MeshModule} from '../../common/meshModule';
import type {MeshConfig, MeshGroup, MeshNode, UnclaimedNode} from '../../common/records';
import type {OtaSndState} from '../../common/status';
import type {NodesLocationMap} from './nodesLocationMap';
import type {Removal} from './removals';
import type {MeshAlarm, MeshNodeBulbsShape, MeshNodeFiles, MeshNodeOnline, MeshNodeOta} from './runtimeRecords';

export type {MeshAlarm, MeshNodeBulbsShape, MeshNodeFiles, MeshNodeOnline, MeshNodeOta, NodesLocationMap, OtaSndState};

export interface AutoConnectParams {
  meshName?: string;
  meshPwd?: string;
  /** the node to connect to; null: any */
  mac?: string | null;
}

export interface DeviceState {
  /** the stored state was read, or a fresh one built; the navigation waits for it */
  gotReducerFromAsyncStorage: boolean;
  gotDataFromServer: boolean;
  isCloudLogin: boolean;
  /** identity of this phone; its last 12 characters are its serial on the server */
  guid: string;
  num: number;
  devicesCount: number;
  /** the local mesh (id 0) is normally first */
  ndata: MeshConfig[];
  /** index of the current mesh in `ndata` */
  current: number;
  /** the phone's last sequence numbers in networks whose records are gone, by server and id */
  formerSnos: Record<string, number>;
  /** names of networks whose stored records could not be read */
  lostNetworks: string[];
  /** devices that the user has removed, until he knows how it ended */
  removals: Removal[];
  pids: (number | string)[];
  gatewaysAvailableCount: number;
  allowSaveCfg: boolean;
  /** stored mesh data changed on this phone since the last upload */
  needSave: boolean;
  /** ms, by the clock of whoever wrote it; of the shared configuration that was taken up last, 0 without one */
  configDate: number;
  /** the shared configurations that the meshes here are made of, see `configHistory.ts` */
  configHeads: string[];
  /** these and all that they follow, the newest first */
  configHistory: string[];
  /** marks of files of the peers that have been read, the newest first */
  filesRead: string[];
  /** marks of orders among peers that changed this device for good, the newest first */
  ordersObeyed: string[];
  nodesLocationMap: NodesLocationMap;
  meshModule?: MeshModule;
  meshUnclaimed: UnclaimedNode[];
  /** a log: one MAC may stand in it more than once */
  meshClaimed: Partial<MeshNode>[];
  bluetoothEnabled: boolean;
  systemLocationEnabled: boolean;
  meshModuleServiceConnected: boolean;
  connect: AutoConnectParams;
  reconnect: boolean;
  connected: boolean;
  connectMeshAddress?: number;
  meshConfiging: boolean;
  meshTotalOfGroupIndex: number;
  meshAlarm: MeshAlarm[];
  meshOnline: MeshNodeOnline[];
  nodesFiles: MeshNodeFiles[];
  meshOta: MeshNodeOta[];
  /** version text of the selected firmware file */
  fileVersion: string;
  otaSndState: OtaSndState;
  otaRcvMasterComplete: boolean;
  otaRcvSlaveComplete: boolean;
  /** percent */
  otaRcvMasterProgress: number;
  otaRcvSlaveProgress: number;
  isMeshOtaMode: boolean;
  /** held as a value: compare by id, name or address, never by identity */
  meshGroupSelected?: MeshGroup;
  nodeSelected?: MeshNode;
  meshTestOpcode: string;
  meshTestAddress: string;
  meshTestValue: string;
  sceneCadenceOn: boolean;
  sceneFavoriteOn: boolean;
  sceneIdsFavorite: number[];
  sceneIdSelected: number;
  bulbsShapeName: string;
  bulbsShape: MeshNodeBulbsShape[];
  /** the maps below are keyed by light-string category */
  mscenes: Record<string, EffectScene[]>;
  lightStringType: string;
  msceneIdsFavorite: Record<string, number[]>;
  msceneIdSelected: Record<string, number>;
  nodeFashion: 'color';
  contextIs3d: boolean;
  shapeIs2d: boolean;
}
