// What the account server tells of networks, groups and devices. Any field may be missing from an answer.

import type {ChnCfg, MeshGroup} from './records';

/** Addresses come as numbers or as texts, "0x" and four hex digits. */
type CloudAddress = number | string;

export interface CloudNetwork {
  id?: number;
  name?: string;
  /** keys of the mesh as hex of their 16 characters */
  appKey?: string;
  netKey?: string;
  createType?: 'offlineCreated' | 'onlineCreated';
  /** project */
  pid?: number | string;
  /** the next address that the server will hand out; only in the detail of a network */
  nodeAddrOffset?: CloudAddress;
  lightTotalCnt?: number;
  lightOnlineCnt?: number;
  lightFaultyCnt?: number;
}

export interface CloudStaticInfo {
  version?: {type?: 'BASE' | 'COMPONENT' | (string & {}); model?: string; [more: string]: unknown}[];
  [more: string]: unknown;
}

interface CloudDevice {
  id?: number;
  /** serial number */
  sn?: string;
  name?: string;
  macAddress?: string;
  unicastAddress?: CloudAddress;
  /** hex */
  nodeInfo?: string;
  status?: 'online' | 'offline' | 'faulty' | (string & {});
  /** codes; 0 is no failure */
  failureMode?: number[];
}

export interface CloudGateway extends CloudDevice {
  staticInfo?: CloudStaticInfo;
  /** present once the gateway has reported */
  dynamicInfo?: Record<string, unknown> | null;
}

export interface CloudLight extends CloudDevice {
  networkId?: number;
  networkName?: string;
  staticInfo?: CloudStaticInfo;
  /** percent */
  level?: number | string;
  profileCfg?: {channel?: number; [more: string]: unknown};
  chnCfg?: Partial<ChnCfg>;
  /** ms */
  transitionTime?: number | null;
  /** what a flexible module is */
  deviceType?: 'light' | 'sensor';
  onOff?: 0 | 1 | boolean;
}

export type CloudSensor = CloudDevice;

export interface CloudMobile extends CloudDevice {
  isValid?: boolean;
}

export interface NetworkDetail {
  network?: CloudNetwork;
  gateways?: CloudGateway[];
  lights?: CloudLight[];
  sensors?: CloudSensor[];
  flexModules?: CloudSensor[];
  /** phones registered in the network */
  mobiles?: CloudMobile[];
}

export interface CloudGroup {
  id?: number;
  name?: string;
  isAllGroup?: boolean;
  onOff?: 0 | 1;
  level?: number | string | null;
  maxChannel?: number;
  activeLink?: unknown;
  chnCfg?: ChnCfg;
  transitionTime?: number | null;
  gatewayOnlineCnt?: number;
  gatewayOfflineCnt?: number;
  onlineCnt?: number;
  faultyCnt?: number;
  lights?: {light?: CloudLight}[];
  /** the address of the group in each network */
  networks?: {networkId?: number; groupAddress?: CloudAddress}[];
}

/** Groups that act together. */
export interface AreaRecord {
  id: number;
  name?: string;
  onOff?: boolean | 0 | 1;
  /** percent */
  level?: number;
  chnCfg?: Partial<ChnCfg>;
  /** ms */
  transitionTime?: number | null;
  groupIntervalTime?: number;
  groups?: Partial<MeshGroup>[];
  [more: string]: unknown;
}
