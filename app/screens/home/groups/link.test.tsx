import {NavigationContext} from '@react-navigation/native';
import {act, type ContextType} from 'react';
import {Provider} from 'react-redux';
import {expect, it} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {startHome} from '../shared/testHome';
import {GroupsPage} from '.';

/** The page is in front. */
const front = {isFocused: () => true, addListener: () => () => undefined} as unknown as ContextType<
  typeof NavigationContext
>;

it('a group that could not be told for want of a link says so until there is one', async () => {
  const {store, context, pass} = startHome({isLocal: true, connected: false});
  const page = await drawing();
  await page.draw(
    <Provider store={store}>
      <NavigationContext value={front}>
        <GroupsPage navigation={{navigate: () => undefined}} onRefresh={() => undefined} />
      </NavigationContext>
    </Provider>,
  );
  await act(async () => page.root.querySelector<HTMLElement>('[role=switch]')?.click());
  await act(async () => void (await pass(1000)));
  expect(page.text()).toContain('Not yet connected');
  await act(async () => void context.actions.setMeshConnectStatus({connected: true}));
  expect(page.text()).not.toContain('Not yet connected');
  await page.draw();
});
