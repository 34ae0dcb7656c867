import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, test} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import type {MeshGroup} from '../../../common/records';
import {pass, startStrings} from '../../../effects/testStrings';
import {MeshHome} from './MeshHome';

const navigation = {navigate: () => undefined} as unknown as Parameters<typeof MeshHome>[0]['navigation'];

test('presses right after the start wait for the driver, and mean what was chosen then', async () => {
  const app = await startStrings();
  const driver = app.driver();
  app.actions.setMeshModule(undefined as never);
  const page = await drawing();
  await page.draw(
    <Provider store={app.store}>
      <MeshHome navigation={navigation} />
    </Provider>,
  );
  await page.press('All');
  await page.press('ON');
  await page.press('Balcony');
  await page.press('OFF');
  await page.press('Trees');
  await act(async () => {
    app.actions.setMeshModule(driver);
    await pass(20_000);
  });
  // Balcony has the other two.
  expect([1, 2, 3].filter((address) => app.building.device(address).isOn)).toEqual([3]);
});

test('the slider shows how bright a group is as soon as its strings are known, and what a scene makes of it', async () => {
  const app = await startStrings();
  const balcony = app.group('Balcony') as MeshGroup;
  const levels = [70, 20, 100, 100];
  const lists = balcony.b_program_lists.map((list, place) => ({
    ...list,
    b_program_parts: list.b_program_parts.map((part) => ({...part, b: levels[place]})),
  }));
  const save = (b_program_lists: MeshGroup['b_program_lists']) =>
    act(async () => void app.actions.saveMeshGroup({...balcony, b_program_lists}));
  await save(lists.map((list) => ({...list, b_program_parts: []})));
  const page = await drawing();
  await page.draw(
    <Provider store={app.store}>
      <MeshHome navigation={navigation} />
    </Provider>,
  );
  const level = () => page.find('Brightness')?.getAttribute('aria-valuenow');
  await page.press('Balcony');
  await save(lists);
  expect(level()).toBe('70');
  await page.press('Scene 1');
  expect(level()).toBe('20');
});
