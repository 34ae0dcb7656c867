// Installations that were set up through the cloud. The building holds their devices, the stand-in server their records.

import type {Device} from './device';
import {flexModule, gateway, lamp, sensor} from './furniture';
import {type NetworkKeys, settleAll} from './newDevice';

interface Place {
  name: string;
  device: Device;
}

/**
 * The places carry no addresses or groups; after network() those are known only through settleAll.
 */
interface SiteNetwork extends NetworkKeys {
  name: string;
  places: Place[];
}

export interface Site {
  /** login of the user who set it up */
  account: {email: string; password: string};
  groups: {name: string; address: number}[];
  /**
   * Groups are given by their names here, so these must match the names in the list above. A group
   * may be in no area, as the staircase of site() is.
   */
  areas: {name: string; groups: string[]}[];
  networks: SiteNetwork[];
}

/** Channel counts of the lamps by the group that they are in; those behind "" are in none. */
type Lamps = Record<string, number[]>;

const FIRST_GROUP = 0xd001;
/** the server that gateways report to, unless they were told another */
const SERVER = 'https://cloud.vorenta.example';

/**
 * The address follows from the position: the first name gets 0xd001, the third 0xd003. Inserting a
 * name in the middle moves the addresses of all that follow.
 */
const groupsNamed = (names: string[]) => names.map((name, index) => ({name, address: FIRST_GROUP + index}));

/**
 * Creates the devices of one network, lamps first, then settles them all together under its keys.
 * Serials run on from firstSerial without a gap, so the starting numbers of networks in one site
 * must lie further apart than their device counts. The ground floor has 30 devices and takes
 * 0x5000 to 0x501d; the next floor begins at 0x5100.
 */
function network(
  {name, netKey, appKey}: NetworkKeys & {name: string},
  firstSerial: number,
  lamps: Lamps,
  groups: Site['groups'],
  others: ((serial: number) => Place)[],
): SiteNetwork {
  let serial = firstSerial;
  const inGroups = Object.entries(lamps).flatMap(([group, counts]) => {
    // A key that matches no group leaves this undefined, and its lamps are settled without a group
    // instead of failing. A misspelt group name would therefore go unnoticed.
    const address = groups.find((each) => each.name === group)?.address;
    // The number in the name starts at 1 again in each group, while the serial goes on.
    return counts.map((channels, index) => ({
      name: `${group || 'Lamp'} ${index + 1}`,
      device: lamp(serial++, channels),
      groups: address ? [address] : [],
    }));
  });
  // These come after the lamps, so their serials shift when a lamp is added: behind the 27 lamps
  // of the ground floor the gateway gets 0x501b.
  const rest = others.map((place) => ({...place(serial++), groups: []}));
  const members = [...inGroups, ...rest];
  // The result is not used: the places below hand out the same device objects that went in here.
  settleAll(
    {netKey, appKey},
    members.map((member) => [member.device, ...member.groups]),
  );
  return {name, netKey, appKey, places: members.map((member) => ({name: member.name, device: member.device}))};
}

/**
 * Takes the power first and the serial later, because network() alone knows which serial is next.
 */
const gatewayPlace =
  (isPowered = true) =>
  (serial: number): Place => ({name: 'Gateway', device: gateway(serial, {isPowered, server: SERVER})});

/** Three floors with a gateway each, that of the annex without power: 60 lamps, a sensor and a flexible module. */
export function site(): Site {
  // One list for all three networks. The staircase has lamps on two floors, so the same group
  // address occurs in two networks with different keys.
  const groups = groupsNamed([
    'Entrance',
    'Showroom',
    'Café',
    'Staircase',
    'Office',
    'Meeting room',
    'Workshop',
    'Storeroom',
  ]);
  return {
    account: {email: 'installer@vorenta.example', password: 'lights'},
    groups,
    areas: [
      {name: 'Ground floor', groups: ['Entrance', 'Showroom', 'Café']},
      {name: 'First floor', groups: ['Office', 'Meeting room']},
      {name: 'Annex', groups: ['Workshop', 'Storeroom']},
    ],
    networks: [
      network(
        {name: 'Ground floor', netKey: '7B90E6D21C4F8A35', appKey: 'QUIETHARBOUR2025'},
        0x5000,
        {
          Entrance: [1, 1, 2, 2, 3, 4],
          Showroom: [1, 1, 2, 2, 3, 3, 4, 4, 5, 5],
          Café: [2, 2, 2, 3, 3],
          Staircase: [1, 1, 1, 1],
          '': [1, 3],
        },
        groups,
        [
          gatewayPlace(),
          (serial) => ({name: 'Air', device: sensor(serial)}),
          (serial) => ({name: 'Sign', device: flexModule(serial)}),
        ],
      ),
      network(
        {name: 'First floor', netKey: 'C35D07A9E81B642F', appKey: 'GREENMEADOW20251'},
        0x5100,
        {
          Office: [1, 1, 1, 1, 2, 2, 2, 2, 3, 5],
          'Meeting room': [2, 3, 3, 4, 5],
          Staircase: [1, 1, 1, 1],
          '': [1, 2],
        },
        groups,
        [gatewayPlace()],
      ),
      network(
        {name: 'Annex', netKey: '1F6A8E3C9D5B7042', appKey: 'COPPERLANTERN250'},
        0x5200,
        {Workshop: [2, 2, 3, 3, 4, 4, 5, 5], Storeroom: [1, 1, 1, 1]},
        groups,
        [gatewayPlace(false)],
      ),
    ],
  };
}

const FLOORS = 20;
/**
 * With the counts from 1 to 5 in turn, each floor has ten lamps of each channel count.
 */
const LAMPS_A_FLOOR = 50;

/** 1,000 lamps behind one gateway. */
export function bigSite(): Site {
  // The names serve as groups, as members of the area and as keys of the lamps, so that each floor
  // finds its address. The thousand lamps take the serials 0x6000 to 0x63e7, the gateway 0x63e8.
  const names = Array.from({length: FLOORS}, (_, index) => `Floor ${index + 1}`);
  const groups = groupsNamed(names);
  const counts = Array.from({length: LAMPS_A_FLOOR}, (_, index) => (index % 5) + 1);
  return {
    account: {email: 'tower@vorenta.example', password: 'lights'},
    groups,
    areas: [{name: 'Tower', groups: names}],
    networks: [
      network(
        {name: 'Tower', netKey: '9E2B5F7041D8C63A', appKey: 'SILVERSKYLINE025'},
        0x6000,
        Object.fromEntries(names.map((name) => [name, counts])),
        groups,
        [gatewayPlace()],
      ),
    ],
  };
}
