import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, test} from 'vitest';
import {drawing} from '../../../../tools/drawing';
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
