// What the creators take.

import type {NodeParticular} from '../../common/records';

export type * from '../../store/changes';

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
