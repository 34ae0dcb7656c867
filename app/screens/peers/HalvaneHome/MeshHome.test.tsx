/*
 * Runs the mesh home against a test app whose strings have the addresses 1, 2 and 3, and checks
 * both what reaches them and how they are drawn. Each test starts an app, draws the page over that
 * app's store with `drawHome`, presses things by their labels and lets time go by with `pass`.
 * Results are read in one of two places: `app.building` for what the devices do, and labels such
 * as "name, OFF" for what the page shows. Store actions run inside `act`, so that the page has
 * been redrawn before anything is read.
 */
import {NavigationContext} from '@react-navigation/native';
import {act} from 'react';
import {Provider} from 'react-redux';
import type {Store} from 'redux';
import {expect, test} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import type {MeshGroup} from '../../../common/records';
import {pass, startStrings} from '../../../effects/testStrings';
import {startApp} from '../../../runtime/testPhone';
import type {RootState} from '../../../store/rootReducer';
import {MeshHome} from './MeshHome';

/** Only a page in a navigator is on view. */
const navigation = {
  navigate: () => undefined,
  isFocused: () => true,
  // Has to give back a function: hooks of the navigator call it to stop listening when the page
  // goes away.
  addListener: () => () => undefined,
  getParent: () => undefined,
  getState: () => undefined,
} as never;

/**
 * Takes the whole app but uses its store alone, so whatever a test does through `app.actions`
 * redraws the page.
 */
async function drawHome({store}: {store: Store<RootState>}) {
  const page = await drawing();
  await page.draw(
    <Provider store={store}>
      <NavigationContext value={navigation}>
        <MeshHome navigation={navigation} />
      </NavigationContext>
    </Provider>,
  );
  return page;
}

test('presses right after the start wait for the driver, and mean what was chosen then', async () => {
  const app = await startStrings();
  const driver = app.driver();
  // Without a module in the store the presses below have nothing to go out through, so they have
  // to wait.
  app.actions.setMeshModule(undefined as never);
  const page = await drawHome(app);
  await page.press('All');
  await page.press('ON');
  await page.press('Balcony');
  await page.press('OFF');
  await page.press('Trees');
  await act(async () => {
    // The driver comes back while Trees is chosen. The waiting OFF must still go to Balcony,
    // strings 1 and 2, so that string 3 alone stays on from "All" and "ON".
    app.actions.setMeshModule(driver);
    await pass(20_000);
  });
  // Balcony has the other two.
  expect([1, 2, 3].filter((address) => app.building.device(address).isOn)).toEqual([3]);
});

test('the slider shows how bright a group is as soon as its strings are known, and what a scene makes of it', async () => {
  const app = await startStrings();
  const balcony = app.group('Balcony') as MeshGroup;
  // By place in the group's list of scenes: the one at place 0, chosen at first, gets 70 percent,
  // and "Scene 1" at place 1 gets 20.
  const levels = [70, 20, 100, 100];
  const lists = balcony.b_program_lists.map((list, place) => ({
    ...list,
    b_program_parts: list.b_program_parts.map((part) => ({...part, b: levels[place]})),
  }));
  const save = (b_program_lists: MeshGroup['b_program_lists']) =>
    act(async () => void app.actions.saveMeshGroup({...balcony, b_program_lists}));
  // The group is drawn first with scenes that hold no parts. The second save brings the parts, and
  // the slider has to go to 70 without another press.
  await save(lists.map((list) => ({...list, b_program_parts: []})));
  const page = await drawHome(app);
  const level = () => page.find('Brightness')?.getAttribute('aria-valuenow');
  await page.press('Balcony');
  await save(lists);
  expect(level()).toBe('70');
  await page.press('Scene 1');
  expect(level()).toBe('20');
});

test('strings are drawn as they were pressed for as long as the press waits for a link', async () => {
  const app = await startStrings();
  const page = await drawHome(app);
  const areAll = (state: string) => [1, 2, 3].every((address) => page.find(`${app.node(address).n}, ${state}`));
  await page.press('All');
  await page.press('ON');
  await act(() => pass(10_000));
  // From here no link comes about. The 10 seconds after OFF are more than two rounds of the 4
  // seconds after which the page looks whether to drop a wish, so OFF stays drawn only because the
  // order is still awaited.
  await act(async () => void app.building.setPhone({place: 9}));
  await page.press('OFF');
  await act(() => pass(10_000));
  expect(areAll('OFF')).toBe(true);
});

test('each string is drawn as it is: lit, off or offline', async () => {
  const app = await startStrings();
  const page = await drawHome(app);
  // Gives the addresses drawn in this state, as "1,2", or nothing where there are none.
  const drawn = (state: string) => [1, 2, 3].filter((address) => page.find(`${app.node(address).n}, ${state}`)).join();
  const press = async (name: string) => {
    await page.press(name);
    await act(() => pass(2000));
  };
  await press('All');
  await press('ON');
  expect(drawn('100%')).toBe('1,2,3');
  await press('Balcony');
  await page.press('OFF');
  expect(drawn('OFF')).toBe('1,2');
  // Longer than the 4 seconds for which a press is shown by itself, so what is drawn next comes
  // from what the strings have told.
  await act(() => pass(5000));
  await press('All');
  // String 3 was lit, and being offline must win over that: it may not show up under "100%" any
  // more.
  await act(async () => void app.actions.addMeshNodesOnline([{macAddress: app.node(3).m, isOnline: false}]));
  expect([drawn('100%'), drawn('OFF'), drawn('Offline')]).toEqual(['', '1,2', '3']);
});

test('strings are drawn as bright as they were told last, until something else is chosen', async () => {
  const app = await startStrings();
  const page = await drawHome(app);
  const drawn = (level: string) => [1, 2, 3].filter((address) => page.find(`${app.node(address).n}, ${level}`)).join();
  await page.press('All');
  await page.press('ON');
  // One step down from 100, drawn on all lamps although the scene itself still says 100.
  await page.press('Dim');
  expect([drawn('99%'), drawn('100%')]).toEqual(['1,2,3', '']);
  await page.press('Scene 1');
  expect(drawn('100%')).toBe('1,2,3');
  await page.press('Dim');
  // Another choice drops the 99 that was told before, and only the two strings of Balcony are on
  // the page now.
  await page.press('Balcony');
  expect([drawn('99%'), drawn('100%')]).toEqual(['', '1,2']);
});

test('after a start strings are drawn as they were left, until they tell', async () => {
  const app = await startApp('strings', {
    prepare({b_virtual_screens: nodes}) {
      // Only string 2 was on when the app was left. Nobody presses ON or OFF in this test, so no
      // wish hides what was kept.
      for (const node of nodes) node.wasOn = node.a === 2;
    },
  });
  const page = await drawHome(app);
  await page.press('All');
  const drawn = (state: string) => [1, 2, 3].filter((address) => page.find(`${app.node(address).n}, ${state}`)).join();
  expect([drawn('100%'), drawn('OFF')]).toEqual(['2', '1,3']);
});
