import {expect, it} from 'vitest';
import {actionGroups, bindActions} from '.';

it('holds every creator of every group: none takes the name of another', () => {
  const names = actionGroups.flatMap((group) => Object.keys(group));
  expect(names.filter((name, place) => names.indexOf(name) !== place)).toEqual([]);
  expect(Object.keys(bindActions(() => undefined as never)).sort()).toEqual([...names].sort());
});
