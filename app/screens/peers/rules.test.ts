/*
 * Checks three rules that need no page and no store: which number and name a new group gets on a
 * gateway's bus, what typed radio texts make of that bus, and how a list of relays keeps its blank
 * row. The cases call the rules with plain records and compare what comes back.
 */
import {expect, it, test} from 'vitest';
import {busNodeAddress, type GatewayBus, type PeerGateway} from '../../common/busNodes';
import type {MeshGroup} from '../../common/records';
import {withRadio} from './CrenviaBus/radioSettings';
import {busItems, newBusGroup} from './CrenviaGroups/newBusGroup';
import {changeRow, withBlankRow} from './IpfsRelaysManual/edit';

/**
 * The seven letters H at its end are what the bus addresses below name this gateway by.
 */
const peer = `${'E'.repeat(45)}HHHHHHH`;
const hall: PeerGateway = {peer, name: 'Hall', status: 1, buses: [0, 2].map((port) => ({port, length: 0}))};
const range = {GROUP_ADDRESS_MIN: 64, GROUP_ADDRESS_MAX: 66, GROUP_ADDRESS_MASK: 63};
const groupAt = (address: unknown, name = '') =>
  ({name, location_image: 'parlour', group_address: address}) as unknown as MeshGroup;

test('a group takes the lowest number that is free on its bus', () => {
  // Ports 0 and 2 give one item each; the one for port 0 is skipped.
  const [, bus] = busItems([hall]);
  expect(bus.name).toBe('2/Hall');
  const onBus = (...numbers: number[]) => numbers.map((number) => groupAt(busNodeAddress('HHHHHHH', 2, number)));
  // None of these takes number 64 on bus 2: the first has a plain number for its address, the
  // second names '0', and the third is on port 0.
  const others = [groupAt(64), groupAt(busNodeAddress('0', 0, 127)), groupAt(busNodeAddress('HHHHHHH', 0, 64))];
  expect(newBusGroup([...others, ...onBus(66)], bus, range)).toMatchObject({
    name: 'G0/2/Hall',
    location_image: 'corridor',
    group_address: busNodeAddress('HHHHHHH', 2, 64),
  });
  // With 64 and 66 taken, 65 is the lowest left, and 65 & 63 gives the 1 in the name.
  expect(newBusGroup(onBus(64, 66), bus, range)?.name).toBe('G1/2/Hall');
  expect(newBusGroup(onBus(64, 65, 66), bus, range)).toBeUndefined();
  // Number 64 is free here but its name is borne by a group elsewhere, so the name is made up
  // instead.
  expect(newBusGroup([groupAt(0, 'G0/2/Hall')], bus, range)?.name).toMatch(/^Group[0-9a-f]{4}$/);
});

const bus: GatewayBus = {port: 0, length: 0, type: 'lora', pan: 4096, chn: 20};
it.each([
  [{pan: '1000', chn: '20'}, bus],
  [
    {pan: '1fg', chn: '40'},
    {...bus, pan: 0x1f, chn: 40},
  ],
  [{pan: 'g1', chn: '20'}, 'Invalid panId'],
  [{pan: '-1', chn: '20'}, 'Invalid panId'],
  // one that is wrong keeps the other from being saved
  [{pan: '1f', chn: '41'}, 'Channel range[1~40]'],
  [{pan: '1000', chn: ''}, 'Channel range[1~40]'],
])('reads the radio settings %j', (texts, outcome) => {
  expect(withRadio(bus, texts)).toEqual(outcome);
});

test('there is always one blank row for a further relay', () => {
  let rows = withBlankRow([]);
  rows = changeRow(rows, 0, ' a ');
  rows = changeRow(rows, 1, 'b');
  expect(rows).toEqual(['a', 'b', '']);
  // A blank alone counts as empty, so no second blank row is added.
  expect(changeRow(rows, 2, ' ')).toEqual(rows);
  expect(changeRow(rows, 0, '')).toEqual(['b', '']);
});
