/*
 * Turns nodes into a driver's device records and merges them into its list, one record for each
 * mesh address.
 */
import type {MeshModule, MeshModuleDevice} from './meshModule';
import type {MeshNode} from './records';

export const toMeshModuleDevice = ({a, m, e, k, i}: MeshNode): MeshModuleDevice => ({
  meshAddress: a,
  macAddress: m,
  elementCnt: e,
  dhmKey: k,
  nodeInfo: i,
});

/** Lets a driver that keeps a list of devices talk to these nodes too. */
export function addNodes2MeshModuleDevices({
  meshModule,
  nodesFetched,
}: {
  meshModule: MeshModule;
  nodesFetched: readonly MeshNode[];
}): void {
  // A driver without a `devices` property is left untouched.
  if (!('devices' in meshModule)) return;
  const byAddress = new Map<number, MeshModuleDevice>();
  // Fetched nodes come first, so their record wins over a listed one with the same address.
  for (const device of [...nodesFetched.map(toMeshModuleDevice), ...(meshModule.devices ?? [])]) {
    if (!byAddress.has(device.meshAddress)) byAddress.set(device.meshAddress, device);
  }
  meshModule.devices = [...byAddress.values()];
}
