/*
 * Plays a gesture of two fingers on a view that uses the touch hook, with a stub for the scene.
 * One finger drags an item, a second one joins and they spread, and the calls to the scene and the
 * page are checked at the end.
 */
import {act} from 'react';
import {View} from 'react-native';
import {expect, test, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {sleepMs} from '../../../utils/timing';
import type {MapScene} from './scene';
import {useMapTouch} from './useMapTouch';

const page = await drawing();

const Surface = (props: Parameters<typeof useMapTouch>[0]) => <View {...useMapTouch(props)} aria-label="Map" />;

const LIGHT = 3;
const place = {x: 1, y: 2, z: 0};

test('an item stays where a second finger has stopped it', async () => {
  const [onMoved, onPick, zoom] = [vi.fn(), vi.fn(), vi.fn()];
  // Whatever is pressed is the light, and a drag gives the same place wherever the finger goes.
  const scene = {pick: () => LIGHT, drag: () => () => place, zoom} as unknown as MapScene;
  await page.draw(<Surface {...{scene, onMoved, onPick}} isEditing />);
  /** Fingers that have changed, by their places; at the end none is left. */
  const touch = (type: string, ...changed: number[]) =>
    act(async () => {
      const target = page.find('Map');
      // The index serves as the identifier, so the first number is the same finger in every event.
      const changedTouches = changed.map((pageX, identifier) => ({identifier, target, pageX, pageY: 0}));
      const touches = type === 'touchend' ? [] : changedTouches;
      target?.dispatchEvent(Object.assign(new Event(type, {bubbles: true}), {touches, changedTouches}));
      // Moves of the same moment count once.
      await sleepMs(5);
    });
  await touch('touchstart', 0);
  await touch('touchmove', 40);
  await touch('touchstart', 40, 100);
  await touch('touchmove', 40, 100);
  await touch('touchmove', 40, 160);
  await touch('touchend', 40, 160);
  // The fingers go from 60 apart (40 and 100) to 120 apart (40 and 160), a factor of 2.
  expect(zoom).toHaveBeenCalledWith(2);
  expect(onMoved.mock.calls).toEqual([[LIGHT, place]]);
  expect(onPick).not.toHaveBeenCalled();
});
