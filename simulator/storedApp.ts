// What the app of a user who set the building's network up has stored, entry by entry.

import {getCascadeLayout2d} from '../app/common/groupLayout';
import {parseParticularBtsigChipLightString} from '../app/common/lightStrings';
import {defaultChnCfg, newAllGroup, newGroupState} from '../app/common/newGroup';
import {genDefaultMeshSetting, genDefaultRegisterBody} from '../app/common/newMesh';
import {payload2Node} from '../app/common/newNode';
import {devAttrParams} from '../app/common/products';
import type {MeshConfig, MeshGroup, MeshNode, ProgramPart} from '../app/common/records';
import {config} from '../app/configs/config';
import {byteArray2HexString, string2HexString} from '../app/utils/hex';
import {ALL_NODES} from './building/air';
import type {BuildingState} from './building/building';
import {type Device, kindOf, type Membership} from './building/device';
import {attributesOf, compositionOf, nodeInfoFor} from './building/identity';
import type {Network} from './building/scenarios';

const OLD_LIGHT = 0xff00;
/** The phone keeps a sequence number above all that it has used. */
const USED_SNOS = 1000;

/**
 * Builds the node as the app would on claiming the device, by handing payload2Node the same kind
 * of payload, and then lays the state of a finished node over it. The device needs a membership,
 * because address, key and groups come from there.
 */
function nodeOf(device: Device, membership: Membership, isUploaded: boolean): MeshNode {
  const {address, deviceKey, groups} = membership;
  const info = nodeInfoFor(compositionOf(device), address, deviceKey);
  const {mac, type, isOld, levels, string} = device;
  const claimed = payload2Node({
    payload: {
      meshAddress: address,
      dhmKey: deviceKey,
      elementCnt: info.elementCnt,
      nodeInfo: byteArray2HexString(info.toVCNodeInfo()),
      type: info.cpsData.pid,
    },
    data: {
      n: mac,
      m: mac,
      t: isOld ? OLD_LIGHT : type,
      p: string ? parseParticularBtsigChipLightString({rsvUser: attributesOf(string)}) : {t: type},
    },
  });
  // A device with 3 levels gets the first 3 default channels and a sum limit of 300. One without
  // levels keeps all default channels and the default sum, and its `c` is null.
  const {chn, chnMaxLimit, chnSumLimit} = defaultChnCfg();
  const channels = levels.length || chn.length;
  // `claimed` is spread first so that the fields below win. The keys of `groups` are texts and
  // become numbers again, since groupOf looks for a numeric address among them.
  return {
    ...claimed,
    ...(isUploaded && {id: address}),
    s: 1,
    l: 100,
    c: levels.length || null,
    cl: chn.slice(0, channels),
    cm: chnMaxLimit.slice(0, channels),
    cs: levels.length ? levels.length * 100 : chnSumLimit,
    d: null,
    g: Object.keys(groups).map(Number),
  };
}

/**
 * One part for each member, in the order of the members; `m` is the index of the program list that
 * the parts belong to.
 */
const partsOf = (members: readonly MeshNode[], m: number): ProgramPart[] =>
  members.map(({a}) => ({a, o: 1, h: 0, s: 100, b: 100, t: 100, m}));

/** Light strings have pages for its scenes, in which everybody has a part. */
function allGroupOf(nodes: readonly MeshNode[]): MeshGroup {
  // Keeps whatever the new group brings and fills only the parts of its lists.
  const group = newAllGroup(ALL_NODES);
  const lists = group.b_program_lists.map((list, m) => ({...list, b_program_parts: partsOf(nodes, m)}));
  return {...group, b_program_lists: lists};
}

/**
 * Members are found by the group's address in their `g`, so nodeOf must have run before. The
 * program lists written here replace those that the spread of newGroupState brings; in a cascaded
 * group the parts go through the layout first.
 */
function groupOf(nodes: MeshNode[], {name, image, address, isCascaded}: Network['groups'][number]): MeshGroup {
  const members = nodes.filter(({g = []}) => g.includes(address));
  return {
    name,
    location_image: image,
    group_address: address,
    ...newGroupState(),
    b_program_lists: newGroupState().b_program_lists.map((list, m) => ({
      ...list,
      b_program_parts: isCascaded
        ? getCascadeLayout2d({program_parts: partsOf(members, m), nodes: members}).program_parts
        : partsOf(members, m),
    })),
    ...(isCascaded && {is_cascaded: true}),
  };
}

/** The record of the network, drawn from the devices themselves. */
export function meshOf(network: Network, {devices}: BuildingState): MeshConfig {
  // Only a missing cloudId means not uploaded; 0 would count as uploaded.
  const isUploaded = network.cloudId !== undefined;
  // Devices of other networks, or of none, drop out here. Gateways stay in, marked, because their
  // addresses count for maxAllocedAddr.
  const members = devices.flatMap((device) =>
    device.membership?.netKey === network.netKey
      ? {isGateway: kindOf(device) === 'gateway', node: nodeOf(device, device.membership, isUploaded)}
      : [],
  );
  // Gateways take no part in groups or screens; they get a list of their own in the record.
  const nodes = members.filter(({isGateway}) => !isGateway).map(({node}) => node);
  const local = genDefaultMeshSetting({config, body: genDefaultRegisterBody({config, devAttrParams})});
  // The defaults come first and are overridden; c_client_config is spread once more, or its other
  // defaults would be lost. For maxAllocedAddr a node with `a` 5 and `e` 2 gives 6, the highest of
  // these counts, and a network without members gives 0. The screens are sorted in a copy, which
  // leaves `nodes` in the order of the devices.
  return {
    ...local,
    id: 1,
    ...(network.product && {c_client_attribute: {fpga_id: network.product}}),
    ...(isUploaded && {cloudId: network.cloudId}),
    createType: 'offlineCreated',
    sn: string2HexString(network.netKey),
    appServerAddr: '',
    appLoginName: '',
    c_client_config: {
      ...local.c_client_config,
      name: network.name,
      user_mesh_name: network.appKey,
      user_mesh_pwd: network.netKey,
    },
    b_screen_groups: [
      network.product ? allGroupOf(nodes) : newAllGroup(ALL_NODES),
      ...network.groups.map((group) => groupOf(nodes, group)),
    ],
    b_virtual_screens: [...nodes].sort((one, other) => other.a - one.a),
    gateways: members.filter(({isGateway}) => isGateway).map(({node}) => node),
    maxAllocedAddr: Math.max(0, ...members.map(({node}) => node.a + node.e - 1)),
    meshSnoOfApp: USED_SNOS,
  };
}

/** The app works in local control and has the network open. */
export function storedApp(network: Network, building: BuildingState): Record<string, unknown> {
  const local = genDefaultMeshSetting({config, body: genDefaultRegisterBody({config, devAttrParams})});
  const mesh = meshOf(network, building);
  // The network is stored under a key made from its id, here deviceNdata1, and not in `ndata`,
  // which holds only the default mesh. `current` is 1, like that id.
  return {
    [`deviceNdata${mesh.id}`]: mesh,
    device: {ndata: [local], current: 1},
    user: {secret: {localControl: true}},
  };
}

/** Among peers there is no login, and the first mesh is the home. */
export const storedHome = (mesh: MeshConfig): Record<string, unknown> => ({device: {ndata: [mesh], current: 0}});
