/*
 * Sends mouse and key events to the draggable controls and checks what they report to their owner.
 * The owners here only record calls and never hand a new value back, so every gesture starts from
 * the values first drawn.
 */
import {act} from 'react';
import {beforeEach, expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {ColorPlane} from './ColorPlane';
import {DragBox} from './DragBox';
import {UprightSlider} from './UprightSlider';

const page = await drawing();
// Draws without content, so that no control of the test before stays on the page.
beforeEach(() => page.draw());

const send = (label: string, type: string, clientX: number, clientY: number) =>
  act(
    async () =>
      void page.find(label)?.dispatchEvent(new MouseEvent(type, {bubbles: true, buttons: 1, clientX, clientY})),
  );

/**
 * Begins at 0, 0, so each point of `way` is also the distance from the start. The finger is lifted
 * at the last point.
 */
async function drag(label: string, ...way: [x: number, y: number][]) {
  await send(label, 'mousedown', 0, 0);
  for (const [x, y] of way) await send(label, 'mousemove', x, y);
  const [x, y] = way.at(-1) ?? [0, 0];
  await send(label, 'mouseup', x, y);
}

it('a box tells where it was dropped, also back near its place, and a trembling finger only presses it', async () => {
  const [onDrop, onPress] = [vi.fn(), vi.fn()];
  await page.draw(<DragBox label="Box" left={30} top={60} width={40} height={20} {...{onDrop, onPress}} />);
  await drag('Box', [2, 1]);
  expect([onPress.mock.calls.length, onDrop.mock.calls.length]).toEqual([1, 0]);
  // Only the last point counts: 30 + 90 = 120 and 60 − 12 = 48.
  await drag('Box', [50, 9], [90, -12]);
  expect(onDrop).toHaveBeenLastCalledWith({dx: 90, dy: -12}, {left: 120, top: 48});
  // Ends 1 from its start, yet is a drop: having gone as far as 50, it can no longer be a press.
  await drag('Box', [50, 0], [1, 0]);
  expect(onDrop).toHaveBeenLastCalledWith({dx: 1, dy: 0}, {left: 31, top: 60});
  expect(onPress).toHaveBeenCalledOnce();
});

it('an upright slider counts upwards, and its ends go one step each, also at the limit', async () => {
  const onDone = vi.fn();
  await page.draw(<UprightSlider label="Level" value={100} onDone={onDone} />);
  await page.press('Bright');
  await page.press('Dim');
  // 100 + 1 is held at 100; Dim then gives 99, as `value` is still 100.
  expect(onDone.mock.calls).toEqual([
    [100, true],
    [99, true],
  ]);
});

it('keys turn a colour as far as there are colours', async () => {
  const onChange = vi.fn();
  await page.draw(<ColorPlane color={{h: 358, s: 0.98, v: 1}} onChange={onChange} />);
  for (const key of ['ArrowRight', 'ArrowUp']) {
    await act(async () => void page.find('Color')?.dispatchEvent(new KeyboardEvent('keydown', {key, bubbles: true})));
  }
  // The hue stops at 360 and the saturation at 1; the second key begins at 358 again.
  expect(onChange.mock.calls).toEqual([[{h: 360, s: 0.98, v: 1}], [{h: 358, s: 1, v: 1}]]);
});
