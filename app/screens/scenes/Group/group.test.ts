/*
 * Checks the rules and the work behind the group page. The first two tests call pure functions:
 * what request a draft leads to, and where a member can move. The others run against simulated
 * strings and a store, where deleting and moving take time, so a test starts the work, lets time
 * pass and then compares the groups with what the strings hold.
 */
import {expect, test} from 'vitest';
import {busNodeAddress} from '../../../common/busNodes';
import type {MeshModule} from '../../../common/meshModule';
import type {MeshGroup} from '../../../common/records';
import {buildWith} from '../../../configs/testBuild';
import {pass, startStrings} from '../../../effects/testStrings';
import {restoreSelection} from '../shared/backedSelection';
import {draftOf, editOf, moveTargets, nodesToAdd} from './groupRules';
import {deleteGroup, moveNode} from './groupWork';

/**
 * Leaves sixteen numbers on a bus: 64 & 63 is 0 and 79 & 63 is 15.
 */
const wired = {GROUP_ADDRESS_MIN: 64, GROUP_ADDRESS_MAX: 79, GROUP_ADDRESS_MASK: 63} as MeshModule;
/**
 * Number 3 becomes 67 in the address, which the mask turns back into the 3 of a name such as G3.
 * The address is no number here, though the type says so, hence the cast.
 */
const onBus = (name: string, number: number, bus = 2) =>
  ({name, group_address: busNodeAddress('abcdefg', bus, 64 | number) as unknown as number}) as MeshGroup;

// A row holds what is changed in the draft, what the request must contain and, where there is one,
// the refusal. Without a request there is nothing to save.
test.each<[string, Partial<ReturnType<typeof draftOf>>, object | undefined, string?]>([
  ['nothing', {}, undefined],
  ['nothing but blanks', {name: 'G3/2/abcdefg '}, undefined],
  ['its name', {name: 'Hall'}, {newName: 'Hall'}],
  [
    'its name to that of another',
    {name: 'Kitchen', icon: 'room'},
    {newName: 'G3/2/abcdefg', location_image: 'room'},
    'GroupNameExisted',
  ],
  ['its name to none', {name: ''}, {newName: 'G3/2/abcdefg'}, 'GroupNameNotEmpty'],
  [
    'its number, and the name follows',
    {number: 5},
    {newName: 'G5/2/abcdefg', group_address: onBus('', 5).group_address},
  ],
  ['its number, but another bears the name', {number: 6}, {newName: 'G3/2/abcdefg'}, 'GroupNameExisted'],
  ['both', {number: 5, name: 'Hall'}, {newName: 'Hall', group_address: onBus('', 5).group_address}],
])('a group that changes %s', (_, change, request, refusal) => {
  const group = onBus('G3/2/abcdefg', 3);
  // The last group bears the name for 6 but has number 7. So number 6 is free while the name that
  // would follow it is taken.
  const groups = [group, onBus('Kitchen', 1), onBus('G6/2/abcdefg', 7)];
  // The draft starts as the group is, and the change is laid over it.
  const edit = editOf(group, {...draftOf(group, wired), ...change}, {groups, driver: wired});
  expect(edit.refusal).toBe(refusal);
  // A refused name doesn't stop the rest: with 'Kitchen' the new icon is still in the request,
  // next to the old name.
  if (request) expect(edit.request).toMatchObject({name: group.name, ...request});
  else expect(edit.request).toBeUndefined();
});

test('members of a bus move to groups of that bus alone', () => {
  const groups = [
    onBus('One', 1),
    onBus('Two', 2),
    onBus('Far', 1, 3),
    {name: 'Mesh', group_address: 0xc001} as MeshGroup,
  ];
  // One itself drops out, Far is on bus 3, and Mesh is on no bus.
  expect(moveTargets(groups[0], groups).map(({name}) => name)).toEqual(['Two']);
});

test('of two groups with like names only the one that is meant ends, and its strings hang alone again', async () => {
  const app = await startStrings();
  const balcony = app.group('Balcony');
  const trees = app.group('Trees');
  if (!balcony || !trees) throw new Error('A group is missing.');
  // Now one name begins with the other, so a search for the beginning alone would hit both.
  app.actions.saveMeshGroup({...trees, newName: 'Balcony 2'}, true);
  // Awaited only after time has passed, since the strings answer in that time.
  const deleted = deleteGroup({getState: app.store.getState, actions: app.actions}, balcony);
  await pass(10_000);
  expect(await deleted).toBe(true);
  expect(app.mesh().b_screen_groups.map(({name}) => name)).toEqual(['All', 'Balcony 2']);
  // Trees keeps its three members under the new name, though two of them were in the deleted group
  // as well.
  expect(app.group('Balcony 2')?.b_program_lists[0].b_program_parts).toHaveLength(3);
  expect([1, 2].map((address) => app.string(address).cascade)).toEqual([undefined, undefined]);
  // Each string has forgotten the address of Balcony and kept that of Trees.
  expect([1, 2].map((address) => app.node(address).g)).toEqual([[trees.group_address], [trees.group_address]]);
});

test('a member that cannot leave its group does not join another one', async () => {
  const app = await startStrings();
  buildWith({swGroup: false});
  // Out of reach, string 3 cannot be told to leave.
  app.building.change(3, {isInReach: false});
  const [trees, balcony] = [app.group('Trees'), app.group('Balcony')] as MeshGroup[];
  const membersOf = (name: string) => app.group(name)?.b_program_lists[0].b_program_parts.map(({a}) => a);
  const move = (address: number) => {
    void moveNode({getState: app.store.getState, actions: app.actions}, trees, app.node(address), balcony);
    return pass(60_000);
  };
  await move(3);
  // Joining comes after leaving, so a failure leaves the member where it was and not in both
  // groups.
  expect([membersOf('Trees'), membersOf('Balcony')]).toEqual([expect.arrayContaining([3]), [1, 2]]);
  // The same move goes through once the string can be reached.
  app.building.change(3, {isInReach: true});
  await move(3);
  expect([membersOf('Trees'), membersOf('Balcony')]).toEqual([
    [1, 2],
    [1, 2, 3],
  ]);
});

test('what was selected before is selected again as it is by now, and a group that is gone is not', async () => {
  const app = await startStrings();
  const {actions, store} = app;
  const [trees, balcony] = [app.group('Trees'), app.group('Balcony')] as MeshGroup[];
  // From here on the trees held by the test is outdated, as a selection put aside would be.
  actions.saveMeshGroup({...trees, location_image: 'kitchen'}, true);
  actions.selectMeshGroup(balcony);
  restoreSelection(store.getState(), actions, {groupSelectedBacked: trees});
  // The very object of the store is expected, so the new icon comes with it.
  expect(app.device().meshGroupSelected).toBe(app.group('Trees'));
  actions.delMeshGroup({name: 'Balcony'});
  // The group put aside no longer exists, and the group of all is selected in the end.
  restoreSelection(store.getState(), actions, {groupSelectedBacked: balcony});
  expect(app.device().meshGroupSelected?.name).toBe('All');
  // Balcony, the only group given, holds 1 and 2, which leaves 3 to be added.
  expect(nodesToAdd(trees, {groups: [balcony], nodesFetched: app.mesh().b_virtual_screens}).map(({a}) => a)).toEqual([
    3,
  ]);
});
