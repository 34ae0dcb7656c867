/*
 * Runs the claim page against a made-up NFC backing that can be switched on and off, and plays the
 * app coming back to the front. It follows the page from the refusal through a new look to the
 * user's cancel and restart.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, test, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {alerts} from '../../../platform/alerts';
import {provide} from '../../../platform/backing';
import {device} from '../../../platform/device';
import type {NfcDiscovery} from '../../../platform/nfc/types';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {LayoutComponent} from '.';

const navigation = {goBack: vi.fn(), getParent: () => undefined, addListener: () => () => undefined} as never;

test('the page tells when no tag is looked for, and looks again as soon as that can be', async () => {
  const app = await startClaiming();
  let isOn = false;
  // Reads isOn at each call, so flipping the flag later decides how the next look ends.
  const discover = vi.fn(({disabled, promptNeeded}: NfcDiscovery) => (isOn ? promptNeeded() : disabled()));
  const end = provide({nfc: {discover, stop: async () => undefined}});
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue();
  // Holds the handler the page registered last, so the test can report a state change itself.
  let comeBack: Parameters<typeof device.onAppState>[0] = () => undefined;
  vi.spyOn(device, 'onAppState').mockImplementation((handler) => {
    comeBack = handler;
    return () => undefined;
  });
  const page = await drawing();
  await page.draw(
    <Provider store={app.store}>
      <LayoutComponent navigation={navigation} />
    </Provider>,
  );
  expect(page.text()).toContain('Please enable NFC');
  // NFC is still off: the page looks again and fails again, but this look began by itself, so no
  // second alert may appear.
  await act(async () => comeBack('active'));
  expect(page.text()).toContain('Please enable NFC');
  expect(alert).toHaveBeenCalledOnce();

  isOn = true;
  await act(async () => comeBack('active'));
  expect(page.text()).toContain('Please bring the back of your phone closer');
  await page.press('Cancel');
  // A cancel is no failure, so the button must read as a fresh start.
  expect(page.text()).not.toContain('Try again');
  await page.press('Claim device');
  expect(page.text()).toContain('Please bring the back of your phone closer');
  await page.draw();
  vi.restoreAllMocks();
  end();
});
