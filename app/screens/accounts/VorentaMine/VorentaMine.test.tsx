/*
 * Draws the connected page with a cloud login and checks that the firmware entry stays hidden
 * until the question for networks is answered. An answer with status 500 opens it just as one with
 * 200 does.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, it} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {connectComponent} from '../../../cloud/actions';
import {scriptServer} from '../../../cloud/scriptedServer';
import {configureStore} from '../../../store/configureStore';
import * as page from '.';

const VorentaMine = connectComponent(page);
const navigation = {navigate: () => undefined};

it.each([200, 500])(
  'offers maintenance when the server has answered the question for networks with %i',
  async (status) => {
    const store = configureStore({getItem: async () => null, setItem: async () => {}} as never);
    // The token makes this a cloud login; without one the entry would be there from the start.
    store.dispatch({type: 'SAVE_LOGIN', payload: {secret: {token: 't'}}});
    const {asked, end} = scriptServer();
    const {draw, find} = await drawing();
    await draw(
      <Provider store={store}>
        <VorentaMine navigation={navigation} />
      </Provider>,
    );
    expect(find('Update firmware')).toBeUndefined();
    await act(async () => asked[0]?.answer({ndata: []}, status));
    // The answer passes through the store asynchronously, so the entry is polled for instead of
    // expected at once.
    await expect.poll(() => find('Update firmware')).toBeDefined();
    await draw();
    end();
  },
);
