/*
 * Draws the about page with made-up networks and checks two things: how many taps on the version
 * open the developer switch, and what somebody is told who asks for the account to be deleted.
 */
import {expect, test, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import type {MeshConfig} from '../../../common/records';
import {config} from '../../../configs/config';
import {alerts} from '../../../platform/alerts';
import {toasts} from '../../../platform/toasts';
import {LayoutComponent} from '.';

const page = await drawing();

async function draw(mesh: object, more: object = {}) {
  const actions = {saveServerAddressChangeable: vi.fn(), toast: vi.fn()};
  const ndata = [{sn: 'A', ...mesh} as MeshConfig];
  const props = {actions, ndata, isLoggedIn: true, addrChangeable: false, email: undefined, ...more};
  // A fresh key mounts the page anew, so taps counted in an earlier drawing do not carry over.
  await page.draw(<LayoutComponent key={Math.random()} {...props} navigation={{goBack: vi.fn()}} />);
  return actions;
}

test('the seventh tap alone opens the developer switch', async () => {
  const actions = await draw({});
  const tap = () => page.press(` v${config.package.version}`);
  for (let taps = 0; taps < 6; taps++) await tap();
  expect(actions.saveServerAddressChangeable).not.toHaveBeenCalled();
  await tap();
  // This eighth tap must not call the action a second time.
  await tap();
  expect(actions.saveServerAddressChangeable.mock.calls).toEqual([[true]]);
  expect(actions.toast.mock.calls).toEqual([['Dev', 500]]);
});

// Entries with s: 2 do not count as present, so the last account has neither devices nor gateways
// left.
test.each([
  [{b_virtual_screens: [{}], gateways: [{s: 1}]}, 'Please delete all devices first'],
  [{b_virtual_screens: [{s: 2}], gateways: [{s: 1}]}, 'Please delete all gateways first'],
  [{b_virtual_screens: [{s: 2}], gateways: [{s: 2}]}, 'Please contact developer'],
])('an account with %j is never said to be deleted: %s', async (mesh, answer) => {
  const told: (string | undefined)[] = [];
  const endToasts = toasts.host({overlay: (toast) => told.push(toast?.text1)});
  // Stands in for the user: it presses the second button, Confirm, as soon as the question is
  // asked.
  const asked = vi.spyOn(alerts, 'alert').mockImplementation((_title, _text, buttons) => buttons?.[1]?.onPress?.());
  await draw(mesh);
  await page.press('Delete your account');
  expect(told).toEqual([answer]);
  asked.mockRestore();
  endToasts();
});
