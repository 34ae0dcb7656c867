// Homes whose lamps hang on the buses of gateways, and what the app there has stored.

import {busNodeAddress, type GatewayBus, type PeerGateway, shortPeer} from '../../app/common/busNodes';
import {genHomeSetting} from '../../app/common/homeSetting';
import {newGroupState} from '../../app/common/newGroup';
import {genDefaultMeshSetting} from '../../app/common/newMesh';
import type {MeshConfig, MeshGroup, MeshNode, ProgramPart} from '../../app/common/records';
import {config} from '../../app/configs/config';
import {newLamp} from './busLamps';
import type {GatewayState} from './gateway';
import {emptyPeerNetwork, type NodeState, newNode, type PeerNetworkState, peerId, strangersOnline} from './network';
import {addRadioThreads, FIRST_DAY, fileText} from './radioThreads';

export interface HouseState {
  /** peer id of the device that the app runs on */
  own: string;
  network: PeerNetworkState;
  gateways: GatewayState[];
}

export interface House {
  state: HouseState;
  /** nothing on a phone that is new in its account */
  mesh?: MeshConfig;
}

/** of the account that all of these houses belong to */
export const SEED = 'lamp'.repeat(12);
const THREAD = 'thread0';
/** The server may remember the house longer than the browser that it was opened in. */
const KEYS = {user_mesh_name: 'QUIETEVENING2024', user_mesh_pwd: '7C40E6D19B52A83F'};
const WIRED_LAMP = 8;

interface Plan {
  name: string;
  /** how many lamps each bus has, by port */
  buses: number[];
  /** it stands elsewhere, and is found over a relay alone */
  isAway?: boolean;
  isSwitchedOff?: boolean;
}

/** On each bus the lamps with even numbers are in group 0. */
const lampsOf = (count: number) => Array.from({length: count}, (_, place) => (place % 2 ? newLamp() : newLamp(0)));

const addressOf = (name: string, port: number, place: number) =>
  busNodeAddress(shortPeer(peerId(name)), port, place) as unknown as number;

const partsOf = (nodes: readonly MeshNode[], m: number): ProgramPart[] =>
  nodes.map(({a}) => ({a, o: 1, h: 0, s: 100, b: [100, 75, 50, 25][m], t: 100, m}));

const listsOf = (nodes: readonly MeshNode[]) =>
  newGroupState().b_program_lists.map((list, m) => ({...list, b_program_parts: partsOf(nodes, m)}));

function meshOf(plans: readonly Plan[], type: GatewayBus['type']): MeshConfig {
  const isWired = type === 'dali';
  const writeAddress = (address: number) => busNodeAddress('0', 0, address);
  const local = genDefaultMeshSetting({config, body: genHomeSetting(isWired ? {writeAddress} : {})});
  const nodes = plans.flatMap(({name, buses}) =>
    buses.flatMap((count, port) =>
      Array.from({length: count}, (_, place) => {
        const a = addressOf(name, port, place);
        return {n: `${place}/${port}/${name}`, m: a, a, s: 1, t: WIRED_LAMP, l: 100, g: []} as unknown as MeshNode;
      }),
    ),
  );
  const [{name}] = plans;
  // In the driver's range, whose mask leaves the number of the group.
  const group_address = addressOf(name, 0, isWired ? 64 : 0);
  const members = nodes.filter(
    ({a}) => plans[0].buses[0] && String(a).includes(`"p":"${shortPeer(peerId(name))}","b":0`),
  );
  const table: MeshGroup = {
    ...newGroupState(),
    name: 'Table',
    location_image: 'kitchen',
    group_address,
    b_program_lists: listsOf(members.filter((_, place) => place % 2 === 0)),
  };
  const gateways = plans.map(
    ({name: called, buses, isSwitchedOff}): PeerGateway => ({
      peer: peerId(called),
      name: called,
      status: isSwitchedOff ? 0 : 1,
      buses: buses.map((length, port) => ({port, length, type, ...(!isWired && {pan: 4096, chn: 20})})),
    }),
  );
  return {
    ...local,
    c_client_config: {...local.c_client_config, ...KEYS},
    b_screen_groups: [{...local.b_screen_groups[0], b_program_lists: listsOf(nodes)}, table],
    b_virtual_screens: nodes,
    gateways: gateways as unknown as MeshNode[],
  };
}

function createHouse(plans: readonly Plan[], type: GatewayBus['type'], own: string): House {
  const mesh = meshOf(plans, type);
  const file = 'file0';
  const member = (name: string, more: Partial<NodeState> = {}) =>
    newNode(name, {seed: SEED, threads: [THREAD], files: [file], ...more});
  const nodes = [
    ...plans.map(({name, isAway, isSwitchedOff}) =>
      member(name, {...(isAway && {place: 'annex'}), isOnline: !isSwitchedOff}),
    ),
    ...(plans.some(({name}) => name === own) ? [] : [member(own)]),
    ...strangersOnline(),
    newNode('relay', {kind: 'relay', place: 'out'}),
  ];
  const network = emptyPeerNetwork(nodes);
  network.counter = 1;
  const initiator = nodes[0].id;
  network.threads.push({
    id: THREAD,
    key: String(FIRST_DAY),
    name: 'crenvia',
    peer_count: 0,
    initiator,
    seed: SEED,
    messages: [],
  });
  const content = fileText({ipfsPeer: initiator, p: 'tf', device: {ndata: [mesh]}});
  network.files.push({hash: file, thread: THREAD, date: FIRST_DAY, content});
  if (type === 'lora') addRadioThreads(network, {initiator: peerId(own), seed: SEED, configuration: content});
  return {
    mesh,
    state: {
      own: peerId(own),
      network,
      gateways: plans.map(({name, buses}) => ({
        peer: peerId(name),
        version: '1.0.0',
        buses: Object.fromEntries(buses.map((count, port) => [port, lampsOf(count)])),
      })),
    },
  };
}

const plans: Plan[] = [
  {name: 'Lobby', buses: [4, 2]},
  {name: 'Attic', buses: [2], isSwitchedOff: true},
  {name: 'Annex', buses: [3], isAway: true},
];

function newPhone(name: string): House {
  const network = emptyPeerNetwork([newNode(name, {seed: SEED}), ...strangersOnline()]);
  return {state: {own: peerId(name), network, gateways: []}};
}

export const houses = {
  /** A phone beside gateways with wired buses. */
  buses: () => createHouse(plans, 'dali', 'Phone'),
  /** The same with radio buses. */
  lora: () => createHouse(plans, 'lora', 'Phone'),
  /** Has the account, and knows nobody yet. Each is another phone, so that several can meet. */
  newcomer: () => newPhone(`Phone${crypto.randomUUID().slice(0, 2)}`),
  /** The app runs on the gateway in the lobby. */
  panel: () => createHouse(plans, 'dali', 'Lobby'),
};
