// Peer-to-peer gateways of the current mesh, their buses and the nodes on these.

import {
  busNodeAddress,
  type GatewayBus,
  newPeerGateway,
  type PeerGateway,
  parseBusNodeAddress,
  peerGatewaysOf,
  shortPeer,
} from '../../common/busNodes';
import type {MeshConfig, MeshNode} from '../../common/records';
import {byPlace, changeBus, withPeerGateways} from './busNodes';
import type {DeviceCase, DeviceCases} from './context';
import {asList, asRecords} from './input';
import {changeFirst, filterKeep, mapKeep, patch, pick, put} from './keep';
import {mergeClaimed2Fetched} from './mergeNodes';
import {allGroupOf, changeCurrentMesh, currentMesh, groupNow} from './meshes';
import {joinGroup, leaveAllGroups} from './programParts';
import type {DeviceState} from './state';

/**
 * The set of known peers also takes in each id as it is found, so an id that comes twice in one
 * answer makes one gateway. With A known and the ids A, B, B, just B is added. Entries without an
 * id are skipped, and when nothing new is left the very same state goes back, which spares a
 * needless save.
 */
const addPeers: DeviceCase<'TEXTILE_ACCOUNT_GET'> = (state, {payload, data}) => {
  const mesh = currentMesh(state);
  if (!mesh) return state;
  const known = new Set(peerGatewaysOf(mesh).map(({peer}) => peer));
  const found = asRecords(payload?.peers).flatMap(({id}): PeerGateway[] => {
    if (!id || known.has(id)) return [];
    known.add(id);
    return [newPeerGateway(id)];
  });
  if (!found.length) return state;
  // A request to save can be added here but not withdrawn: a true in the state stays, whatever the
  // action carries.
  const {needSave} = data;
  return {
    ...state,
    ndata: changeCurrentMesh(state, () => withPeerGateways(mesh, [...peerGatewaysOf(mesh), ...found])),
    needSave: state.needSave || !!needSave,
  };
};

/**
 * The two numbers may be empty, and the s flag lets the rest of a name hold line breaks. The
 * captured part of 3/1/Hall is 3/1/, with its last slash, so a new gateway name can be put
 * straight behind it.
 */
const BUS_NODE_NAME = /^(\d*\/\d*\/).*$/s;

/** A bus node is called by its place and its gateway: 3/1/Hall. */
const renamedBusNode = (node: MeshNode, peer: string, name: string): MeshNode =>
  parseBusNodeAddress(node.a)?.p === shortPeer(peer)
    ? patch(node, {n: node.n?.replace(BUS_NODE_NAME, (_, place) => place + name)})
    : node;

/**
 * Takes just the name, status and buses from the request. A peer that the mesh does not have
 * leaves the mesh as it is, though the state still asks to be saved.
 */
const saveGateway: DeviceCase<'SAVE_GATEWAY'> = (state, {data: request}) => {
  const {peer, name} = request;
  // Without a list in the request this is falsy, the spread below then adds no buses, and the
  // gateway keeps those it has.
  const buses = asList(request.buses) && asRecords(request.buses);
  if (!peer) return state;
  const changes = {
    ...pick(request, ['name', 'status']),
    ...(buses && {buses: (buses as GatewayBus[]).sort((x, y) => x.port - y.port)}),
  };
  const ndata = changeCurrentMesh(state, (mesh) => {
    const gateways = peerGatewaysOf(mesh);
    if (!gateways.some((gateway) => gateway.peer === peer)) return mesh;
    const next = withPeerGateways(
      mesh,
      changeFirst(
        gateways,
        (gateway) => gateway.peer === peer,
        (gateway) => patch(gateway, changes),
      ),
    );
    // An absent name must not touch the nodes, while an empty one counts as a name. When Hall
    // becomes Lobby, 3/1/Hall turns into 3/1/Lobby, but a lamp that the user called Sofa does not
    // match the pattern and keeps its name.
    return name === undefined
      ? next
      : put(
          next,
          'b_virtual_screens',
          mapKeep(next.b_virtual_screens, (node) => renamedBusNode(node, peer, name)),
        );
  });
  return {...state, ndata, needSave: true};
};

/** Takes the nodes of a bus from this index on out of the mesh and its groups. */
function withoutNodesFrom(mesh: MeshConfig, peer: string, port: number, first: number): MeshConfig {
  // Node addresses hold the short form of the peer, so the full one would match nothing.
  const p = shortPeer(peer);
  // With first 0 the whole bus is emptied. With first 3 the nodes 0, 1 and 2 stay and those from 3
  // on go.
  const gone = new Set(
    mesh.b_virtual_screens
      .map((node) => node.a)
      .filter((address) => {
        const place = parseBusNodeAddress(address);
        return place?.p === p && place.b === port && place.a >= first;
      }),
  );
  if (!gone.size) return mesh;
  // The groups are left first and the nodes are then filtered from that result, not from the old
  // mesh, or what leaving changed in the nodes would be lost.
  const next = leaveAllGroups(mesh, gone);
  return put(
    next,
    'b_virtual_screens',
    filterKeep(next.b_virtual_screens, (node) => !gone.has(node.a)),
  );
}

/**
 * The selected group is looked up again in the new mesh, because the object selected before may
 * have been replaced there. The selected node is dropped, as it may be one of those taken out.
 */
const withMesh = (state: DeviceState, mesh: MeshConfig): DeviceState => ({
  ...state,
  ndata: changeCurrentMesh(state, () => mesh),
  meshGroupSelected: groupNow(mesh, state.meshGroupSelected),
  nodeSelected: undefined,
  needSave: true,
});

const deleteBus: DeviceCase<'DEL_BUS_OF_GATEWAY'> = (state, {data}) => {
  const {peer, busPort} = data;
  const mesh = currentMesh(state);
  const gateway = mesh && peerGatewaysOf(mesh).find((one) => one.peer === peer);
  // A bus that is not there still clears the selected node and asks for a save.
  if (!peer || !mesh || busPort === undefined || !gateway?.buses.some(({port}) => port === busPort)) {
    return {...state, nodeSelected: undefined, needSave: true};
  }
  const next = withoutNodesFrom(mesh, peer, busPort, 0);
  const buses = gateway.buses.filter(({port}) => port !== busPort);
  // The gateway is recognised by identity, so this relies on withoutNodesFrom handing on the
  // gateway objects it was given. A copy made there would keep its bus.
  return withMesh(
    state,
    withPeerGateways(
      next,
      peerGatewaysOf(next).map((one) => (one === gateway ? {...gateway, buses} : one)),
    ),
  );
};

/**
 * nodesLength is a count: the nodes get the indexes from 0 to nodesLength - 1.
 */
export interface BusRequest {
  gateway: PeerGateway;
  busPort: number;
  nodesLength: number;
  nodeType: number;
}

/**
 * The name has the form that BUS_NODE_NAME matches, which is how a later change of the gateway's
 * name finds it. The address is a text and serves as both m and a, hence the casts.
 */
const busNode = ({gateway, busPort, nodeType}: BusRequest, index: number): MeshNode => {
  const address = busNodeAddress(shortPeer(gateway.peer), busPort, index);
  const name = `${index}/${busPort}/${gateway.name}`;
  return {n: name, m: address, a: address as unknown as number, t: nodeType, g: []} as unknown as MeshNode;
};

/** Four scenes of falling brightness. */
const brightnessOfLists = (driver: DeviceState['meshModule']) =>
  [1, 0.75, 0.5, 0.25].map((share) => Math.trunc(share * (driver?.BRIGHTNESS_MAX ?? 100)));

/**
 * Sets a bus to a given number of nodes. Nodes beyond the new length go, the others are made anew
 * and merged with those in the mesh, and then the All group and the length of the bus follow.
 */
const initBusNodes: DeviceCase<'INIT_BUS_NODES'> = (state, {data: request}) => {
  const {gateway, busPort, nodesLength} = request;
  const {meshModule: driver, meshGroupSelected} = state;
  const mesh = currentMesh(state);
  // An empty peer never matches, even if the request has an empty one too.
  const hasBus = ({peer, buses}: PeerGateway) =>
    !!peer && peer === gateway?.peer && buses.some(({port}) => port === busPort);
  if (!mesh || !peerGatewaysOf(mesh).some(hasBus)) return state;

  const shrunk = withoutNodesFrom(mesh, gateway.peer, busPort, nodesLength);
  // A name that does not fit the generated pattern was given by hand. These are kept by address
  // and win over the new names below.
  const given = shrunk.b_virtual_screens.filter(({n}) => !BUS_NODE_NAME.test(n));
  const names = new Map(given.map(({a, n}) => [a, n]));
  const nodesClaimed = Array.from({length: nodesLength}, (_, index) => {
    const node = busNode(request, index);
    // What the user has called a lamp stays.
    return {...node, n: names.get(node.a) || node.n};
  });
  const {nodes} = mergeClaimed2Fetched({nodesClaimed, nodesFetched: shrunk.b_virtual_screens});
  let next = put(shrunk, 'b_virtual_screens', [...nodes].sort(byPlace));
  // Types that the driver lists as remotes stay out of the All group. Without such a list nobody
  // joins.
  const joining = nodesClaimed.filter(({t}) => driver?.remote && !driver.remote.includes(t)).map(({a}) => a);
  next = put(
    next,
    'b_screen_groups',
    changeFirst(
      next.b_screen_groups,
      (group) => !!group.is_all_group,
      (group) => joinGroup(group, joining, driver, brightnessOfLists(driver)),
    ),
  );
  next = withPeerGateways(
    next,
    changeFirst(peerGatewaysOf(next), hasBus, (one) =>
      changeBus(one, busPort, (bus) => ({...bus, length: nodesLength})),
    ),
  );
  const changed = withMesh(state, next);
  // The All group was rebuilt above, so the selection must point at the new object.
  return meshGroupSelected?.is_all_group ? {...changed, meshGroupSelected: allGroupOf(next)} : changed;
};

/**
 * Makes a case that writes one field of the current mesh. The flag can add a wish to save; with
 * false, one that is pending stays.
 */
const changeMeshField =
  <F extends 'sn' | 'ipfsRelaysManual'>(field: F, needSave: boolean) =>
  (state: DeviceState, {data}: {data: MeshConfig[F]}): DeviceState => ({
    ...state,
    ndata: changeCurrentMesh(state, (mesh) => patch(mesh, {[field]: data})),
    needSave: state.needSave || needSave,
  });

export const gatewayCases: DeviceCases = {
  TEXTILE_ACCOUNT_GET: addPeers,
  SAVE_GATEWAY: saveGateway,
  DEL_BUS_OF_GATEWAY: deleteBus,
  INIT_BUS_NODES: initBusNodes,
  SET_GATEWAY_SN: changeMeshField('sn', false),
  SAVE_IPFS_RELAYS_MANUAL: changeMeshField('ipfsRelaysManual', true),
};
