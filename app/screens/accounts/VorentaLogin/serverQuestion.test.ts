/*
 * Drives the server question against a scripted server and a real store, with the clock moved by
 * hand. One test follows a phone without a network that changes servers and then gets a network;
 * the other counts the requests that go to a silent server.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {bindActions} from '../../../cloud/actions';
import {scriptServer} from '../../../cloud/scriptedServer';
import {configureStore} from '../../../store/configureStore';
import {createServerQuestion} from './serverQuestion';

// The wait between two questions is 5000 ms, so fake timers must be in place before a question is
// created.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('asks until the phone has a network, and no server that was left for another one', async () => {
  let hasNetwork = false;
  const server = scriptServer(() => {
    if (!hasNetwork) throw new Error('gone');
    return {data: {sysName: 'Cloud', allowUserRegister: true}};
  });
  const store = configureStore({setItem: async () => {}} as never);
  // The callback names told before its declaration; that works because it first runs after an ask,
  // further down.
  const question = createServerQuestion(bindActions(store.dispatch), (isSilent) => told.push(isSilent));
  const told: boolean[] = [];
  question.ask('https://one.example');
  await vi.advanceTimersByTimeAsync(1000);
  question.ask('https://two.example');
  await vi.advanceTimersByTimeAsync(7000);
  expect(store.getState().user.allowUserRegister).toBe(false);
  hasNetwork = true;
  // The second server is asked at 1000 ms and again at about 6000 and 11000. The clock stands at
  // 8000 here, so the retry at 11000 is the first one to find a network.
  await vi.advanceTimersByTimeAsync(7000);
  expect(store.getState().user.allowUserRegister).toBe(true);
  // The retry for the first server would be due at 5000 ms, but the ask at 1000 clears its timer.
  expect(server.asked.filter(({url}) => url.includes('one.example'))).toHaveLength(1);
  const {length} = server.asked;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(server.asked).toHaveLength(length);
  // Each failure reports true and the answer reports false once, as the last entry.
  expect([told.slice(0, -1).every(Boolean), told.at(-1)]).toEqual([true, false]);
  server.end();
});

it('asks a silent server no more often when the page asks again while a question is under way', async () => {
  const server = scriptServer();
  const store = configureStore({setItem: async () => {}} as never);
  const question = createServerQuestion(bindActions(store.dispatch), () => undefined);
  question.ask('https://one.example');
  for (let tries = 0; tries < 3; tries++) {
    await vi.advanceTimersByTimeAsync(4000);
    question.askAgain('https://one.example');
  }
  const {length} = server.asked;
  await vi.advanceTimersByTimeAsync(60_000);
  // Only the latest question may go on retrying; if the replaced ones did so too, more than five
  // requests would come in this minute.
  expect(server.asked).toHaveLength(length + 5);
  question.end();
  server.end();
});
