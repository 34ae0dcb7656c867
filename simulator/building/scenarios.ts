import type {BuildingState} from './building';
import type {Device} from './device';
import {type NetworkKeys, newDevice, settle} from './newDevice';

export interface Network extends NetworkKeys {
  name: string;
  /** id on the server, of a network that was uploaded */
  cloudId?: number;
  groups: {name: string; image: string; address: number}[];
}

export interface Scenario {
  building: BuildingState;
  /** the network that its devices belong to */
  network?: Network;
}

// Values of the device models.
const ONE_CHANNEL = 0;
const SETTABLE = 6;
const LASER = 8;
const SENSOR = 32;
const FLEX_MODULE = 48;
const GATEWAY = 64;
const LIGHT_STRING = 0xfcc8;

/** driver types that decide on what a device reports */
const LASER_DRIVER = 5;
const SENSOR_DRIVER = 1;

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

const lamp = (serial: number, channels: number) => newDevice(serial, channels === 1 ? ONE_CHANNEL : SETTABLE, channels);
const withDriver = (device: Device, driverType: number) => {
  device.profile.driverType = driverType;
  return device;
};
const laser = (serial: number) => withDriver(newDevice(serial, LASER, 2), LASER_DRIVER);
const sensor = (serial: number) => withDriver(newDevice(serial, SENSOR, 0), SENSOR_DRIVER);

const building = (devices: Device[]): BuildingState => ({
  seed: 1,
  phone: {bluetooth: true, location: true, permission: true, consents: true},
  devices,
  faults: [],
});

/** Takes the devices in, one after the other; each with the groups that it belongs to. */
function settleAll(network: Network, members: [Device, ...number[]][]): Device[] {
  let address = 1;
  return members.map(([device, ...groups]) => {
    settle(device, network, address, groups);
    address += device.membership?.elementCnt ?? 1;
    return device;
  });
}

const furnishings = (): [Device, ...number[]][] => [
  [lamp(0x1001, 1), meetingRoom],
  [lamp(0x1002, 2), meetingRoom],
  [lamp(0x1003, 3), corridor],
  [lamp(0x1004, 4)],
  [lamp(0x1005, 5)],
  [laser(0x1006)],
  [sensor(0x1007)],
];

const PLACES = 1000;
const GROUP_SIZE = 100;

const scenarios = {
  /** Nothing is claimed yet: one device of each kind lies in reach. */
  fresh: () => ({
    building: building([
      ...[1, 2, 3, 4, 5].map((channels) => lamp(0x2000 + channels, channels)),
      laser(0x2006),
      newDevice(0x2007, ONE_CHANNEL, 1, {isOld: true, version: '21'}),
      sensor(0x2008),
      newDevice(0x2009, FLEX_MODULE, 2),
      newDevice(0x200a, GATEWAY, 0),
      newDevice(0x200b, LIGHT_STRING, 1),
    ]),
  }),

  /** A network with groups, and two lamps that wait to be claimed. */
  furnished: () => ({
    network: office,
    building: building([...settleAll(office, furnishings()), lamp(0x1010, 1), lamp(0x1011, 3)]),
  }),

  /** A network that was uploaded once; its gateway has no power. */
  gatewayOffline: () => ({
    network: {...office, cloudId: 7},
    building: building(
      settleAll(office, [
        ...furnishings(),
        [newDevice(0x1008, FLEX_MODULE, 2)],
        [newDevice(0x1009, GATEWAY, 0, {isPowered: false})],
      ]),
    ),
  }),

  thousand: () => {
    const groups = Array.from({length: PLACES / GROUP_SIZE}, (_, index) => ({
      name: `Floor ${index + 1}`,
      image: 'room',
      address: 0xc001 + index,
    }));
    const network = {...office, name: 'Tower', groups};
    const members = Array.from({length: PLACES}, (_, index): [Device, number] => [
      lamp(0x4000 + index, (index % 5) + 1),
      groups[Math.floor(index / GROUP_SIZE)].address,
    ]);
    return {network, building: building(settleAll(network, members))};
  },
} satisfies Record<string, () => Scenario>;

export type ScenarioName = keyof typeof scenarios;
export const isScenarioName = (name: string | null): name is ScenarioName => name !== null && name in scenarios;
export const createScenario = (name: ScenarioName): Scenario => scenarios[name]();
