/*
 * Runs `endLogin` against a store with a login in it and a server that answers only when the test
 * tells it to, which shows what happens before the answer and what after.
 */
import {expect, test} from 'vitest';
import {bindActions} from '../cloud/actions';
import {scriptServer} from '../cloud/scriptedServer';
import {config} from '../configs/config';
import {putInUse} from '../configs/inUse';
import {configureStore} from '../store/configureStore';
import {endLogin} from './endLogin';

test('a logout ends the login on the phone at once, and on the server with the token that it had', async () => {
  putInUse({domain: 'https://server.example', token: 'T'});
  const server = scriptServer();
  const store = configureStore({setItem: async () => undefined} as never);
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {user: {secret: {token: 'T'}}}});
  await endLogin(bindActions(store.dispatch));
  expect(store.getState().user.secret).toBeNull();
  expect(server.asked.map(({method, headers}) => [method, headers?.Authorization])).toEqual([['DELETE', 'bearer T']]);
  // Up to here the server was silent, so the empty secret above did not depend on it. The timeout
  // lets the answer be handled before the token is looked at.
  server.asked[0].answer({});
  await new Promise((done) => setTimeout(done));
  expect(config.token).toBe('');
  server.end();
});
