// A device that the driver has provisioned becomes a node or gateway of the current mesh.

import {addNodes2MeshModuleDevices} from '../../common/driverDevices';
import type {ClaimPayload, MeshModule} from '../../common/meshModule';
import {fwVersionPreferred} from '../../common/models';
import {migrateNode, payload2Node} from '../../common/newNode';
import {checkNodeIsGateway} from '../../common/nodeKinds';
import {isValid} from '../../common/nodeStatus';
import {devAttrParams} from '../../common/products';
import type {MeshConfig, MeshNode, UnclaimedNode} from '../../common/records';
import {config} from '../../configs/config';
import {forgetAside} from './aside';
import type {DeviceCase} from './context';
import {inItsMesh} from './inItsMesh';
import {asRecord} from './input';
import {filterKeep, mapKeep, patch, put, replaceAt} from './keep';
import {categoryOf, followLightStringType, getBulbsShapeName, getNodeFashion} from './lightStringType';
import {mergeClaimed2Fetched, sortedByAddress} from './mergeNodes';
import {allGroupOf} from './meshes';
import {joinGroup} from './programParts';
import {queueReplaced} from './removedDevices';
import type {MeshNodeOta} from './runtimeRecords';
import {upsert} from './upsert';

/**
 * What is known when the claim is made: the unclaimed record, and fields of the later node as far
 * as they are settled, such as its address.
 */
type ClaimRequest = UnclaimedNode & Partial<MeshNode>;

/**
 * Builds the node from the request and the driver's answer. The name made by payload2Node stays if
 * names come from the MAC address, if `t` is not 0, or if the product or its type has no name;
 * else the localized type name and a number replace it.
 */
function nodeFromClaim(
  request: ClaimRequest,
  payload: Partial<ClaimPayload>,
  mesh: MeshConfig,
  driver: MeshModule | undefined,
): MeshNode {
  const built = payload2Node({shortAddressHexAsName: config.shortAddressHexAsName, payload, data: request});
  // migrateNode works in place, so it gets copies of the node and of `p`; otherwise its changes
  // could reach objects that belong to the action.
  const node = {...built, ...(built.p && {p: {...built.p}})};
  migrateNode(node);
  if (config.macAddressAsName || request.t !== 0) return node;
  const product = devAttrParams.qrCodes[mesh.c_client_attribute?.fpga_id];
  const nameKey = product?.type(payload.type ?? 0, product.type2NameByParam);
  if (!nameKey) return node;
  // Numbers start with 1 at the lowest address: with a minimum of 2, address 5 gives 5 - 2 + 1 =
  // 4.
  const number = (request.a ?? node.a) - (driver?.MESH_ADDRESS_MIN ?? 0) + 1;
  return {...node, n: `${config.localeGet(config.locale, nameKey)} ${number}`};
}

/** Remote controls steer groups and are in none; a driver that knows none has no All group to keep. */
const joinsAllGroup = (node: MeshNode, driver: MeshModule | undefined) =>
  !!driver?.remote && !driver.remote.includes(node.t);

/**
 * Puts the address into the All group and into the group named after the node's category. A
 * category without such a group is passed over; none is created.
 */
function withGroups(mesh: MeshConfig, node: MeshNode, driver: MeshModule | undefined): MeshConfig {
  const all = joinsAllGroup(node, driver) ? allGroupOf(mesh) : undefined;
  const category = categoryOf(node);
  const ofCategory = category ? mesh.b_screen_groups.find(({name}) => name === category) : undefined;
  const joined = mapKeep(mesh.b_screen_groups, (group) =>
    group === all || group === ofCategory ? joinGroup(group, [node.a], driver) : group,
  );
  return put(mesh, 'b_screen_groups', joined);
}

/**
 * A node takes up `e` addresses from `a` on, at least one: `a` 10 with `e` 3 reaches 12, which
 * replaces a maximum of 11 but not one of 20. Addresses from meshAddressMinApp on are left out, or
 * one of them would lift the maximum into that range.
 */
function withHighestAddress(mesh: MeshConfig, {a, e}: MeshNode): MeshConfig {
  if (a >= config.meshAddressMinApp) return mesh;
  return patch(mesh, {maxAllocedAddr: Math.max(mesh.maxAllocedAddr || 0, a + Math.max(e || 1, 1) - 1)});
}

const KEY_OF_NEW_FIRMWARE = /0{20}$/;

/**
 * Notes the version under the node's address. Without a driver, node info or a readable version
 * the list stays as it is.
 */
function withFirmwareVersion(meshOta: MeshNodeOta[], {a, i, k}: MeshNode, driver: MeshModule | undefined) {
  if (!driver || !i) return meshOta;
  const nodeInfo = KEY_OF_NEW_FIRMWARE.test(k)
    ? driver.getNodeInfoWithNewFwVer({nodeInfo: i, newFwVer: fwVersionPreferred})
    : i;
  const version = driver.getFwVerInNodeInfo({nodeInfo});
  return version ? upsert(meshOta, 'meshAddress', {meshAddress: a, version}, ['version']) : meshOta;
}

export const claimMeshNode: DeviceCase<'CLAIM_MESH_NODE'> = inItsMesh((state, {data, payload, after}) => {
  const request = data as ClaimRequest;
  // Old records of this device go from all meshes, since its keys are new. Without a login their
  // removal is queued for the server.
  const ndata = forgetAside(state.ndata, request.m, !state.isCloudLogin);
  const mesh = ndata[state.current];
  // Returns the state as it came, so records put aside are not forgotten for a claim that cannot
  // be carried out.
  if (!request.m || !mesh) return state;
  const {meshModule: driver, meshGroupSelected} = state;
  const node = nodeFromClaim(request, asRecord(payload), mesh, driver);

  const list = checkNodeIsGateway({node: request}) ? 'gateways' : 'b_virtual_screens';
  const {nodes, needSave} = mergeClaimed2Fetched({nodesClaimed: [node], nodesFetched: mesh[list] ?? []});
  // Under a login the server is told at once.
  const told = state.isCloudLogin ? mesh : queueReplaced(mesh, node);
  const joined = {...told, [list]: list === 'gateways' ? nodes : sortedByAddress(nodes)};
  const next = withHighestAddress(withGroups(joined, node, driver), node);

  // Taken from the finished mesh, so the new device is among those the driver is told of.
  const members = next.b_virtual_screens.filter(isValid);
  if (driver) {
    const nodesFetched = [...members, ...(next.gateways ?? []).filter(isValid)];
    // Left to run after the reduction, not within it.
    after(() => addNodes2MeshModuleDevices({meshModule: driver, nodesFetched}));
  }
  // Joining makes a new record of the All group, so a selected one is fetched anew. The light
  // string type follows the node only if it is the single valid one. A save that was already due
  // stays due.
  return {
    ...state,
    ndata: replaceAt(ndata, state.current, next),
    meshUnclaimed: filterKeep(state.meshUnclaimed, ({m}) => m !== node.m),
    meshClaimed: [...state.meshClaimed, node],
    meshOta: withFirmwareVersion(state.meshOta, node, driver),
    meshGroupSelected: meshGroupSelected?.is_all_group ? allGroupOf(next) : meshGroupSelected,
    bulbsShapeName: getBulbsShapeName({oldBulbsShapeName: state.bulbsShapeName}),
    lightStringType:
      members.length === 1 ? followLightStringType(state.lightStringType, members[0]) : state.lightStringType,
    nodeFashion: getNodeFashion(),
    nodeSelected: undefined,
    needSave: state.needSave || needSave,
  };
});
