// Actions that do nothing but give one field of the state a new value.

import type {ActionType} from '../actionTypes';
import type {DataOf} from '../carried';
import type {DeviceCase, DeviceCases} from './context';
import {asRecord} from './input';
import {pick} from './keep';
import type {DeviceState} from './state';

/** Fields that can hold what the action carries. */
type FieldFor<T extends ActionType> = {
  /**
   * A field whose type cannot hold the data turns into never and drops out of the union; `-?`
   * keeps the undefined of optional fields out of it.
   */
  [F in keyof DeviceState]-?: DataOf<T> extends DeviceState[F] ? F : never;
}[keyof DeviceState];

/**
 * The compiler checks each pair, so a field of the wrong type does not build. An action that needs
 * more than a plain assignment gets its own case below.
 */
const fieldOfAction = {
  SET_MESH_MODULE: 'meshModule',
  SET_BLUETOOTH_STATUS: 'bluetoothEnabled',
  SET_SYSTEM_LOCATION_STATUS: 'systemLocationEnabled',
  SET_MESH_MODULE_SERVICE_CONNECT_STATUS: 'meshModuleServiceConnected',
  SET_RECONNECT: 'reconnect',
  SET_NEED_SAVE_STATUS: 'needSave',
  SET_ALLOW_SAVE_CFG: 'allowSaveCfg',
  SET_MESH_CONFIG_STATUS: 'meshConfiging',
  SAVE_REMOVALS: 'removals',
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
} as const satisfies {[T in ActionType]?: FieldFor<T>};

/**
 * The same value gives back the same state. That goes by identity, so an object changed in place
 * is not noticed. Undefined is stored like any other value and so clears a field.
 */
const setField =
  (field: keyof DeviceState) =>
  (state: DeviceState, {data}: {data: unknown}): DeviceState =>
    state[field] === data ? state : {...state, [field]: data};

const connectStatus: DeviceCase<'SET_MESH_CONNECT_STATUS'> = (state, {data}) => {
  // Anything but true counts as not connected, a missing value too.
  const {connected, connectMeshAddress} = data;
  // A lost connection leaves the address: it tells where the phone was last.
  return connected === true ? {...state, connected, connectMeshAddress} : {...state, connected: !!connected};
};

const autoConnectParams: DeviceCase<'SET_AUTO_CONNECT_PARAMS'> = (state, {data}) => ({
  ...state,
  connect: {...state.connect, ...pick(data, ['meshName', 'meshPwd', 'mac'])},
});

/**
 * Zero is a value and is taken; null and undefined keep what was there.
 */
const testOpcode: DeviceCase<'TEST_MESH_OPCODE'> = (state, {data}) => {
  const {opcode, address, value} = data;
  const {meshTestOpcode, meshTestAddress, meshTestValue} = state;
  return {
    ...state,
    meshTestOpcode: opcode ?? meshTestOpcode,
    meshTestAddress: address ?? meshTestAddress,
    meshTestValue: value ?? meshTestValue,
  };
};

/** How many groups a node can listen to. */
const totalOfGroupIndex: DeviceCase<'GET_TOTAL_OF_GROUP_INDEX'> = (state, {payload}) => {
  const {numGroupIds} = asRecord(payload);
  return numGroupIds === undefined ? state : {...state, meshTotalOfGroupIndex: numGroupIds};
};

/**
 * `Object.fromEntries` forgets which field belongs to which action, so the check of the pairs
 * rests on the table above. An entry below would win over one of the same name from the table.
 */
export const fieldCases: DeviceCases = {
  ...Object.fromEntries(Object.entries(fieldOfAction).map(([type, field]) => [type, setField(field)])),
  SET_MESH_CONNECT_STATUS: connectStatus,
  SET_AUTO_CONNECT_PARAMS: autoConnectParams,
  TEST_MESH_OPCODE: testOpcode,
  GET_TOTAL_OF_GROUP_INDEX: totalOfGroupIndex,
  // The meshes stay in the state after a logout.
  LOGOUT: (state) => ({...state, gotReducerFromAsyncStorage: true, isCloudLogin: false}),
};
