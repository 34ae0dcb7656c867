// Presses over the server, on one phone or two of the same account.

import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {pressAtRandom} from './testBursts';
import {openPhones, type Phone, pass, type Weather} from './testPhones';

beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

/**
 * `there` is the way of a request to the server, `back` that of its answer. Without `back` the
 * lamp obeys but no answer comes; without both the request itself is lost.
 */
const fast: Weather = {request: () => ({there: 25, back: 25}), report: () => [20]};
const SERVER_GIVES_UP = 12_000;

test.each([
  ['a server that answers after 1 s', {answerMs: 1000}],
  ['a slow server, some of whose answers are lost', {answerMs: 3000, lostAnswers: 0.1}],
  ['reports that are late or come twice', {answerMs: 1000, lateMs: 4000, doubled: 0.2}],
])('two phones show how the lamps shine in the end, with %s', async (_, conditions) => {
  // What is wrong 10 s after a burst is not checked: commands may still be under way then.
  expect(await pressAtRandom(conditions, 15)).toMatchObject({after30s: 0, afterReading: 0});
});

test('a lamp that is switched off right before its group is dimmed shows that it shines', async () => {
  const {phones, shines, end} = await openPhones(1, fast);
  const [{lights, groups, lamp, group, rowOf}] = phones;
  groups.switchTo(group('Entrance'), true);
  await pass(5000);
  lights.switchTo(lamp('Entrance 1'), false);
  await pass(500);
  // The switching off was answered after 50 ms, so the row is off on record by now. Dimming the
  // group has to turn both the lamp and its row on again, at 38.
  groups.dim(group('Entrance'), 38);
  await pass(5000);
  expect([shines('Entrance 1'), rowOf('Entrance 1').state]).toMatchObject([[38], {isOn: true, level: 38}]);
  end();
});

test.each([
  ['once a report shows its new level', 62, ({lights, lamp}: Phone) => lights.dim(lamp('Entrance 1'), 37)],
  ['after the answer, as it was switched', 100, ({lights, lamp}: Phone) => lights.switchTo(lamp('Entrance 1'), true)],
])('over a slow server the group of a lamp is told %s', async (_, soon, press) => {
  // A copy, since `request` is replaced below and `fast` serves the other tests too.
  const weather = {...fast};
  const {phones, shines, end} = await openPhones(1, weather);
  const [phone] = phones;
  const {lights, groups, lamp, group} = phone;
  groups.switchTo(group('Entrance'), true);
  await pass(5000);
  // The lamp to be dimmed must be on before, the one to be switched on must be off.
  lights.switchTo(lamp('Entrance 1'), soon === 62);
  await pass(5000);
  weather.request = () => ({there: 25, back: 5000});
  press(phone);
  await pass(100);
  groups.dim(group('Entrance'), 62);
  await pass(2000);
  // 2.1 s after the press its answer is still out, due at about 5 s. The report of level 37 has
  // already let the group's 62 through; a report of mere switching does not count, so that lamp
  // still shines at 100. At 7.1 s both have 62.
  expect(shines('Entrance 1')).toEqual([soon]);
  await pass(5000);
  expect(shines('Entrance 1')).toEqual([62]);
  end();
});

test('a lamp that has obeyed without an answer of the server is no failure, and one that has not says so', async () => {
  const weather = {...fast};
  const {phones, end} = await openPhones(1, weather);
  const [{lights, lamp, rowOf, told}] = phones;
  weather.request = () => ({there: 25});
  lights.switchTo(lamp('Entrance 1'), true);
  await pass(5000);
  weather.request = fast.request;
  // The request runs out of time, but the record shows the lamp on by then, so neither the row nor
  // a message may speak of failure.
  await pass(SERVER_GIVES_UP);
  expect([rowOf('Entrance 1'), told]).toMatchObject([{state: {isOn: true}, failure: undefined}, []]);

  weather.request = () => ({});
  lights.switchTo(lamp('Entrance 1'), false);
  // Twice the time, so that a reading made after the lost request can go unanswered as well.
  await pass(2 * SERVER_GIVES_UP);
  expect(rowOf('Entrance 1')).toMatchObject({state: {isOn: true}, failure: expect.stringContaining('Network link')});
  expect(told).toHaveLength(1);
  end();
});

test('what a lost gateway has refused is forgotten when it is back', async () => {
  const {phones, cloud, end} = await openPhones(1, fast);
  const [{lights, lamp, rowOf}] = phones;
  const {networkId} = cloud.state.nodes.find(({name}) => name === 'Entrance 1') ?? {networkId: 0};
  cloud.power(networkId, false);
  lights.switchTo(lamp('Entrance 1'), true);
  await pass(3000);
  expect(rowOf('Entrance 1').failure).toBe('The gateway of this light is offline.');
  cloud.power(networkId, true);
  // Nothing is pressed here: the return of the gateway alone has to clear the row.
  await pass(5000);
  expect(rowOf('Entrance 1').failure).toBeUndefined();
  end();
});

test.each([
  ['up', 20, 90],
  ['down', 90, 20],
])('a lamp that somebody else has just switched on can be dimmed %s', async (_, before, level) => {
  const {phones, shines, end} = await openPhones(2, fast);
  const [mine, other] = phones;
  other.lights.dim(other.lamp('Entrance 1'), before);
  await pass(5000);
  other.lights.switchTo(other.lamp('Entrance 1'), true);
  await pass(60);
  // This phone still takes the lamp to be off when it dims it. Its level must hold all the same,
  // whether above or below the one that the other phone set.
  expect(mine.rowOf('Entrance 1').state.isOn).toBe(false);
  mine.lights.dim(mine.lamp('Entrance 1'), level);
  await pass(5000);
  expect(shines('Entrance 1')).toEqual([level]);
  end();
});

test.each(['Entrance 1', 'Office 1'])(
  '%s shows the level that it was told, whichever network is open',
  async (name) => {
    const {phones, shines, end} = await openPhones(1, {...fast, request: () => ({there: 25, back: 1000})});
    const [{lights, lamp, rowOf}] = phones;
    lights.dim(lamp(name), 20);
    await pass(5000);
    // A second level tells a row that follows from one that is stuck at 20.
    lights.dim(lamp(name), 40);
    await pass(5000);
    expect([shines(name), rowOf(name).state]).toMatchObject([[40], {isOn: true, level: 40}]);
    end();
  },
);
