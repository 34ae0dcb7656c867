// Gives the active driver another mesh to work in.

import {toMeshModuleDevice} from './driverDevices';
import type {MeshModule} from './meshModule';
import {isSameNetwork} from './networkKey';
import {gatewaysOf, isValid, nodesOf} from './nodeStatus';
import type {MeshConfig, MeshNode} from './records';
import {toldSno} from './snoEntries';

interface HandOver {
  mesh: MeshConfig | undefined;
  /** These three take the place of what the record says. */
  meshAddressOfApp?: number;
  meshSnoOfApp?: number;
  ivIndex?: number;
  meshModule: MeshModule;
}

const RETRY_MS = 5000;

/** Only the newest hand-over waits, so there is one timer for the app. */
let waiting: {request: HandOver; timer: ReturnType<typeof setTimeout>} | undefined;

/**
 * To be told of every change of the meshes. The phone may go on sending while a hand-over waits: with the numbers from
 * the time of its call it would use some of them twice, and the driver would miss the newest devices.
 */
export function followMeshes(meshConfigs: readonly MeshConfig[]): void {
  if (!waiting) return;
  const {mesh: before, meshModule, meshAddressOfApp: asked} = waiting.request;
  const mesh = meshConfigs.find((one) => isSameNetwork(one, before));
  waiting.request = {mesh, meshModule, meshAddressOfApp: mesh?.meshAddressOfApp ?? asked};
}

const canUseBluetooth = (driver: MeshModule) =>
  driver.isSystemLocationEnabled?.() !== false && driver.isLocationPermissionsGranted?.() !== false;

/** Nodes and gateways that a driver may talk to, or hear of again. */
export const membersOf = (mesh: MeshConfig): MeshNode[] => [
  ...[...nodesOf(mesh), ...gatewaysOf(mesh)].filter(isValid),
  ...(mesh.aside ?? []).filter(({k}) => k),
];

function snoOf(mesh: MeshConfig, {meshSnoOfApp, meshAddressOfApp}: HandOver): number | undefined {
  if (meshSnoOfApp !== undefined) return meshSnoOfApp;
  if (mesh.meshSnoOfApp !== undefined) return mesh.meshSnoOfApp || 0;
  return mesh.snos?.some(({src}) => src === meshAddressOfApp) ? toldSno(mesh.snos, meshAddressOfApp) : undefined;
}

/** Drivers differ in what they keep: only fields that they have are written, and only with a value. */
export function fillDriver(driver: MeshModule, fields: object): void {
  for (const [field, value] of Object.entries(fields)) {
    if (field in driver && value !== undefined) Object.assign(driver, {[field]: value});
  }
}

const isIn = (driver: MeshModule, place: object) =>
  Object.entries(place).every(([field, value]) => value === undefined || driver[field as keyof MeshModule] === value);

/**
 * Tells whether the mesh was handed over. While system location is off or its permission missing, that is put off and
 * tried again until it succeeds or another hand-over takes its place.
 */
export function replaceMeshSetting(request: HandOver): boolean {
  const {mesh, meshModule} = request;
  clearTimeout(waiting?.timer);
  waiting = undefined;
  if (!canUseBluetooth(meshModule)) {
    waiting = {request, timer: setTimeout(() => waiting && replaceMeshSetting(waiting.request), RETRY_MS)};
    return false;
  }

  const place = mesh && {
    netKey: mesh.c_client_config?.user_mesh_pwd,
    appKey: mesh.c_client_config?.user_mesh_name,
    meshAddressOfApp: request.meshAddressOfApp ?? mesh.meshAddressOfApp,
  };
  // The server's list brings the mesh that is open again and again. That must end no scan, no claim and no connection.
  if (meshModule.replaceMeshSetting && !(place && isIn(meshModule, place))) {
    // At its first start the phone gets an address of its own a moment after somebody may have begun to look for devices.
    meshModule.idleMode({disconnect: true, leavesScan: true});
  }
  if (mesh) {
    fillDriver(meshModule, {
      ...place,
      provisionerSno: snoOf(mesh, request),
      provisionerIvIndex: request.ivIndex ?? mesh.ivIndex,
      devices: membersOf(mesh).map(toMeshModuleDevice),
    });
  }
  meshModule.replaceMeshSetting?.();
  return true;
}
