import {findSameGroup} from '../../common/groupQueries';
import {ndata2ValidMeshs, replaceDomainHttp} from '../../common/meshQueries';
import {networkKey} from '../../common/networkKey';
import type {MeshConfig, MeshGroup} from '../../common/records';
import {config} from '../../configs/config';
import {string2HexString} from '../../utils/hex';
import {mapKeep, replaceAt} from './keep';
import type {DeviceState} from './state';

const NET_KEY_HEX_LENGTH = 32;

export const currentMesh = (state: DeviceState): MeshConfig | undefined => state.ndata[state.current];

/** By its key. */
export function currentNetwork(state: DeviceState): string | undefined {
  const mesh = currentMesh(state);
  return mesh && networkKey(mesh);
}

/**
 * The group that the user has chosen, as the current mesh has it now. To be asked when something is done to it: another one
 * may be chosen at any time.
 */
export const selectedGroup = (state: DeviceState): MeshGroup | undefined =>
  state.meshGroupSelected && findSameGroup(currentMesh(state)?.b_screen_groups, state.meshGroupSelected);

/** The mesh list after a change of the current mesh. */
export function changeCurrentMesh(state: DeviceState, change: (mesh: MeshConfig) => MeshConfig): MeshConfig[] {
  const mesh = currentMesh(state);
  return mesh ? replaceAt(state.ndata, state.current, change(mesh)) : state.ndata;
}

export const changeAllMeshes = (
  state: DeviceState,
  change: (mesh: MeshConfig, isCurrent: boolean) => MeshConfig,
): MeshConfig[] => mapKeep(state.ndata, (mesh, place) => change(mesh, place === state.current));

export const allGroupOf = (mesh: MeshConfig | undefined): MeshGroup | undefined =>
  mesh?.b_screen_groups.find((group) => group.is_all_group);

/** Server and login that meshes made or fetched now belong to. */
export const ownerOfNewMeshes = () => ({
  appServerAddr: replaceDomainHttp(config.domain),
  appLoginName: config.loginName,
});

/** Whether the mesh belongs to the present server and login. */
export function isOwn(mesh: MeshConfig): boolean {
  const {appServerAddr, appLoginName} = ownerOfNewMeshes();
  return mesh.appServerAddr === appServerAddr && mesh.appLoginName === appLoginName;
}

/** No server can give this mesh back, so a refresh from a server must keep it. */
export function existsOnlyHere(mesh: MeshConfig): boolean {
  if (mesh.id === 0) return true;
  if (mesh.cloudId) return false;
  const {user_mesh_name, user_mesh_pwd} = mesh.c_client_config ?? {};
  const holdsSomething = user_mesh_name || user_mesh_pwd || mesh.b_virtual_screens?.length || mesh.gateways?.length;
  return !mesh.sn || mesh.sn.length === NET_KEY_HEX_LENGTH || !!holdsSomething;
}

/**
 * Who renames or opens a mesh may mean it by its id, and lists that come together may give one away twice. The phone's own
 * mesh has none but that; a second one gets a serial, which is its key.
 */
export function withOwnIds(meshes: MeshConfig[]): MeshConfig[] {
  const ids = new Set<number>();
  let highest = meshes.reduce((max, {id}) => Math.max(max, id ?? 0), 0);
  return mapKeep(meshes, (mesh) => {
    const isFree = !ids.has(mesh.id);
    ids.add(mesh.id);
    if (isFree) return mesh;
    const serial = mesh.id === 0 && {sn: string2HexString(networkKey(mesh)), createType: 'offlineCreated' as const};
    return {...mesh, ...serial, id: ++highest};
  });
}

/** The meshes offered to the user under the present server, login and way of control. */
export const validMeshes = (ndata: MeshConfig[], {isCloudLogin}: Pick<DeviceState, 'isCloudLogin'>): MeshConfig[] =>
  ndata2ValidMeshs({
    ndata,
    appServerAddr: config.domain,
    appLoginName: config.loginName,
    isCareCreateType: config.displayMeshMutexByCreateType,
    isCloudLogin,
  });

/** Made without a server. It may be known to one by now, but is offered only without a login. */
export const isPrivate = ({createType}: Pick<MeshConfig, 'createType'>): boolean => createType === 'offlineCreated';

/**
 * Where a group of its name may be the one that the user has in front of them: in the current mesh, and in those that are
 * offered beside it. Networks behind a login that is not in use, or without one, have groups of their own.
 */
export function meshesInSight(state: DeviceState): ReadonlySet<MeshConfig> {
  const current = currentMesh(state);
  const offered = validMeshes(state.ndata, state).filter((mesh) => mesh.id !== 0);
  if (!current) return new Set(offered);
  // Those that belong to nobody yet go to the next login, most likely the one that there was last.
  const own = listedMeshes([current, ...offered]);
  const {appServerAddr, appLoginName} = current;
  const isOfSameOwner = (mesh: MeshConfig) =>
    own.includes(current)
      ? own.includes(mesh)
      : mesh.appServerAddr === appServerAddr && mesh.appLoginName === appLoginName;
  return new Set([current, ...offered.filter(isOfSameOwner)]);
}

/** The meshes of the present server and login, however they were made. */
export const listedMeshes = (ndata: readonly MeshConfig[]): MeshConfig[] =>
  ndata2ValidMeshs({ndata, appServerAddr: config.domain, appLoginName: config.loginName});

/** The same, and those of another login that can be used without one. */
export function usersMeshes(state: Pick<DeviceState, 'ndata' | 'isCloudLogin'>): MeshConfig[] {
  const listed = listedMeshes(state.ndata);
  return [...listed, ...validMeshes(state.ndata, state).filter((mesh) => mesh.sn && !listed.includes(mesh))];
}

/** For what the server says of its groups: another one, or another login, has other groups behind the same numbers. */
export function changeListedMeshes(state: DeviceState, change: (mesh: MeshConfig) => MeshConfig): MeshConfig[] {
  const listed = new Set(listedMeshes(state.ndata));
  return mapKeep(state.ndata, (mesh) => (listed.has(mesh) ? change(mesh) : mesh));
}

/** The selected group as the mesh has it; one that it lacks stays as it was. */
export const groupNow = (mesh: MeshConfig, selected: MeshGroup | undefined): MeshGroup | undefined =>
  (selected && findSameGroup(mesh.b_screen_groups, selected)) ?? selected;
