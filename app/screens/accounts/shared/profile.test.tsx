/*
 * Drives the settings page and the page for the user's name with fake actions, whose server answer
 * the test gives by hand. So a test can look at a page while its request is pending, and then let
 * the request fail or succeed.
 */
import {act} from 'react';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import type {Actions} from '../../../cloud/actions';
import {LayoutComponent as Setting} from '../Setting';
import {LayoutComponent as UserSettingName} from '../UserSettingName';

type Callbacks = {resolved(): void; rejected(): void};

const navigation = {goBack: vi.fn(), navigate: vi.fn()};

/**
 * Both requests go to one mock, which keeps only the latest callbacks. `answer` calls one of them
 * inside `act`, so that the page is drawn again before the next expectation.
 */
function fakeActions() {
  const toast = vi.fn();
  let asked: Callbacks | undefined;
  const ask = vi.fn((request: Callbacks) => {
    asked = request;
  });
  const actions = {toast, clearCache: ask, changeUserName: ask, updateUserNameLocal: vi.fn()} as unknown as Actions;
  const answer = (how: keyof Callbacks) => act(async () => asked?.[how]());
  return {actions, answer, ask, said: () => toast.mock.calls.map(([text]) => text)};
}

it('says what came of clearing the cache, not before', async () => {
  const {draw, press} = await drawing();
  const {actions, answer, said} = fakeActions();
  await draw(<Setting actions={actions} navigation={navigation} />);
  await press('Clear cache');
  expect(said()).toEqual([]);
  await answer('rejected');
  await press('Clear cache');
  await answer('resolved');
  expect(said()).toEqual(['Fail', 'Cache clear successfully']);
});

it('sends a changed name once, and keeps it when the server has it', async () => {
  const {draw, press, find} = await drawing();
  const {actions, answer, ask} = fakeActions();
  const userInfo = {data: {user: {name: 'Ann'}}};
  await draw(<UserSettingName {...{actions, navigation, userInfo}} userId={7} />);
  expect(find('Confirm')?.getAttribute('aria-disabled')).toBe('true');

  const field = find('Username') as HTMLInputElement;
  await act(async () => {
    // React notes a value that is set on the element itself and would then see no change in the
    // event. The setter of the prototype goes past that.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, ' Bea ');
    field.dispatchEvent(new Event('input', {bubbles: true}));
  });
  await press('Confirm');
  // This press comes while the first request is pending and must not send another.
  await press('Confirm');
  expect(ask.mock.calls).toMatchObject([[{name: 'Bea'}]]);
  await answer('rejected');
  expect(navigation.goBack).not.toHaveBeenCalled();
  await press('Confirm');
  await answer('resolved');
  expect(actions.updateUserNameLocal).toHaveBeenCalledWith('Bea');
  expect(navigation.goBack).toHaveBeenCalledOnce();
});
