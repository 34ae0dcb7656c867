// The one contract between the app and a mesh transport. Everything local that happens to lamps, groups, time, alarms,
// scenes, claiming and firmware goes through the active driver, and screens read ranges and delays from it.
// Optional members are asked for before use: a driver without one does not support it.

import type {Manner, StackAlarm, StackEvent, StackHandler} from '../platform/meshStack/types';
import type {MeshNode} from './records';
import type {SceneCommand} from './sceneCommand';

/** A node as a driver hands it to its stack; key and node info as hex. */
export interface MeshModuleDevice {
  meshAddress: number;
  macAddress: string;
  elementCnt: number;
  dhmKey: string;
  nodeInfo: string;
}

/** Opcodes are whole numbers whose low byte is the first opcode byte: 0x8201 is 0x0182, vendor opcode 0xE6 of 0x0211 is 0x0211e6. */
export interface MeshCommand extends Manner {
  opcode: number;
  meshAddress: number;
  valueArray: number[];
  rspOpcode?: number;
  tidPosition?: number;
  immediate?: boolean;
  /** Its turn has come: it waits for no answer to another one. */
  isInTurn?: boolean;
}

export interface RawVendorResponse {
  opcode: number;
  meshAddress: number;
  params: number[];
}

export interface ParsedVendorResponse {
  opcode: string;
  meshAddress: number;
  [more: string]: unknown;
}

interface Addressed {
  meshAddress: number;
  immediate?: boolean;
}

/** Where a light string stands among those that show one picture; sizes and places in bulbs. */
export interface CascadePlace {
  /** place from 1; 0 ends the cascade */
  cascadeSeq?: number;
  groupNodes?: number;
  groupBulbs?: number;
  /** first bulb of this node */
  bulbOffset?: number;
  /** bulbs of the longest node */
  largestBulbs?: number;
  groupWidth?: number;
  groupHeight?: number;
  nodeX?: number;
  nodeY?: number;
  nodeWidth?: number;
  nodeHeight?: number;
  largestWidth?: number;
  largestHeight?: number;
}

interface LightStringSettings {
  timeSequence?: number;
  /** of a grid: the width, and the height times 256 */
  nodeBulbs?: number;
  collideCenter?: number;
  flagPercent?: number;
  /** 1: the node applies a brightness curve of its own */
  gamma_enable?: number;
  /** order of the colours, such as "grb" */
  rgbSequence?: string;
}

/** What a claim gives back; key and node info as hex. */
export interface ClaimPayload {
  meshAddress: number;
  dhmKey: string;
  elementCnt: number;
  nodeInfo: string;
  /** product id of the composition data */
  type: number;
  particular?: object;
  name?: string;
}

interface LightCommand {
  meshAddress: number;
  value: number;
  type?: number;
  hue?: number;
  saturation?: number;
  immediate?: boolean;
}

/** Beside the address, for drivers that keep no list of the nodes. */
interface PowerFacts {
  /** the node that is to report its scene, when it goes on */
  sceneSyncMeshAddress?: number;
  dhmKey?: string;
  /** of light strings; 255: any */
  productCategory?: number;
  name?: string;
  macAddress?: string;
}

export interface AlarmFields {
  meshAddress: number;
  alarmId: number;
  year?: number;
  month?: number;
  day?: number;
  hour?: number;
  minute?: number;
  second?: number;
  week?: number;
  action?: number;
  type?: number;
  sceneId?: number;
  immediate?: boolean;
}

export interface MeshModule {
  readonly MESH_ADDRESS_MIN: number;
  readonly MESH_ADDRESS_MAX: number;
  readonly GROUP_ADDRESS_MIN: number;
  readonly GROUP_ADDRESS_MAX: number;
  readonly GROUP_ADDRESS_MASK: number;
  /** the address of every node; for the All group callers use it before the group's own address */
  readonly defaultAllGroupAddress?: number;
  readonly HUE_MIN: number;
  readonly HUE_MAX: number;
  readonly SATURATION_MIN: number;
  readonly SATURATION_MAX: number;
  /** some editions have it lower */
  BRIGHTNESS_MIN: number;
  readonly BRIGHTNESS_MAX: number;
  readonly COLOR_TEMP_MIN: number;
  readonly COLOR_TEMP_MAX: number;
  readonly NODE_STATUS_OFF: number;
  readonly NODE_STATUS_ON: number;
  readonly NODE_STATUS_OFFLINE: number;
  readonly RELAY_TIMES_MAX: number;
  /** ms between queued commands; callers wait it between commands of their own */
  DELAY_MS_COMMAND: number;
  readonly DELAY_MS_AFTER_UPDATE_MESH_COMPLETED: number;
  readonly ALARM_CREATE: number;
  readonly ALARM_REMOVE: number;
  readonly ALARM_UPDATE: number;
  readonly ALARM_ENABLE: number;
  readonly ALARM_DISABLE: number;
  readonly ALARM_ACTION_TURN_OFF: number;
  readonly ALARM_ACTION_TURN_ON: number;
  readonly ALARM_ACTION_SCENE: number;
  readonly ALARM_ACTION_NO?: number;
  readonly ALARM_TYPE_DAY: number;
  readonly ALARM_TYPE_WEEK: number;
  readonly otaFileVersionOffset: number;
  readonly otaFileVersionLength: number;
  readonly gamma: readonly number[];
  readonly whiteBalance: {r: number; g: number; b: number};
  readonly PAR_VER_useAddressesInsteadOfGroup?: number;
  readonly EXTEND_BEARER_MODE?: {readonly NONE: number; readonly GATT: number; readonly GATT_ADV: number};

  // What the driver can do; a missing flag is false.
  hasOnlineStatusNotify?: boolean;
  hasOnlineStatusNotifyRaw?: boolean;
  canConfigEvenDisconnected?: boolean;
  needRefreshMeshNodesBeforeConfig?: boolean;
  /** members are scanned for too before they are configured */
  needRefreshMeshNodesClaimed?: boolean;
  /** new members have to be subscribed to the group of all, which is `GROUP_ADDRESS_MIN` */
  notDefaultAllGroupByGROUP_ADDRESS_MIN?: boolean;
  needClaimedBeforeConnect?: boolean;
  del4GroupStillSendOriginGroupAddress?: boolean;
  isSetNodeGroupAddrReturnAddresses?: boolean;
  useAddressesInsteadOfGroup?: boolean;
  longCommandParams?: boolean;
  needSceneSync?: boolean;
  canMeshOta?: boolean;
  /** the mesh is one device on a Wi-Fi socket: commands carry no list of addresses */
  directWiFiSocket?: boolean;
  /** where that device stands in the list of nodes */
  dummyMeshAddress?: number;

  // Copied from the product of the current mesh.
  passthroughMode?: Record<string, number[]>;
  color?: number[];
  colorTemp?: number[];
  scene?: number[];
  remote?: number[];
  opcode?: Record<string, number>;
  opdata?: Record<string, (...args: never[]) => number[]>;

  // The current mesh; absent in a driver without keys of its own.
  netKey?: string;
  appKey?: string;
  meshAddressOfApp?: number;
  devices?: MeshModuleDevice[];
  provisionerSno?: number;
  provisionerIvIndex?: number;
  extendBearerMode?: number;

  doInit(): void;
  doDestroy(): void;
  addListener<E extends StackEvent>(event: E, handler: StackHandler<E>): void;
  removeListener<E extends StackEvent>(event: E, handler: StackHandler<E>): void;
  enableBluetooth(): void;
  enableSystemLocation(): void;
  notModeAutoConnectMesh(): Promise<unknown>;
  /** `searchMs`: as long as it looks for a node; absent: as long as the driver thinks right */
  autoConnect(request: {userMeshName?: string; userMeshPwd?: string; otaMac?: string; searchMs?: number}): void;
  /**
   * For members that do not answer while there is a link. Gives whether one of them does now, over another way into the mesh;
   * it may take some seconds. Absent where there is no other way.
   */
  reach?(silent: readonly number[]): Promise<boolean>;
  autoRefreshNotify(request: {repeatCount: number; Interval: number}): void;
  /**
   * `leavesScan`: the link alone is in the way, and whoever looks for new devices goes on. `newcomer`: MAC of the device that is
   * to join, "" for whoever is found; the link may go on without the app, as new members are told their keys through it
   */
  idleMode(request: {disconnect: boolean; leavesScan?: boolean; newcomer?: string}): unknown;
  startScan(request: {
    meshName?: string;
    outOfMeshName?: string;
    timeoutSeconds?: number;
    isSingleNode?: boolean;
  }): unknown;
  /**
   * Calls `say` when a command may go on the air: the first one that it gives goes then. So whoever has many wishes at a time
   * decides at the last moment which comes next, and leaves no pauses. Gives how to leave the line. Absent in drivers that
   * want `DELAY_MS_COMMAND` between commands.
   */
  inTurn?(say: () => void, isImmediate: boolean): () => void;
  /** ms that each message takes on its way to this node, or on the slowest way, where an old lamp holds them up; else 0. */
  messageMs?(address?: number): number;
  /** ms that an answer may stand in line behind what everybody has said lately */
  lineMs?(): number;
  /** Gives a promise that ends when the command is out, with false when it never will be, where the driver can tell. */
  sendCommand(command: MeshCommand): unknown;
  /** Lets a node or group show itself. */
  remind(request: {meshAddress: number; immediate?: boolean}): void;
  isOnline(status: number): boolean;
  isOn(status: number): boolean;
  changePower(
    command: LightCommand & PowerFacts & {meshAddresses?: number[]; parVer?: number; delaySec?: number},
  ): Promise<unknown> | undefined;
  changeBrightness(command: LightCommand): void;
  /**
   * Switches or dims light strings, all at once: `addresses` are those that are meant, none: all that there are. `level` goes up
   * to 255. They answer only to a switch. `isAgain`: they were told before, when somebody pressed. Absent in drivers without
   * such strings.
   */
  tellStrings?(
    command: {addresses: readonly number[]; isAgain: boolean} & ({isOn: boolean} | {level: number}),
  ): unknown;
  changeColorTemp(command: {meshAddress: number; value: number}): void;
  changeColor(command: LightCommand): void;
  changeScene(command: SceneCommand): Promise<unknown> | undefined;
  /** Brightness, colour temperature and power of one node in one command, for types under "drusk" in `passthroughMode`. */
  changeBriTmpPwr?(command: {meshAddress: number; brightness: number; colorTemp: number; power: number}): void;
  configNode(request: {
    node: Record<string, unknown>;
    cpsData?: number[];
    cfg?: Record<string, unknown>;
    isToClaim: boolean;
    immediate?: boolean;
  }): Promise<Partial<ClaimPayload>>;
  /** The claim under way ends at once, unless the device is joining already. */
  stopClaim?(): void;
  /**
   * The app forgets a node that may still be a member: the driver keeps its key, so that it can be claimed again.
   * `isToLeave`: it is told to leave as soon as it answers.
   */
  keepKey?(request: {node: MeshModuleDevice; isToLeave: boolean}): Promise<void>;
  getTotalOfGroupIndex(request: {meshAddress: number}): {numGroupIds?: number} | undefined;
  setNodeGroupAddr(request: {
    toDel: boolean;
    meshAddress: number;
    groupAddress: number;
    modelSubList?: readonly {modelId: number; isSig: boolean}[];
  }): Promise<unknown>;
  setTime(request: {meshAddress: number; immediate?: boolean; [field: string]: unknown}): void;
  getTime(request: {meshAddress: number; relayTimes: number}): Promise<{time: number}> | undefined;
  /** May give a promise, which fails when the node has not taken it. */
  setAlarm(request: AlarmFields): Promise<void> | undefined;
  getAlarm(request: {meshAddress: number; relayTimes: number; alarmId: number}): Promise<StackAlarm> | undefined;
  /** May give a promise, with false when the string has not got it. */
  cascadeLightStringGroup(request: CascadePlace & Addressed): unknown;
  flashWriteAttr(request: LightStringSettings & Addressed): void;
  getNodeInfoWithNewType(request: {nodeInfo: string; newType: number}): string;
  getFwVerInNodeInfo(request: {nodeInfo: string}): string;
  getNodeInfoWithNewFwVer(request: {nodeInfo: string; newFwVer: string}): string;
  getFirmwareVersion(request: {meshAddress?: number; relayTimes?: number; immediate?: boolean}): void;
  isTestFw(request: {fwVer: string}): boolean;
  getOtaState(request: {meshAddress: number; relayTimes?: number; immediate?: boolean}): void;
  setOtaMode(request: Record<string, unknown>): void;
  stopMeshOta(request: Record<string, unknown>): void;
  startOta(request: {mac?: string; meshAddresses?: number[]; firmware: Uint8Array}): unknown;
  isValidFirmware(image: Uint8Array): boolean;
  getTypeFromUuid?<T extends number | string>(id: T): T;

  manuallyCheckSystemLocation?: boolean;
  manuallyRequestLocationPermissions?: boolean;
  doInitAfterCheckPermissions?(): void;
  isLocationPermissionsGranted?(): boolean;
  isSystemLocationEnabled?(): boolean;
  checkSystemLocation?(): void;
  requestLocationPermissions?(): void;
  resetExtendBearerMode?(mode?: number): void;
  postConnected?(request: {meshAddress?: number; type?: number; immediate?: boolean}): Promise<unknown>;
  /** Gives nothing, or a record without opcode, when there is nothing to report. */
  parseVendorResponse?(response: RawVendorResponse): Partial<ParsedVendorResponse> | undefined;
  setCommandsQueueIntervalMs?(ms: number): void;
  getCommandsQueueIntervalMs?(): number;
  getCommandQueueLength?(): number;
  clearCommandFifo?(request: {opcodeImmediate: number}): void;
  sendCommandRsp?(command: MeshCommand & {relayTimes?: number; retryCnt?: number}): Promise<unknown>;
  claimAllAtOnce?(request: {
    meshAddress: number;
    /** kinds of devices with their composition data */
    privateDeviceList?: readonly {pid: number; cpsData: number[]}[];
  }): Promise<unknown>;
  removeDeviceByMesh?(meshAddress: number): boolean;
  /** Loudness 0..254, and the heights of the bars. */
  setAudioFrequencyHistogram?(request: {
    meshAddress?: number;
    loudness?: number;
    value?: number[];
    immediate?: boolean;
  }): void;
  onOffAudioFrequencyHistogram?(request: {meshAddress?: number; value?: number; immediate?: boolean}): Promise<void>;
  /** Until `stopCreateScenePar` effects are collected instead of sent; that gives them as a file. */
  startCreateScenePar?(): void;
  stopCreateScenePar?(): number[];
  /** Keeps the effect that was last shown for a preview. */
  saveCustomScene?(request: Addressed): void;
  flashWriteAttrByUser?(request: Addressed & {nodeBulbs?: number}): void;
  pauseMeshOta?(): void;
  continueMeshOta?(): void;
  /** Hands changed keys and devices to the running stack. */
  replaceMeshSetting?(): void;
  /** Told whenever a node gets a new name. */
  setNodeName?(request: {meshAddress: number; name: string}): void;
  /** The nodes of a mesh that the driver keeps itself; a list takes the place of the stored one. */
  loadNodes?(request: {oldNodes: readonly MeshNode[]}): MeshNode[] | undefined | Promise<MeshNode[] | undefined>;
  setNetworkPassPhrase?(request: {passPhrase: string}): void;

  // For light strings that are reached over a maker's cloud platform.
  /** A record that shows a node online stands for the connection. */
  isConnectedDeterminedByApp?: boolean;
  getNodesProperties?(request: {meshAddresses: number[]}): void;
  /** the node that a status record speaks of */
  targetAddress?(record: Partial<ParsedVendorResponse>): number;
  getBulbsNumber?(record: Partial<ParsedVendorResponse>): number | undefined;
  getBulbAddrBitsLength?(record: Partial<ParsedVendorResponse>): number | undefined;
  getBulbColorBitsLength?(record: Partial<ParsedVendorResponse>): number | undefined;
}
