/*
 * The LoRa driver is driven through its listeners with fake timers, to show that it reports
 * success without any radio. A table then puts it beside a Bluetooth driver: status values and the
 * first firmware byte differ, the brightness curve is the same.
 */
import {expect, test, vi} from 'vitest';
import {LoRa} from './lora';
import {ChipBtSig2} from './sigMesh';

test('without a radio for it the phone takes a LoRa mesh as connected, and every command as done', async () => {
  vi.useFakeTimers();
  const events: string[] = [];
  const hear = (event: 'serviceConnected' | 'deviceStatusLogin') => () => events.push(event);
  // Kept by name, as the same function has to be handed over again to remove it.
  const [service, login] = [hear('serviceConnected'), hear('deviceStatusLogin')];
  LoRa.addListener('serviceConnected', service);
  LoRa.addListener('deviceStatusLogin', login);
  LoRa.doInit();
  // One millisecond short of the second after which the driver reports its connection.
  await vi.advanceTimersByTimeAsync(999);
  expect(events).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  LoRa.autoRefreshNotify({repeatCount: 2, Interval: 2000});
  LoRa.removeListener('deviceStatusLogin', login);
  // Nobody listens for logins any more, so the list below holds one login for two calls.
  LoRa.autoRefreshNotify({repeatCount: 2, Interval: 2000});
  expect(events).toEqual(['serviceConnected', 'deviceStatusLogin']);
  expect(await LoRa.setNodeGroupAddr({toDel: false, meshAddress: 1, groupAddress: 7})).toEqual([7]);
  vi.useRealTimers();
});

test.each([
  [
    LoRa,
    [
      [6, false, false],
      [3, true, false],
      [1, true, true],
    ],
    0x0e,
  ],
  [
    ChipBtSig2,
    [
      [-1, false, false],
      [0, true, false],
      [1, true, true],
    ],
    0x56,
  ],
])('each driver reads status values and firmware of its own', (driver, statuses, magic) => {
  for (const [status, isOnline, isOn] of statuses as [number, boolean, boolean][]) {
    expect([driver.isOnline(status), driver.isOn(status)]).toEqual([isOnline, isOn]);
  }
  expect(driver.isValidFirmware(Uint8Array.of(magic, 0x80, 0, 0, 0, 0, 0))).toBe(true);
  // Level 18 still gives 0 and 19 is the first to give 1; the middle, 128, gives only 49 of 255.
  expect([0, 18, 19, 128, 254, 255].map((level) => driver.gamma[level])).toEqual([0, 0, 1, 49, 253, 255]);
});
