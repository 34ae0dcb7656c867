/*
 * Holds the creators to two rules: no name occurs in two groups, and no action carries a field
 * that the slices do not know. The second is checked by the compiler, since an expected error that
 * does not occur is an error itself.
 */
import {expect, it} from 'vitest';
import type {Action} from '../../store/action';
import {rootReducer} from '../../store/rootReducer';
import type {Case} from '../../store/slice';
import {actionGroups, bindActions} from '.';
import {local, request} from './creators';

it('holds every creator of every group: none takes the name of another', () => {
  const names = actionGroups.flatMap((group) => Object.keys(group));
  // Keeps a name found again after its first place: of a, b, a the last one stays.
  expect(names.filter((name, place) => names.indexOf(name) !== place)).toEqual([]);
  expect(Object.keys(bindActions(() => undefined as never)).sort()).toEqual([...names].sort());
});

it('compiles no field that the action does not carry, as nobody would read it', () => {
  const before = rootReducer(undefined, {type: 'LOGOUT'});
  const actions: Action[] = [
    // @ts-expect-error: an action as such
    {type: 'SAVE_DNS', meta: {data: {domain: 'https://a.example', address: 'https://b.example'}}},
    // @ts-expect-error: what a creator is given
    local('SAVE_DNS')({domain: 'https://a.example', address: 'https://b.example'}),
    request(
      'DEL_GATEWAY',
      (_: object) => undefined,
      // @ts-expect-error: what a creator tells of its request
      () => ({data: {gatewaySN: undefined, serial: 'A'}}),
    )({}),
  ];
  // `toBe` compares references, so the reducers must hand back the very same state, not an equal
  // copy.
  for (const action of actions) expect(rootReducer(before, action)).toBe(before);
  // @ts-expect-error: what a case reads
  const rename: Case<{title: string}, 'PUT_MESH_NAME'> = (_, {data}) => ({title: data.title});
  expect(rename({title: 'A'}, {data: {cloudId: 1, name: 'B'}} as never).title).toBeUndefined();
});
