import {type House, houses} from '../peers/house';
import type {BuildingState} from './building';
import type {Device} from './device';
import {flexModule, gateway, lamp, lampOfOthers, laser, lightString, ONE_CHANNEL, sensor} from './furniture';
import {type NetworkKeys, newDevice, settleAll} from './newDevice';
import {bigSite, type Site, site} from './site';

export interface Network extends NetworkKeys {
  name: string;
  /** id on the server, of a network that was uploaded */
  cloudId?: number;
  /** id of its product, where that is not the one that new networks of the edition get */
  product?: string;
  groups: {name: string; image: string; address: number; isCascaded?: boolean}[];
}

interface Scenario {
  building: BuildingState;
  /** the network that its devices belong to */
  network?: Network;
  /** lamps on the buses of gateways, in the editions for peers */
  house?: House;
}

const office: Network = {
  name: 'Office',
  netKey: '5E1F9C04A7B2D683',
  appKey: 'SUNNYMORNING2024',
  groups: [
    {name: 'Meeting room', image: 'parlour', address: 0xc001},
    {name: 'Corridor', image: 'corridor', address: 0xc002},
  ],
};
const [meetingRoom, corridor] = office.groups.map(({address}) => address);

const garden: Network = {
  ...office,
  name: 'Garden',
  product: 'kq4m0030',
  groups: [
    {name: 'Trees', image: 'parlour', address: 0xc001},
    {name: 'Balcony', image: 'corridor', address: 0xc002, isCascaded: true},
  ],
};
const [trees, balcony] = garden.groups.map(({address}) => address);

/** The second string hangs left of the first one. */
const balconyPlace = (cascadeSeq: number, bulbOffset: number, nodeX: number) => ({
  cascadeSeq,
  groupNodes: 2,
  groupBulbs: 300,
  bulbOffset,
  largestBulbs: 200,
  groupWidth: 40,
  groupHeight: 20,
  nodeX,
  nodeY: 0,
  nodeWidth: 20,
  nodeHeight: 20,
  largestWidth: 20,
  largestHeight: 20,
});

const building = (devices: Device[]): BuildingState => ({
  seed: 1,
  phone: {bluetooth: true, location: true, permission: true, consents: true},
  devices,
  faults: [],
});

const furnishings = (): [Device, ...number[]][] => [
  [lamp(0x1001, 1), meetingRoom],
  [lamp(0x1002, 2), meetingRoom],
  [lamp(0x1003, 3), corridor],
  [lamp(0x1004, 4)],
  [lamp(0x1005, 5)],
  [laser(0x1006)],
  [sensor(0x1007)],
];

const ofSite = ({networks}: Site) => building(networks.flatMap(({places}) => places.map(({device}) => device)));

const PLACES = 1000;
const GROUP_SIZE = 100;

function tower(groupCount: number, places = PLACES): Scenario {
  const groups = Array.from({length: groupCount}, (_, index) => ({
    name: `Floor ${index + 1}`,
    image: 'room',
    address: 0xc001 + index,
  }));
  const network = {...office, name: 'Tower', groups};
  const members = Array.from({length: places}, (_, index): [Device, ...number[]] => [
    lamp(0x4000 + index, (index % 5) + 1),
    ...groups
      .slice(Math.floor(index / GROUP_SIZE))
      .slice(0, 1)
      .map(({address}) => address),
  ]);
  return {network, building: building(settleAll(network, members))};
}

const ofHouse = (house: House): Scenario => ({building: building([]), house});

const scenarios = {
  /** Nothing is claimed yet: one device of each kind lies in reach. */
  fresh: () => ({
    building: building([
      ...[1, 2, 3, 4, 5].map((channels) => lamp(0x2000 + channels, channels)),
      laser(0x2006),
      newDevice(0x2007, ONE_CHANNEL, 1, {isOld: true, version: '21'}),
      sensor(0x2008),
      flexModule(0x2009),
      gateway(0x200a),
      lightString(0x200b),
    ]),
  }),

  /** A network with groups, and two lamps that wait to be claimed. */
  furnished: () => ({
    network: office,
    building: building([...settleAll(office, furnishings()), lamp(0x1010, 1), lamp(0x1011, 3)]),
  }),

  /** The same with lamps of another maker, inside and outside. That outside answers late, and ends its first link. */
  mixed: () => {
    const late = lampOfOthers(0x1012, 2);
    const members = settleAll(office, [...furnishings(), [lampOfOthers(0x1008, 2), corridor]]);
    return {
      network: office,
      building: {
        ...building([...members, lamp(0x1010, 1), lamp(0x1011, 3), late]),
        faults: [
          {kind: 'dropped', of: 'connect', mac: late.mac, ms: 700, times: 1},
          {kind: 'late', of: 'pdu', mac: late.mac, ms: 700, chance: 0.1},
        ],
      },
    };
  },

  /** A network that was uploaded once; its gateway has no power. */
  gatewayOffline: () => ({
    network: {...office, cloudId: 7},
    building: building(
      settleAll(office, [...furnishings(), [flexModule(0x1008)], [gateway(0x1009, {isPowered: false})]]),
    ),
  }),

  thousand: () => tower(PLACES / GROUP_SIZE),
  fiveThousand: () => tower((5 * PLACES) / GROUP_SIZE, 5 * PLACES),
  /** The same lamps in no group, so that the app opens on the page of single lights. */
  ungrouped: () => tower(0),

  /** For the edition "orvik": light strings, the second one with white bulbs too, the third one too far away. */
  strings: () => ({
    network: garden,
    building: building(
      settleAll(garden, [
        [lightString(0x5001, {bulbs: 200, cascade: balconyPlace(1, 0, 20)}), trees, balcony],
        [lightString(0x5002, {bulbs: 100, cascade: balconyPlace(2, 200, 0), hasWhite: true}), trees, balcony],
        [lightString(0x5003, {bulbs: 150}, {isInReach: false}), trees],
      ]),
    ),
  }),

  /** For the same edition: ten strings in reach, to be updated in one go. */
  tenStrings: () => ({
    network: garden,
    building: building(
      settleAll(
        garden,
        Array.from({length: 10}, (_, index) => [lightString(0x5101 + index), trees]),
      ),
    ),
  }),
  /** A string, and three that come from the factory; no account knows them. */
  newStrings: () => ({
    network: garden,
    building: building([
      ...settleAll(garden, [[lightString(0x7201), trees]]),
      ...[0x7202, 0x7203, 0x7204].map((mac) => lightString(mac)),
    ]),
  }),
  /** For the edition "halvane": gateways with wired buses, one switched off, one found over a relay alone. */
  buses: () => ofHouse(houses.buses()),
  /** The same, and the app runs on one of them. */
  panel: () => ofHouse(houses.panel()),
  /** A phone that is new in the account of these. */
  newcomer: () => ofHouse(houses.newcomer()),
  /** For the edition "dravel": radio buses. */
  lora: () => ofHouse(houses.lora()),

  /** What the ready accounts of the stand-in server control; the phone is new there. */
  site: () => ({building: ofSite(site())}),
  bigSite: () => ({building: ofSite(bigSite())}),
} satisfies Record<string, () => Scenario>;

export type ScenarioName = keyof typeof scenarios;
export const isScenarioName = (name: string | null): name is ScenarioName => name !== null && name in scenarios;
export const createScenario = (name: ScenarioName): Scenario => scenarios[name]();
