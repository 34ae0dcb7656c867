import {expect, test, vi} from 'vitest';
import {toasts} from '.';

test('a toast waits for the first host and goes to the newest one', () => {
  toasts.show({type: 'centerText', text1: 'early'});
  const [page, modal] = [vi.fn(), vi.fn()];
  const endPage = toasts.host({overlay: page});
  expect(page.mock.lastCall).toEqual([{type: 'centerText', text1: 'early'}]);

  const endModal = toasts.host({overlay: modal});
  expect(modal).not.toHaveBeenCalled();
  toasts.show({type: 'centerText', text1: 'in the modal'});
  endModal();
  toasts.hide();
  expect(modal.mock.calls).toEqual([[{type: 'centerText', text1: 'in the modal'}]]);
  expect(page.mock.lastCall).toEqual([null]);
  endPage();
});
