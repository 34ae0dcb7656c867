/*
 * Serves the requests that list, edit and control the groups of an account's project. Edits of the
 * members first bring lightIds and addresses in the shared state up to date and then go through
 * changeMembers, which refits the channels and has syncGroups tell the lamps. That order matters,
 * because syncGroups works out what to tell from the difference between the groups in the state
 * and each lamp's listensTo. Changes of light go through changeGroup or controlGroup instead.
 */
import {type Cloud, groupOf, groupsOf, isLight, lightsIn, nodeOf} from './cloud';
import {address, anyText, changes, chnCfg, flag, id, list, optional, text, whole} from './fields';
import {changeGroup, controlGroup} from './gatewayCommands';
import {syncGroups} from './groupAddresses';
import {pushNodes} from './news';
import {groupRecord, statusOf} from './records';
import {refuse} from './refusal';
import {type Routes, route} from './route';
import {fitChannels, type Group, type Node, newGroup} from './state';

/** Apps write it for "not known yet". */
const NO_ADDRESS = 0xc000;
/** Group addresses that the server deals out; apps without a server take theirs from below. */
const FIRST_ADDRESS = 0xd001;
/**
 * Included in the range, for addresses asked for as well as for those dealt out.
 */
const LAST_ADDRESS = 0xfeff;
const MOST_A_PAGE = 1000;

export const pages = {page: optional(whole(1, 100_000)), pageSize: optional(whole(1, MOST_A_PAGE))};
/**
 * Pages count from 1: page 2 of size 10 is slice(10, 20). A page past the end is empty.
 */
export const pageOf = <T>(rows: T[], page = 1, pageSize = 10) => rows.slice((page - 1) * pageSize, page * pageSize);

/**
 * An absent or blank keyword matches every name.
 */
export const contains = (name: string, keyword = '') => name.toUpperCase().includes(keyword.trim().toUpperCase());

/**
 * Names are compared exactly, so "Hall" and "hall" can stand side by side. Passing own lets a
 * group keep its name in an update.
 */
function checkName(groups: Group[], name: string, own?: Group) {
  if (groups.some((group) => group !== own && group.name === name)) refuse('There is a group with this name already.');
}

/** The address asked for, unless it is none or another group has it; an address once used stays. */
function addressIn({state}: Cloud, group: Group, networkId: number, asked: number): number {
  // Covers the groups of all projects, but only their addresses in this network.
  const taken = new Set(state.groups.filter((each) => each !== group).map(({addresses}) => addresses[networkId]));
  // The order is the preference: the address asked for, the present one, then the first free one
  // of the range. If 0xc000 is asked for and the group has none yet, both 0xc000 and 0 fail
  // isFree, and the search goes on at 0xd001.
  const candidates = [asked, group.addresses[networkId] ?? 0];
  const isFree = (each: number) => each > NO_ADDRESS && each <= LAST_ADDRESS && !taken.has(each);
  for (let next = FIRST_ADDRESS; next <= LAST_ADDRESS; next++) candidates.push(next);
  return candidates.find(isFree) ?? refuse('This network has no free group address.');
}

/** Many lamps take longer to be told than an app waits. */
const MOST_PATIENCE_MS = 5000;

/**
 * The caller passes the lamps it touched, since after a removal the group no longer leads to them.
 * Their networks decide where syncGroups runs.
 */
async function changeMembers(cloud: Cloud, groups: Group[], lights: Node[]) {
  for (const group of groups) fitChannels(group, lightsIn(cloud, group));
  cloud.changed();
  const networks = new Set(lights.map((node) => node.networkId));
  const told = Promise.all([...networks].map((networkId) => syncGroups(cloud, networkId)));
  // When the time is up only the waiting ends; the lamps are still told in the background. unref
  // keeps the timer from holding the process open.
  await Promise.race([told, new Promise((resolve) => setTimeout(resolve, MOST_PATIENCE_MS).unref())]);
}

export const groupRoutes: Routes = {
  dispGroupsGET: route(
    {...pages, keyword: optional(anyText), isAllGroup: optional(flag)},
    ({page, pageSize, keyword, isAllGroup}, {cloud, account}) => {
      // The flag asks for the group of all lights alone, not for a list without it.
      const groups = groupsOf(cloud, account).filter(
        (group) => contains(group.name, keyword) && (!isAllGroup || group.isAllGroup),
      );
      // The count is taken before the page is cut, so an app can tell how many pages there are.
      return {count: groups.length, groups: pageOf(groups, page, pageSize).map((group) => groupRecord(cloud, group))};
    },
  ),

  dispGroupDetailGET: route(
    {groupId: id, lightKeyword: optional(anyText), lightStatus: optional(text), dynamicInfo: optional(flag)},
    ({groupId, lightKeyword, lightStatus}, {cloud, account}) => {
      const group = groupOf(cloud, account, groupId);
      const lights = lightsIn(cloud, group).filter(
        (node) => contains(node.name, lightKeyword) && (!lightStatus || statusOf(cloud, node) === lightStatus),
      );
      return {groups: [groupRecord(cloud, group, lights)]};
    },
  ),

  createOneGroupPOST: route({groupName: text}, ({groupName}, {cloud, account}) => {
    // Nothing is awaited between this check and the push, so two requests cannot both pass with
    // the same name.
    checkName(groupsOf(cloud, account), groupName);
    const group = newGroup(cloud.state, account.projectId, groupName);
    cloud.state.groups.push(group);
    cloud.changed();
    return {groupId: group.id};
  }),

  updateOneGroupPUT: route(
    {groupId: id, groupName: optional(text), isGroupSync: optional(flag), chnCfg: optional(chnCfg), ...changes},
    ({groupId, groupName, chnCfg: channels, isGroupSync: _, ...given}, {cloud, account}) => {
      const group = groupOf(cloud, account, groupId);
      if (groupName) {
        checkName(groupsOf(cloud, account), groupName, group);
        group.name = groupName;
      }
      // Comes before changeGroup, which fits given levels to the number of channels in chnCfg.
      if (channels) group.chnCfg = channels;
      changeGroup(cloud, group, given);
    },
  ),

  rmDispGroupsDELETE: route({groupId: id}, ({groupId}, {cloud, account}) => {
    const group = groupOf(cloud, account, groupId);
    const {state} = cloud;
    if (group.isAllGroup) refuse('The group of all lights stays.');
    // These lamps still listen to the group's address. Once the group is out of the state,
    // syncGroups finds that address as surplus and has it removed.
    const lights = lightsIn(cloud, group);
    state.groups = state.groups.filter((each) => each !== group);
    for (const area of state.areas) area.groupIds = area.groupIds.filter((each) => each !== groupId);
    return changeMembers(cloud, [], lights);
  }),

  /** A light is in one group at a time. */
  groupAddItemsRequest: route(
    {groupId: id, groupAddress: address, lightIds: list(id)},
    ({groupId, groupAddress, lightIds}, {cloud, account}) => {
      const group = groupOf(cloud, account, groupId);
      if (group.isAllGroup) refuse('Every light is in this group already.');
      // Every id is looked up before anything changes, so one that is refused leaves all groups as
      // they were.
      const lights = lightIds.map((lightId) => nodeOf(cloud, account, lightId, 'light'));
      for (const networkId of new Set(lights.map((node) => node.networkId))) {
        group.addresses[networkId] = addressIn(cloud, group, networkId, groupAddress);
      }
      const groups = groupsOf(cloud, account).filter(({isAllGroup}) => !isAllGroup);
      // Empties this group of the lamps too, so that the push below makes no duplicates. With [4,
      // 5] here, [6] elsewhere and 5, 6, 6 asked for, the lists become [4] and [], then [4, 5, 6]
      // and [].
      for (const each of groups) each.lightIds = each.lightIds.filter((lightId) => !lightIds.includes(lightId));
      group.lightIds.push(...new Set(lightIds));
      pushNodes(cloud, lights);
      // All these groups are passed on, because any of them may have lost a lamp and need its
      // channels fitted anew.
      return changeMembers(cloud, groups, lights);
    },
  ),

  groupRemoveItemsRequest: route({groupId: id, lightIds: list(id)}, ({groupId, lightIds}, {cloud, account}) => {
    const group = groupOf(cloud, account, groupId);
    // Has to be read before the next line takes the ids out of the group.
    const lights = lightsIn(cloud, group).filter((node) => isLight(node) && lightIds.includes(node.id));
    group.lightIds = group.lightIds.filter((lightId) => !lightIds.includes(lightId));
    return changeMembers(cloud, [group], lights);
  }),

  dispGroupScreenCTRL: route({groupId: id, ...changes}, ({groupId, ...given}, {cloud, account}) =>
    controlGroup(cloud, groupOf(cloud, account, groupId), given),
  ),
};
