/*
 * Runs and pages claim the radio here against recorders: `state` shows what is held, and `idled`
 * counts how often the driver was told to disconnect. Holds are counted per `actions` object, so
 * each `setUp` starts from zero. Fake timers let the settling time pass at once.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {provide} from '../platform/backing';
import {holdRadio, takeRadio} from './holdRadio';

const setUp = () => {
  const state = {radio: false, uploads: true, awake: [] as string[], idled: 0};
  provide({
    keepAwake: {
      activate: (tag) => void state.awake.push(tag),
      deactivate: (tag) => void state.awake.splice(state.awake.indexOf(tag), 1),
    },
  });
  const actions = {
    setMeshConfigStatus: (isHeld: boolean) => void Object.assign(state, {radio: isHeld}),
    setAllowSaveCFG: (isAllowed: boolean) => void Object.assign(state, {uploads: isAllowed}),
  };
  const driver = {idleMode: () => void state.idled++};
  return {state, request: {actions, driver, keepAwakeTag: 'config', holdsUploads: true}};
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const free = {radio: false, uploads: true, awake: []};

test('a run holds everything to its end, and gives it back when it fails', async () => {
  const {state, request} = setUp();
  const run = holdRadio(request, async () => {
    await Promise.resolve();
    expect(state).toEqual({radio: true, uploads: false, awake: ['config'], idled: 1});
    throw new Error('no lamp');
  });
  await expect(run).rejects.toThrow('no lamp');
  expect(state).toMatchObject(free);
});

test('a page keeps the radio when a run on it ends, and leaves the driver alone once it is closed', async () => {
  const {state, request} = setUp();
  const page = takeRadio({...request, settleMs: 5000});
  // It shares `actions` with the page, so the radio count goes 1, 2, 1 and the end of the run
  // switches nothing.
  await holdRadio({actions: request.actions}, async () => undefined);
  expect(state).toMatchObject({radio: true, idled: 0});
  page.giveBack();
  // Counted twice, this would leave −1, and the next hold would reach 0 and claim nothing.
  page.giveBack();
  // The 5000 ms timer still fires, but finds the page closed: `idled` stays 0.
  await vi.runAllTimersAsync();
  expect(state).toEqual({...free, idled: 0});
});
