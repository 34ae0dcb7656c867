/*
 * Checks how a scene is added to a group, deleted from it and given another number or name, on
 * plain records without a store or a mesh. `group` builds the records and `scenesOf` turns the
 * changes that come back into one line per group. The expectations therefore show which groups
 * change, in what order, and which scenes they end up with.
 */
import {expect, test} from 'vitest';
import type {MeshModule} from '../../../common/meshModule';
import type {MeshGroup} from '../../../common/records';
import {driverConstants} from '../../../mesh/driverConstants';
import {nameRefusal} from '../shared/programEdits';
import {additions, deletions, numbersFor, withNumber} from './sceneEdits';

const driver = driverConstants as unknown as MeshModule;

/** `scenes`: their numbers; each is called after its number unless told otherwise */
const group = (name: string, members: number[], scenes: number[], names: Record<number, string> = {}): MeshGroup =>
  ({
    name,
    is_all_group: name === 'All',
    b_program_lists: scenes.map((m) => ({
      name: names[m] ?? `Scene${m}`,
      b_program_parts: members.map((a) => ({a, o: 0, h: 9, s: 9, b: 9, t: 9, m, lt: a})),
    })),
  }) as unknown as MeshGroup;

const scenesOf = (changes: {name: string; b_program_lists: MeshGroup['b_program_lists']}[] | undefined) =>
  changes?.map(({name, b_program_lists}) => `${name}: ${b_program_lists.map((each) => each.name).join(' ')}`);

test('a new scene takes the lowest free number, in all groups where everybody gets it', () => {
  const all = group('All', [1, 2, 3], [0, 1, 3]);
  const others = [group('Hall', [1], [0, 1]), group('Tent', [2], [0, 2], {2: 'Party'}), group('Empty', [], [0])];
  const changes = additions(all, [all, ...others], driver);
  // Number 2 is the lowest that All lacks. Tent has it already, under the name Party, and Empty
  // has no members, so neither is among the changes.
  expect(scenesOf(changes)).toEqual(['All: Scene0 Scene1 Scene3 Scene2', 'Hall: Scene0 Scene1 Scene2']);
  const [first] = changes?.[0].b_program_lists.at(-1)?.b_program_parts ?? [];
  expect(first).toEqual({a: 1, o: 1, h: 0, s: 100, b: 100, t: 100, m: 2, lt: 1});
  expect(scenesOf(additions(others[0], [all, ...others], driver))).toEqual(['Hall: Scene0 Scene1 Scene2']);

  // The usual name for number 2 is held by the scene with number 1, so four hex digits take the
  // place of the 2.
  const renamed = group('Hall', [1], [0, 1], {1: 'Scene2'});
  expect(scenesOf(additions(renamed, [], driver))).toEqual([
    expect.stringMatching(/^Hall: Scene0 Scene2 Scene[0-9a-f]{4}$/),
  ]);
  // Numbers 0 to 15 are all used, which gives undefined and not an empty list.
  const numbers = Array.from({length: 16}, (_, m) => m);
  expect(additions(group('Full', [1], numbers), [], driver)).toBeUndefined();
});

test('a scene ends in all groups where everybody loses it, but a group keeps its last one', () => {
  const all = group('All', [1, 2], [0, 2]);
  const others = [group('Hall', [1], [0, 2], {2: 'Party'}), group('Tent', [2], [2])];
  const groups = [all, ...others];
  // Party goes from Hall because it is found by its number 2. Tent has no other scene, so it keeps
  // that one and is not listed.
  expect(scenesOf(deletions(all, groups, all.b_program_lists[1]))).toEqual(['All: Scene0', 'Hall: Scene0']);
  expect(scenesOf(deletions(others[0], groups, others[0].b_program_lists[1]))).toEqual(['Hall: Scene0']);
  expect(deletions(others[1], groups, others[1].b_program_lists[0])).toEqual([]);
});

test('a scene can have its own number and those that are free, and no name of another', () => {
  const {b_program_lists: scenes} = group('Hall', [1, 2], [0, 1, 3]);
  // Its own number 1 comes first, although it is in use; 0 and 3 belong to the other scenes.
  expect(numbersFor(scenes[1], scenes).slice(0, 4)).toEqual([1, 2, 4, 5]);
  expect(withNumber(scenes, scenes[1], 7).map(({b_program_parts: parts}) => parts.map(({m}) => m))).toEqual([
    [0, 0],
    [7, 7],
    [3, 3],
  ]);
  // The last argument is the scene's present name, which it may keep.
  expect(['', 'Scene0', 'Scene1', 'Tea'].map((name) => nameRefusal(scenes, name, 'Scene1'))).toEqual([
    'SceneNameNotEmpty',
    'SceneNameExisted',
    undefined,
    undefined,
  ]);
});
