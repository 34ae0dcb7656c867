// Groups as the user edits them. Some editions edit a group in every mesh of the account, where its name makes it the same.

import {padChnCfgByMaxChannel} from '../../common/channelConfig';
import {calcGroupMaxChannel, getGroupIndexInGroups, getNodesInGroup} from '../../common/groupQueries';
import {isValid} from '../../common/nodeStatus';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import {nextGroupAddress} from '../../common/saveNewGroup';
import {config} from '../../configs/config';
import {LOG} from '../../utils/log';
import type {After} from '../after';
import type {DataOf} from '../carried';
import type {GroupChange, GroupEdit} from '../changes';
import {changeGroup, changeGroups} from './changeGroup';
import type {DeviceCase, DeviceCases} from './context';
import {asList, asRecord} from './input';
import {defined, filterKeep, mapKeep, patch, put, replaceAt} from './keep';
import {allGroupOf, changeListedMeshes, currentMesh, isPrivate, meshesInSight} from './meshes';
import {soundGroup} from './soundMeshes';
import type {DeviceState} from './state';

const log = LOG.extend('REDUX');
/**
 * Handed to after instead of being called within the change, which itself writes no log.
 */
const warnOfAllGroup = () => log.warn('The unique All group is not allowed to be deleted!');

/** The meshes in which a group is edited. */
function groupMeshes(state: DeviceState): ReadonlySet<MeshConfig> {
  const mesh = currentMesh(state);
  // The set holds the mesh objects of this state and is asked by identity, so it has to be made
  // before any of them is replaced.
  return config.modifyGroupCrossMeshsInLocalControl ? meshesInSight(state) : new Set(mesh ? [mesh] : []);
}

/**
 * Stands in for the driver's range when no driver is loaded. It covers 256 addresses.
 */
const localAddresses = {GROUP_ADDRESS_MIN: 0xc000, GROUP_ADDRESS_MAX: 0xc0ff};

/** A group made on the phone belongs to the server's group of the same name, should another of the meshes have that. */
function withAdoptedId(request: GroupChange, meshes: Iterable<MeshConfig>): GroupChange {
  // A request with an id keeps it. Otherwise the first group that has both the name and an id
  // gives its own, and without one the request stays as it is.
  if (request.id || !config.modifyGroupCrossMeshsInLocalControl) return request;
  for (const {b_screen_groups} of meshes) {
    const id = b_screen_groups.find((group) => group.name === request.name && group.id)?.id;
    if (id) return {...request, id};
  }
  return request;
}

/** Another mesh has other nodes behind the same addresses, and may use the group's address already. */
function forOtherMesh(request: GroupChange, {b_screen_groups: groups}: MeshConfig, driver = localAddresses) {
  let {group_address} = request;
  // An address that is absent or still to be generated collides with nothing and is passed on as
  // it is.
  const isNone = group_address === undefined || group_address === config.groupAddress2GenLater;
  if (!isNone && groups.some((group) => group.group_address === group_address)) {
    // A negative result means that no address is to be had. The group is then made all the same,
    // with the mark that its address comes later. If 0xc001 is taken by another group, the copy
    // may get 0xc002.
    const next = nextGroupAddress(groups, driver, config.groupAddressMinCloud);
    group_address = next < 0 ? config.groupAddress2GenLater : next;
  }
  // The scenes stay but lose their members. The lists of joining, leaving and untold lamps go for
  // the same reason: they hold addresses of the current mesh.
  const b_program_lists = request.b_program_lists?.map((list) => ({...list, b_program_parts: []}));
  return {...request, group_address, b_program_lists, joining: undefined, leaving: undefined, untold: undefined};
}

/**
 * newName is taken out of the request, so it ends up as the name and not as a field of the stored
 * group. The channel levels are padded to the channel count of the members, which therefore has to
 * be known first.
 */
function newGroup({newName, ...request}: GroupChange, nodes: readonly MeshNode[]): MeshGroup {
  const maxChannel = calcGroupMaxChannel({group: request, nodesFetched: nodes});
  return defined({
    ...request,
    name: newName || request.name,
    b_program_lists: request.b_program_lists ?? [],
    maxChannel,
    hasActiveLink: false,
    chnCfg: padChnCfgByMaxChannel({chnCfg: request.chnCfg, maxChannel}),
    transitionTime: request.transitionTime ?? null,
  }) as MeshGroup;
}

/**
 * Keeps the first of equal values and the order of the rest.
 */
const unique = (values: readonly number[]) => [...new Set(values)];

type Queued = Pick<GroupEdit, 'createAs' | 'deleteIds'>;

/** What was added and removed again before the server heard of it is no longer worth telling. */
function withQueues(group: MeshGroup, nodes: readonly MeshNode[], {createAs, deleteIds}: Queued): MeshGroup {
  let {uploadCreateAs, uploadDeleteIds} = group;
  // The group must have its new members already, because an address is queued only if it belongs
  // to one. Lamps added back also cancel their waiting removal, which is queued by id and not by
  // address.
  if (createAs) {
    const addedBack = new Set(nodes.filter(({a}) => createAs.includes(a)).map(({id}) => id));
    const members = new Set(getNodesInGroup({group, nodesFetched: nodes}).map(({a}) => a));
    uploadDeleteIds = uploadDeleteIds?.filter((id) => !addedBack.has(id));
    uploadCreateAs = unique([...(uploadCreateAs ?? []), ...createAs]).filter((a) => members.has(a));
  }
  // Runs after the additions, so a lamp named in both requests ends as a removal. The nodes
  // translate ids to addresses here; an id without a node in this mesh is queued none the less.
  if (deleteIds) {
    const removed = new Set(nodes.filter(({id}) => id && deleteIds.includes(id)).map(({a}) => a));
    uploadCreateAs = uploadCreateAs?.filter((a) => !removed.has(a));
    uploadDeleteIds = unique([...(uploadDeleteIds ?? []), ...deleteIds]);
  }
  return patch(group, {uploadCreateAs, uploadDeleteIds});
}

/** Where an edit by the user counts. Members, levels and addresses are those of one mesh. */
const editCounts: Record<keyof MeshGroup, 'in every mesh' | 'in its mesh' | 'nowhere'> = {
  id: 'nowhere',
  mark: 'nowhere',
  name: 'in every mesh',
  is_all_group: 'nowhere',
  location_image: 'in every mesh',
  group_address: 'in its mesh',
  is_cascaded: 'in its mesh',
  is_on: 'in its mesh',
  onOff: 'in its mesh',
  level: 'in its mesh',
  maxChannel: 'in its mesh',
  hasActiveLink: 'in every mesh',
  chnCfg: 'in its mesh',
  transitionTime: 'in every mesh',
  totalCnt: 'nowhere',
  onlineCnt: 'nowhere',
  faultyCnt: 'nowhere',
  gatewayOnlineCnt: 'nowhere',
  gatewayOfflineCnt: 'nowhere',
  joining: 'in its mesh',
  leaving: 'in its mesh',
  untold: 'in its mesh',
  uploadCreateAs: 'nowhere',
  uploadDeleteIds: 'nowhere',
  uploadSettings: 'nowhere',
  uploadName: 'nowhere',
  b_program_lists: 'in its mesh',
};
/**
 * The table must have an entry for each field of MeshGroup, so a new field does not compile until
 * someone has decided where edits of it count. What is marked as nowhere cannot be changed by a
 * request.
 */
const editable = (Object.keys(editCounts) as (keyof MeshGroup)[]).filter((field) => editCounts[field] !== 'nowhere');
const ofEveryMesh = editable.filter((field) => editCounts[field] === 'in every mesh');

function edited(group: MeshGroup, request: GroupChange, nodes: readonly MeshNode[], isCurrent: boolean): MeshGroup {
  // Copies in other meshes take over just the shared fields, such as the name. Their members,
  // levels and address stay.
  const named = changeGroup(group, request, isCurrent ? editable : ofEveryMesh);
  // The server knows a group with an id by its old name, so the new one is marked for upload. A
  // group without an id is not marked.
  const next = group.id && named.name !== group.name ? {...named, uploadName: true} : named;
  // Counted from the changed group, since an edit may bring in or take out the lamp with the most
  // channels. The levels are padded to the new count afterwards.
  const maxChannel = calcGroupMaxChannel({group: next, nodesFetched: nodes});
  return patch(next, {maxChannel, chnCfg: padChnCfgByMaxChannel({chnCfg: next.chnCfg, maxChannel})});
}

/** A group that is not there yet is made. */
const saveMeshGroup: DeviceCase<'SAVE_MESH_GROUP'> = (state, {data}) => {
  const {group, notChangeGroupSelected, ...queued} = data;
  const queues = {createAs: asList(queued.createAs), deleteIds: asList(queued.deleteIds)};
  // Not a constant, because an id adopted in one mesh has to go along to the meshes that follow.
  // This way the new copies share one id.
  let request = soundGroup(asRecord(group));
  let saved: MeshGroup | undefined;
  const meshes = groupMeshes(state);
  const next = changeGroups(state, (mesh, isCurrent) => {
    const groups = mesh.b_screen_groups;
    // Handing back the same array leaves a mesh that takes no part as it is.
    if (!meshes.has(mesh)) return groups;
    // Channels are counted and queues translated with valid nodes alone.
    const nodes = mesh.b_virtual_screens.filter(isValid);
    const place = getGroupIndexInGroups({groups, group: request, isOtherMesh: !isCurrent});
    if (place < 0) {
      request = withAdoptedId(request, meshes);
      // Set for the current mesh alone. If that mesh takes no part, nothing is saved here and the
      // selection stays.
      if (isCurrent) saved = request as MeshGroup;
      return [...groups, newGroup(isCurrent ? request : forOtherMesh(request, mesh, state.meshModule), nodes)];
    }
    const changed = edited(groups[place], request, nodes, isCurrent);
    // What the server must learn of members is queued in the current mesh, as createAs holds
    // addresses that mean other lamps elsewhere.
    if (!isCurrent) return replaceAt(groups, place, changed);
    saved = withQueues(changed, nodes, queues);
    return replaceAt(groups, place, saved);
  });
  return saved && notChangeGroupSelected !== true ? {...next, meshGroupSelected: saved} : next;
};

/** Whoever was being told of one of them may listen to an address that the next group gets. */
function keepGroups(mesh: MeshConfig, stays: (group: MeshGroup) => boolean): MeshConfig {
  const groups = filterKeep(mesh.b_screen_groups, stays);
  // Found by identity, so this is whatever stays refused. If a group at 0xc001 ends while lamp 5
  // is still joining or leaving, 0xc001 is noted in the unsure list of lamp 5, once at most. Lamps
  // that nobody was telling anything stay the same objects.
  const ended = mesh.b_screen_groups.filter((group) => !groups.includes(group));
  const nodes = mapKeep(mesh.b_virtual_screens, (node) => {
    const told = ended.filter(({joining, leaving}) => joining?.includes(node.a) || leaving?.includes(node.a));
    if (!told.length) return node;
    return {...node, unsure: unique([...(node.unsure ?? []), ...told.map(({group_address}) => group_address)])};
  });
  return patch(mesh, {b_screen_groups: groups, b_virtual_screens: nodes});
}

function withoutGroup(
  mesh: MeshConfig,
  request: DataOf<'DEL_MESH_GROUP'>,
  isCurrent: boolean,
  after: After,
): MeshConfig {
  const groups = mesh.b_screen_groups;
  const {ignoreCompareGroupId, isCloudLogin} = request;
  // When nothing is found the index is negative, group is undefined and the mesh comes back
  // unchanged further down.
  const found = getGroupIndexInGroups({groups, group: request, ignoreCompareGroupId, isOtherMesh: !isCurrent});
  const group = groups[found];
  // Two checks are needed: the group that was found may be the All group, or the request may bear
  // its name while its id or address leads to another one. Either way the mesh stays as it is.
  if (group?.is_all_group || groups.some(({is_all_group, name}) => is_all_group && name === request.name)) {
    after(warnOfAllGroup);
    return mesh;
  }
  if (!group) return mesh;
  const next = keepGroups(mesh, (other) => other !== group);
  // A deletion waits for the server when the group has an id and the request was not made with a
  // cloud login. A group without an id is unknown there, so there is nothing to tell.
  return isCloudLogin === true || !group.id
    ? next
    : {...next, uploadDeleteGroupIds: [...(mesh.uploadDeleteGroupIds ?? []), group.id]};
}

/**
 * The group that was selected may be gone, so the selection moves to the All group of the current
 * mesh. This happens even if nothing was deleted.
 */
const withAllGroupSelected = (state: DeviceState, ndata: MeshConfig[]): DeviceState => ({
  ...state,
  ndata,
  meshGroupSelected: allGroupOf(ndata[state.current]),
  needSave: true,
});

const delMeshGroup: DeviceCase<'DEL_MESH_GROUP'> = (state, {data: request, after}) => {
  const meshes = groupMeshes(state);
  // The index tells which mesh is current, and that decides how a group is matched. Meshes outside
  // the set are passed on as they are.
  const ndata = mapKeep(state.ndata, (mesh, place) =>
    meshes.has(mesh) ? withoutGroup(mesh, request, place === state.current, after) : mesh,
  );
  return withAllGroupSelected(state, ndata);
};

/** The server has deleted a group; other deletions still wait for their turn. */
const deleteDisGroup: DeviceCase<'DELETE_DISGROUP'> = (state, {data: id, after}) => {
  // Without an id the state goes back untouched, selection included. Otherwise groups that have no
  // id yet would match an undefined one and be removed.
  if (!id) return state;
  const ndata = changeListedMeshes(state, (mesh) => {
    // The id of the All group is refused mesh by mesh, so a mesh where that id means another group
    // still loses it.
    if (allGroupOf(mesh)?.id === id) {
      after(warnOfAllGroup);
      return mesh;
    }
    const waiting = mesh.uploadDeleteGroupIds;
    const next = keepGroups(mesh, (group) => group.id !== id);
    // The id leaves the queue as well, or the server would be asked to delete the group once more.
    // A mesh without a queue does not get an empty one.
    return waiting ? patch(next, {uploadDeleteGroupIds: filterKeep(waiting, (other) => other !== id)}) : next;
  });
  return withAllGroupSelected(state, ndata);
};

/** It stays in the account, where others have lamps in it. */
const keepDisGroup: DeviceCase<'KEEP_DISGROUP'> = (state, {data: id}) =>
  put(
    state,
    'ndata',
    changeListedMeshes(state, (mesh) =>
      mesh.uploadDeleteGroupIds
        ? put(
            mesh,
            'uploadDeleteGroupIds',
            filterKeep(mesh.uploadDeleteGroupIds, (other) => other !== id),
          )
        : mesh,
    ),
  );

/** The account has another group of that name. Only those that the server has yet to learn of are meant. */
const renameNewGroup: DeviceCase<'RENAME_NEW_GROUP'> = (state, {data: {name, newName}}) =>
  put(
    state,
    'ndata',
    changeListedMeshes(state, (mesh) =>
      isPrivate(mesh)
        ? put(
            mesh,
            'b_screen_groups',
            mapKeep(mesh.b_screen_groups, (group) =>
              !group.id && group.name === name ? {...group, name: newName} : group,
            ),
          )
        : mesh,
    ),
  );

/**
 * The two deletions select the All group and ask for a save. KEEP_DISGROUP and RENAME_NEW_GROUP
 * write the meshes alone, so the selection and needSave stay as they were.
 */
export const groupCases: DeviceCases = {
  SAVE_MESH_GROUP: saveMeshGroup,
  DEL_MESH_GROUP: delMeshGroup,
  DELETE_DISGROUP: deleteDisGroup,
  KEEP_DISGROUP: keepDisGroup,
  RENAME_NEW_GROUP: renameNewGroup,
};
