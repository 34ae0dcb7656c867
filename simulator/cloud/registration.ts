// Devices and phones join a network, and leave it.

import {NodeInfo} from '../../app/mesh/nodeInfo';
import {hexString2ByteArray} from '../../app/utils/hex';
import {type Cloud, networkOf, nodesOf} from './cloud';
import {
  address,
  anyText,
  anything,
  chnCfg,
  hex,
  id,
  list,
  mac,
  oneOf,
  optional,
  percent,
  record,
  serial,
  type Values,
} from './fields';
import {gatewayChanged, takeReports} from './news';
import {detailRecord} from './records';
import {refuse} from './refusal';
import {type LoggedIn, type Routes, route} from './route';
import {ADDRESSES_END, type Network, type Node, type NodeType, newId} from './state';

const nodeType = oneOf<NodeType>('light', 'sensor', 'flexModule', 'gateway', 'mobile');

const newNodeFields = {
  unicastAddress: address,
  macAddress: mac,
  sn: serial,
  name: anyText,
  nodeInfo: hex,
  extraInfo: optional(anything),
  chnCfg: optional(chnCfg),
  level: optional(percent),
  levels: optional(list(percent)),
};

/** A node takes an address for each of its elements. */
const endOf = ({address: first, nodeInfo}: Node) =>
  first + (nodeInfo ? Math.max(1, NodeInfo.from(hexString2ByteArray(nodeInfo)).elementCnt) : 1);

function forget(cloud: Cloud, node: Node) {
  const {state, heard} = cloud;
  state.nodes = state.nodes.filter((each) => each !== node);
  for (const group of state.groups) group.lightIds = group.lightIds.filter((lightId) => lightId !== node.id);
  heard.delete(node.id);
}

/** A device that is registered again has left where it was before. A phone may be in many networks. */
const isSameDevice = (node: Node, type: NodeType, sn: string, networkId: number) =>
  node.sn === sn &&
  (type === 'mobile' ? node.type === 'mobile' && node.networkId === networkId : node.type !== 'mobile');

interface Entry {
  node: Node;
  before?: Node;
}

/** Refuses a node that cannot be registered; nothing has changed by then. */
function prepare(
  {cloud, account}: LoggedIn,
  networkId: number,
  type: NodeType,
  {unicastAddress, levels, ...given}: Values<typeof newNodeFields>,
): Entry {
  const {state} = cloud;
  const before = state.nodes.find((node) => isSameDevice(node, type, given.sn, networkId));
  if (before && !nodesOf(cloud, account).includes(before)) refuse('This device belongs to another user.');
  const node: Node = {
    ...given,
    id: before?.networkId === networkId ? before.id : newId(state),
    networkId,
    type,
    address: unicastAddress,
    extraInfo: given.extraInfo ?? {},
    listensTo: [],
    onOff: false,
    level: given.level ?? 100,
    levels: levels ?? given.chnCfg?.chn ?? [],
    transitionTime: null,
    failureMode: [],
  };
  const isOverlapping = (each: Node) =>
    each.networkId === networkId && each.address < endOf(node) && node.address < endOf(each);
  if (state.nodes.some((each) => each !== before && isOverlapping(each))) {
    refuse('Another device of the network has this address.');
  }
  return {node, before};
}

/** One that was in this network already keeps its id and its groups. */
function enter(cloud: Cloud, network: Network, {node, before}: Entry) {
  if (before?.id === node.id) cloud.state.nodes = cloud.state.nodes.filter((each) => each !== before);
  else if (before) forget(cloud, before);
  cloud.state.nodes.push(node);
  if (node.address < ADDRESSES_END) network.nextAddress = Math.max(network.nextAddress, endOf(node));
}

/** The device forgets its network, if it is still there to hear of it. */
export function removeNode(cloud: Cloud, node: Node) {
  if (node.type !== 'mobile') cloud.gateways.release(node);
  forget(cloud, node);
  cloud.changed();
}

export const registrationRoutes: Routes = {
  networkAddNodeRequest: route({networkId: id, nodeType, nodes: list(record(newNodeFields))}, (values, call) => {
    const {cloud} = call;
    const network = networkOf(cloud, call.account, values.networkId);
    const entries = values.nodes.map((node) => prepare(call, network.id, values.nodeType, node));
    for (const entry of entries) enter(cloud, network, entry);
    const nodes = entries.map(({node}) => node);
    cloud.changed();
    // What the gateway has heard of them so far.
    takeReports(cloud, values.networkId, cloud.gateways.reports(values.networkId));
    for (const node of nodes) {
      if (node.type === 'gateway' && cloud.gateways.isOnline(node.sn)) gatewayChanged(cloud, node, true);
    }
    return {nodes: nodes.map((node) => detailRecord(cloud, node))};
  }),

  /** One that is gone already is no failure: the app may ask again after an answer was lost. */
  networkDeleteNodeRequest: route({networkId: id, nodeType, nodeIds: list(id)}, (values, {cloud, account}) => {
    const network = networkOf(cloud, account, values.networkId);
    const isMeant = ({id, type, networkId}: Node) =>
      networkId === network.id && type === values.nodeType && values.nodeIds.includes(id);
    const nodes = cloud.state.nodes.filter(isMeant);
    for (const node of nodes) removeNode(cloud, node);
    return {nodeIds: nodes.map((node) => node.id)};
  }),
};
