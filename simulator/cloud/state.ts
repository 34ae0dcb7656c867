// All that the server keeps; plain data, so that it can be written to a file.

import {randomBytes} from 'node:crypto';
import type {CloudProfile} from '../../app/common/driverProfile';
import type {ChnCfg, SnoEntry} from '../../app/common/records';
import type {StaticInfo} from '../../app/mesh/packets/staticInfo';
import {string2HexString} from '../../app/utils/hex';

export interface Account {
  id: number;
  /** Networks, groups and maps belong to the project of the account. */
  projectId: number;
  email: string;
  phone: string;
  name: string;
  addr: string;
  headimage: string;
  password: {salt: string; hash: string};
}

export interface Network {
  id: number;
  projectId: number;
  name: string;
  /** hex of the 16 characters */
  netKey: string;
  appKey: string;
  createType: 'onlineCreated' | 'offlineCreated';
  /** the next unicast address to hand out */
  nextAddress: number;
}

export type NodeType = 'light' | 'sensor' | 'flexModule' | 'gateway' | 'mobile';

export interface Node {
  id: number;
  networkId: number;
  type: NodeType;
  /** 12 digits of the MAC as a rule */
  sn: string;
  macAddress: string;
  name: string;
  address: number;
  /** hex; empty for phones */
  nodeInfo: string;
  /** what a flexible module was set up as */
  deviceType?: 'light' | 'sensor';
  /** group addresses that it listens to, as far as the server has seen to it */
  listensTo: number[];
  extraInfo: unknown;
  onOff: boolean;
  /** percent; kept while off */
  level: number;
  /** ratios of the channels, percent */
  levels: number[];
  /** what a command asked for and the lamp has yet to show */
  wanted?: {level: number; levels: number[]};
  chnCfg?: ChnCfg;
  transitionTime: number | null;
  profileCfg?: CloudProfile;
  staticInfo?: StaticInfo;
  /** last telemetry; a gateway has it once it has reported */
  dynamicInfo?: Record<string, unknown>;
  failureMode: number[];
  /** gateways: sequence numbers of the network */
  snos?: SnoEntry[];
}

export interface Group {
  id: number;
  projectId: number;
  name: string;
  /** Every light of the project is in it. */
  isAllGroup: boolean;
  onOff: boolean;
  level: number;
  chnCfg: ChnCfg;
  transitionTime: number | null;
  lightIds: number[];
  /** its address in the networks, by network id */
  addresses: Record<number, number>;
}

interface AreaMap {
  id: number;
  projectId: number;
  name: string;
}

export interface Area {
  id: number;
  mapId: number;
  name: string;
  cfg?: unknown;
  onOff: boolean;
  level: number;
  chnCfg: ChnCfg;
  transitionTime: number | null;
  /** ms between the commands to its groups */
  groupIntervalTime: number;
  groupIds: number[];
}

export interface State {
  version: number;
  lastId: number;
  system: {sysName: string; sysVersion: string; allowUserRegister: boolean; logo: string; emailConfig: boolean};
  accounts: Account[];
  /** account ids by token */
  logins: Record<string, number>;
  /** codes that were mailed, by purpose and address */
  codes: Record<string, string>;
  networks: Network[];
  nodes: Node[];
  groups: Group[];
  maps: AreaMap[];
  areas: Area[];
  /** registered one by one, in no network */
  devices?: {id: number; id2: string; accountId: number}[];
  /** results of factory tests */
  testResults: {sn: string; result: string; testDetail: unknown}[];
  /** Base64 by bucket and key */
  objects: Record<string, string>;
}

/** Addresses from here on are those of phones that have none of their own. */
export const ADDRESSES_END = 0x7f00;

export const VERSION = 1;

export const emptyState = (): State => ({
  version: VERSION,
  lastId: 0,
  system: {sysName: 'Vorenta', sysVersion: '2.1.0', allowUserRegister: true, logo: 'default', emailConfig: true},
  accounts: [],
  logins: {},
  codes: {},
  networks: [],
  nodes: [],
  groups: [],
  maps: [],
  areas: [],
  testResults: [],
  objects: {},
});

export const newId = (state: State) => ++state.lastId;

/** Apps keep a key as 16 characters. */
const newKey = () => string2HexString(randomBytes(8).toString('hex').toUpperCase());

export const newNetwork = (state: State, projectId: number, name: string): Network => ({
  id: newId(state),
  projectId,
  name,
  appKey: newKey(),
  netKey: newKey(),
  createType: 'onlineCreated',
  nextAddress: 1,
});

export const fullChannels = (count: number): ChnCfg => ({
  chn: Array<number>(count).fill(100),
  chnMaxLimit: Array<number>(count).fill(100),
  chnSumLimit: count * 100,
});

/** Ratios for `count` channels; those not given are full. */
export const fitRatios = (ratios: number[], count: number) =>
  Array.from({length: count}, (_, index) => ratios[index] ?? 100);

/** A group has as many channels as the lamp with most of them. */
export function fitChannels(group: Group, lights: Node[]) {
  if (!lights.length) return;
  const count = Math.max(1, ...lights.map(({levels}) => levels.length));
  group.chnCfg = {...fullChannels(count), chn: fitRatios(group.chnCfg.chn, count)};
}

export const ALL_GROUP = 'All';
/** of a group whose lights are not known */
const MOST_CHANNELS = 5;

export const newGroup = (state: State, projectId: number, name: string): Group => ({
  id: newId(state),
  projectId,
  name,
  isAllGroup: name === ALL_GROUP,
  onOff: false,
  level: 100,
  chnCfg: fullChannels(MOST_CHANNELS),
  transitionTime: null,
  lightIds: [],
  addresses: {},
});
