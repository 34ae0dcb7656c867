import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {commonActions} from '../../store/commonActions';
import {configureStore} from '../../store/configureStore';
import {provideScreens, RoutePage, type ScreenProps} from '../routeTable';
import {ToastHost} from '../toasts/ToastHost';
import {Text} from '../widgets';
import {ErrorBoundary} from './ErrorScreen';
import {Utils} from './Utils';

const page = await drawing();

let isBroken = true;
const Broken = () => {
  if (isBroken) throw new Error('No such lamp');
  return <Text>Sound</Text>;
};

it('shows the last of two notes that come at the same moment', async () => {
  const store = configureStore({getItem: async () => null, setItem: async () => {}} as never);
  await page.draw(
    <Provider store={store}>
      <Utils />
      <ToastHost />
    </Provider>,
  );
  const now = vi.spyOn(Date, 'now').mockReturnValue(1000);
  for (const text of ['First', 'Second']) await act(async () => store.dispatch(commonActions.toast(text)));
  now.mockRestore();
  expect(page.text()).toBe('Second');
  await page.draw();
});

it('fences off a page that cannot be drawn: it says so, leads back, and can be tried again', async () => {
  const silent = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  provideScreens({Setting: {LayoutComponent: Broken}});
  const goBack = vi.fn();
  const route = {key: 'a', name: 'Setting'};
  const navigation = {goBack, getState: () => ({index: 1, routes: [route]})};
  const store = configureStore({getItem: async () => null, setItem: async () => {}} as never);
  await page.draw(
    <Provider store={store}>
      <RoutePage {...({navigation, route} as unknown as ScreenProps)} />
      <Text>Others</Text>
    </Provider>,
  );
  expect(page.text()).toMatch(/^Sorry, we will fix this in later versionRefreshOthers/);
  await page.press('Back');
  expect(goBack).toHaveBeenCalledOnce();
  isBroken = false;
  await page.press('Refresh');
  expect(page.text()).toBe('SoundOthers');
  isBroken = true;
  silent.mockRestore();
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
