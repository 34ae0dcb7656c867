// Another phone has handed its mesh over by a QR code: keys, nodes and groups take the place of those of the current mesh.

import {iconAfter} from '../../common/groupIcons';
import type {MeshShareRecord} from '../../common/meshShare';
import {newAllGroup, newGroupState, programListName} from '../../common/newGroup';
import {migrateNode} from '../../common/newNode';
import {isValid, nodesOf} from '../../common/nodeStatus';
import {mendShare} from '../../common/recordFields';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import type {DeviceCase} from './context';
import {initialDeviceState} from './initialState';
import {asRecord, asRecords} from './input';
import {defined, patch, pick, put, without} from './keep';
import {followLightStringType, getBulbsShapeName, getNodeFashion} from './lightStringType';
import {changeCurrentMesh, currentMesh} from './meshes';
import {allGroupAddress} from './networkMesh';
import {highestAddress, holdersOf} from './phoneAddress';
import {joinGroup} from './programParts';
import {soundNode} from './soundMeshes';
import type {DeviceState} from './state';

const oneProgramList = () => [{name: programListName(0), b_program_parts: []}];

/** A share names no groups: they follow from the group addresses that its nodes listen to. */
function groupsOf(nodes: readonly MeshNode[], driver: DeviceState['meshModule']): MeshGroup[] {
  const allAddress = allGroupAddress(driver);
  const membersByGroup = new Map<number, number[]>();
  for (const node of nodes) {
    if (!driver?.remote || driver.remote.includes(node.t)) continue;
    for (const address of node.g ?? []) {
      const isLocal = address >= driver.GROUP_ADDRESS_MIN && address <= driver.GROUP_ADDRESS_MAX;
      if (!isLocal || address === allAddress) continue;
      const members = membersByGroup.get(address);
      if (members) members.push(node.a);
      else membersByGroup.set(address, [node.a]);
    }
  }
  const all: MeshGroup = {...newAllGroup(allAddress), b_program_lists: oneProgramList()};
  const groups = [
    joinGroup(
      all,
      nodes.map((node) => node.a),
      driver,
    ),
  ];
  for (const [group_address, members] of membersByGroup) {
    const group: MeshGroup = {
      name: `${config.localeGet(config.locale, 'Group')}${groups.length}`,
      location_image: iconAfter(groups[groups.length - 1].location_image),
      group_address,
      ...newGroupState(),
      b_program_lists: oneProgramList(),
    };
    groups.push(joinGroup(group, members, driver));
  }
  return groups;
}

const withCascades = (groups: readonly MeshGroup[], cascaded: unknown): MeshGroup[] => {
  const marks = new Set(Array.isArray(cascaded) ? cascaded : []);
  const isMarked = (group: MeshGroup) => marks.has(group.group_address) || (!!group.is_all_group && marks.has('all'));
  return groups.map((group) => (isMarked(group) ? {...group, is_cascaded: true} : group));
};

/**
 * Another server may have numbered them. Where this phone has no number for a device, its own server tells one, or has yet to
 * hear of it.
 */
function sharedNodes(share: Partial<MeshShareRecord>, mesh: MeshConfig): MeshNode[] {
  const isSame = mesh.c_client_config?.user_mesh_pwd === share.meshPwd;
  const ids = new Map(isSame ? nodesOf(mesh).map(({m, id}) => [m, id]) : []);
  return asRecords<MeshNode>(share.nodes)
    .filter((node) => node.m)
    .map((shared) => {
      // The upgrade works in place.
      const sound = soundNode(shared);
      const id = ids.get(sound.m ?? '');
      const node = {
        ...without(sound, ['id', 'mid', 'mn']),
        ...(id && {id}),
        ...(sound.p && {p: {...sound.p}}),
      } as MeshNode;
      migrateNode(node);
      return node.g ? node : {...node, g: []};
    });
}

/** Who the phone is, what it knows of other meshes, and what the user has made. */
const notOfTheMesh = [
  'guid',
  'current',
  'formerSnos',
  'lostNetworks',
  'pids',
  'isCloudLogin',
  'gotDataFromServer',
  'bluetoothEnabled',
  'systemLocationEnabled',
  'meshModule',
  'meshModuleServiceConnected',
  'nodesLocationMap',
  'mscenes',
] as const satisfies readonly (keyof DeviceState)[];

export const replaceMeshSetting: DeviceCase<'REPLACE_MESH_SETTING'> = (state, {data}) => {
  const given = asRecord(data);
  const share = mendShare(given);
  const mesh = currentMesh(state);
  // Without nodes the mesh would lose its own, device keys included; with one key of two nobody would hear the phone.
  const hasKeys = !(['meshName', 'meshPwd'] as const).some((key) => given[key] !== share[key]);
  if (!mesh || !hasKeys || !Array.isArray(share.nodes)) return state;
  const nodes = sharedNodes(share, mesh);
  const groups = withCascades(groupsOf(nodes, state.meshModule), share.casG);
  const meshAddressOfApp = share.appAddr ?? (mesh.meshAddressOfApp || config.meshAddressMinApp);
  const imported: MeshConfig = patch(mesh, {
    c_client_attribute: patch(mesh.c_client_attribute, defined({fpga_id: share.agent})),
    c_client_config: patch(
      mesh.c_client_config,
      defined({user_mesh_name: share.meshName, user_mesh_pwd: share.meshPwd}),
    ),
    b_screen_groups: groups,
    b_virtual_screens: nodes,
    aside: undefined,
    meshAddressOfApp,
    meshSnoOfApp: share.sno ?? (mesh.meshSnoOfApp || 0),
    ivIndex: share.ivi ?? (mesh.ivIndex || 0),
  });
  return {
    ...initialDeviceState(),
    ...pick(state, notOfTheMesh),
    gotReducerFromAsyncStorage: true,
    bulbsShapeName: getBulbsShapeName({}),
    connect: {meshName: share.meshName, meshPwd: share.meshPwd},
    lightStringType: followLightStringType(state.lightStringType, nodes.find(isValid)),
    ndata: changeCurrentMesh(state, () =>
      put(imported, 'maxAllocedAddr', highestAddress(holdersOf(imported), meshAddressOfApp)),
    ),
    needSave: true,
    meshGroupSelected: groups[0],
    nodeFashion: getNodeFashion(),
  };
};
