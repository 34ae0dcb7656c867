/*
 * Supplies the slice's starting values, which also serve as the clean ground when a shared mesh
 * replaces the current one: `replaceMeshSetting` spreads them first and lays over them what
 * outlives the change. The first call builds the object and later calls hand out that same one, so
 * callers share its lists and maps and must copy before changing anything.
 */
import {lightStringMscenes, msceneIdSelected, msceneIdsFavorite} from '../../common/scenes/defaults';
import {getUnionedMscenes} from '../../common/scenes/lists';
import {random} from '../../platform/random';
import {getBulbsShapeName} from './lightStringType';
import {defaultNodesLocationMap} from './nodesLocationMap';
import type {DeviceState} from './state';

/**
 * Stays undefined until the first call, so loading this module alone draws no `guid`.
 */
let defaults: DeviceState | undefined;

/** Built once a run, so that a slice made anew keeps the phone's `guid`. */
export const initialDeviceState = (): DeviceState => {
  defaults ??= build();
  return defaults;
};

/**
 * Assigned only after `initialDeviceState` is defined: a call while this module is still loading
 * would throw. The two scene id maps are spread, so replacing an entry in the state leaves the
 * imported defaults alone.
 */
const build = (): DeviceState => ({
  gotReducerFromAsyncStorage: false,
  gotDataFromServer: false,
  isCloudLogin: false,
  guid: random.uuid().toUpperCase(),
  num: 0,
  devicesCount: 0,
  ndata: [],
  current: 0,
  formerSnos: {},
  lostNetworks: [],
  removals: [],
  pids: [],
  gatewaysAvailableCount: 0,
  allowSaveCfg: true,
  needSave: false,
  configDate: 0,
  configHeads: [],
  configHistory: [],
  filesRead: [],
  ordersObeyed: [],
  nodesLocationMap: defaultNodesLocationMap,
  meshUnclaimed: [],
  meshClaimed: [],
  bluetoothEnabled: true,
  systemLocationEnabled: true,
  meshModuleServiceConnected: false,
  connect: {},
  reconnect: false,
  connected: false,
  meshConfiging: false,
  meshTotalOfGroupIndex: 8,
  meshAlarm: [],
  meshOnline: [],
  nodesFiles: [],
  meshOta: [],
  fileVersion: '0',
  otaSndState: 'idle',
  otaRcvMasterComplete: false,
  otaRcvSlaveComplete: false,
  otaRcvMasterProgress: 0,
  otaRcvSlaveProgress: 0,
  isMeshOtaMode: false,
  meshTestOpcode: '0xEE',
  meshTestAddress: '0x01',
  meshTestValue: '0xA5A5',
  sceneCadenceOn: false,
  sceneFavoriteOn: false,
  sceneIdsFavorite: [0, 1, 7],
  sceneIdSelected: 0,
  bulbsShapeName: getBulbsShapeName({}),
  bulbsShape: [],
  mscenes: getUnionedMscenes(lightStringMscenes),
  lightStringType: 'linearLightPvc',
  msceneIdsFavorite: {...msceneIdsFavorite},
  msceneIdSelected: {...msceneIdSelected},
  nodeFashion: 'color',
  contextIs3d: false,
  shapeIs2d: false,
});
