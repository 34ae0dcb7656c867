/*
 * Adds a group in a started app, with and without a cloud id, and checks what is sent on and what
 * the phone keeps.
 */
import {expect, test} from 'vitest';
import {putInUse} from '../../../configs/inUse';
import {startStrings} from '../../../effects/testStrings';
import {addGroup} from './groupEdits';

test.each([
  ['of an account is for its other phones too', 7, ['Hedge']],
  ['of this phone alone stays here', undefined, []],
])('a group in a network %s', async (_, cloudId, told) => {
  const app = await startStrings({
    prepare(mesh, entries) {
      Object.assign(mesh, {cloudId});
      if (cloudId) entries.user = {secret: {token: 'T'}};
    },
  });
  putInUse({token: cloudId ? 'T' : ''});
  const made: string[] = [];
  const actions = {
    ...app.actions,
    // Notes the name and fails at once, so the last check also shows that the group stays on the
    // phone when sending it fails.
    createOneGroup({groupName, rejected}: Parameters<typeof app.actions.createOneGroup>[0]) {
      made.push(groupName);
      rejected?.(new Error('No answer'));
    },
  } as typeof app.actions;
  expect(addGroup({getState: app.store.getState, actions}, {name: 'Hedge', icon: 'kitchen'})).toBe(true);
  expect([made, app.mesh().b_screen_groups.at(-1)?.name]).toEqual([told, 'Hedge']);
});
