/*
 * Tests how the tab takes scanned codes, both for claiming and for searching. The first test plays
 * the page: it keeps the dialog and the toast text in variables and follows them while a simulated
 * server stays silent and later answers. The second checks which codes reach the search.
 */
import type {SetStateAction} from 'react';
import {expect, onTestFinished, test, vi} from 'vitest';
import {toasts} from '../../../platform/toasts';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {pass} from '../../../runtime/testPhone';
import {createTab, type TabDialog} from './createTab';

const [LAMP, OTHER] = ['A4:C1:38:00:10:10', 'A4:C1:38:00:10:11'];

test('the device of a code is looked for while the server is asked, whose refusal goes when the next code is read', async () => {
  const app = await startClaiming({isCloudLogin: true});
  let dialog: TabDialog | undefined;
  let text: string | undefined;
  onTestFinished(
    toasts.host({
      overlay(toast) {
        text = toast?.text1;
      },
    }),
  );
  const tab = createTab({
    getState: app.store.getState,
    actions: app.actions,
    // Applies updater functions as a React state setter does; takeClaimCode passes one when it
    // withdraws its dialog.
    open(next: SetStateAction<TabDialog | undefined>) {
      dialog = typeof next === 'function' ? next(dialog) : next;
    },
    navigation: {navigate: vi.fn()},
    selection: {},
  } as never);
  app.cloud.refusals.set('check', 'silent');
  void tab.takeClaimCode(LAMP);
  // The check has no answer yet, but the dialog must be open already.
  await pass(100);
  expect(dialog).toEqual({kind: 'qrClaim', mac: LAMP});
  await pass(20_000);
  // The timeout has taken away both the dialog and the device it was for, leaving only the
  // message.
  expect([dialog, text]).toEqual([undefined, 'Inquire device on server timeout']);
  app.cloud.refusals.clear();
  void tab.takeClaimCode(OTHER);
  await pass(1000);
  expect([dialog, text]).toEqual([{kind: 'qrClaim', mac: OTHER}, undefined]);
});

test.each([
  ['its MAC', 'a4:c1:38:00:10:10', LAMP],
  ['the digits on it', 'A4C138001010', LAMP],
  ['an address of the web', 'https://example.org', undefined],
])('a search by code takes %s', async (_, code, mac) => {
  const app = await startClaiming();
  const search = vi.fn();
  const navigation = {navigate: vi.fn()};
  // Only what this call uses is passed in, hence the cast. The web address must not reach search
  // at all.
  createTab({getState: app.store.getState, actions: app.actions, search, navigation} as never).takeSearchCode(code);
  expect(search.mock.calls).toEqual(mac ? [[mac]] : []);
});
