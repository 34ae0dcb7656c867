/*
 * Sends clock and alarm commands through the driver to simulated nodes and checks what the nodes
 * have stored as well as what is read back. Requests are started first and awaited after `pass`,
 * because under fake timers an answer cannot arrive until time is moved on.
 */
import {expect, test} from 'vitest';
import {pass, startPhone} from './testPhone';

test('a node takes over the time of the phone and tells its own', async () => {
  const {driver, building, sent} = await startPhone();
  building.device(1).clockAhead = 3_600_000;
  const readTime = async () => {
    const time = driver.getTime({meshAddress: 1, relayTimes: 1});
    await pass(500);
    return (await time).time - Math.trunc(Date.now() / 1000);
  };
  expect(await readTime()).toBe(3600);
  // The year is ignored: the difference of 0 read at the end shows that the clock of the phone was
  // taken.
  driver.setTime({meshAddress: 1, year: 1970});
  driver.sendCommand({opcode: 1, meshAddress: 2, valueArray: []});
  await pass(3800);
  // The command to node 2 waits behind the setting of the time: it is still held back after 3800
  // ms and out by 3900 ms.
  expect(sent).toEqual([]);
  await pass(100);
  expect(sent).toHaveLength(1);
  expect(await readTime()).toBe(0);
});

test.each([
  [
    'on week days',
    {type: 1, hour: 9, minute: 5, action: 1},
    [100, 0xfff, 0, 9, 5, 0, 0x7f, 1, 0],
    {status: 1, type: 1},
  ],
  [
    'on one day, whatever day is given',
    {type: 0, month: 4, day: 20, week: 3, hour: 22, minute: 0, action: 15},
    [100, 0x10, 6, 22, 0, 0, 0, 15, 0],
    {status: 0, type: 0},
  ],
])('an alarm %s reaches the node and is read back', async (_, fields, stored, reading) => {
  const {driver, building} = await startPhone();
  driver.setAlarm({meshAddress: 1, alarmId: 2, ...fields});
  const alarm = driver.getAlarm({meshAddress: 1, relayTimes: 1, alarmId: 2});
  await pass(1000);
  // In the second case month 4 becomes the mask 1 << 4 = 0x10, and day 20 gives way to 6, the day
  // on which the fake clock starts.
  const [{year, month, day, hour, minute, second, week, action, sceneId}] = building.device(1).alarms;
  expect([year, month, day, hour, minute, second, week, action, sceneId]).toEqual(stored);
  expect(await alarm).toMatchObject({alarmId: 2, ...reading});
});

test('an alarm that was never set, and a silent node, are failures', async () => {
  const {driver, building} = await startPhone();
  building.change(2, {isPowered: false});
  const ends = Promise.allSettled([
    driver.getAlarm({meshAddress: 1, relayTimes: 1, alarmId: 2}),
    driver.getAlarm({meshAddress: 2, relayTimes: 1, alarmId: 1}),
    driver.getTime({meshAddress: 2, relayTimes: 1}),
  ]);
  // Long enough for two time-outs of 3840 ms even one after the other, 7680 ms.
  await pass(10_000);
  expect((await ends).map((end) => end.status === 'rejected' && end.reason.message)).toEqual([
    '2 getAlarm data 0',
    'getAlarm 1@2 time out 3840ms',
    'getTime @2 time out 3840ms',
  ]);
});
