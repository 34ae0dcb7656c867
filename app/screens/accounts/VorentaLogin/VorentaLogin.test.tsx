/*
 * Checks what becomes of a login that the server never answered, once that server is heard of
 * again. The real page runs with a real store, while the clock and the server are played by the
 * test. The number of POST requests tells how often a login was sent.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {connectComponent} from '../../../cloud/actions';
import {scriptServer} from '../../../cloud/scriptedServer';
import {configureStore} from '../../../store/configureStore';
import * as page from '.';

const VorentaLogin = connectComponent(page);
const navigation = {navigate: () => undefined};
/**
 * Drawn once for the whole file; each case puts its own page in.
 */
const {draw, press, type} = await drawing();

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Moves the clock inside act, so that the drawing has caught up before the next step.
 */
const pass = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)));

// Each case names what the user does while the first login is still open, what happens after the
// wait, and how many logins must have been sent in the end.
it.each<[string, () => Promise<unknown>, () => Promise<unknown>, number]>([
  ['goes on by itself', () => pass(0), () => pass(0), 2],
  ['is given up by who types another password before it fails', () => type('Password', 'new'), () => pass(0), 1],
  ['goes on once where the user has been faster', () => pass(0), () => press('Login'), 2],
])('a login that got no answer %s', async (_, meanwhile, afterwards, times) => {
  const {asked, end} = scriptServer();
  const store = configureStore({getItem: async () => null, setItem: async () => {}} as never);
  await draw(
    <Provider store={store}>
      <VorentaLogin navigation={navigation} />
    </Provider>,
  );
  await type('Email address', 'ann@harbour.example');
  await type('Password', 'old');
  await press('Login');
  await pass(1000);
  await meanwhile();
  // Nothing is answered in this time, so the first login fails.
  await pass(10_000);
  await afterwards();
  await pass(1000);
  // Only the questions about the server's configuration get an answer. That shows the server is
  // back, while the old login stays unanswered.
  for (const {url, answer} of asked) if (url.includes('/sysCfg')) answer({data: {}});
  await pass(1000);
  expect(asked.filter(({method}) => method === 'POST')).toHaveLength(times);
  await draw();
  end();
});
