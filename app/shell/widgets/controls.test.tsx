import {act, createRef} from 'react';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {Switch, UpdatableText, type UpdatableTextHandle} from '.';

const page = await drawing();

it('a text that its owner sets stays until the owner draws another first text', async () => {
  const ref = createRef<UpdatableTextHandle>();
  await page.draw(<UpdatableText ref={ref} initText="80%" />);
  await act(async () => ref.current?.updateText('35%'));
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
