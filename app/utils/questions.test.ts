import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {type Question, Questions} from './questions';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const outcome = (promise: Promise<unknown>) => {
  const seen: unknown[] = [];
  promise.then(
    (value) => seen.push(value),
    (error: Error) => seen.push(error.message),
  );
  return seen;
};

const question = (more: Partial<Question<string>>): Question<string> => ({
  opcode: 1,
  timeoutMs: 100,
  timeoutText: 'too late',
  send: () => undefined,
  ...more,
});

test('an answer ends the oldest question of its opcode and sender, and only that', async () => {
  const questions = new Questions();
  const [first, second, other, anybody] = [
    question({from: 7}),
    question({from: 7}),
    question({from: 8}),
    question({opcode: 2}),
  ].map((each) => outcome(questions.ask(each)));
  questions.asker({opcode: 1, from: 7})?.answer('yes');
  questions.asker({opcode: 2, from: 9})?.fail(new Error('no'));
  expect(questions.asker({opcode: 1, from: 9})).toBeUndefined();
  await vi.advanceTimersByTimeAsync(99);
  expect([first, second, other, anybody]).toEqual([['yes'], [], [], ['no']]);
  await vi.advanceTimersByTimeAsync(1);
  expect([first, second, other]).toEqual([['yes'], ['too late'], ['too late']]);
  expect(questions.asker({opcode: 1, from: 7})).toBeUndefined();
});

test('an answer that comes while the question is sent finds it', async () => {
  const questions = new Questions();
  const seen = outcome(
    questions.ask(question({from: 7, send: () => questions.asker({opcode: 1, from: 7})?.answer('at once')})),
  );
  await vi.runAllTimersAsync();
  expect([seen, vi.getTimerCount()]).toEqual([['at once'], 0]);
});

test('a question ends when it cannot be sent, and with whoever asks', async () => {
  const questions = new Questions();
  const unsent = outcome(
    questions.ask(
      question({
        send: () => {
          throw new Error('no link');
        },
      }),
    ),
  );
  const open = outcome(questions.ask(question({timeoutMs: undefined})));
  await vi.advanceTimersByTimeAsync(100_000);
  expect([unsent, open]).toEqual([['no link'], []]);
  questions.end(new Error('stopped'));
  await vi.runAllTimersAsync();
  expect(open).toEqual(['stopped']);
});
