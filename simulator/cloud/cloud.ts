/*
 * Narrows the shared state down to what one account may touch. Networks and groups carry a project
 * id themselves, while nodes are reached through their network and areas through their map.
 * Lookups of a single thing search only these narrowed lists, so an id of another project ends the
 * same way as an unknown one.
 */
import type {Gateways} from './gateways';
import type {Push} from './push';
import {found} from './refusal';
import type {Account, Area, Group, Network, Node, NodeType, State} from './state';

/** What the requests work on. */
export interface Cloud {
  state: State;
  /** ids of the nodes that their gateway hears */
  heard: Set<number>;
  gateways: Gateways;
  push: Push;
  /** To be called after every change of the state. */
  changed(): void;
  /** Writes a line for whoever runs the server. */
  log(line: string): void;
}

/**
 * Nothing but the project id is read, which lets lightsIn pass a group where others pass an
 * account.
 */
type Mine = Pick<Account, 'projectId'>;

export const networksOf = ({state}: Cloud, {projectId}: Mine) =>
  state.networks.filter((network) => network.projectId === projectId);

export function nodesOf(cloud: Cloud, account: Mine): Node[] {
  const networks = new Set(networksOf(cloud, account).map(({id}) => id));
  return cloud.state.nodes.filter(({networkId}) => networks.has(networkId));
}

/** A flexible module that drives lamps is a light too. */
export const isLight = ({type, deviceType}: Node) => type === 'light' || deviceType === 'light';
/**
 * A node of another type whose deviceType is 'light' is found both as a light and under its own
 * type.
 */
const isOfType = (node: Node, type: NodeType) => (type === 'light' ? isLight(node) : node.type === type);

export const groupsOf = ({state}: Cloud, {projectId}: Mine) =>
  state.groups.filter((group) => group.projectId === projectId);

const byId = <T extends {id: number}>(things: T[], id: number, what: string): T =>
  found(
    things.find((thing) => thing.id === id),
    what,
  );

export const networkOf = (cloud: Cloud, account: Mine, id: number): Network =>
  byId(networksOf(cloud, account), id, 'network');
export const groupOf = (cloud: Cloud, account: Mine, id: number): Group => byId(groupsOf(cloud, account), id, 'group');
export const nodeOf = (cloud: Cloud, account: Mine, id: number, type: NodeType): Node =>
  byId(
    nodesOf(cloud, account).filter((node) => isOfType(node, type)),
    id,
    type,
  );

export function areaOf({state}: Cloud, {projectId}: Mine, id: number): Area {
  const maps = state.maps.filter((map) => map.projectId === projectId).map((map) => map.id);
  return byId(
    state.areas.filter(({mapId}) => maps.includes(mapId)),
    id,
    'area',
  );
}

/**
 * The group of all lights ignores its lightIds, so new lamps belong to it at once. Ids that match
 * no light of the project drop out silently.
 */
export function lightsIn(cloud: Cloud, group: Group): Node[] {
  const ids = new Set(group.lightIds);
  return nodesOf(cloud, group).filter((node) => isLight(node) && (group.isAllGroup || ids.has(node.id)));
}
