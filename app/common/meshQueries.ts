// Questions about the list of meshes. Results are the records of the lists that are handed in, not copies.

import {gatewaysOf, isNotInvalid, isValid, nodesOf} from './nodeStatus';
import type {MeshConfig, MeshNode} from './records';

type Meshes = readonly MeshConfig[] | null | undefined;

const OFFLINE_CREATED = 'offlineCreated';

/** Cuts the scheme: "https://a.example:8080" becomes "a.example:8080". */
export function replaceDomainHttp<T extends string | null | undefined>(address: T): T | string {
  if (!address?.startsWith('http')) return address;
  const slashes = address.lastIndexOf('//');
  return slashes < 0 ? address : address.slice(slashes + 2);
}

interface MeshOwner {
  appServerAddr?: string;
  appLoginName?: string;
  /** list the meshes made offline only without a cloud login, the others only with one */
  isCareCreateType?: boolean;
  isCloudLogin?: boolean;
}

/** The meshes that are offered for this server, login and way of control, newest on the server first. */
export function ndata2ValidMeshs({
  ndata,
  appServerAddr,
  appLoginName,
  isCareCreateType,
  isCloudLogin,
}: MeshOwner & {ndata: Meshes}): MeshConfig[] {
  const server = replaceDomainHttp(appServerAddr);
  const isOwn = (mesh: MeshConfig) =>
    !server ||
    !appLoginName ||
    (!mesh.appServerAddr && !mesh.appLoginName) ||
    (replaceDomainHttp(mesh.appServerAddr) === server && mesh.appLoginName === appLoginName);
  const isShown = (mesh: MeshConfig) => {
    if (mesh.uploadDeletion) return false;
    const isOffline = mesh.createType === OFFLINE_CREATED;
    if (isCareCreateType && !isCloudLogin) return isOffline;
    return !(isCareCreateType && isOffline) && !!mesh.sn && isOwn(mesh);
  };
  // Meshes without a number on the server come last: a comparison that calls them equal to every other has no fixed order.
  return (ndata ?? []).filter(isShown).sort((a, b) => (b.cloudId ?? -1) - (a.cloudId ?? -1));
}

/** Whether `noEditable` locks the mesh, given how it is controlled now. */
export const careAboutNoEditable = ({
  mesh,
  isCloudLogin,
}: {
  mesh?: Pick<MeshConfig, 'createType' | 'cloudId'> | null;
  isCloudLogin?: boolean;
}): boolean => (mesh?.createType === OFFLINE_CREATED ? !!mesh.cloudId : !isCloudLogin);

/**
 * The server has listed the network, but the phone has never learned what is in it. Records of earlier versions tell that
 * by the lights that they lack.
 */
export const isUnread = (mesh: MeshConfig | undefined): boolean =>
  !!mesh?.cloudId &&
  !mesh.phones &&
  (!!mesh.isUnread || !!mesh.lightTotalCnt) &&
  !nodesOf(mesh).length &&
  !gatewaysOf(mesh).length;

export const getNodesInMeshs = ({meshs}: {meshs: Meshes}): MeshNode[] =>
  (meshs ?? []).flatMap((mesh) => nodesOf(mesh).filter(isNotInvalid));

export const getGatewaysInMeshs = ({meshs}: {meshs: Meshes}): MeshNode[] =>
  (meshs ?? []).flatMap((mesh) => gatewaysOf(mesh).filter(isValid));

interface DeviceOfMac {
  meshs: Meshes;
  macAddress: string | undefined;
}

export function getNodeInMeshs({meshs, macAddress}: DeviceOfMac): MeshNode | undefined {
  for (const mesh of meshs ?? []) {
    const node = nodesOf(mesh).find((node) => node.m === macAddress && isNotInvalid(node));
    if (node) return node;
  }
}

interface InfoOfDevice {
  mesh: MeshConfig;
  device: MeshNode;
  deviceType: 'node' | 'gateway';
}

function findDevice({meshs, macAddress}: DeviceOfMac, counts: (node: MeshNode) => boolean): InfoOfDevice | undefined {
  const isIt = (node: MeshNode) => node.m === macAddress && counts(node);
  for (const mesh of meshs ?? []) {
    const node = nodesOf(mesh).find(isIt);
    if (node) return {mesh, device: node, deviceType: 'node'};
    const gateway = gatewaysOf(mesh).find(isIt);
    if (gateway) return {mesh, device: gateway, deviceType: 'gateway'};
  }
}

/** Where a device is claimed. */
export const getInfoOfDevice = (request: DeviceOfMac) => findDevice(request, isNotInvalid);

/** The network key of the mesh that holds the device, as its 16 characters. */
export const getNetKeyInMeshs = (request: DeviceOfMac) =>
  findDevice(request, isValid)?.mesh.c_client_config?.user_mesh_pwd;

const meshNameOf = (meshs: Meshes, mac: string, devicesOf: typeof nodesOf) =>
  (meshs ?? []).find((mesh) => devicesOf(mesh).some((node) => node.m === mac && isValid(node)))?.c_client_config
    ?.name ?? '';

interface OfMac {
  mac: string;
  meshs: Meshes;
}

export const getMeshNameOfLightClaimed = ({mac, meshs}: OfMac) => meshNameOf(meshs, mac, nodesOf);
export const getMeshNameOfGatewayClaimed = ({mac, meshs}: OfMac) => meshNameOf(meshs, mac, gatewaysOf);
