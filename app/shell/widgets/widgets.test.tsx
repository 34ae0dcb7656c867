/*
 * Draws the shell's widgets into a page, presses controls by their label and reads back the page's
 * text or elements. All tests share one page, which is drawn without an element before each of
 * them. Several tests draw the same widget again with other props, since what counts there is how
 * a widget weighs its own state against that of its owner.
 */
import {act} from 'react';
import {beforeEach, expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {sleepMs} from '../../utils/timing';
import {EasyCustomPicker, Field, Level, List, Menu, Nav, Text} from '.';

const page = await drawing();
beforeEach(() => page.draw());

it('fast presses on + count one by one, though the owner is slow to take them over', async () => {
  const onDone = vi.fn();
  await page.draw(<Level label="Lamp" value={98} face="on" onDone={onDone} />);
  // Nothing draws the new value, so the owner stays at 98 and each step must build on the press
  // before: 98, 99, 100. The third and fourth presses find the end of the range and report
  // nothing.
  for (let i = 0; i < 4; i++) await page.press('Lamp +');
  expect(onDone.mock.calls.map(([value]) => value)).toEqual([99, 100]);
  // Moves only the date, as no fake timers are on. Two seconds later the widget counts from the
  // owner's 98 again, hence 97 and not 99.
  vi.setSystemTime(Date.now() + 2000);
  await page.press('Lamp −');
  vi.useRealTimers();
  expect(onDone).toHaveBeenLastCalledWith(97, true);
});

it('a field holds all of a name that is longer than it takes, and lets nobody make it longer still', async () => {
  const longest = async (value: string) => {
    await page.draw(<Field label="Name" value={value} maxLength={20} />);
    return page.root.querySelector('input')?.maxLength;
  };
  // The larger of limit and present length wins: 4 characters leave 20, while 30 raise it to 30.
  expect([await longest('Hall'), await longest('x'.repeat(30))]).toEqual([20, 30]);
});

const options = [
  {label: 'A', value: 'a'},
  {label: 'B', value: 'b'},
];

it('a picker shows the pick at once, and the value of its owner as soon as that changes', async () => {
  const onChange = vi.fn();
  const picker = (itemValue: string) => (
    <EasyCustomPicker {...{options, itemValue, onChange}} fieldPlaceholderText="Choose" />
  );
  // No option has the value 'none', so the placeholder shows and serves as the label to press.
  await page.draw(picker('none'));
  await page.press('Choose');
  await page.press('B');
  expect(onChange).toHaveBeenCalledWith(options[1]);
  expect(page.root.textContent).toBe('B');
  await page.draw(picker('a'));
  expect(page.root.textContent).toBe('A');
  // The earlier pick of B must not come back once the owner's value matches no option.
  await page.draw(picker('none'));
  expect(page.root.textContent).toBe('Choose');
});

it('a picker that shows the value only does not show a pick that was refused', async () => {
  await page.draw(<EasyCustomPicker {...{options, itemValue: 'a', showsValueOnly: true}} />);
  await page.press('A');
  await page.press('B');
  expect(page.root.textContent).toBe('A');
});

it('a picker without options opens no empty window, and works once they have come', async () => {
  const picker = (given: typeof options) => <EasyCustomPicker options={given} fieldPlaceholderText="Choose" />;
  await page.draw(picker([]));
  await page.press('Choose');
  // Searches the whole document, so that a menu drawn outside the page's root is found too.
  expect(document.querySelector('[role=menu]')).toBeNull();
  await page.draw(picker(options));
  await page.press('Choose');
  await page.press('A');
  expect(page.root.textContent).toBe('A');
});

it('a menu closes when the phone is turned, and stays closed when it is turned back', async () => {
  const turn = (width: number) =>
    act(async () => {
      vi.spyOn(document.documentElement, 'clientWidth', 'get').mockReturnValue(width);
      window.dispatchEvent(new Event('resize'));
    });
  const isOpen = () => !!page.find('Delete');
  await turn(360);
  await page.draw(<Menu label="More" items={[{text: 'Delete', onPress: () => undefined}]} />);
  await page.press('More');
  // First it measures where it is.
  await act(() => sleepMs(0));
  expect(isOpen()).toBe(true);
  await turn(640);
  expect(isOpen()).toBe(false);
  // Back at the width it was opened at, a menu that was merely hidden would show again.
  await turn(360);
  expect(isOpen()).toBe(false);
});

it('a list keeps its rows whatever fails or loads, and else says what is the case', async () => {
  const list = (given: object) => (
    <List
      items={[] as string[]}
      keyOf={String}
      draw={(item) => <Text>{item}</Text>}
      empty={{title: 'Add one'}}
      {...given}
    />
  );
  // Both are given at once to fix the order: rows, then failure, then loading, then the empty
  // text.
  const troubles = {loading: 'Loading', failed: {title: 'No answer'}};
  await page.draw(list({items: ['Lamp'], ...troubles}));
  expect(page.root.textContent).toBe('Lamp');
  await page.draw(list(troubles));
  expect(page.root.textContent).toBe('No answer');
  await page.draw(list({loading: 'Loading'}));
  expect(page.root.textContent).toBe('Loading');
  await page.draw(list({}));
  expect(page.root.textContent).toBe('Add one');
});

it('a title bar shows an empty text as such, and an arrow where there is neither text nor picture', async () => {
  const onPress = vi.fn();
  await page.draw(<Nav navs={{Left: {onPress}, Center: {text: ''}, Right: {text: 'X'}}} />);
  // Only Left gets the arrow, since the empty text of Center counts as text.
  expect(page.root.querySelectorAll('svg')).toHaveLength(1);
  expect(page.root.querySelectorAll('button')).toHaveLength(1);
  await page.press('Back');
  expect(onPress).toHaveBeenCalledOnce();
});
