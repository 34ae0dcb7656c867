/** The chip maker's Bluetooth SIG-mesh stack: it provisions, secures and relays, and keeps a command queue of its own. */

export interface StackDevice {
  meshAddress: number;
  macAddress: string;
  elementCnt: number;
  /** device key, 16 bytes */
  dhmKey: number[];
  nodeInfo: number[];
}

export interface StackClaim {
  meshAddress: number;
  elementCnt: number;
  dhmKey: number[];
  nodeInfo: number[];
  type: number;
  particular?: object;
  name?: string;
}

/** Fields as in the Scheduler Register of the Bluetooth mesh models. */
export interface StackAlarm {
  alarmId: number;
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
  second: number;
  week: number;
  action: number;
  transTime: number;
  sceneId: number;
}

export interface ModelSubscription {
  elementAddr: number;
  modelId: number;
  isSig: boolean;
}

export interface StackScan {
  macAddress: string;
  deviceName: string;
  productUUID?: number | string;
  /** two character codes */
  version?: number[];
  rssi: number;
  meshAddress?: number;
  dhmKey?: number[];
  [more: string]: unknown;
}

export interface StackVendorMessage {
  opcode: number;
  meshAddress: number;
  params: number[];
}

/** What is known of the reason why there is no link. */
export interface NoLink {
  /** The nodes in reach are linked to another phone. */
  isTaken?: boolean;
  /** They remember as many senders as they can, and the phone is none of them. */
  isFull?: boolean;
  /** They have heard others from the phone's address, but take in one that speaks from this. */
  freeAddress?: number;
  /** The network has come so far that phones follow only when the user agrees. */
  ivIndex?: number;
}

/** Somebody else has pressed: when that was heard first, and whether his phone decides where both have pressed at the same time. */
export interface OtherPress {
  since: number;
  isHigher: boolean;
  /** This phone has told them the same. */
  isSame?: boolean;
}

/** Every event of the stack with its payload; lists stand for several records reported at once. */
export interface StackEvents {
  bluetoothEnabled: undefined;
  bluetoothDisabled: undefined;
  systemLocationEnabled: undefined;
  systemLocationDisabled: undefined;
  serviceConnected: undefined;
  serviceDisconnected: undefined;
  notificationOnlineStatus: {
    meshAddress: number;
    status: number;
    reserve?: number;
    colorTemp?: number;
    [more: string]: unknown;
  }[];
  notificationGetDeviceState: unknown;
  notificationVendorResponse: StackVendorMessage | StackVendorMessage[];
  /** Another phone has switched light strings, and this one does not go on to tell them something else. */
  switchedByOthers: {addresses: readonly number[]; isDimming: boolean};
  /** Another phone or a switch has told something to this lamp or group: of levels, those with so many channels take them. */
  lampsToldByOthers: {address: number; levels?: readonly number[]; press?: OtherPress};
  /** The lamp has told them how it is. */
  lampOverheard: {meshAddress: number; onOff?: number; level?: number};
  /** The stack has a question of its own to this lamp, which nobody has ordered. */
  lampAsked: {address: number};
  notificationDataGetOnOff: {meshAddress: number; onOff: number} | {meshAddress: number; onOff: number}[];
  notificationDataGetLevel: StackReading | StackReading[];
  notificationDataGetLightness: StackReading | StackReading[];
  notificationDataGetCtl: StackReading | StackReading[];
  notificationDataGetTemp: StackReading | StackReading[];
  notificationDataGetVersion: {meshAddress: number; version: string};
  notificationDataGetMeshOtaProgress: {otaSlaveProgress: number};
  notificationDataGetMeshOtaApplyStatus: Record<string, unknown>;
  notificationDataGetMeshOtaFirmwareDistributionStatus: {status: string};
  notificationDataGetOtaState: {otaState: unknown};
  notificationDataSetOtaModeRes: {setOtaModeRes: unknown};
  deviceStatusLogin: {connectMeshAddress?: number} | undefined;
  deviceStatusLogout: undefined;
  /** No link into the mesh comes about, or lamps ignore the phone over the one that there is. */
  deviceStatusErrorAndroidN: NoLink | undefined;
  deviceStatusUpdateMeshCompleted: Record<string, unknown>;
  /** A device gets its key, and has not joined before this was told. */
  deviceStatusUpdatingMesh: {macAddress: string; meshAddress: number; dhmKey: number[]; productUUID: number | string};
  deviceStatusOtaMasterProgress: {otaMasterProgress: number};
  deviceStatusOtaMasterComplete: undefined;
  deviceStatusOtaMasterFail: undefined;
  scanLocationDevice: StackScan;
  leScan: StackScan;
  leScanCompleted: unknown;
  leScanTimeout: unknown;
  meshOffline: undefined;
  saveOrUpdateJS: {
    provisionerSno?: number;
    provisionerIvIndex?: number;
    /** address of the phone that the number belongs to, where the stack tells it */
    provisionerAddress?: number;
    hasOnlineStatusNotifyRaw?: boolean;
    [more: string]: unknown;
  };
}

export type StackReading = {meshAddress: number; [more: string]: unknown};
export type StackEvent = keyof StackEvents;
export type StackHandler<E extends StackEvent> = (payload: StackEvents[E]) => void;

/** For stacks that can. */
export interface Manner {
  /** A newer message about the same, to the same address, takes the place of one that waits. */
  topic?: string;
  /** A lamp that misses the message says so, or hears the next one soon: groups need not hear it again and again. */
  isOnce?: boolean;
  /** No answer tells which lamps have heard the message: it is repeated as often as bad air needs, or `times`. */
  isUnanswered?: boolean;
  times?: number;
  /** Lamps were told the same before, and missed it: whatever another phone says counts more. */
  isAgain?: boolean;
  /** Addresses of the lamps that the message is for, though all lamps hear it; absent: it is for all. */
  meant?: readonly number[];
  /** Others that are told the same in the same turn, each at its own address. */
  alsoTo?: readonly number[];
  /** Lamps are on afterwards. */
  isOn?: boolean;
  /** Somebody tells these lamps something else, so that the message must not be repeated: gives the same for all others. */
  without?(told: readonly number[]): Message | undefined;
}

export interface Message {
  address: number;
  params: number[];
  manner: Manner;
}

export interface MeshStack {
  /** false where the phone has no such stack; every operation is then without effect or rejects */
  readonly available: boolean;

  addListener<E extends StackEvent>(event: E, handler: StackHandler<E>): void;
  removeListener<E extends StackEvent>(event: E, handler: StackHandler<E>): void;

  /** `bearer`: 0 none, 1 GATT, 2 GATT and advertising */
  doInit(
    netKey: string,
    appKey: string,
    ownAddress: number,
    devices: StackDevice[],
    sno: number,
    ivIndex: number,
    bearer: number,
  ): void;
  replaceMeshSetting6(
    netKey: string,
    appKey: string,
    ownAddress: number,
    devices: StackDevice[],
    sno: number,
    ivIndex: number,
  ): void;
  doInitAfterCheckPermissions(): void;
  doDestroy(): void;

  getCommandsQueueIntervalMs(): number;
  setCommandsQueueIntervalMs(ms: number): void;
  getCommandQueueLength(): number;
  clearCommandQueue(): void;
  /**
   * For whoever decides at the last moment what to say. `say` is called when a message may go on the air, at once where none
   * has gone lately: what it sends before it returns goes then, whatever waits. Without a message the next one has its turn.
   * Gives how to leave the line. `isImmediate`: before those that are not. Absent where the stack takes all messages at once;
   * then it is given one an interval.
   */
  inTurn?(say: () => void, isImmediate: boolean): () => void;
  /** ms that each message takes on its way to this node, or on the slowest way, where an old lamp holds them up; else 0. */
  messageMs?(address?: number): number;
  /** ms that an answer may stand in line behind what everybody has said lately */
  lineMs?(): number;
  /**
   * `rspOpcode` −1: no answer expected; `tidPosition` −1: no transaction id. Gives a promise where the stack can tell: it ends
   * when the message has gone out, with false when it never will. One that names an answer ends with that.
   */
  sendCommand(
    opcode: number,
    address: number,
    params: number[],
    rspOpcode: number,
    tidPosition: number,
    immediate: boolean,
    manner?: Manner,
  ): unknown;
  sendCommandRsp(
    opcode: number,
    address: number,
    params: number[],
    rspOpcode: number,
    relayTimes: number,
    retryCnt: number,
    tidPosition: number,
    immediate: boolean,
  ): Promise<unknown>;

  getManuallyCheckSystemLocation(): boolean;
  setManuallyCheckSystemLocation(on: boolean): void;
  getManuallyRequestLocationPermissions(): boolean;
  setManuallyRequestLocationPermissions(on: boolean): void;
  isLocationPermissionsGranted(): boolean;
  isSystemLocationEnabled(): boolean;
  checkSystemLocation(): void;
  enableSystemLocation(): void;
  requestLocationPermissions(): void;
  enableBluetooth(): void;
  resetExtendBearerMode(mode: number): void;

  notModeAutoConnectMesh(): Promise<unknown>;
  autoConnect(searchMs?: number): void;
  /**
   * These members do not answer, though the phone is linked to the mesh: the node next to it may not hear them. Looks for
   * another one that does, and changes over to it without an end of the link, which `deviceStatusLogin` tells. Gives whether
   * one of them answers now. Absent where the stack chooses its way itself.
   */
  reach?(silent: readonly number[]): Promise<boolean>;
  /** `newcomer`: MAC of a device that is to join, "" for whoever is found; the link may stay for that. */
  idleMode(disconnect: boolean, leavesScan?: boolean, newcomer?: string): unknown;
  startScan(seconds: number, singleNode: boolean): unknown;

  changePower(address: number, value: number): void;
  changeBrightness(address: number, value: number): void;
  changeColorTemp(address: number, value: number): void;
  /** hue, saturation and lightness each 0..65535 */
  changeColor(address: number, hue: number, saturation: number, lightness: number): void;

  /** Claims a node, or releases it when `toClaim` is false. */
  configNode(
    node: Record<string, unknown>,
    composition: number[],
    elementCnt: number,
    toClaim: boolean,
  ): Promise<StackClaim>;
  /** The claim under way ends at once, unless the device is joining already. */
  stopClaim?(): void;
  /** For a member that the app forgets: it can be claimed again, and leaves as soon as it answers if it is to. */
  keepKey?(node: StackDevice, isToLeave: boolean): Promise<void>;
  /** absent where devices are claimed one by one */
  claimAllAtOnce?(firstAddress: number, devices: {pid: number; eleCnt: number}[]): Promise<unknown>;
  setNodeGroupAddr(remove: boolean, address: number, group: number, models: ModelSubscription[]): Promise<unknown>;

  setTime(address: number): void;
  /** `time` in seconds */
  getTime(address: number, relayTimes: number): Promise<{time: number}>;
  /** May give a promise, which fails when the node has not taken the alarm. */
  setAlarm(
    address: number,
    alarmId: number,
    year: number,
    monthMask: number,
    day: number,
    hour: number,
    minute: number,
    second: number,
    weekMask: number,
    action: number,
    sceneId: number,
  ): unknown;
  getAlarm(address: number, relayTimes: number, alarmId: number): Promise<StackAlarm>;

  startOta(mac: string, image: Uint8Array): Promise<unknown>;
  startMeshOTA(addresses: number[], image: Uint8Array): void;
  stopMeshOTA(): void;
}
