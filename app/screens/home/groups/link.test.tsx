/*
 * Presses the switch of a group on the drawn page while the mesh has no link, and looks at what
 * the user is told. Both tests build a local home with `startHome`, draw the page on its store,
 * and let a second pass after a press so that the outcome can appear. Presses and changes of the
 * store run inside `act`, so React has redrawn before the text is read.
 */
import {NavigationContext} from '@react-navigation/native';
import {act, type ContextType} from 'react';
import {Provider} from 'react-redux';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {alerts} from '../../../platform/alerts';
import {provide} from '../../../platform/backing';
import {startHome} from '../shared/testHome';
import {GroupsPage} from '.';

/** The page is in front. */
const front = {isFocused: () => true, addListener: () => () => undefined} as unknown as ContextType<
  typeof NavigationContext
>;

async function drawGroups(store: ReturnType<typeof startHome>['store']) {
  const page = await drawing();
  await page.draw(
    <Provider store={store}>
      <NavigationContext value={front}>
        <GroupsPage navigation={{navigate: () => undefined}} onRefresh={() => undefined} />
      </NavigationContext>
    </Provider>,
  );
  return page;
}

it('a group that could not be told for want of a link says so until there is one', async () => {
  const {store, context, pass} = startHome({isLocal: true, connected: false});
  const page = await drawGroups(store);
  await act(async () => page.root.querySelector<HTMLElement>('[role=switch]')?.click());
  await act(async () => void (await pass(1000)));
  expect(page.text()).toContain('Not yet connected');
  // Only the link in the store changes here, with no second press: the notice has to vanish by
  // that alone.
  await act(async () => void context.actions.setMeshConnectStatus({connected: true}));
  expect(page.text()).not.toContain('Not yet connected');
  await page.draw();
});

it('whoever has forbidden the phone to speak to lamps is led to where he can permit it', async () => {
  // The mock keeps a real alert from opening and records its arguments, from which the text and
  // the buttons are read below.
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue();
  const openSettings = vi.fn(async () => undefined);
  const end = provide({permissions: {check: async () => false, openSettings}});
  const {store, pass} = startHome({isLocal: true, connected: false});
  const page = await drawGroups(store);
  // The second press meets the same refusal but must not raise a second alert.
  for (let presses = 0; presses < 2; presses++) {
    await act(async () => page.root.querySelector<HTMLElement>('[role=switch]')?.click());
    await act(async () => void (await pass(1000)));
  }
  expect(alert).toHaveBeenCalledOnce();
  const [, why, buttons] = alert.mock.calls[0];
  expect(why).toContain('allow nearby devices');
  // No dialog is on the screen, so the handler of its button is called by hand.
  buttons?.find(({text}) => text === 'Setting')?.onPress?.();
  expect(openSettings).toHaveBeenCalled();
  await page.draw();
  alert.mockRestore();
  end();
});
