/*
 * Checks the order in which commands go out when two pages with wishes of their own share one
 * queue. Sending merely notes name and level in `sent` and leaves a promise open until the test
 * calls `answer`, so a test can hold a command under way, press again and see what had to wait.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {createQueue} from './queue';
import {createWishes} from './wishes';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Two pages whose commands are answered when the test says so. */
function openPages() {
  const queue = createQueue();
  const [lamps, groups] = [createWishes<{level: number}>(queue), createWishes<{level: number}>(queue)];
  const sent: string[] = [];
  const answers: (() => void)[] = [];
  const errand = (name: string, concerns: string[], isAtOnce: boolean) => ({
    isAtOnce,
    concerns: new Set(concerns),
    send: ({level}: {level?: number}) => {
      sent.push(`${name} ${level}`);
      return new Promise<true>((answer) => answers.push(() => answer(true)));
    },
  });
  const pass = (ms = 1) => vi.advanceTimersByTimeAsync(ms);
  return {
    sent,
    pass,
    // Answers the oldest open command; the pause afterwards lets the queue send what waited for
    // it.
    async answer() {
      answers.shift()?.();
      await pass();
    },
    async press(name: 'A' | 'B' | 'hall', level: number, isAtOnce = true) {
      if (name === 'hall') groups.ask(name, {level}, errand(name, ['A', 'B'], isAtOnce));
      else lamps.ask(name, {level}, errand(name, [name], isAtOnce));
      await pass();
    },
  };
}

it('the last press on a lamp is the last command to it, whatever page it is from', async () => {
  const {press, answer, sent} = openPages();
  await press('hall', 10);
  await press('A', 20);
  await press('hall', 30);
  await press('B', 40);
  expect(sent).toEqual(['hall 10']);
  await answer();
  // B 40 shares no lamp with A 20, yet it waits: hall 30 was pressed earlier and concerns B too.
  // The next two answers let out hall 30, then B 40.
  expect(sent).toEqual(['hall 10', 'A 20']);
  await answer();
  await answer();
  expect(sent).toEqual(['hall 10', 'A 20', 'hall 30', 'B 40']);
});

it('lamps that have nothing to do with each other wait for nobody', async () => {
  const {press, sent} = openPages();
  await press('A', 10);
  await press('B', 20);
  expect(sent).toEqual(['A 10', 'B 20']);
});

it('what still gathers presses goes out before a newer press on the same lamps', async () => {
  const {press, answer, sent} = openPages();
  await press('hall', 10, false);
  await answer();
  await press('hall', 11, false);
  // 11 is still held back here. This press sends it out first, and A 20 waits for its answer.
  await press('A', 20);
  expect(sent).toEqual(['hall 10', 'hall 11']);
  await answer();
  expect(sent.at(-1)).toBe('A 20');
});

it('a press for what is on its way already keeps nobody waiting', async () => {
  const {press, answer, sent} = openPages();
  await press('hall', 10);
  await press('hall', 10);
  await press('A', 20);
  // One answer is enough for A 20, because the second hall 10 was never queued.
  await answer();
  expect(sent).toEqual(['hall 10', 'A 20']);
});
