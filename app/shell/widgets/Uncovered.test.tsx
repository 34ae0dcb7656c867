/*
 * Draws `Uncovered` in a simulated window 640 high and reads the padding it takes for the system's
 * bar and the keyboard. Stubs answer for the window's height, the edges of elements and the layout
 * observer, and the test raises the keyboard by hand. The widgets load only once all of this
 * stands, so the order of the steps at the top matters.
 */
import {act} from 'react';
import {SafeAreaInsetsContext} from 'react-native-safe-area-context';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {holdKeyboard} from '../testKeyboard';

const [WINDOW, BAR, KEYBOARD] = [640, 48, 280];

vi.spyOn(document.documentElement, 'clientHeight', 'get').mockReturnValue(WINDOW);
/**
 * The lower edge that elements report; a case sets it before it draws, since `Uncovered` measures
 * itself when it is laid out.
 */
let end = 0;
vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(() => new DOMRect(0, 0, 360, end));
let laidOut = (_: {target: Element}[]) => {};
vi.stubGlobal(
  'ResizeObserver',
  class {
    constructor(changed: typeof laidOut) {
      laidOut = changed;
    }
    observe(target: Element) {
      laidOut([{target}]);
    }
    unobserve() {}
  },
);
const keyboard = holdKeyboard();
const page = await drawing();
/**
 * Imported here because static imports would run before the stubs.
 */
const {Field} = await import('./Field');
const {Uncovered} = await import('./Uncovered');

// With the keyboard up, 640 − 48 − 280 = 312 stays visible: a page that ends at 592 gives up 280,
// one that ends at 312 nothing, and a dialog that ends at 640 gives up 328.
it.each([
  ['a page that ends above the bar', WINDOW - BAR, false, 0, KEYBOARD],
  ['a page in a window that makes room itself', WINDOW - BAR - KEYBOARD, false, 0, 0],
  ['a dialog', WINDOW, true, BAR, BAR + KEYBOARD],
])('%s keeps free what is covered, and only while one types there', async (_, bottom, fillsWindow, before, typing) => {
  end = bottom;
  await page.draw(
    <SafeAreaInsetsContext value={{top: 0, left: 0, right: 0, bottom: BAR}}>
      <Uncovered fillsWindow={fillsWindow} testID="place">
        <Field label="Name" />
      </Uncovered>
    </SafeAreaInsetsContext>,
  );
  const free = () => {
    const place = page.root.querySelector('[data-testid=place]') as HTMLElement;
    return Number.parseInt(place.style.paddingBottom || '0', 10);
  };
  await act(() => new Promise((resolve) => setTimeout(resolve, 10)));
  // Raised before the field has the focus: the height must not count for this place yet.
  await act(async () => keyboard(KEYBOARD));
  expect(free()).toBe(before);
  await act(async () => page.root.querySelector('input')?.focus());
  expect(free()).toBe(typing);
  await act(async () => keyboard(0));
  expect(free()).toBe(before);
});

it('a dialog on a phone that lies keeps clear of the buttons at its side', async () => {
  const draw = async (fillsWindow: boolean) => {
    await page.draw(
      <SafeAreaInsetsContext value={{top: 0, left: 0, right: BAR, bottom: 0}}>
        <Uncovered fillsWindow={fillsWindow} testID="place" />
      </SafeAreaInsetsContext>,
    );
    return (page.root.querySelector('[data-testid=place]') as HTMLElement).style.paddingRight;
  };
  expect(await draw(true)).toBe(`${BAR}px`);
  expect(await draw(false)).toBe('');
});
