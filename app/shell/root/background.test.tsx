import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {commonActions} from '../../store/commonActions';
import {configureStore} from '../../store/configureStore';
import {ErrorBoundary} from './ErrorScreen';
import {Utils} from './Utils';

const page = await drawing();

const Broken = () => {
  throw new Error('No such lamp');
};

it('shows the last of two notes that come at the same moment', async () => {
  const store = configureStore({getItem: async () => null, setItem: async () => {}} as never);
  await page.draw(
    <Provider store={store}>
      <Utils />
    </Provider>,
  );
  const now = vi.spyOn(Date, 'now').mockReturnValue(1000);
  for (const text of ['First', 'Second']) await act(async () => store.dispatch(commonActions.toast(text)));
  now.mockRestore();
  expect(page.text()).toBe('Second');
  await page.draw();
});

it('says what happened, and offers the way out, when a page cannot be drawn', async () => {
  const silent = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  await page.draw(
    <ErrorBoundary>
      <Broken />
    </ErrorBoundary>,
  );
  expect(page.text()).toContain('No such lamp');
  expect(page.find('EXIT')).toBeDefined();
  silent.mockRestore();
});
