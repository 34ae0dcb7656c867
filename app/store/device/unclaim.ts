// A node or gateway leaves the mesh. Without a login the server is told of it later.

import {isValid} from '../../common/nodeStatus';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {withoutBusNode} from './busNodes';
import type {DeviceCase, DeviceCases} from './context';
import {asRecord} from './input';
import {filterKeep, patch, put} from './keep';
import {getNodeFashion} from './lightStringType';
import {changeAllMeshes, changeCurrentMesh, currentMesh, sameNameGroup} from './meshes';
import {leaveAllGroups} from './programParts';
import {dropOrInvalidate} from './releaseRecords';
import type {DeviceState} from './state';

interface UnclaimRequest extends Partial<MeshNode> {
  isCloudLogin?: boolean;
}

const unclaim: DeviceCase = (state, {data}) => {
  const request = asRecord<UnclaimRequest>(data);
  const mesh = currentMesh(state);
  if (!mesh || (!request.m && request.a === undefined)) return state;
  const isIt = (node: MeshNode) => !!request.m && node.m === request.m;
  const isValidIt = (node: MeshNode) => isIt(node) && isValid(node);
  const isGateway = !!mesh.gateways?.some(isValidIt);
  const list = isGateway ? 'gateways' : 'b_virtual_screens';
  const address = request.a ?? mesh[list].find(isValidIt)?.a;

  const isReleased = config.recoverableNodes ? isIt : (node: MeshNode) => address !== undefined && node.a === address;
  let next = put(mesh, list, dropOrInvalidate(mesh[list], isReleased));
  if (request.isCloudLogin === false && request.id) {
    next = {...next, uploadDeleteNodeIds: [...(mesh.uploadDeleteNodeIds ?? []), request.id]};
  }
  if (!config.recoverableNodes) next = withoutBusNode(next, address);
  if (!isGateway && address !== undefined) next = leaveAllGroups(next, new Set([address]));

  const isOther = ({macAddress}: {macAddress?: string}) => !request.m || macAddress !== request.m;
  return {
    ...state,
    ndata: changeCurrentMesh(state, () => next),
    meshGroupSelected: isGateway ? state.meshGroupSelected : sameNameGroup(next, state.meshGroupSelected),
    meshAlarm: filterKeep(state.meshAlarm, ({meshAddress}) => address === undefined || meshAddress !== address),
    bulbsShape: filterKeep(state.bulbsShape, isOther),
    meshOnline: filterKeep(state.meshOnline, isOther),
    meshClaimed: filterKeep(state.meshClaimed, ({m}) => !request.m || m !== request.m),
    meshUnclaimed: [
      ...state.meshUnclaimed.filter(({m}) => m !== request.m),
      request as DeviceState['meshUnclaimed'][number],
    ],
    nodeSelected: undefined,
    nodeFashion: getNodeFashion(),
    needSave: true,
  };
};

/** Deletions that the server has carried out; without a list, all that waited. */
const clearDeleted: DeviceCase = (state, {data}) => {
  const sent = Array.isArray(data) ? new Set(data) : undefined;
  const ndata = changeAllMeshes(state, (mesh) =>
    patch(mesh, {
      uploadDeleteNodeIds: sent ? filterKeep(mesh.uploadDeleteNodeIds ?? [], (id) => !sent.has(id)) : [],
    }),
  );
  return put(state, 'ndata', ndata);
};

export const unclaimCases: DeviceCases = {
  UNCLAIM_MESH_NODE: unclaim,
  CLEAR_ALL_UPLOAD_DELETE_NODE_IDS: clearDeleted,
};
