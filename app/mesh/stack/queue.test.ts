/*
 * Checks under a fake clock when messages leave the queue, above all for turns that choose their
 * message only when they come up. `open` gives a fresh queue and a log of each text with its
 * milliseconds since the start.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {createQueue} from './queue';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open() {
  const queue = createQueue();
  const start = Date.now();
  const sent: [string, number][] = [];
  const say = (text: string) =>
    queue.add({send: () => void sent.push([text, Date.now() - start]), drop: () => undefined}, false);
  return {queue, sent, say};
}

test('who decides at its turn what to say has a turn like any other, and says what is newest then', async () => {
  const {queue, sent, say} = open();
  say('first');
  let wish = 'old';
  queue.inTurn(() => say(wish), true);
  say('last');
  wish = 'new';
  await vi.advanceTimersByTimeAsync(1000);
  expect(sent).toEqual([
    ['first', 0],
    ['new', 240],
    ['last', 480],
  ]);
});

test('a turn without a message costs nobody an interval, and one outlives the clearing of the queue', async () => {
  const {queue, sent, say} = open();
  say('first');
  queue.inTurn(() => undefined, true);
  const leave = queue.inTurn(() => say('never'), true);
  say('dropped');
  // Both turns queue themselves again here, as the same objects, so `leave` can still remove its
  // own; the plain message is gone.
  queue.clear();
  // The empty turn at 240 passes straight on, so this goes at 240, not 480.
  queue.inTurn(() => say('last'), false);
  leave();
  await vi.advanceTimersByTimeAsync(1000);
  expect(sent).toEqual([
    ['first', 0],
    ['last', 240],
  ]);
});
