// Which devices the tab lists, in which order, and how they are.

import {checkNodeIsFlexModuleUnconfigured, checkNodeIsGateway, checkNodeIsLight} from '../../../common/nodeKinds';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {MeshConfig, MeshNode} from '../../../common/records';
import type {DeviceStatus} from '../../../shell/widgets';
import {gatewaysInUse} from '../../../store/cloudFlags';
import type {MeshNodeOnline} from '../../../store/device/state';

/** What wants the installer's attention comes first; lights are many. */
function runOf(node: MeshNode): number {
  if (checkNodeIsFlexModuleUnconfigured({node})) return 0;
  return checkNodeIsLight({node}) ? 2 : 1;
}

export function devicesOf(mesh: MeshConfig | undefined): MeshNode[] {
  const runs: MeshNode[][] = [[], [], []];
  for (const node of nodesOf(mesh)) if (isValid(node)) runs[runOf(node)].push(node);
  return [...gatewaysInUse(mesh), ...runs.flat()];
}

/** `toConfigure`: a module that does nothing yet; `silent`: a gateway that has never spoken to the server. */
export type DeviceState = 'toConfigure' | 'fault' | 'online' | 'silent' | 'offline';

export function stateOf(node: MeshNode, {isOnline, isFailure, isConfiged}: MeshNodeOnline = {}): DeviceState {
  if (checkNodeIsFlexModuleUnconfigured({node})) return 'toConfigure';
  if (isOnline) return isFailure ? 'fault' : 'online';
  return checkNodeIsGateway({node}) && !isConfiged ? 'silent' : 'offline';
}

export const dotOf: Record<DeviceState, DeviceStatus> = {
  toConfigure: 'failed',
  fault: 'failed',
  online: 'online',
  silent: 'failed',
  offline: 'offline',
};
