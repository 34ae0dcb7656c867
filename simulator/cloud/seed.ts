// What the server holds when it starts for the first time: a ready account for each furnished site.

import {byteArray2HexString, string2HexString} from '../../app/utils/hex';
import {type Device, kindOf} from '../building/device';
import {publicationOf} from '../building/gateway';
import {compositionOf, nodeInfoFor} from '../building/identity';
import {bigSite, type Site, site} from '../building/site';
import {newAccount} from './accounts';
import {takeMessages} from './readings';
import {emptyState, fitChannels, fullChannels, type Node, newGroup, newId, type State} from './state';

const GROUP_INTERVAL_MS = 100;

/**
 * Builds the server's record of a simulated device from its membership in the mesh. The defaults
 * suit a device that has told nothing yet.
 */
function nodeOf(state: State, networkId: number, name: string, device: Device): Node {
  const {membership, mac, levels} = device;
  if (!membership) throw new Error(`${name} belongs to no network.`);
  const {address, deviceKey, groups} = membership;
  const type = kindOf(device);
  const node: Node = {
    id: newId(state),
    networkId,
    type: type === 'lightString' ? 'light' : type,
    ...(type === 'flexModule' && {deviceType: 'light'}),
    sn: mac.replaceAll(':', ''),
    macAddress: mac,
    name,
    address,
    nodeInfo: byteArray2HexString(nodeInfoFor(compositionOf(device), address, deviceKey).toVCNodeInfo()),
    extraInfo: {},
    listensTo: Object.keys(groups).map(Number),
    onOff: false,
    level: 100,
    levels: levels.map(() => 100),
    chnCfg: levels.length ? fullChannels(levels.length) : undefined,
    transitionTime: null,
    failureMode: [],
  };
  // Has to follow the defaults, because what the device publishes is written over them.
  takeMessages(node, publicationOf(device));
  return node;
}

/**
 * The first address after the elements of a device: address 5 with 3 elements ends at 8. The
 * highest end in a network becomes its next free address.
 */
const endOf = ({address, elementCnt} = {address: 0, elementCnt: 1}) => address + elementCnt;

/**
 * The order matters: groups exist before the networks that fill them, nodes before the channels
 * are fitted, and areas come last because they read the groups' channels.
 */
function addSite(state: State, {account, groups, areas, networks}: Site) {
  const {projectId} = newAccount(state, account.email, account.password);
  // The mesh address is kept beside the group, as the record itself stores addresses by network
  // and gets them below.
  const records = groups.map(({name, address}) => ({group: newGroup(state, projectId, name), address}));
  state.groups.push(...records.map(({group}) => group));

  for (const {name, netKey, appKey, places} of networks) {
    const id = newId(state);
    const nodes = places.map((place) => nodeOf(state, id, place.name, place.device));
    state.nodes.push(...nodes);
    state.networks.push({
      id,
      projectId,
      name,
      netKey: string2HexString(netKey),
      appKey: string2HexString(appKey),
      createType: 'onlineCreated',
      nextAddress: Math.max(...places.map(({device: {membership}}) => endOf(membership))),
    });
    // The same group address is looked for in each network, so one group can span several. Where
    // no node listens to it, the group gets no address for that network.
    for (const {group, address} of records) {
      const members = nodes.filter(({listensTo}) => listensTo.includes(address));
      if (!members.length) continue;
      group.addresses[id] = address;
      group.lightIds.push(...members.map((node) => node.id));
    }
  }
  // Waits until all networks are done, since a group's lights may be spread over them.
  for (const {group} of records) {
    fitChannels(
      group,
      state.nodes.filter(({id}) => group.lightIds.includes(id)),
    );
  }

  const mapId = newId(state);
  state.maps.push({id: mapId, projectId, name: 'Default Map'});
  for (const area of areas) {
    // Groups are matched by name among those of this site alone, so equal names in another site do
    // not mix. The area then gets as many channels as its widest group.
    const inArea = records.filter(({group}) => area.groups.includes(group.name)).map(({group}) => group);
    state.areas.push({
      id: newId(state),
      mapId,
      name: area.name,
      onOff: false,
      level: 100,
      chnCfg: fullChannels(Math.max(...inArea.map(({chnCfg}) => chnCfg.chn.length))),
      transitionTime: null,
      groupIntervalTime: GROUP_INTERVAL_MS,
      groupIds: inArea.map(({id}) => id),
    });
  }
}

/**
 * Kept for the life of the process and handed out just as copies.
 */
let first: State | undefined;

/**
 * Both sites go into one state, each with its own account and project.
 */
function makeFirst(): State {
  const state = emptyState();
  addSite(state, site());
  addSite(state, bigSite());
  return state;
}

/** Tests start many servers; the work is done once. */
export function firstState(): State {
  first ??= makeFirst();
  // A deep copy, so that changes in one server do not reach the next. The state must hold plain
  // data for this: structuredClone throws on functions.
  return structuredClone(first);
}
