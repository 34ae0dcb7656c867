/*
 * Checks text, switch and level through what their owner sees: the text drawn and the callbacks
 * called. The page is shared, and drawing the same element again updates it, which the tests use
 * to play an owner that hands new values back.
 */
import {act, createRef} from 'react';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {Level, Switch, UpdatableText, type UpdatableTextHandle} from '.';

const page = await drawing();

it('a text that its owner sets stays until the owner draws another first text', async () => {
  const ref = createRef<UpdatableTextHandle>();
  await page.draw(<UpdatableText ref={ref} initText="80%" />);
  await act(async () => ref.current?.updateText('35%'));
  // The same first text again must not undo the update; only a different one, as the 60% below,
  // replaces it.
  await page.draw(<UpdatableText ref={ref} initText="80%" />);
  expect(page.root.textContent).toBe('35%');
  await page.draw(<UpdatableText ref={ref} initText="60%" />);
  expect(page.root.textContent).toBe('60%');
  await act(async () => ref.current?.clearText());
  expect(page.root.textContent).toBe('');
});

it('a press on a running switch takes the last one back', async () => {
  const onChange = vi.fn();
  await page.draw(<Switch label="Lamp" value running onChange={onChange} />);
  await page.press('Lamp');
  expect(onChange).toHaveBeenCalledWith(false);
});

// Further sideways than down is a drag and chooses once; further down than sideways leaves the
// finger to the list. A move of [1, 1] is about 1.4 long, too short for either, and counts as a
// tap.
it.each([
  ['along it', [14, 5], 1],
  ['down the list around it', [5, 14], 0],
  ['nowhere', [1, 1], 1],
])('a finger on a slider that moves %s', async (_, [x, y], choices) => {
  const onDone = vi.fn();
  await page.draw(<Level label="Lamp" value={80} face="on" onDone={onDone} />);
  const slider = page.root.querySelector('[role=slider]');
  const send = (type: string, clientX: number, clientY: number) =>
    act(async () => void slider?.dispatchEvent(new MouseEvent(type, {bubbles: true, buttons: 1, clientX, clientY})));
  await send('mousedown', 0, 0);
  await send('mousemove', x, y);
  await send('mouseup', x, y);
  expect(onDone).toHaveBeenCalledTimes(choices);
});

// For lamps from 30 to 95, − begins at 31 and gives 30, and + begins at 94 and gives 95. Alike by
// then, they go on to 29 or 96.
it.each([
  ['−', [30, 29]],
  ['+', [95, 96]],
])('the first %s makes lamps alike that differ, and takes none of them the other way', async (sign, chosen) => {
  const onDone = vi.fn();
  const draw = (lamps: {value: number; lowest?: number}) =>
    page.draw(<Level label="Hall" {...lamps} face="on" onDone={onDone} />);
  await draw({value: 95, lowest: 30});
  expect(page.root.textContent).toBe('30–\n95%');
  await page.press(`Hall ${sign}`);
  // Plays the owner that takes the chosen value over; without it the second press would begin at
  // the old range.
  await draw({value: chosen[0]});
  await page.press(`Hall ${sign}`);
  expect(onDone.mock.calls.map(([value]) => value)).toEqual(chosen);
});
