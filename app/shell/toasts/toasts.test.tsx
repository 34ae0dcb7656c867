/*
 * Runs the store and `ToastHost` together under fake timers, from the call that tells something to
 * the text being gone. Each step goes through `act`, so that what it changes is drawn before the
 * next check.
 */
import {act} from 'react';
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {toasts} from '../../platform/toasts';
import {Dialog} from '../widgets';
import {ToastHost} from './ToastHost';

const page = await drawing();
const later = (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));
const say = (text1: string) => act(async () => toasts.show({type: 'centerText', text1}));

beforeEach(() => vi.useFakeTimers());
// Drawing nothing unmounts the host while the fake timers are still in place.
afterEach(async () => {
  await page.draw();
  vi.useRealTimers();
});

const takesTouches = (text: string) =>
  [...document.querySelectorAll('[role=alert]')]
    .filter(({textContent}) => textContent === text)
    .some((box) => {
      // One ancestor with 'none' is enough to count the alert as letting touches through.
      for (let each: Element | null = box; each; each = each.parentElement) {
        if (getComputedStyle(each).pointerEvents === 'none') return false;
      }
      return true;
    });

it('what is told lies in the newest window for its time, and lets touches through', async () => {
  const view = (isOpen: boolean) => (
    <>
      <ToastHost isOnPages />
      {isOpen && <Dialog visible title="Name" onClose={() => undefined} />}
    </>
  );
  await page.draw(view(false));
  await say('Saved');
  await act(async () => toasts.note({text: 'On'}));
  await act(async () => toasts.banner({text: '12s'}));
  // The order is that of drawing: banner, overlay, note.
  expect(page.root.textContent).toBe('12sSavedOn');
  for (const text of ['12s', 'Saved', 'On']) expect(takesTouches(text), text).toBe(false);
  await later(500);
  await page.draw(view(true));
  await later(500);
  // The dialog brings a host of its own outside the root. It takes over all three texts, and the
  // host on the pages fades its own out.
  expect(page.root.textContent).toBe('');
  expect(page.text()).toContain('12sSavedOn');
  await page.draw(view(false));
  await later(500);
  expect(page.root.textContent).toBe('12sSavedOn');
  await later(1000);
  expect(page.text()).toBe('');
});

it('a newer toast has its own full time', async () => {
  await page.draw(<ToastHost />);
  await say('First');
  await later(1500);
  await say('Second');
  // 'First' came 3000 ms ago, 'Second' only 1500 ms ago; a timer left over from 'First' would have
  // removed it.
  await later(1500);
  expect(page.text()).toBe('Second');
});

it.each([{infoType: 'error'}, undefined])('what stays until it is read goes away with a press (%j)', async (props) => {
  await page.draw(<ToastHost />);
  await act(async () => toasts.show({type: 'centerText', text1: 'Failed', autoHide: false, props}));
  // A minute changes nothing, as `autoHide` is false; the press hides it, and the next second
  // leaves time for the fade.
  await later(60_000);
  expect(page.text()).toBe('Failed');
  await act(async () => page.root.querySelector<HTMLElement>('[role=alert]')?.click());
  await later(1000);
  expect(page.text()).toBe('');
});

it('a newer note takes the place of the last one, even while that fades', async () => {
  await page.draw(<ToastHost />);
  const note = (text: string) => act(async () => toasts.note({text, duration: 700}));
  await note('First');
  // After 850 ms the 700 of 'First' are over and its fade is running. 'Second' cuts that short, so
  // its end does not clear the toast.
  await later(850);
  await note('Second');
  await later(600);
  expect(page.text()).toBe('Second');
  await later(1000);
  expect(page.text()).toBe('');
});
