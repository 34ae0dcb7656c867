/*
 * Runs timings against simulated strings on a clock that the tests move by hand. `open` builds the
 * app at a fixed noon and hands out helpers that tell alarms through the app and read back what
 * the simulated devices keep. Telling takes seconds of that clock, so each test starts it, lets
 * time pass and then compares the devices, the messages shown and what `timingOf` makes of the
 * store.
 */
import {expect, test, vi} from 'vitest';
import {keepAlarms} from '../../../../simulator/building/alarms';
import {pass, startStrings} from '../../../effects/testStrings';
import {alarmRunOf, setAlarm} from './alarmRun';
import {forgotten, timingOf} from './timing';

const MINUTE_MS = 60_000;
const time = (hour: number, minute: number) => ({hour, minute});
const usual = {isOn: true, isRepeated: true, on: time(12, 5), off: time(12, 7)};

/** A winter noon with three strings; `set` tells the alarms to some of them. */
async function open() {
  // Five seconds past noon, so the usual alarms at 12:05 and 12:07 are still to come on the same
  // day.
  vi.setSystemTime(new Date(2027, 0, 15, 12, 0, 5));
  const app = await startStrings();
  keepAlarms(app.building);
  const getState = app.store.getState;
  // Without addresses all three strings are told; `changes` replace single fields of `usual`.
  const set = (changes: Partial<typeof usual> = {}, ...addresses: number[]) =>
    setAlarm({getState, actions: app.actions}, (addresses.length ? addresses : [1, 2, 3]).map(app.node), {
      ...usual,
      ...changes,
    });
  return {
    ...app,
    set,
    alarms: (address: number) => app.building.device(address).alarms,
    lit: () => [1, 2, 3].filter((address) => app.building.device(address).isOn),
    last: () => app.shown.at(-1),
    run: alarmRunOf(app.actions).get,
  };
}

test('strings switch on and off by themselves, but for one that was out of reach, which is named', async () => {
  const app = await open();
  // Their clocks are set soon after the phone has joined.
  await pass(30_000);
  app.building.change(3, {isInReach: false});
  app.actions.addMeshNodesOnline([{...app.online(3), meshAddress: 3, isOnline: false}]);
  // Not awaited yet: the clock has to move before the run can end, and its progress is looked at
  // on the way.
  const set = app.set();
  await pass(1500);
  expect(app.run()).toMatchObject({done: 1, total: 3});
  await pass(3000);
  await set;
  expect(app.run().id).toBeUndefined();
  expect(app.last()).toMatchObject({text1: 'Some offline devices timing set fail', text2: app.node(3).n});
  const lit = [];
  // The eight minutes begin before 12:01 and end after 12:08. The lamps are on for two minutes, so
  // a look every minute cannot miss them: two are lit at most, as the third was told nothing, and
  // none at the end.
  for (let minute = 1; minute <= 8; minute++) {
    await pass(MINUTE_MS);
    lit.push(app.lit().length);
  }
  expect([Math.max(...lit), lit.at(-1)]).toEqual([2, 0]);
  expect(timingOf([app.node(1)], app.device())).toEqual(usual);
  // Only node 3 lacks an alarm. Had all three lacked one, `forgotten` would give an empty list.
  expect(forgotten([1, 2, 3].map(app.node), app.device().meshAlarm)).toEqual([app.node(3)]);
});

test('an alarm for today alone is for its month too, and one that is off does nothing', async () => {
  const app = await open();
  void app.set({isRepeated: false}, 1);
  await pass(3000);
  expect(app.alarms(1)).toMatchObject([
    {action: 1, month: 1, day: 15, week: 0, hour: 12, minute: 5},
    {action: 0, month: 1, day: 15, week: 0, hour: 12, minute: 7},
  ]);
  void app.set({isOn: false}, 1);
  await pass(3000);
  expect(app.alarms(1).map(({action}) => action)).toEqual([15, 15]);
  // `alarmOf` finds no alarm that is on, so the time falls back to 8:30 and 12:05 is not shown
  // again.
  expect(timingOf([app.node(1)], app.device())).toMatchObject({isOn: false, on: time(8, 30)});
});

test('a newer choice takes the place of the one that is being told', async () => {
  const app = await open();
  void app.set();
  await pass(1500);
  // The first run is still under way here; it is neither awaited nor stopped by hand.
  void app.set({on: time(6, 0)});
  await pass(10_000);
  expect([1, 2, 3].map((address) => app.alarms(address)[0].hour)).toEqual([6, 6, 6]);
  expect(app.shown.filter(({text1}) => text1 === 'Timing set success')).toHaveLength(1);
});
