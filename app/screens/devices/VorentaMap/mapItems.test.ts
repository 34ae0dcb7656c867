/*
 * Checks the changes to map records as plain functions, without a scene. Both tests open a stored
 * map that also holds a record the map cannot draw, then chain changes, each on the state that the
 * one before returned. They compare the chosen item, the remaining items and what would be saved.
 */
import {expect, test} from 'vitest';
import type {InnerCore} from '../../../common/locationMap';
import {defaultNodesLocationMap} from '../../../store/device/nodesLocationMap';
import {
  lengthen,
  type MapState,
  mapToSave,
  moveTo,
  newMesh3dNode,
  openMap,
  pick,
  removeMesh3d,
  rotate,
  targetOf,
} from './mapItems';

const foreign = {name: 'tree', geometry: {type: 'ConeGeometry'}} as InnerCore;
const stored = {...defaultNodesLocationMap, innerCores: [...defaultNodesLocationMap.innerCores, foreign]};
/**
 * The reducer also passes an element and an index. "rotate" ignores them, but "lengthen" would
 * take the element as its step, hence the arrow function around it below.
 */
const repeat = (state: MapState, times: number, change: (state: MapState) => MapState) =>
  Array.from({length: times}).reduce<MapState>(change, state);

test('a girder is turned and sized within bounds, and what the map cannot show stays as it was', () => {
  const opened = openMap(stored);
  const [girder] = opened.items;
  const chosen = pick(opened, girder.key);
  expect(targetOf(repeat(chosen, 4, rotate))?.rotation.y).toBe(0);
  // From a scale of 1, twelve steps of 0.1 down would end at −0.2; the lower bound holds it at
  // 0.1.
  expect(targetOf(repeat(chosen, 12, (state) => lengthen(state, -1)))?.scale.z).toBe(0.1);
  const moved = moveTo(lengthen(chosen, 1), girder.key, {x: 2, y: 2, z: -3});
  const saved = mapToSave(stored, moved);
  expect(saved.innerCores[0]).toEqual({
    ...girder.core,
    position: {x: 2, y: 2, z: -3},
    scale: {x: 1, y: 1, z: 1.1},
  });
  expect(saved.innerCores.slice(1)).toEqual(stored.innerCores.slice(1));
});

test('a second press takes the mark away and leaves the item to the tools, which then remove nothing', () => {
  const state = newMesh3dNode(openMap(stored));
  // Three records were stored, and new items go to the end, so the new light is at index 3.
  const {key, core} = state.items[3];
  expect(core.position).toEqual({x: 0, y: 2, z: 0});
  const once = pick(state, key);
  const twice = pick(once, key);
  expect([once.marked, twice.marked, targetOf(twice)]).toEqual([key, undefined, core]);
  expect(removeMesh3d(once).items).toEqual(state.items.slice(0, 3));
  expect(removeMesh3d(twice)).toEqual({items: state.items});
  expect(targetOf(pick(once, undefined))).toBeUndefined();
});
