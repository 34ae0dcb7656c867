import {Provider} from 'react-redux';
import {expect, test, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {toasts} from '../../../platform/toasts';
import {configureStore} from '../../../store/configureStore';
import {sampleMesh, sampleNode} from '../../../store/device/sampleMesh';
import {LayoutComponent} from '.';

const page = await drawing();
test('a network with devices keeps its keys, whichever is open', async () => {
  const shown: unknown[] = [];
  const end = toasts.host({overlay: (toast) => toast && shown.push(toast.text1)});
  const [open, other] = [sampleMesh(1), sampleMesh(2, {b_virtual_screens: [sampleNode(5)]})];
  const store = configureStore();
  store.dispatch({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: {device: {ndata: [open, other], current: 0}, user: {secret: {token: 'T'}}},
  });
  await page.draw(
    <Provider store={store}>
      <LayoutComponent navigation={{goBack: vi.fn()}} route={{params: {id: 2, data: other}}} />
    </Provider>,
  );
  await page.press('Save');
  end();
  expect(shown).toEqual(['Please remove all the devices first']);
});
