import {act} from 'react';
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {toasts} from '../../platform/toasts';
import {Dialog} from '../widgets';
import {Toast, type ToastHandle} from './Toast';
import {modalTopMargin} from './ToastCenterText';
import {ToastHost} from './ToastHost';

const page = await drawing();
const later = (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));
const say = (text1: string) => act(async () => toasts.show({type: 'centerText', text1}));

beforeEach(() => vi.useFakeTimers());
afterEach(async () => {
  await page.draw();
  vi.useRealTimers();
});

it('shows a toast in the open dialog, and the rest of its time on the page below', async () => {
  const view = (isOpen: boolean) => (
    <>
      <ToastHost />
      {isOpen && <Dialog visible title="Name" onClose={() => undefined} />}
    </>
  );
  await page.draw(view(true));
  await say('Saved');
  expect(page.text()).toContain('Saved');
  expect(page.root.textContent).toBe('');
  await page.draw(view(false));
  await later(1000);
  expect(page.root.textContent).toBe('Saved');
  await later(1500);
  expect(page.text()).not.toContain('Saved');
});

it('a newer toast has its own full time', async () => {
  await page.draw(<ToastHost />);
  await say('First');
  await later(1500);
  await say('Second');
  await later(1500);
  expect(page.text()).toBe('Second');
});

it('a failure that stays until it is read goes away with a press', async () => {
  await page.draw(<ToastHost />);
  await act(async () =>
    toasts.show({type: 'centerText', text1: 'Failed', autoHide: false, props: {infoType: 'error'}}),
  );
  await later(60_000);
  expect(page.text()).toBe('Failed');
  await act(async () => page.root.querySelector<HTMLElement>('[role=alert]')?.click());
  await later(1000);
  expect(page.text()).toBe('');
});

it.each([
  [undefined, 40, 19],
  [{margin: 40}, 40, 59],
  [undefined, 10, 0],
])('a blocking toast with the style %o at offset %i has %i above it', (style, offset, expected) => {
  expect(modalTopMargin(style, offset)).toBe(expected);
});

it('a newer note takes the place of the last one, even while that fades', async () => {
  let note: ToastHandle | null = null;
  await page.draw(
    <Toast
      ref={(handle) => {
        note = handle;
      }}
    />,
  );
  await act(async () => note?.show('First', 1000));
  await later(850);
  await act(async () => note?.show('Second', 1000));
  await later(600);
  expect(page.text()).toBe('Second');
  await later(1000);
  expect(page.text()).toBe('');
});
