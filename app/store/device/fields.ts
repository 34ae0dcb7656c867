// Actions that do nothing but give one field of the state a new value.

import type {ActionType} from '../actionTypes';
import type {DeviceCase, DeviceCases} from './context';
import {asRecord} from './input';
import {pick} from './keep';
import type {AutoConnectParams, DeviceState} from './state';

const fieldOfAction = {
  SET_MESH_MODULE: 'meshModule',
  SET_BLUETOOTH_STATUS: 'bluetoothEnabled',
  SET_SYSTEM_LOCATION_STATUS: 'systemLocationEnabled',
  SET_MESH_MODULE_SERVICE_CONNECT_STATUS: 'meshModuleServiceConnected',
  SET_RECONNECT: 'reconnect',
  SET_NEED_SAVE_STATUS: 'needSave',
  SET_ALLOW_SAVE_CFG: 'allowSaveCfg',
  SET_MESH_CONFIG_STATUS: 'meshConfiging',
  SAVE_FILE_VERSION: 'fileVersion',
  SAVE_OTA_SND_STATE: 'otaSndState',
  SAVE_OTA_RCV_MASTER_COMPLETE: 'otaRcvMasterComplete',
  SAVE_OTA_RCV_SLAVE_COMPLETE: 'otaRcvSlaveComplete',
  SAVE_OTA_RCV_MASTER_PROGRESS: 'otaRcvMasterProgress',
  SAVE_OTA_RCV_SLAVE_PROGRESS: 'otaRcvSlaveProgress',
  SAVE_IS_MESH_OTA_MODE: 'isMeshOtaMode',
  SET_GATEWAYS_AVAILABLE_COUNT: 'gatewaysAvailableCount',
  SAVE_GOT_DATA_FROM_SERVER: 'gotDataFromServer',
  SAVE_NODES_LOCATION_MAP: 'nodesLocationMap',
  SELECT_MESH_GROUP: 'meshGroupSelected',
  SELECT_MESH_NODE: 'nodeSelected',
} as const satisfies {[T in ActionType]?: keyof DeviceState};

const setField =
  (field: keyof DeviceState): DeviceCase =>
  (state, {data}) =>
    state[field] === data ? state : {...state, [field]: data};

const connectStatus: DeviceCase = (state, {data}) => {
  const {connected, connectMeshAddress} = asRecord<DeviceState>(data);
  // A lost connection leaves the address: it tells where the phone was last.
  return connected === true ? {...state, connected, connectMeshAddress} : {...state, connected: !!connected};
};

const autoConnectParams: DeviceCase = (state, {data}) => ({
  ...state,
  connect: {...state.connect, ...pick(asRecord<AutoConnectParams>(data), ['meshName', 'meshPwd', 'mac'])},
});

const testOpcode: DeviceCase = (state, {data}) => {
  const {opcode, address, value} = asRecord<{opcode: string; address: string; value: string}>(data);
  const {meshTestOpcode, meshTestAddress, meshTestValue} = state;
  return {
    ...state,
    meshTestOpcode: opcode ?? meshTestOpcode,
    meshTestAddress: address ?? meshTestAddress,
    meshTestValue: value ?? meshTestValue,
  };
};

/** How many groups a node can listen to. */
const totalOfGroupIndex: DeviceCase = (state, {payload}) => {
  const {numGroupIds} = asRecord<{numGroupIds: number}>(payload);
  return numGroupIds === undefined ? state : {...state, meshTotalOfGroupIndex: numGroupIds};
};

export const fieldCases: DeviceCases = {
  ...Object.fromEntries(Object.entries(fieldOfAction).map(([type, field]) => [type, setField(field)])),
  SET_MESH_CONNECT_STATUS: connectStatus,
  SET_AUTO_CONNECT_PARAMS: autoConnectParams,
  TEST_MESH_OPCODE: testOpcode,
  GET_TOTAL_OF_GROUP_INDEX: totalOfGroupIndex,
  LOGOUT: (state) => ({...state, gotReducerFromAsyncStorage: true, isCloudLogin: false}),
};
