import {expect, test, vi} from 'vitest';
import {createQueue} from './queue';
import {createSpeech} from './speech';

const [GROUP, SET, STATUS] = [0xc002, 0xc111e4, 0xc211e4];

test('a group hears its command although a lamp answers an earlier one while that waits for its turn', async () => {
  vi.useFakeTimers();
  const queue = createQueue();
  const said: number[] = [];
  const speech = createSpeech({
    queue,
    after: (ms, run) => setTimeout(run, ms),
    isLinked: () => true,
    say: async (to) => void said.push(to),
  });
  queue.add({send: () => undefined, drop: () => undefined}, false);
  const answer = speech.ask({to: GROUP, opcode: SET, params: [1], answerOpcode: STATUS, isQueued: true, answers: 0});
  const hear = () => speech.hear({from: 2, to: 1, opcode: STATUS, params: [1], isConfiguration: false});
  hear();
  await vi.advanceTimersByTimeAsync(1000);
  expect(said).toContain(GROUP);
  hear();
  expect(await answer).toMatchObject({meshAddress: 2});
  vi.useRealTimers();
});
