// What creators tell the slices of nodes and groups.

import type {ClientConfig, MeshConfig, MeshGroup, MeshNode} from '../common/records';
import type {MeshNodeOnline, NodeFile} from './device/runtimeRecords';

/** The fields of a record that also allows others. */
type Named<T> = {[K in keyof T as string extends K ? never : K]: T[K]};

/** Key of the mesh that a device has been claimed into, when another one may be current by now. */
export interface InMesh {
  network?: string;
}

/** The MAC tells which node or gateway is meant. */
export type NodeChange = Pick<MeshNode, 'm'> & Partial<MeshNode>;

/** What a node, or the server for it, says of its state. */
export type NodeReport = Named<MeshNodeOnline> & {level?: number; levels?: (number | undefined)[]};

export interface FilesOfNode {
  meshAddress: number;
  /** number or name of the kind of file */
  fileType: number | string;
  files: NodeFile[];
}

interface ControlChange {
  onOff?: boolean | 0 | 1;
  /** percent */
  level?: number;
  levels?: number[];
}

export interface LightControlChange extends ControlChange {
  /** of the server */
  lightId?: number;
}

export interface GroupControlChange extends ControlChange {
  /** of the server */
  groupId?: number;
  /** ms */
  transitionTime?: number | null;
  /** a strategy of the web console drives the group */
  hasActiveLink?: boolean;
  totalCnt?: number;
  onlineCnt?: number;
  faultyCnt?: number;
  gatewayOnlineCnt?: number;
  gatewayOfflineCnt?: number;
}

/** Only the fields that it holds take part. */
export type GroupChange = Partial<MeshGroup> & {newName?: string};

/** A group as the user has edited it. */
export interface GroupEdit {
  group: GroupChange;
  notChangeGroupSelected?: boolean;
  /** addresses of the nodes added, and the server's ids of those removed, since the last upload */
  createAs?: number[];
  deleteIds?: number[];
}

/** Nodes that join or leave a group of the server. */
export interface MemberChange {
  /** of the server */
  groupId: number;
  groupAddress?: number;
  nodes?: MeshNode[];
  /** members added, and the server's ids of members removed, while the server was out of reach: it now knows them */
  offlineNodesInAs?: MeshNode[];
  offlineNodeIds?: number[];
}

export interface MeshConfigChange {
  /** makes a new mesh when there is none with that serial or number */
  needPushNewMesh?: boolean;
  meshId?: number;
  cloudId?: number;
  /** of the server */
  idOfGroupAll?: number;
  createType?: MeshConfig['createType'];
  meshSn?: string;
  meshAddressOfApp?: number;
  meshConfig?: Partial<ClientConfig>;
  /** leaves the driver as it is, and open the mesh that is open */
  notReplaceMeshSetting?: boolean;
}
