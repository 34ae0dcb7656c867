/*
 * Checks the two functions behind the power button without drawing it. Tables of selections go
 * through `powerOf` for the state shown and through `powerCommands` for the addresses switched,
 * and a last test compares a whole command field by field. All share three lamps, two groups and a
 * driver that has just a few constants.
 */
import {expect, it} from 'vitest';
import type {MeshModule} from '../../common/meshModule';
import type {MeshGroup, MeshNode} from '../../common/records';
import {buildWith} from '../../configs/testBuild';
import {powerCommands, powerOf} from './power';

/**
 * Lamp 1 has address 1 and MAC address M1, and so on; `seen` builds the online entry that matches
 * by the same number.
 */
const nodes = [1, 2, 3].map((a) => ({a, m: `M${a}`, t: 4})) as MeshNode[];
const seen = (a: number, isOn: boolean) => ({macAddress: `M${a}`, isOnline: true, isOn});
const group = {group_address: 0xd001} as MeshGroup;
const all = {group_address: 0xc001, is_all_group: true} as MeshGroup;
const driver = {NODE_STATUS_ON: 1, NODE_STATUS_OFF: 0, defaultAllGroupAddress: 0xffff} as MeshModule;

it.each([
  ['all of a group', {groupSelected: group, online: [seen(1, true), seen(2, true), seen(3, true)]}, 'on'],
  ['some of a group', {groupSelected: group, online: [seen(1, true), seen(2, false)]}, 'some'],
  ['a lamp that is on but out of reach', {groupSelected: group, online: [{...seen(1, true), isOnline: false}]}, 'off'],
  ['the selected lamp', {groupSelected: group, nodeSelected: nodes[0], online: [seen(1, true)]}, 'on'],
  ['nothing selected', {online: [seen(1, true)]}, 'off'],
])('shows %s', (_, selection, power) => {
  expect(powerOf({nodes, ...selection})).toBe(power);
});

/**
 * Lamp 2 has no entry at all, which is why the software group below reaches 1 and 3 only.
 */
const online = [seen(1, true), seen(3, false)];
it.each([
  ['the selected lamp alone', {nodeSelected: nodes[1]}, {}, false, [2]],
  ['a group at its address', {groupSelected: group}, {}, false, [0xd001]],
  ['everybody at the address of all', {groupSelected: all}, {}, true, [0xffff]],
  [
    'everybody where the driver lists addresses',
    {groupSelected: group},
    {useAddressesInsteadOfGroup: true},
    true,
    [0xffff],
  ],
  ['the lamps in reach one by one in software groups', {groupSelected: group}, {}, true, [1, 3]],
  ['a cascaded group at its address', {groupSelected: {...group, is_cascaded: true}}, {}, true, [0xd001]],
  ['nobody', {}, {}, false, []],
])('switches %s', (_, selection, abilities, isSoftware, addresses) => {
  // The build has to be set before the call, since `powerCommands` reads `config.swGroup` while it
  // runs.
  buildWith({swGroup: isSoftware});
  const commands = powerCommands({nodes, online, ...selection}, {...driver, ...abilities}, true, 'default');
  // Every case switches on, so each address is paired with 1, the driver's NODE_STATUS_ON.
  expect(commands.map(({meshAddress, value}) => [meshAddress, value])).toEqual(
    addresses.map((address) => [address, 1]),
  );
});

it('tells drivers without a list of nodes all about the one that is meant', () => {
  const lamp = {...nodes[1], k: 'key', n: 'Lamp', p: {t: 3}} as MeshNode;
  const commandFor = (isOn: boolean) =>
    powerCommands({nodes: [nodes[0], lamp], online, nodeSelected: lamp}, driver, isOn, 'default');
  const facts = {dhmKey: 'key', productCategory: 3, name: 'Lamp', macAddress: 'M2', type: 4, meshAddresses: [2]};
  // `toEqual` passes over keys that are undefined, so `parVer`, which this driver lacks, need not
  // be listed. `sceneSyncMeshAddress` belongs to switching on alone.
  expect(commandFor(true)).toEqual([{...facts, meshAddress: 2, value: 1, sceneSyncMeshAddress: 2}]);
  expect(commandFor(false)).toEqual([{...facts, meshAddress: 2, value: 0}]);
});
