// A node or gateway leaves the mesh. Without a login the server is told of it later.

import {gatewaysOf, isValid, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {forgetAside} from './aside';
import {withoutBusNode} from './busNodes';
import type {DeviceCase, DeviceCases} from './context';
import {filterKeep, put, replaceAt} from './keep';
import {getNodeFashion} from './lightStringType';
import {changeAllMeshes, groupNow} from './meshes';
import {leaveAllGroups} from './programParts';
import {dropOrInvalidate} from './releaseRecords';
import {forgetRemoved, queueRemoved} from './removedDevices';
import type {DeviceState} from './state';

/** A reset may take so long that the user has opened another mesh, where other devices have the same addresses. */
function placeOfMesh({ndata, current}: DeviceState, isIt: (node: MeshNode) => boolean): number {
  // Takes undefined too, because `current` may point at no mesh.
  const holds = (mesh: MeshConfig | undefined) => [...nodesOf(mesh), ...gatewaysOf(mesh)].some(isIt);
  // The open mesh goes first, then the first other one that holds the device. With mesh 0 open and
  // the device in mesh 2 the result is 2; if no mesh holds it, the result is `current`.
  const place = holds(ndata[current]) ? current : ndata.findIndex(holds);
  return place < 0 ? current : place;
}

/**
 * Takes the device out of its mesh first and then out of the lists beside the meshes, all in one
 * new state. A request names the device by `m`, by the address `a`, or by both.
 */
const unclaim: DeviceCase<'UNCLAIM_MESH_NODE'> = (state, {data: request}) => {
  // Without `m` nothing matches; otherwise a request and a record that both lack it would count as
  // the same device.
  const isIt = (node: MeshNode) => !!request.m && node.m === request.m;
  const isValidIt = (node: MeshNode) => isIt(node) && isValid(node);
  const place = placeOfMesh(state, isIt);
  const mesh = state.ndata[place];
  // Address 0 counts as given; only undefined is missing.
  if (!mesh || (!request.m && request.a === undefined)) return state;
  // A request without `m` matches no gateway here, so it is looked up among the nodes.
  const isGateway = !!mesh.gateways?.some(isValidIt);
  const list = isGateway ? 'gateways' : 'b_virtual_screens';
  // May remain undefined when the request has no address and no valid record is found. The steps
  // below that go by address then leave groups and alarms alone.
  const address = request.a ?? mesh[list].find(isValidIt)?.a;

  const isReleased = request.m ? isIt : ({a}: MeshNode) => a === address;
  // Looked up in the list as it was before the release. If the device is not in this mesh, its
  // address may belong to another one here, whose groups must stay.
  const isHere = mesh[list].some(isReleased);
  const [kept] = request.m ? forgetAside([mesh], request.m) : [mesh];
  let next = put(kept, list, dropOrInvalidate(mesh[list], isReleased));
  // Only an explicit false queues the removal; a request that leaves `isCloudLogin` out does not.
  if (request.isCloudLogin === false) next = queueRemoved(next, [request]);
  if (!config.recoverableNodes) next = withoutBusNode(next, address);
  if (isHere && !isGateway && address !== undefined) next = leaveAllGroups(next, new Set([address]));

  // Without `m` every entry is kept, since nothing tells which one is meant.
  const isOther = ({macAddress}: {macAddress?: string}) => !request.m || macAddress !== request.m;
  // The selected group is renewed only if the open mesh has lost a node. In `meshUnclaimed` the
  // request replaces an earlier one with the same `m`, so a repeated release leaves one entry.
  return {
    ...state,
    ndata: replaceAt(state.ndata, place, next),
    meshGroupSelected:
      isGateway || place !== state.current ? state.meshGroupSelected : groupNow(next, state.meshGroupSelected),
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

const clearDeleted: DeviceCase<'CLEAR_ALL_UPLOAD_DELETE_NODE_IDS'> = (state, {data}) => {
  // An empty array still makes a set, which is different from the undefined that anything but an
  // array gives.
  const sent = Array.isArray(data) ? new Set(data) : undefined;
  // Goes through all meshes, because a removal is queued in the mesh that held the device, and
  // that need not be the open one.
  return put(
    state,
    'ndata',
    changeAllMeshes(state, (mesh) => forgetRemoved(mesh, sent)),
  );
};

export const unclaimCases: DeviceCases = {
  UNCLAIM_MESH_NODE: unclaim,
  CLEAR_ALL_UPLOAD_DELETE_NODE_IDS: clearDeleted,
};
