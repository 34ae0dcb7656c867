/*
 * Drives `useLeaving` through a navigation and an app state made by hand, and counts the saves.
 */
import {expect, it, vi} from 'vitest';
import {drawing} from '../../tools/drawing';
import {provide} from '../platform/backing';
import type {AppState} from '../platform/device/types';
import {useLeaving} from './useLeaving';

/**
 * Keeps the newest handler of each event, for the test to call.
 */
const heard: Record<string, () => void> = {};
const navigation = {
  addListener(event: 'focus' | 'blur', handler: () => void) {
    heard[event] = handler;
    return () => undefined;
  },
};
const save = vi.fn();

const Page = ({text}: {text: string}) => {
  useLeaving(navigation, () => save(text));
  return null;
};

it('a page that is left saves once for each time, whichever way it is left', async () => {
  let toApp: (state: AppState) => void = () => undefined;
  provide({
    device: {
      onAppState(handler) {
        toApp = handler;
        return () => undefined;
      },
    },
  });
  const page = await drawing();
  await page.draw(<Page text="a" />);
  await page.draw(<Page text="b" />);
  toApp('inactive');
  toApp('background');
  // 'background' follows 'inactive' with no return between, so one save; it has 'b', the text
  // drawn last.
  expect(save.mock.calls).toEqual([['b']]);
  toApp('active');
  heard.blur();
  await page.draw();
  // 'active' allowed a second save, which blur used up; the unmount adds none.
  expect(save).toHaveBeenCalledTimes(2);
});
