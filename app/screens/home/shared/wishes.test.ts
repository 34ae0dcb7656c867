/*
 * Drives `createWishes` from the press to the answer on fake timers, so that bursts, holds and
 * late answers fall at exact moments. Mostly a press goes in through `ask`, `sent` records what
 * left, `answer` settles the oldest open command, and `of` gives what controls would show. Sending
 * waits behind a timer unless `finish` flushes it, so a task has to pass before `sent` is looked
 * at. Each test makes its own wishes, and no state carries over.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {createWishes} from './wishes';

interface Wish {
  isOn?: boolean;
  level?: number;
}

const LAMP = 'AA:BB:CC:DD:EE:01';
const OTHER = 'AA:BB:CC:DD:EE:02';

const nextTask = () => vi.advanceTimersByTimeAsync(0);

/** A lamp behind a link that answers when the test says so. */
function lamp() {
  const sent: Partial<Wish>[] = [];
  const answers: ((result: true | string) => void)[] = [];
  const send = (changes: Partial<Wish>) => {
    sent.push(changes);
    return new Promise<true | string>((answer) => answers.push(answer));
  };
  return {
    sent,
    now: {send, isAtOnce: true},
    soon: {send},
    held: {send, isAtOnce: true, holdMs: 6000},
    async answer(result: true | string = true) {
      // The command goes out behind a zero timer, so there is nothing to answer before this task;
      // the one after the answer lets the wishes settle.
      await nextTask();
      answers.shift()?.(result);
      await nextTask();
    },
  };
}

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it('shows a wish before it is sent, as running until it is answered, and for as long as the record may be old', async () => {
  const wishes = createWishes<Wish>();
  const {held, answer, sent} = lamp();
  wishes.ask(LAMP, {isOn: true}, held);
  expect(wishes.of(LAMP)).toEqual({asked: {isOn: true}, running: {isOn: true}});
  expect(sent).toEqual([]);
  await nextTask();
  expect(sent).toEqual([{isOn: true}]);
  await answer();
  // With `holdMs` a success moves the value from wanted to held: it is still shown, but no longer
  // running.
  expect(wishes.of(LAMP)).toEqual({asked: {isOn: true}, running: {}});
  await vi.advanceTimersByTimeAsync(6000);
  expect(wishes.of(LAMP)).toBeUndefined();
});

it('lets no command that had to wait undo a newer one', async () => {
  const wishes = createWishes<Wish>();
  const told: Partial<Wish>[] = [];
  // The lamp is asked for its channels before its first command alone.
  const waits = [100, 0];
  const errand = {
    isAtOnce: true,
    overtakes: true,
    async send(changes: Partial<Wish>, _: Partial<Wish>, isNewest: () => boolean) {
      await new Promise((resolve) => setTimeout(resolve, waits.shift()));
      if (isNewest()) told.push(changes);
      return true as const;
    },
  };
  wishes.ask(LAMP, {level: 20}, errand);
  await nextTask();
  wishes.ask(LAMP, {isOn: true, level: 30}, errand);
  // The first command waits 100 ms and the second none, so level 30 is told first; when the first
  // wakes, `isNewest` is false and level 20 is dropped.
  await vi.advanceTimersByTimeAsync(200);
  expect(told).toEqual([{isOn: true, level: 30}]);
  expect(wishes.of(LAMP)).toBeUndefined();
});

it('sends one command at a time to a target, and after it the newest wish alone', async () => {
  const wishes = createWishes<Wish>();
  const {now, answer, sent} = lamp();
  for (const isOn of [true, false, true, false]) {
    wishes.ask(LAMP, {isOn}, now);
    await nextTask();
  }
  expect(sent).toEqual([{isOn: true}]);
  await answer();
  expect(sent).toEqual([{isOn: true}, {isOn: false}]);
  // `running` marks the field as unanswered and is not its value: the lamp is being switched off
  // here.
  expect(wishes.of(LAMP)).toMatchObject({asked: {isOn: false}, running: {isOn: true}});
  await answer();
  expect(sent).toHaveLength(2);
  expect(wishes.of(LAMP)).toBeUndefined();
});

it('sends the first change of a burst at once and gathers what follows, for each target by itself', async () => {
  const wishes = createWishes<Wish>();
  const [one, other] = [lamp(), lamp()];
  // Level 10 leaves at 0 ms. The presses at 300 and 600 ms are gathered and leave 500 ms after the
  // last one, at 1100, as level 30 alone.
  for (const level of [10, 20, 30]) {
    wishes.ask(LAMP, {level}, one.soon);
    wishes.ask(OTHER, {level: level + 1}, other.soon);
    await vi.advanceTimersByTimeAsync(300);
    if (level === 10) await Promise.all([one.answer(), other.answer()]);
  }
  expect(one.sent).toEqual([{level: 10}]);
  await vi.advanceTimersByTimeAsync(200);
  expect([one.sent, other.sent]).toEqual([
    [{level: 10}, {level: 30}],
    [{level: 11}, {level: 31}],
  ]);
});

it('lets the lamp follow whoever goes on pressing', async () => {
  const wishes = createWishes<Wish>();
  const sent: unknown[] = [];
  const send = async ({level}: Partial<Wish>) => {
    sent.push(level);
    return true as const;
  };
  // Presses 400 ms apart never leave the 500 ms of quiet, so only the limit of 1000 ms lets
  // commands out in between.
  for (let level = 1; level <= 12; level++) {
    wishes.ask(LAMP, {level}, {send});
    await vi.advanceTimersByTimeAsync(400);
  }
  await vi.advanceTimersByTimeAsync(200);
  expect([sent[0], sent.length >= 5, sent.at(-1)]).toEqual([1, true, 12]);
});

it('goes back to what was true before a failure, and says why', async () => {
  const wishes = createWishes<Wish>();
  const {held, soon, answer} = lamp();
  wishes.ask(LAMP, {level: 40}, held);
  await answer();
  wishes.ask(LAMP, {level: 90}, held);
  await answer('The gateway is offline.');
  // The record may still hold the level before 40.
  expect(wishes.of(LAMP)).toEqual({asked: {level: 40}, running: {}, failure: 'The gateway is offline.'});
  wishes.ask(LAMP, {level: 50}, soon);
  expect(wishes.of(LAMP)?.failure).toBeUndefined();
});

it('keeps a newer wish when an older one fails', async () => {
  const wishes = createWishes<Wish>();
  const {now, soon, answer, sent} = lamp();
  wishes.ask(LAMP, {level: 40}, now);
  await nextTask();
  wishes.ask(LAMP, {level: 60}, soon);
  await answer('Timeout');
  // The failure of 40 is not shown, because 60 is still wanted and will be sent.
  expect(wishes.of(LAMP)).toEqual({asked: {level: 60}, running: {level: true}, failure: undefined});
  await vi.advanceTimersByTimeAsync(500);
  expect(sent.at(-1)).toEqual({level: 60});
});

it('sends what waits before a dialog closes', async () => {
  const wishes = createWishes<Wish>();
  const {soon, answer, sent} = lamp();
  wishes.ask(LAMP, {level: 40}, soon);
  const finished = vi.fn();
  wishes.finish(LAMP).then(finished);
  // No timer has run yet: `finish` flushes both delays, so the command leaves within the call.
  expect(sent).toEqual([{level: 40}]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(finished).not.toHaveBeenCalled();
  await answer();
  expect(finished).toHaveBeenCalled();
  expect(sent).toHaveLength(1);
});
