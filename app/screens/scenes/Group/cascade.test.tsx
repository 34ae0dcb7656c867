/*
 * Draws the whole group page on a store with three simulated strings and works it by its labels.
 * It follows one round: arranging begins, is saved, and is switched off again. After each step
 * both sides are looked at, what the strings hold and what the store says of the group.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, test} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {buildWith} from '../../../configs/testBuild';
import {pass, startStrings} from '../../../effects/testStrings';
import {LayoutComponent as Group} from '.';

/**
 * Stands in for the navigator; addListener has to return a function, as that is how a listener is
 * removed.
 */
const navigation = {
  addListener: () => () => undefined,
  getParent: () => undefined,
  goBack: () => undefined,
} as unknown as Parameters<typeof Group>[0]['navigation'];

test('three strings of a group hang together when that is saved, and alone again when it is switched off', async () => {
  buildWith({cascadeNodes: true});
  const app = await startStrings();
  app.actions.selectMeshGroup(app.group('Trees'));
  const page = await drawing();
  await page.draw(
    <Provider store={app.store}>
      <Group navigation={navigation} route={{}} />
    </Provider>,
  );
  const wait = (ms: number) => act(() => pass(ms));
  // The place of each string in its cascade, undefined for one that hangs alone.
  const places = () => [1, 2, 3].map((address) => app.string(address).cascade?.cascadeSeq);

  // Balcony hangs together already, and its strings are in this group too.
  await act(async () => app.actions.saveMeshGroup({name: 'Balcony', is_cascaded: false}, true));
  await page.press('For cascade');
  expect(page.text()).toContain('Drag to modify layout');
  // The first press only opens the arranging; the group is marked when the layout is saved.
  expect(app.group('Trees')?.is_cascaded).toBeFalsy();
  await page.press('Save');
  await wait(10_000);
  // Sorted, because which string comes first does not matter here, only that each place is taken
  // once.
  expect(places().sort()).toEqual([1, 2, 3]);
  expect(app.group('Trees')).toMatchObject({is_cascaded: true});

  // Switching off needs no Save.
  await page.press('For cascade');
  await wait(10_000);
  expect(places()).toEqual([undefined, undefined, undefined]);
  expect(app.group('Trees')).toMatchObject({is_cascaded: false});
  expect(page.text()).not.toContain('Drag to modify layout');
  await page.draw();
});
