/*
 * Plays a user on the drawn page with a started store behind it, and compares the parts of a scene
 * before and after. One key press in the colour dialog may change only the hue of the one ticked
 * lamp, and a visit without a change must leave every part as it was.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, test} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {startStrings} from '../../../effects/testStrings';
import {MeshSettingScene} from '.';

test('what nobody has touched in a scene stays as it is, of each of its lamps', async () => {
  const app = await startStrings();
  app.actions.selectMeshGroup(app.group('Trees'));
  const page = await drawing();
  await page.draw(
    <Provider store={app.store}>
      <MeshSettingScene />
    </Provider>,
  );
  const parts = () => app.group('Trees')?.b_program_lists[0].b_program_parts ?? [];
  const names = parts().map((part) => app.mesh().b_virtual_screens.find(({a}) => a === part.a)?.n ?? '');
  const pressKey = (label: string, key: string) =>
    act(async () => void page.find(label)?.dispatchEvent(new KeyboardEvent('keydown', {key, bubbles: true})));
  // Its name is a text of the app.
  await page.press('Scene 0');
  // Opening the scene has ticked all lamps, so these presses untick every one but the first.
  for (const other of names.slice(1)) await page.press(other);
  const before = parts();
  await page.press('颜色');
  await pressKey('Color', 'ArrowRight');
  await page.press('Cancel');
  expect(parts()[0].h).not.toBe(before[0].h);
  expect(parts()).toEqual([{...before[0], h: parts()[0].h}, ...before.slice(1)]);

  // Another lamp alone, of which nothing is changed.
  await page.press(names[0]);
  // The first lamp has just been unticked; now the second is the only one ticked, and its colour
  // is what the dialog starts from.
  await page.press(names[1]);
  const changed = parts();
  await page.press('颜色');
  await page.press('Cancel');
  expect(parts()).toEqual(changed);
  await page.draw();
});
