// Lamps on the buses of gateways have no radio that a phone could hear. What all drivers for them share does nothing, and
// tells the app that it is ready.

import type {MeshModule} from '../common/meshModule';
import type {StackEvent, StackEvents, StackHandler} from '../platform/meshStack/types';
import {driverConstants, isFirmwareOf} from './driverConstants';

const SERVICE_START_MS = 1000;

const nothing = () => undefined;
const unchanged = ({nodeInfo}: {nodeInfo: string}) => nodeInfo;

/** Online and on/off state stand in the low two bits of a status. */
const stateOf = (status: number) => status & 3;

type Emit = <E extends StackEvent>(event: E, payload: StackEvents[E]) => void;

export function createBusDriver(
  ranges: Pick<MeshModule, 'MESH_ADDRESS_MIN' | 'MESH_ADDRESS_MAX' | 'GROUP_ADDRESS_MIN' | 'GROUP_ADDRESS_MAX'>,
): {driver: MeshModule; emit: Emit} {
  const handlers = new Map<StackEvent, Set<StackHandler<never>>>();
  const emit: Emit = (event, payload) => {
    for (const handler of [...(handlers.get(event) ?? [])] as StackHandler<typeof event>[]) handler(payload);
  };
  const driver: MeshModule = {
    ...driverConstants,
    ...ranges,
    BRIGHTNESS_MIN: 5,
    NODE_STATUS_OFFLINE: 2,
    DELAY_MS_COMMAND: 320,
    DELAY_MS_AFTER_UPDATE_MESH_COMPLETED: 1,
    whiteBalance: {r: 1, g: 0.6, b: 0.24},
    hasOnlineStatusNotify: true,
    isSetNodeGroupAddrReturnAddresses: true,
    passthroughMode: undefined,

    doInit: () => void setTimeout(emit, SERVICE_START_MS, 'serviceConnected', undefined),
    doDestroy: nothing,
    addListener: (event, handler) => void handlers.set(event, (handlers.get(event) ?? new Set()).add(handler)),
    removeListener: (event, handler) => void handlers.get(event)?.delete(handler),
    enableBluetooth: nothing,
    enableSystemLocation: nothing,
    notModeAutoConnectMesh: async () => undefined,
    autoConnect: nothing,
    autoRefreshNotify: () => emit('deviceStatusLogin', {} as StackEvents['deviceStatusLogin']),
    idleMode: nothing,
    startScan: nothing,
    sendCommand: nothing,
    remind: nothing,
    isOnline: (status) => stateOf(status) !== 2,
    isOn: (status) => stateOf(status) === 1,
    changePower: nothing,
    changeBrightness: nothing,
    changeColorTemp: nothing,
    changeColor: nothing,
    changeScene: nothing,
    configNode: async () => ({}),
    getTotalOfGroupIndex: nothing,
    setNodeGroupAddr: async ({groupAddress}) => [groupAddress],
    setTime: nothing,
    getTime: nothing,
    setAlarm: nothing,
    getAlarm: nothing,
    cascadeLightStringGroup: nothing,
    flashWriteAttr: nothing,
    getNodeInfoWithNewType: unchanged,
    getFwVerInNodeInfo: () => '',
    getNodeInfoWithNewFwVer: unchanged,
    getFirmwareVersion: nothing,
    isTestFw: () => false,
    getOtaState: nothing,
    setOtaMode: nothing,
    stopMeshOta: nothing,
    startOta: nothing,
    isValidFirmware: isFirmwareOf(0x0e),
    getTypeFromUuid: (id) => id,
  };
  return {driver, emit};
}
