/*
 * Runs the login page against a scripted server whose requests all fail, and looks whether new
 * ones follow by themselves. The two cases differ only in the password typed while the first
 * request is still open.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {connectComponent} from '../../../cloud/actions';
import {scriptServer} from '../../../cloud/scriptedServer';
import {configureStore} from '../../../store/configureStore';
import * as page from '.';

const Login = connectComponent(page);
const navigation = {navigate: () => undefined, goBack: () => undefined};
const {draw, press, type} = await drawing();

const pass = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)));

it.each([
  ['is tried again by itself', 'old', true],
  ['is given up by who has typed another password meanwhile', 'new', false],
])('a login whose file cannot be had %s', async (_, typed, isTried) => {
  vi.useFakeTimers();
  const {asked, end} = scriptServer();
  const store = configureStore({getItem: async () => null, setItem: async () => {}} as never);
  await draw(
    <Provider store={store}>
      <Login navigation={navigation} />
    </Provider>,
  );
  await type('Email address', 'ann@harbour.example');
  await type('Password', 'old');
  await press('LOGIN');
  await pass(1000);
  // Another password makes the page forget the form it sent, so the failure that follows must not
  // start the waiting.
  await type('Password', typed);
  // Each request is sent several times.
  for (let i = 0; i < asked.length; i++) {
    // A failure can bring the next attempt, which lengthens the list; the loop reads the length
    // anew and fails that one too.
    asked[i].fail();
    await pass(0);
  }
  const {length} = asked;
  await pass(6000);
  // Only requests made after the last failure count, and nobody has pressed the button again.
  expect(asked.length > length).toBe(isTried);
  await draw();
  end();
  vi.useRealTimers();
});
