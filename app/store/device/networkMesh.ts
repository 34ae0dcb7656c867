// A network of the account server as a mesh of this phone.

import type {CloudNetwork} from '../../common/cloudRecords';
import type {MeshModule} from '../../common/meshModule';
import {newAllGroup} from '../../common/newGroup';
import type {MeshConfig} from '../../common/records';
import {config} from '../../configs/config';
import {settings} from '../../configs/settings';
import {hexString2String} from '../../utils/hex';
import {asText} from './input';
import {defined, patch} from './keep';
import {currentMesh, ownerOfNewMeshes} from './meshes';
import {formerSno} from './refresh';
import type {DeviceState} from './state';

const ALL_NODES = 0xffff;
export const allGroupAddress = (driver: MeshModule | undefined) => driver?.defaultAllGroupAddress ?? ALL_NODES;

/** Only a row with id and network key can be told apart from the others. */
export const isUsable = (row: CloudNetwork): boolean => !!row.id && typeof row.netKey === 'string' && !!row.netKey;

/** What the network is known by here too. */
export const keyOfRow = ({netKey}: CloudNetwork): string => hexString2String(asText(netKey));

const rowFields = (row: CloudNetwork) => ({
  cloudId: row.id,
  createType: row.createType,
  noEditable: row.createType === 'offlineCreated',
  pid: row.pid,
  ...ownerOfNewMeshes(),
});

const rowConfig = (row: CloudNetwork, meshId: number) => ({
  name: row.name || `MeshNet${meshId}`,
  // A row without application key leaves the key that the phone has.
  ...(row.appKey && {user_mesh_name: hexString2String(asText(row.appKey))}),
  user_mesh_pwd: keyOfRow(row),
});

export function updatedFromNetwork(mesh: MeshConfig, row: CloudNetwork): MeshConfig {
  const {name} = mesh.c_client_config;
  const fields = {...rowConfig(row, mesh.id), ...(mesh.uploadName && {name})};
  return patch(mesh, {...defined(rowFields(row)), c_client_config: patch(mesh.c_client_config, fields)});
}

/** `ndata` is the list that the mesh is going to join. */
export function newMeshFromNetwork(row: CloudNetwork, ndata: readonly MeshConfig[], state: DeviceState): MeshConfig {
  const id = ndata.reduce((highest, mesh) => Math.max(highest, mesh.id), 0) + 1;
  const known = {id, ...rowFields(row), sn: row.netKey};
  const c_client_config = {
    location_image: 'agent/8/logo.png',
    agent_mesh_name: settings.factoryMeshName,
    agent_mesh_pwd: settings.factoryMeshPassword,
    user_mesh_name: '',
    ...rowConfig(row, id),
  };
  return defined({
    ...known,
    meshAddressOfApp: config.meshAddressMinApp,
    meshSnoOfApp: formerSno(state, {...known, c_client_config}),
    c_client_attribute: {fpga_id: fpgaIdOfNewMesh(state)},
    c_client_config,
    lightTotalCnt: 0,
    lightOnlineCnt: 0,
    lightFaultyCnt: 0,
    isUnread: true,
    b_screen_groups: [newAllGroup(allGroupAddress(state.meshModule))],
    b_virtual_screens: [],
    gateways: [],
  });
}

/** New meshes hold the same kind of product as the current one. */
export const fpgaIdOfNewMesh = (state: DeviceState): string =>
  currentMesh(state)?.c_client_attribute?.fpga_id ?? config.productId;
