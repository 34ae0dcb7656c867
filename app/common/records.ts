// The records of a light installation. They are stored and exchanged as JSON, so the short keys are part of the format;
// a key that is absent reads as its default.

import type {NodeKind} from './nodeKinds';

export interface SnoEntry {
  /** unicast address that sent */
  src: number;
  sno: number;
}

/** Attributes of a light string or flexible module, as advertised or reported. */
export interface NodeParticular {
  /** firmware app id */
  n?: number;
  /** product category; flexible module: 1 light, 2 sensor; gateway from the server: model value of its base board */
  t?: number;
  /** bulb type */
  u?: number;
  /** colour type: 2 means 32 colour bits a bulb, anything else 24 */
  o?: number;
  /** µs a bulb takes on the string */
  f?: number;
  /** advertised percent value, 50..100 */
  p?: number;
  /** number of bulbs */
  l?: number;
  /** width and height of the bulb grid */
  x?: number;
  y?: number;
  s?: number;
  h?: number;
  /** mesh UUID advertised by the device */
  d?: string;
}

export interface MeshNode {
  /** id on the server, absent until the server knows the node */
  id?: number;
  sn?: string;
  n: string;
  /** Bluetooth MAC, upper case with colons: the identity of the node in every list */
  m: string;
  /** primary unicast address; the node takes `a` to `a + e - 1` */
  a: number;
  /** network id and name, server rows only */
  mid?: number;
  mn?: string;
  /** 1 valid, 2 invalid */
  s?: number;
  /** device key, 32 hex digits */
  k: string;
  /** element count */
  e: number;
  /** node info: address, element count, device key and composition data as hex */
  i: string;
  /** 1 when the node info is a built-in placeholder */
  if?: 0 | 1;
  /** node type id */
  t: number;
  /** level, percent */
  l?: number;
  /** channel count, null while unknown */
  c?: number | null;
  /** levels and maximum levels of the channels, percent */
  cl?: number[];
  cm?: number[];
  /** limit of the sum of the channel levels */
  cs?: number;
  /** transition time in ms */
  d?: number | null;
  /** Asked for its level, it has told one that it was told: what it says of it can be shown. */
  tellsLevel?: boolean;
  /** as the lamp was when the app was left: it counts until the lamp tells again after a start */
  wasOn?: boolean;
  p?: NodeParticular;
  /** group addresses */
  g?: number[];
  /** addresses of groups of which it may have missed that it joined or left them: it is told again as soon as it is heard */
  unsure?: number[];
}

/** A node handed to a control operation, with the state that is asked for (1 on, 0 off); `o` is never stored. */
export type ControlledNode = MeshNode & {o?: 0 | 1};

/** What one member does in one scene of a group. */
export interface ProgramPart {
  /** address of the member */
  a: number;
  o: 0 | 1;
  /** hue 0..360; saturation, brightness and colour temperature in percent */
  h: number;
  s: number;
  b: number;
  t: number;
  /** scene number 0..15 */
  m: number;
  /** rectangle of the member's bulbs in the picture of the group, inclusive */
  lt?: number;
  tp?: number;
  rt?: number;
  bm?: number;
}

export interface ProgramList {
  name: string;
  b_program_parts: ProgramPart[];
}

/** Where a device that left had its parts: a group, and in it the place of the list for each part. */
export interface LeftGroup {
  id?: number;
  name: string;
  parts: [list: number, part: ProgramPart][];
}

/** A device that may be a member although it is not listed. */
export type AsideNode = MeshNode & {left?: LeftGroup[]};

export interface ChnCfg {
  chn: number[];
  chnMaxLimit: number[];
  chnSumLimit: number;
}

/** What the server has yet to learn is in fields that begin with "upload": their mesh outlives every refresh. */
export interface MeshGroup {
  id?: number;
  /** of one on a bus, given once for all: others may change its name and address */
  mark?: string;
  name: string;
  is_all_group?: boolean;
  location_image: string;
  group_address: number;
  is_cascaded?: boolean;
  is_on?: boolean;
  onOff?: 0 | 1 | boolean;
  level?: number;
  maxChannel?: number;
  hasActiveLink?: boolean;
  chnCfg?: ChnCfg;
  transitionTime?: number | null;
  totalCnt?: number;
  onlineCnt?: number;
  faultyCnt?: number;
  gatewayOnlineCnt?: number;
  gatewayOfflineCnt?: number;
  /** addresses of lamps that are being told to listen to the group, and of members that are being told to leave it */
  joining?: number[];
  leaving?: number[];
  /** addresses of members that were silent when the server took them in: they do not listen to the group yet */
  untold?: number[];
  /** addresses of members added, and cloud ids of members removed, that the server has yet to learn of */
  uploadCreateAs?: number[];
  uploadDeleteIds?: number[];
  /** made here: the server has yet to learn of the ratios of its channels and of its transition time */
  uploadSettings?: boolean;
  /** renamed here: the server has yet to learn of it */
  uploadName?: boolean;
  /** scenes; list 0 holds the members */
  b_program_lists: ProgramList[];
}

export interface ClientConfig {
  name: string;
  location_image: string;
  agent_mesh_name: string;
  agent_mesh_pwd: string;
  /** application key, 16 characters */
  user_mesh_name: string;
  /** network key, 16 characters */
  user_mesh_pwd: string;
}

/** For fields that begin with "upload" see `MeshGroup`. */
export interface MeshConfig {
  /** number of the mesh on this phone; 0 is the local mesh and stands first */
  id: number;
  cloudId?: number;
  createType?: 'offlineCreated' | 'onlineCreated' | (string & {});
  noEditable?: boolean;
  /** project id on the server */
  pid?: number | string;
  /** serial of the mesh, as a rule its network key in hex; the local mesh has none */
  sn?: string;
  /** server, without scheme, and login that the mesh belongs to */
  appServerAddr?: string;
  appLoginName?: string;
  c_client_attribute: {fpga_id: string};
  c_client_config: ClientConfig;
  lightTotalCnt?: number;
  lightOnlineCnt?: number;
  lightFaultyCnt?: number;
  b_screen_groups: MeshGroup[];
  b_virtual_screens: MeshNode[];
  gateways: MeshNode[];
  phones?: MeshNode[];
  /** The server has listed the network, and the phone has yet to learn what is in it. */
  isUnread?: boolean;
  aside?: AsideNode[];
  maxAllocedAddr?: number;
  meshAddressOfApp?: number;
  meshSnoOfApp?: number;
  snos?: SnoEntry[];
  ivIndex?: number;
  /** ids on the server of devices removed here, which it has yet to learn of, with the kind and the key that each had */
  uploadDeleteNodeIds?: number[];
  uploadDeleteKinds?: Record<number, NodeKind>;
  uploadDeleteKeys?: Record<number, string>;
  uploadDeleteGroupIds?: number[];
  /** renamed here, as the server has yet to learn: the network itself, and devices by their MACs */
  uploadName?: boolean;
  uploadNames?: string[];
  /** deleted here: it is offered no more, and waits for the server to delete it too */
  uploadDeletion?: boolean;
  ipfsRelaysManual?: {peer: string}[];
}

/** A device found by a scan and not yet claimed. */
export interface UnclaimedNode {
  n: string;
  m: string;
  a?: number;
  k?: string;
  t: number;
  p?: NodeParticular;
  rssi?: number;
  /** application key text of the mesh that it says to be in; absent for a device in no mesh */
  meshName?: string;
  e?: number;
  i?: string;
  /** carried over by a node put back through releasing it */
  id?: number;
  isCloudLogin?: boolean;
}
