// What the creators take. A field that a slice would not read does not compile.

import type {MeshNode, NodeParticular} from '../../common/records';
import type {MeshNodeOnline, NodeFile} from '../../store/device/runtimeRecords';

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

/** A device as scans and drivers name its fields; keys and node info as hex. */
export interface DriverDevice {
  id?: number;
  sn?: string;
  name: string;
  macAddress: string;
  meshAddress?: number;
  dhmKey?: string;
  elementCnt?: number;
  nodeInfo?: string;
  type: number;
  particular?: NodeParticular;
  rssi?: number;
  /** application key text of the mesh that the device says to be in */
  meshName?: string;
}

interface ControlChange {
  onOff?: boolean | 0 | 1;
  /** percent */
  level?: number;
  levels?: number[];
  /** ms until the slices take the change over; a later change of the same lamp or group takes its place */
  actionDelayMsInRedux?: number;
}

export interface LightControlChange extends ControlChange {
  /** of the server */
  lightId?: number;
  /** through which the change comes back after the delay */
  actions?: {fakeCtrlLight(change: LightControlChange): unknown};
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
  actions?: {fakeCtrlGroupScreen(change: GroupControlChange): unknown};
}
