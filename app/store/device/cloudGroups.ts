// The groups of the account server, page by page. A cloud group is in every mesh of the account; its members are those
// that the server names.

import type {CloudGroup} from '../../common/cloudRecords';
import {getGroupIndexInGroups} from '../../common/groupQueries';
import type {MeshModule} from '../../common/meshModule';
import {defaultChnCfg, emptyProgramLists} from '../../common/newGroup';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import type {DeviceCase, DeviceCases} from './context';
import {asInteger, asRecord, asRecords} from './input';
import {defined, mapKeep, patch, pick, put, sameValue} from './keep';
import {editList, type ListEdit, reuseEqual} from './listEdit';
import {currentMesh, isPrivate, listedMeshes} from './meshes';
import {allGroupAddress} from './networkMesh';
import {joinGroup, leaveGroup} from './programParts';
import type {DeviceState} from './state';
import {groupsSince, groupToldSince, registeredBy} from './toldSince';

/** A mesh while the groups of one page go into it. */
interface Target {
  mesh: MeshConfig;
  groups: ListEdit<MeshGroup>;
  nodes: ListEdit<MeshNode>;
  isValid: boolean;
}

/** The first page takes the place of all cloud groups that the phone has of this login, but for those that are newer. */
function localGroups(groups: MeshGroup[], isNewer: (id: number) => boolean): MeshGroup[] {
  const all = groups.find(({is_all_group}) => is_all_group);
  return [...(all ? [all] : []), ...groups.filter(({id, is_all_group}) => !is_all_group && (!id || isNewer(id)))];
}

/**
 * Behind those that only the phone has they stand as the server names them: one that was made here, of which it has just
 * learned, would else come first now and last with the next answer. So those that it has yet to name stand last.
 */
function asNamed(groups: MeshGroup[], cloud: readonly Partial<CloudGroup>[]): MeshGroup[] {
  const places = new Map(cloud.map(({id}, place) => [id, place]));
  const placeOf = ({id, is_all_group}: MeshGroup) => (!id || is_all_group ? -1 : (places.get(id) ?? cloud.length));
  return [...groups].sort((one, other) => placeOf(one) - placeOf(other));
}

const networksOf = ({lights}: Partial<CloudGroup>) =>
  new Set(asRecords<{light: unknown}>(lights).map(({light}) => asRecord<CloudMember>(light).networkId));

/**
 * A group made on the phone is bound to the server's group of its name, unless it has the address of a cloud group, or that
 * one is of other networks: lamps that its gateways do not reach would stop the others.
 */
function findGroup({groups, mesh}: Target, cloud: Partial<CloudGroup>, allAddress: number): number {
  const byId = groups.find('id', cloud.id);
  if (byId >= 0) return byId;
  const byName = groups.find('name', cloud.name);
  if (byName < 0) return -1;
  const networks = networksOf(cloud);
  if (!cloud.isAllGroup && networks.size && !networks.has(mesh.cloudId)) return -1;
  const {id: otherId, group_address} = groups.list[byName];
  const isLocal = group_address < config.groupAddressMinCloud || group_address === allAddress;
  return !otherId && isLocal ? byName : -1;
}

/** `before`: as the phone has it. The server knows nothing of its scenes. */
const stateOf = (cloud: Partial<CloudGroup>, before?: MeshGroup): Partial<MeshGroup> => ({
  id: cloud.id,
  onOff: cloud.onOff,
  level: cloud.level === undefined || cloud.level === null ? 100 : asInteger(cloud.level),
  maxChannel: cloud.maxChannel || 5,
  hasActiveLink: !!cloud.activeLink,
  chnCfg: cloud.chnCfg || defaultChnCfg(),
  transitionTime: cloud.transitionTime,
  gatewayOnlineCnt: cloud.gatewayOnlineCnt,
  gatewayOfflineCnt: cloud.gatewayOfflineCnt,
  totalCnt: asRecords(cloud.lights).length,
  onlineCnt: cloud.onlineCnt,
  faultyCnt: cloud.faultyCnt,
  b_program_lists: before?.b_program_lists?.length ? before.b_program_lists : emptyProgramLists(),
});

/** The server has only now learned of this group of the phone, of none of its members and of no setting. */
function queueContents(group: MeshGroup, cloud: Partial<MeshGroup>): Partial<MeshGroup> {
  const {id, is_all_group, uploadCreateAs = [], b_program_lists} = group;
  if (id || is_all_group) return waitingSettings(group);
  const members = b_program_lists[0]?.b_program_parts.map(({a}) => a) ?? [];
  return {
    ...(members.length && {uploadCreateAs: [...new Set([...uploadCreateAs, ...members])]}),
    ...(!sameValue(pick(group, settings), pick(cloud, settings)) && waitingSettings({...group, uploadSettings: true})),
  };
}

const settings = ['chnCfg', 'transitionTime'] as const satisfies readonly (keyof MeshGroup)[];

/** Those that the server has yet to learn of hold until then. */
const waitingSettings = (group: MeshGroup): Partial<MeshGroup> => ({
  ...(group.uploadSettings && pick(group, ['uploadSettings', ...settings])),
  ...(group.uploadName && pick(group, ['uploadName', 'name'])),
});

function takeGroup(target: Target, cloud: Partial<CloudGroup>, driver: MeshModule | undefined): void {
  // It was deleted here, and the server has yet to learn of that.
  if (cloud.id && target.mesh.uploadDeleteGroupIds?.includes(cloud.id)) return;
  const allAddress = allGroupAddress(driver);
  const {cloudId} = target.mesh;
  const network = asRecords<{networkId: number; groupAddress: unknown}>(cloud.networks).find(
    ({networkId}) => networkId !== undefined && networkId === cloudId,
  );
  const assigned = network?.groupAddress ? asInteger(network.groupAddress) : undefined;
  const place = findGroup(target, cloud, allAddress);
  if (place >= 0) {
    const known = target.groups.list[place];
    const changes = {
      ...stateOf(cloud, known),
      ...(cloud.name && {name: cloud.name}),
      ...queueContents(known, stateOf(cloud)),
      ...(assigned && {group_address: assigned}),
    };
    target.groups.set(place, patch(known, changes));
    return;
  }
  // Edits that the server has yet to learn of outlive the record.
  const before = target.mesh.b_screen_groups.find(({id}) => id === cloud.id);
  // What the phone has made without a server keeps the address that it has given, which members may listen to already.
  const hasOwn = isPrivate(target.mesh) || !!before?.uploadCreateAs?.length || !!before?.joining?.length;
  const own = hasOwn && before?.group_address !== config.groupAddress2GenLater ? before?.group_address : undefined;
  // Whoever uses this network without a login has nothing to do with the groups of others.
  if (isPrivate(target.mesh) && !cloud.isAllGroup && !own && !networksOf(cloud).has(cloudId)) return;
  const group: Partial<MeshGroup> = {
    name: cloud.name,
    is_all_group: cloud.isAllGroup,
    location_image: cloud.isAllGroup ? 'all' : (before?.location_image ?? ''),
    group_address: cloud.isAllGroup ? allAddress : (assigned ?? own ?? config.groupAddress2GenLater),
    is_cascaded: false,
    ...stateOf(cloud, before),
    ...(before && {
      ...pick(before, ['joining', 'leaving', 'untold', 'uploadCreateAs', 'uploadDeleteIds']),
      ...waitingSettings(before),
    }),
  };
  target.groups.add(defined(group) as MeshGroup);
}

interface CloudMember {
  id: number;
  networkId: number;
  macAddress: string;
  unicastAddress: unknown;
}

/** The server's members, with the changes that it has yet to learn of. */
function takeMembers(
  targets: readonly Target[],
  cloud: Partial<CloudGroup>,
  driver: MeshModule | undefined,
  isRegistered: (node: MeshNode) => boolean,
): void {
  const addressesIn = new Map<Target, number[]>();
  const own = targets.filter(({isValid}) => isValid);
  const byNetwork = new Map(own.reverse().map((target) => [target.mesh.cloudId, target]));
  for (const entry of asRecords<{light: unknown}>(cloud.lights)) {
    const light = asRecord<CloudMember>(entry.light);
    const target = light.networkId ? byNetwork.get(light.networkId) : undefined;
    const group = target?.groups.list[target.groups.find('id', cloud.id)];
    if (!target || !group || (light.id && group.uploadDeleteIds?.includes(light.id))) continue;
    const addresses = addressesIn.get(target) ?? [];
    addressesIn.set(target, addresses);
    const address = asInteger(light.unicastAddress);
    if (address) addresses.push(address);

    const place = target.nodes.find('m', light.macAddress);
    const node = target.nodes.list[place];
    if (!node || group.is_all_group || node.g?.includes(group.group_address)) continue;
    const others = config.mutexGroup ? [] : (node.g ?? []);
    target.nodes.set(place, {...node, g: [...others, group.group_address]});
  }
  for (const target of own) {
    const {groups, nodes} = target;
    const place = groups.find('id', cloud.id);
    const group = groups.list[place];
    if (!group) continue;
    const addresses = addressesIn.get(target) ?? [];
    const known = new Set(addresses);
    const waiting = group.uploadCreateAs?.filter((a) => !known.has(a) && nodes.find('a', a) >= 0);
    const before = group.b_program_lists.flatMap((list) => list.b_program_parts.map(({a}) => a as number));
    const isUntold = (a: number) => {
      const node = nodes.list[nodes.find('a', a)];
      return !!node && !isRegistered(node);
    };
    const claimed = group.is_all_group ? before.filter(isUntold) : [];
    const members = new Set([...addresses, ...(waiting ?? []), ...claimed]);
    const rest = leaveGroup(group, new Set(before.filter((a) => !members.has(a))));
    const joined = joinGroup(rest, [...members], driver);
    groups.set(place, waiting ? patch(joined, {uploadCreateAs: waiting}) : joined);
  }
}

const shining = ['onOff', 'level', 'chnCfg', 'transitionTime'] as const satisfies readonly (keyof MeshGroup)[];

/** How a group shines stays as it was told since the question. */
function withNewer(cloud: Partial<CloudGroup>, then: DeviceState | undefined, now: DeviceState): Partial<CloudGroup> {
  const known = groupToldSince(then, now, cloud.id);
  return known ? {...cloud, ...(pick(known, shining) as Partial<CloudGroup>)} : cloud;
}

const takePage =
  (isFirst: boolean): DeviceCase<'UPDATE_MY_DISGROUP' | 'GET_MY_DISGROUP'> =>
  (state, {payload, since}) => {
    const groups = payload?.data?.groups;
    if (!Array.isArray(groups)) return state;
    const {ndata, meshModule: driver, meshGroupSelected: selected} = state;
    const valid = new Set(listedMeshes(ndata));
    const {came, gone: deleted} = groupsSince(since?.device, state);
    const named = asRecords(groups).filter(({id}) => !deleted.has(Number(id)));
    const isNewer = (id: number) => came.has(id) && !named.some((group) => group.id === id);
    const targets = ndata.map((mesh) => ({
      mesh,
      // This server knows nothing of those of other logins.
      groups: editList(isFirst && valid.has(mesh) ? localGroups(mesh.b_screen_groups, isNewer) : mesh.b_screen_groups),
      nodes: editList(mesh.b_virtual_screens),
      isValid: valid.has(mesh),
    }));
    const isRegistered = registeredBy(since?.device);
    for (const answered of named) {
      if (!answered.id) continue;
      const cloud = withNewer(answered, since?.device, state);
      for (const target of targets) if (target.isValid) takeGroup(target, cloud, driver);
      takeMembers(targets, cloud, driver, isRegistered);
    }
    const next = mapKeep(ndata, (mesh, place) => {
      const {groups, nodes, isValid} = targets[place];
      const list = isFirst && isValid ? asNamed(groups.list, named) : groups.list;
      const withGroups = put(mesh, 'b_screen_groups', reuseEqual(mesh.b_screen_groups, list, 'name'));
      return put(withGroups, 'b_virtual_screens', nodes.list);
    });
    const present = currentMesh({...state, ndata: next})?.b_screen_groups ?? [];
    // By id or name: the address may have gone to another group.
    const found = present[getGroupIndexInGroups({groups: present, group: selected, isOtherMesh: true})];
    const gone = isFirst ? undefined : selected;
    return {...state, ndata: next, meshGroupSelected: found ?? gone ?? present[0]};
  };

export const cloudGroupCases: DeviceCases = {
  UPDATE_MY_DISGROUP: takePage(true),
  GET_MY_DISGROUP: takePage(false),
};
