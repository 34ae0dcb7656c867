/*
 * Runs the phone's alerts against a mock that, like the phone, holds one alert and dismisses the
 * one before it.
 */
import {expect, test, vi} from 'vitest';
import type {AlertButton} from './types';

interface Native {
  title: string;
  buttons: AlertButton[];
  onDismiss(): void;
}
/**
 * The mock's factory is moved above the imports, so the state it uses has to be hoisted with it.
 */
const phone = vi.hoisted(() => ({shown: undefined as Native | undefined}));

vi.mock('react-native', () => ({
  Alert: {
    alert(title: string, _: unknown, buttons: AlertButton[], {onDismiss}: Native) {
      const before = phone.shown;
      phone.shown = {title, buttons, onDismiss};
      // The newer alert is already in place here, so the older one finds that it is no longer
      // shown, and stays open.
      before?.onDismiss();
    },
  },
}));
const {alerts} = await import('./index.ts');

const leave = () => {
  const left = phone.shown;
  phone.shown = undefined;
  return left;
};
const press = () => leave()?.buttons.at(-1)?.onPress?.();

test('an alert that a newer one has taken the place of comes back, until it is answered', () => {
  const answers: string[] = [];
  const ask = (title: string, then?: () => void) => {
    const onPress = () => {
      answers.push(title);
      then?.();
    };
    alerts.alert(title, '', [{text: 'Yes', onPress}], {cancelable: true});
  };
  ask('first');
  // Its answer opens a third alert while the second is closing; that one must not be shown twice,
  // nor be covered by the first.
  ask('second', () => ask('third'));
  ask('left');
  leave()?.onDismiss();
  expect(phone.shown?.title).toBe('second');
  press();
  expect(phone.shown?.title).toBe('third');
  press();
  press();
  expect(answers).toEqual(['second', 'third', 'first']);
  expect(phone.shown).toBeUndefined();
});

test('an alert that has gone with the window of the app is there again in the next one', () => {
  alerts.host(() => undefined);
  const answered = vi.fn();
  alerts.alert('question', '', [{text: 'Yes', onPress: answered}]);
  leave();
  // The first host only marks that there is a window; from the second on, the newest open alert is
  // shown again.
  alerts.host(() => undefined);
  expect(phone.shown?.title).toBe('question');
  press();
  expect(answered).toHaveBeenCalledTimes(1);
  alerts.host(() => undefined);
  expect(phone.shown).toBeUndefined();
});
