// What nodes report while the app runs.

import type {Readings} from '../../common/readings';

export interface MeshNodeOnline extends Readings {
  macAddress?: string;
  meshAddress?: number;
  isOnline?: boolean;
  isOn?: boolean;
  /** The server has agreed to that, but nobody has told since how the lamp shines. */
  isUnconfirmed?: boolean;
  /** It has not answered the phone, however often it was asked. */
  isSilent?: boolean;
  /** a gateway has reported since the server knows it */
  isConfiged?: boolean;
  /** effect that a light string plays, and when it said so (ms) */
  sceneID?: number;
  sceneSyncTime?: number;
  brightness?: number;
  colorTemp?: number;
  ethInfo?: unknown;
  wifiInfo?: unknown;
  isFailure?: boolean;
  sn?: string;
  productCode?: number | string;
  manuData?: string;
  /** seconds since 1970 */
  manuDate?: number | string;
  psProductCode?: number | string;
  psManuData?: string;
  baseModelName?: string;
  hwvr?: string;
  swvr?: string;
  proxyModelName?: string;
  proxyHwvr?: string;
  proxySwvr?: string;
  series?: string;
  model?: string;
  maxPower?: number | string;
  maxVoltage?: number | string;
  channel?: number | string;
  commType?: string;
  /** whatever else came with the report that made the entry */
  [more: string]: unknown;
}

/** One on/off alarm in a node: as set by the app (`dayOrweek`) or as read back (`day`, `week`, `year`). */
export interface MeshAlarm {
  meshAddress?: number;
  /** 1 switches on, 2 switches off */
  alarmId: number;
  status?: number | boolean;
  action?: number;
  type?: number;
  month?: number;
  /** day of the month, or 127 (every weekday) of a weekly alarm */
  dayOrweek?: number;
  year?: number;
  day?: number;
  week?: number;
  hour?: number;
  minute?: number;
  second?: number;
  transTime?: number;
  sceneId?: number;
}

export interface NodeFile {
  version: number | string;
  name: number | string;
}

/** One list of files for each kind of file: `gif`, `bmp` and so on. */
export interface MeshNodeFiles {
  meshAddress: number;
  [kind: string]: NodeFile[] | number;
}

export interface MeshNodeOta {
  meshAddress: number;
  /** two characters */
  version?: string;
  newVersion?: string;
  progress?: number;
  status?: string;
}

/** Measured bulb layout of one light string; sizes in bulbs. */
export interface MeshNodeBulbsShape {
  macAddress: string;
  frameImage?: unknown;
  source?: unknown;
  /** bytes of a bulbs-shape file */
  bulbsShapeArray?: number[];
  bulbsLength?: number;
  bulbsWidth?: number;
  bulbsHeight?: number;
  isBulbsShrinkable?: boolean;
  bulbSizeRatio?: number;
}
