// The phone's clock is set while the app runs.

import {expect, test, vi} from 'vitest';
import {createPhoneStack} from '../../simulator/radio/phoneStack';
import {VorentaController} from '../cloud/vorenta';
import {ordersOf} from '../mesh/orders';
import {startClaiming} from './claims/testClaims';
import {createResetAndClaim} from './resets/resetAndClaim';
import {pass, startApp} from './testPhone';

const HOUR_MS = 3_600_000;
const LAMP = 'A4:C1:38:00:10:10';

test.each([
  ['back by an hour', -HOUR_MS],
  ['forward by a day', 24 * HOUR_MS],
])('%s, it holds up neither orders, the link nor the beacon', async (_, ms) => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  // Moves what `Date` tells without firing timers that are waiting. The shifts add up: five calls
  // in this test leave the clock five hours back or five days ahead.
  const set = () => vi.setSystemTime(Date.now() + ms);
  const press = (isOn: boolean) =>
    VorentaController.changeNodePower({...app.home(), node: {...app.node(1), o: isOn ? 1 : 0}});
  const move = (isInReach: boolean) => {
    for (const {mac} of app.building.state.devices) app.building.change(mac, {isInReach});
  };
  await pass(1000);
  set();
  await pass(12_000);
  expect(app.device().connected).toBe(true);

  for (const isOn of [true, false]) {
    const done = press(isOn);
    await pass(50);
    // The order is only 50 ms old when the clock jumps, so its waiting time spans the change.
    set();
    await pass(4000);
    expect([await done, app.building.device(1).isOn, app.online(1)?.isOn]).toEqual([true, isOn, isOn]);
  }

  move(false);
  await pass(40_000);
  expect(app.device().connected).toBe(false);
  set();
  // Lamps sleep until the phone wakes them.
  await pass(60_000);
  move(true);
  // Ordered before the link is back, so it has to outlast both the search for a lamp and the jump
  // one second later.
  const done = press(true);
  await pass(1000);
  set();
  await pass(12_000);
  expect([await done, app.building.device(1).isOn]).toEqual([true, true]);
  expect(app.shown).toEqual([]);
});

test.each([
  ['back by an hour', -HOUR_MS],
  ['forward by a day', 24 * HOUR_MS],
])('%s, it ends no claim', async (_, ms) => {
  const app = await startClaiming();
  const page = createResetAndClaim({
    ...app.context,
    mac: LAMP,
    btMac: LAMP,
    autoGatewaySetServerDomain: true,
    serverAddress: () => '',
    told: () => undefined,
  });
  await pass(12_000);
  let outcome: object | undefined;
  // Not awaited here, because the claim moves on only while the loop below lets time pass.
  void page.run().then((result) => {
    outcome = result;
  });
  for (let seconds = 0; !outcome && seconds < 60; seconds++) {
    await pass(1000);
    // Jumps come at seconds 2, 7, 12 and so on, to meet different steps of the claim. If there is
    // no outcome after 60 rounds, the check below fails on undefined.
    if (seconds % 5 === 2) vi.setSystemTime(Date.now() + ms);
  }
  expect(outcome).toEqual({result: 'done'});
  page.close();
});

test('forward by an hour between a question and its answer, it lets nobody wait for news of the lamps', async () => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  await pass(12_000);
  const end = ordersOf(app.driver()).watch();
  const {sendCommand} = app.stack;
  // Puts the original back before it sends, so the clock jumps just once, right after the next
  // command.
  app.stack.sendCommand = (...args) => {
    app.stack.sendCommand = sendCommand;
    sendCommand(...args);
    vi.setSystemTime(Date.now() + HOUR_MS);
  };
  await pass(10_000);
  // Changed at the lamp itself and not by an order, so the app can know of it only from what it
  // hears.
  app.building.change(2, {isOn: true});
  await pass(20_000);
  expect(app.online(2)?.isOn).toBe(true);
  end();
});
