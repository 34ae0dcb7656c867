/*
 * Connects the phone while the advertiser is still starting, and checks that the beacon takes
 * itself off the air again.
 */
import {expect, test} from 'vitest';
import {provide} from '../platform/backing';
import {createBeacon} from './beacon';
import type {Context} from './context';

test('a link that comes while the beacon begins ends it', async () => {
  const device = {connected: false, meshConfiging: false, bluetoothEnabled: true};
  let isOnAir = false;
  const takeBack = provide({
    permissions: {request: async () => true},
    advertiser: {
      available: true,
      async start() {
        isOnAir = true;
        // The beacon was needed before this call and no longer is after it, so `advertise` stops
        // the advertiser.
        device.connected = true;
      },
      async stop() {
        isOnAir = false;
      },
    },
  });
  const beacon = createBeacon({view: () => ({device}), isResting: () => false} as unknown as Context);
  await beacon.start();
  expect(isOnAir).toBe(false);
  takeBack();
});
