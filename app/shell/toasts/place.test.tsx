import {act} from 'react';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {holdKeyboard} from '../testKeyboard';

const keyboard = holdKeyboard();
const page = await drawing();
const {forgetTouch, noteTouch, placeToasts, useToastPlace} = await import('./place');
const Place = ({toast}: {toast: string}) => useToastPlace(toast);
const place = async (toast: string) => {
  await page.draw(<Place toast={toast} />);
  return page.text();
};

it('a toast keeps off the row that was pressed, until that is elsewhere', async () => {
  placeToasts('title');
  noteTouch(100);
  expect(await place('Saved')).toBe('bottom');
  forgetTouch();
  expect(await place('Saved')).toBe('bottom');
  expect(await place('Deleted')).toBe('title');
});

it('a toast that still stands when the next page opens goes to its usual place there', async () => {
  placeToasts('title');
  noteTouch(100);
  expect(await place('Claiming')).toBe('bottom');
  forgetTouch();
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
  wait();
  expect(await place('Connection failure')).toBe('title');
  vi.useRealTimers();
});

it('a toast that has come above a keyboard goes to the place of the page when that has gone', async () => {
  await act(async () => keyboard(280));
  expect(await place('Login successful')).toBe('title');
  await act(async () => placeToasts('low'));
  expect(page.text()).toBe('title');
  await act(async () => keyboard(0));
  expect(page.text()).toBe('low');
});
