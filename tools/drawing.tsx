import {act, type ReactElement, useState} from 'react';
import {AppRegistry} from 'react-native';
import {afterEach} from 'vitest';

let show: (element?: ReactElement) => void = () => undefined;

const Host = () => {
  const [shown, setShown] = useState<ReactElement>();
  show = setShown;
  return shown;
};

/** What is still shown has timers, which would outlive the test's window. */
afterEach(() => act(async () => show()));

/** For tests of components: a page that draws one element after the other, and what a user does on it. */
export async function drawing() {
  Object.assign(globalThis, {IS_REACT_ACT_ENVIRONMENT: true});
  const root = document.createElement('div');
  document.body.append(root);
  AppRegistry.registerComponent('Test', () => Host);
  await act(async () => AppRegistry.runApplication('Test', {rootTag: root}));

  // Dialogs lie outside the root.
  const all = () => [...document.body.querySelectorAll<HTMLElement>('[aria-label]')];
  const find = (label: string) => all().find((element) => element.getAttribute('aria-label') === label);
  return {
    root,
    draw: (element?: ReactElement) => act(async () => show(element)),
    text: () => document.body.textContent ?? '',
    find,
    press: (label: string) =>
      act(async () => {
        const control = find(label);
        if (!control) throw new Error(`There is no "${label}" to press.`);
        control.click();
      }),
    type: (label: string, text: string) =>
      act(async () => {
        const field = find(label);
        Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
        field?.dispatchEvent(new Event('input', {bubbles: true}));
      }),
  };
}
