import {isLight, networkOf, networksOf, nodesOf} from './cloud';
import {anything, id, key, list, optional, serial, snos, text, whole} from './fields';
import {lightRecord, networkRecord, networkRecords, nodeRecord} from './records';
import {found, refuse} from './refusal';
import {type Routes, route} from './route';
import {ADDRESSES_END, type Node, newNetwork} from './state';

const MOST_AT_ONCE = 256;

const serials = list(serial);

export const networkRoutes: Routes = {
  networkListRequest: route({}, (_, {cloud, account}) => {
    const rows = networkRecords(cloud, account);
    return {count: rows.length, rows};
  }),

  networkCreateRequest: route(
    {name: text, appKey: optional(key), netKey: optional(key)},
    ({name, appKey, netKey}, {cloud, account}) => {
      const {state, changed} = cloud;
      if (netKey && state.networks.some((network) => network.netKey === netKey)) {
        refuse('There is a network with these keys already.');
      }
      const network = newNetwork(state, account.projectId, name);
      if (appKey && netKey) Object.assign(network, {appKey, netKey, createType: 'offlineCreated'});
      state.networks.push(network);
      changed();
      return {networkId: network.id, appKey: network.appKey, netKey: network.netKey};
    },
  ),

  networkUpdateRequest: route({networkId: id, name: text}, ({networkId, name}, {cloud, account}) => {
    networkOf(cloud, account, networkId).name = name;
    cloud.changed();
  }),

  networkDeleteRequest: route({networkId: id}, ({networkId}, {cloud, account}) => {
    const network = networkOf(cloud, account, networkId);
    const {state, changed} = cloud;
    if (state.nodes.some((node) => node.networkId === networkId && node.type !== 'mobile')) {
      refuse('Remove the devices of this network first.');
    }
    state.networks = state.networks.filter((each) => each !== network);
    state.nodes = state.nodes.filter((node) => node.networkId !== networkId);
    for (const group of state.groups) delete group.addresses[networkId];
    changed();
  }),

  networkDetailRequest: route({networkId: id}, ({networkId}, {cloud, account}) => {
    const network = networkOf(cloud, account, networkId);
    const nodes = cloud.state.nodes.filter((node) => node.networkId === networkId);
    const records = (isWanted: (node: Node) => boolean) =>
      nodes.filter(isWanted).map((node) => nodeRecord(cloud, node));
    return {
      network: {...networkRecord(cloud, network), nodeAddrOffset: network.nextAddress},
      lights: nodes.filter(isLight).map((node) => lightRecord(cloud, node)),
      gateways: records(({type}) => type === 'gateway'),
      sensors: records(({type}) => type === 'sensor'),
      flexModules: records((node) => node.type === 'flexModule' && !isLight(node)),
      mobiles: records(({type}) => type === 'mobile').map((mobile) => ({...mobile, isValid: true})),
    };
  }),

  networkNodeCheck: route({sns: serials}, ({sns}, {cloud, account}) => {
    const mine = new Set(networksOf(cloud, account).map((network) => network.id));
    const isForeign = (node: Node) => node.type !== 'mobile' && sns.includes(node.sn) && !mine.has(node.networkId);
    if (cloud.state.nodes.some(isForeign)) refuse('This device belongs to another user.');
  }),

  networkNodeAddress: route(
    {networkId: id, sns: serials, count: whole(1, MOST_AT_ONCE)},
    ({networkId, count}, {cloud, account}) => {
      const network = networkOf(cloud, account, networkId);
      const nodeAddrOffset = network.nextAddress;
      if (nodeAddrOffset + count > ADDRESSES_END) refuse('This network has no free address.');
      network.nextAddress += count;
      cloud.changed();
      return {nodeAddrOffset};
    },
  ),

  snosReadRequest: route({gatewaySN: serial}, ({gatewaySN}, {cloud, account}) => {
    const gateway = nodesOf(cloud, account).find(({type, sn}) => type === 'gateway' && sn === gatewaySN);
    return {snos: found(gateway, 'gateway').snos ?? []};
  }),

  /** The keys that come along are those that the server has. */
  bleMeshCfgWriteRequest: route(
    {gatewaySN: optional(serial), gatewaySnos: optional(snos), bleMeshCfg: optional(anything)},
    ({gatewaySN, gatewaySnos}, {cloud, account}) => {
      if (!gatewaySN) return;
      const gateway = nodesOf(cloud, account).find(({type, sn}) => type === 'gateway' && sn === gatewaySN);
      found(gateway, 'gateway').snos = gatewaySnos ?? [];
      cloud.changed();
    },
  ),
};
