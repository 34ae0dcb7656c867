import {act, createRef, type ReactElement, useState} from 'react';
import {AppRegistry} from 'react-native';
import {beforeAll, expect, it, vi} from 'vitest';
import {Switch, UpdatableText, type UpdatableTextHandle} from '.';

const page = document.createElement('div');
let show: (element: ReactElement) => void;

const Host = () => {
  const [shown, setShown] = useState<ReactElement>();
  show = setShown;
  return shown;
};
const draw = (element: ReactElement) => act(async () => show(element));

beforeAll(async () => {
  Object.assign(globalThis, {IS_REACT_ACT_ENVIRONMENT: true});
  document.body.append(page);
  AppRegistry.registerComponent('Test', () => Host);
  await act(async () => AppRegistry.runApplication('Test', {rootTag: page}));
});

it('a text that its owner sets stays until the owner draws another first text', async () => {
  const ref = createRef<UpdatableTextHandle>();
  await draw(<UpdatableText ref={ref} initText="80%" />);
  await act(async () => ref.current?.updateText('35%'));
  await draw(<UpdatableText ref={ref} initText="80%" />);
  expect(page.textContent).toBe('35%');
  await draw(<UpdatableText ref={ref} initText="60%" />);
  expect(page.textContent).toBe('60%');
  await act(async () => ref.current?.clearText());
  expect(page.textContent).toBe('');
});

it('a press on a running switch takes the last one back', async () => {
  const onChange = vi.fn();
  await draw(<Switch label="Lamp" value running onChange={onChange} />);
  await act(async () => (page.querySelector('[role=switch]') as HTMLElement).click());
  expect(onChange).toHaveBeenCalledWith(false);
});
