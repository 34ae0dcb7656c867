/*
 * Gives mergeMeshes one mesh per side, as base, mine and theirs, and checks what the merge settles
 * after mixing the edits. Small builders make lamps, groups and meshes on one bus, so each case
 * states only what differs between the devices. The cases run from groups that clash over a number
 * to lamps that leave gaps.
 */
import {expect, test} from 'vitest';
import {busNodeAddress, type PeerGateway} from '../../common/busNodes';
import type {MeshConfig, MeshGroup} from '../../common/records';
import {mergeMeshes} from './mergeMeshes';
import {partsOf, sampleGroup, sampleMesh, sampleNode} from './sampleMesh';

const addressOf = (place: number) => busNodeAddress('HALL123', 1, place) as unknown as number;
const lamp = (place: number, g: number[] = []) =>
  sampleNode(place, {a: addressOf(place), m: String(addressOf(place)), g: g.map(addressOf)});
/**
 * The peer ends in the short form that addressOf uses; by it the merge finds this gateway, the
 * range of group numbers for its bus type, and the lamps to count.
 */
const hall: PeerGateway = {
  peer: `${'Q'.repeat(45)}HALL123`,
  name: 'Hall',
  status: 1,
  buses: [{port: 1, length: 2, type: 'dali'}],
};
const meshWith = (lamps: MeshConfig['b_virtual_screens'], ...groups: MeshGroup[]) => {
  const mesh = sampleMesh(1, {gateways: [hall] as unknown as MeshConfig['gateways'], b_virtual_screens: lamps});
  return {...mesh, b_screen_groups: [...mesh.b_screen_groups, ...groups]};
};
/**
 * A lamp follows a renumbering only if the group lists it here and its own `g` holds the old
 * number, so those tests set both.
 */
const groupOf = (name: string, number: number, place: number, mark?: string) => ({
  ...sampleGroup(name, {group_address: addressOf(number), ...(mark && {mark})}),
  b_program_lists: [{name: 'Scene0', b_program_parts: partsOf(addressOf(place))}],
});
const base = meshWith([lamp(0), lamp(1)]);

test.each([
  ['', 'one', 'other'],
  [' of an earlier version of the app', undefined, undefined],
])('of two groups%s that got one number the later one gets another, and so do its lamps', (_, one, other) => {
  const mine = meshWith([lamp(0, [64]), lamp(1)], groupOf('G0/1/Hall', 64, 0, one));
  const theirs = meshWith([lamp(0), lamp(1, [64])], groupOf('Bar', 64, 1, other));
  const [merged] = mergeMeshes([base], [mine], [theirs]);
  const groups = merged.b_screen_groups.slice(1).map(({name, group_address}) => [name, group_address]);
  // Bar keeps 64. The other moves up by one, so its name goes from G0 to G1 and lamp 0 swaps 64
  // for 65.
  expect(groups).toEqual([
    ['Bar', addressOf(64)],
    ['G1/1/Hall', addressOf(65)],
  ]);
  expect(merged.b_virtual_screens.map(({g}) => g)).toEqual([[addressOf(65)], [addressOf(64)]]);
});

test('a bus takes as many groups as it has numbers, and its lamps leave the one too many', () => {
  // These take 64 to 78, which leaves 79 as the last number, and both sides give it away.
  const groups = Array.from({length: 15}, (_, number) => groupOf(`G${number}/1/Hall`, 64 + number, 0, `old${number}`));
  const mine = meshWith([lamp(0), lamp(1, [79])], ...groups, groupOf('Mine', 79, 1, 'mine'));
  const theirs = meshWith([lamp(0, [79]), lamp(1)], ...groups, groupOf('Theirs', 79, 0, 'theirs'));
  const [merged] = mergeMeshes([meshWith([lamp(0), lamp(1)], ...groups)], [mine], [theirs]);
  expect(merged.b_screen_groups.slice(1).map(({name}) => name)).toEqual([...groups.map(({name}) => name), 'Theirs']);
  expect(merged.b_virtual_screens.map(({g}) => g)).toEqual([[addressOf(79)], []]);
});

test('what follows from the lamps fits those of both', () => {
  const group = groupOf('Bar', 64, 1, 'bar');
  const before = meshWith([lamp(0), lamp(1)], group);
  // Without a change on this side too, mergeMesh would return theirs as it is and settle nothing.
  const mine = meshWith([lamp(0), lamp(1)], {...group, location_image: 'bar'});
  const theirs = meshWith([lamp(0)], {...group, name: 'Attic'});
  const [merged] = mergeMeshes([before], [mine], [theirs]);
  expect(merged.b_virtual_screens.map(({a}) => a)).toEqual([addressOf(0)]);
  expect(merged.gateways).toEqual([{...hall, buses: [{port: 1, length: 1, type: 'dali'}]}]);
  expect(merged.b_screen_groups[1]).toMatchObject({name: 'Attic', b_program_lists: [{b_program_parts: []}]});
});

// Beside a new lamp 3, lamps 1 and 2 return when the other side ends at 0; when it ends at 2, lamp
// 1 stays away.
test.each([
  {does: 'more and fewer lamps have been set at once has no gap', theirs: [0], shown: [0, 1, 2, 3]},
  {does: 'one has left while others came stays without it', theirs: [0, 2], shown: [0, 2, 3]},
])('a bus on which $does', ({theirs, shown}) => {
  const lamps = (places: number[]) => [meshWith(places.map((place) => lamp(place)))];
  // Either device may do the merge, so swapping the sides must give the same lamps.
  for (const sides of [
    [[0, 1, 2, 3], theirs],
    [theirs, [0, 1, 2, 3]],
  ]) {
    const [merged] = mergeMeshes(lamps([0, 1, 2]), lamps(sides[0]), lamps(sides[1]));
    expect(merged.b_virtual_screens.map(({a}) => a)).toEqual(shown.map(addressOf));
  }
});
