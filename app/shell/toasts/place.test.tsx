/*
 * Checks which place `useToastPlace` chooses after touches, page changes, keyboard changes and
 * measured heights. A small component prints the place as text, and the tests read it from the
 * drawn page. The wanted place and the last touch live in the module and outlast a test, so the
 * tests set what they depend on.
 */
import {act} from 'react';
import {View} from 'react-native';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {holdKeyboard} from '../testKeyboard';

const keyboard = holdKeyboard();
const page = await drawing();
const {Text} = await import('../widgets');
/**
 * The module follows the keyboard as soon as it loads, so it is imported after `holdKeyboard`; a
 * static import would run before it.
 */
const {forgetTouch, noteTouch, placeToasts, useToastPlace} = await import('./place');
const Place = ({toast, isLasting}: {toast: string; isLasting?: boolean}) => {
  const {place, box} = useToastPlace(toast, isLasting);
  return (
    <View ref={box}>
      <Text>{place}</Text>
    </View>
  );
};
const place = async (toast: string) => {
  await page.draw(<Place toast={toast} />);
  return page.text();
};

it('a toast keeps off the row that was pressed, until that is elsewhere', async () => {
  placeToasts('title');
  noteTouch(100);
  expect(await place('Saved')).toBe('bottom');
  forgetTouch();
  // The same text counts as the same toast, which keeps the touch it came with. 'Deleted' is a new
  // one and finds no touch.
  expect(await place('Saved')).toBe('bottom');
  expect(await place('Deleted')).toBe('title');
});

it('a toast that still stands when the next page opens goes to its usual place there', async () => {
  placeToasts('title');
  noteTouch(100);
  expect(await place('Claiming')).toBe('bottom');
  forgetTouch();
  // The same place again still makes a new object, and that is what makes the hook decide anew.
  await act(async () => placeToasts('title'));
  expect(page.text()).toBe('title');
});

it('a toast about a press of long ago keeps off its row only where another app was in front since', async () => {
  const {inFront} = await import('../../utils/inFront');
  const wait = () => vi.setSystemTime(Date.now() + 60_000);
  placeToasts('title');
  noteTouch(100);
  inFront.leave();
  wait();
  inFront.comeBack();
  expect(await place('Device offline')).toBe('bottom');
  // Now both the touch and the return are 60 s old, beyond the 20 s within which a toast is taken
  // to speak of a press.
  wait();
  expect(await place('Connection failure')).toBe('title');
  vi.useRealTimers();
});

it('a toast that has come above a keyboard goes to the place of the page when that has gone', async () => {
  await act(async () => keyboard(280));
  expect(await place('Login successful')).toBe('title');
  await act(async () => placeToasts('low'));
  // The wish for 'low' is kept, but 'title' holds as long as the keyboard is up.
  expect(page.text()).toBe('title');
  await act(async () => keyboard(0));
  expect(page.text()).toBe('low');
});

it('one that large type makes high keeps off a row that a low one would leave free', async () => {
  const height = vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get');
  const placeAfterTouch = async (toast: string, y: number) => {
    noteTouch(y);
    await place(toast);
    // The browser tells its height a moment later.
    await act(async () => void (await new Promise((drawn) => setTimeout(drawn, 10))));
    return page.text();
  };
  placeToasts('title');
  height.mockReturnValue(56);
  expect(await placeAfterTouch('Saved', 200)).toBe('title');
  // At plain type size the reach below the status bar grows from 56 + 72 = 128 to 180 + 72 = 252,
  // past the touch at 200.
  height.mockReturnValue(180);
  expect(await placeAfterTouch('Gespeichert', 200)).toBe('bottom');
  height.mockRestore();
});

it('one that tells of long work leaves the controls of the page free, whatever is pressed', async () => {
  placeToasts('title');
  noteTouch(100);
  await page.draw(<Place toast="Claiming" isLasting />);
  expect(page.text()).toBe('title');
  await act(async () => placeToasts('low'));
  expect(page.text()).toBe('overFoot');
});
