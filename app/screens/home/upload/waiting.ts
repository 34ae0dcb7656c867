// What was made or changed without the server and waits to be sent there. It is read off the records themselves, so an
// upload can end anywhere and the next one goes on from there.

import {networkKey} from '../../../common/networkKey';
import {getModelIdStringType} from '../../../common/nodeKinds';
import {gatewaysOf, isValid, nodesOf} from '../../../common/nodeStatus';
import {isPhoneUnregistered} from '../../../common/phoneRegistration';
import type {MeshConfig, MeshGroup, MeshNode} from '../../../common/records';
import {isOwn, isPrivate, listedMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {string2HexString} from '../../../utils/hex';

/** Those of the server and login in use, and those that belong to nobody yet. */
export const ownMeshes = (ndata: readonly MeshConfig[]): MeshConfig[] => listedMeshes(ndata).filter(({id}) => id !== 0);

const isLight = (node: MeshNode) => isValid(node) && getModelIdStringType({node}) === 'light';

/** The keys of a placeholder are nobody's. */
const isUnknown = (node: MeshNode) => !node.id && !node.if && isValid(node);

export const newLights = (mesh: MeshConfig) => nodesOf(mesh).filter((node) => isUnknown(node) && isLight(node));
export const newGateways = (mesh: MeshConfig) => gatewaysOf(mesh).filter(isUnknown);

export const hasNewDevices = (mesh: MeshConfig): boolean =>
  !!(mesh.uploadDeleteNodeIds?.length || newLights(mesh).length || newGateways(mesh).length) ||
  isPhoneUnregistered(mesh);

/** Of the network and of its devices. */
export const hasNewNames = ({uploadName, uploadNames}: MeshConfig): boolean => !!uploadName || !!uploadNames?.length;

/** The server has an All group of its own, which it does not always name. */
export const newGroups = (mesh: MeshConfig) => mesh.b_screen_groups.filter(({id}) => !id);

/** Lights that have joined the group. */
export function newMembers(mesh: MeshConfig, {uploadCreateAs = []}: MeshGroup): MeshNode[] {
  const joined = new Set(uploadCreateAs);
  return joined.size ? nodesOf(mesh).filter((node) => joined.has(node.a) && isLight(node)) : [];
}

export const hasNewGroups = (mesh: MeshConfig): boolean =>
  !!mesh.uploadDeleteGroupIds?.length ||
  mesh.b_screen_groups.some(({id, uploadName}) => id && uploadName) ||
  (isPrivate(mesh) &&
    mesh.b_screen_groups.some(
      (group) =>
        (!group.id && !group.is_all_group) ||
        !!group.uploadDeleteIds?.length ||
        !!group.uploadSettings ||
        newMembers(mesh, group).length > 0,
    ));

type Refusing = Pick<RootState, 'user'>;

/** The server has yet to make it. What it has refused it is asked again after the next login. */
export const isNewNetwork = (mesh: MeshConfig, {user}: Refusing): boolean =>
  !mesh.cloudId && !user.refusedUploads.includes(string2HexString(networkKey(mesh)));

/** Networks that the user has deleted without the server. */
export const deletedNetworks = (ndata: readonly MeshConfig[]): MeshConfig[] =>
  ndata.filter((mesh) => mesh.uploadDeletion && isOwn(mesh));

export const isUploadWaiting = ({device, ...state}: Pick<RootState, 'device'> & Refusing): boolean =>
  deletedNetworks(device.ndata).length > 0 ||
  ownMeshes(device.ndata).some((mesh) =>
    mesh.cloudId
      ? (isPrivate(mesh) && hasNewDevices(mesh)) || hasNewNames(mesh) || hasNewGroups(mesh)
      : isNewNetwork(mesh, state),
  );
