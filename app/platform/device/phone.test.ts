/*
 * Checks which name the phone gets from the two that the system tells. One mocked object plays
 * both `expo-device` and `phoneSystem`, and each case fills it anew: at level 28 `ownName` wins
 * unless it is null, at level 34 it is ignored.
 */
import {expect, test, vi} from 'vitest';

const phone = vi.hoisted(() => ({deviceName: '', platformApiLevel: 0, ownName: null as string | null}));
vi.mock('expo-device', () => phone);
vi.mock('../phoneSystem', () => ({phoneSystem: phone}));
vi.mock('expo-application', () => ({nativeApplicationVersion: '1'}));
vi.mock('expo-localization', () => ({getLocales: () => []}));
vi.mock('expo-navigation-bar', () => ({}));

const BEACON = 'BLE_DEVICE_ADV_ALL';

// The system tells its Bluetooth name up to Android 12, later one that no advertisement changes.
test.each([
  ['Android 9, ended while it advertised', {platformApiLevel: 28, deviceName: BEACON, ownName: 'Panel'}, 'Panel'],
  ['Android 9, ended in good order', {platformApiLevel: 28, deviceName: 'Panel', ownName: null}, 'Panel'],
  ['Android 14', {platformApiLevel: 34, deviceName: 'Panel', ownName: 'Panel over Bluetooth'}, 'Panel'],
])('the phone is not called after its advertisement: %s', async (_, state, name) => {
  Object.assign(phone, state);
  // The name is worked out once, while the module loads, so it must be loaded afresh after the
  // state is set.
  vi.resetModules();
  expect((await import('./index.ts')).device.facts.name).toBe(name);
});
