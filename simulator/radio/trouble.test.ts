/*
 * Throws random events at a phone in a simulated building, then checks that it can still switch
 * the lamps. The events come from a seed, which makes a failing life repeatable. Faults are ended
 * before the check, but a claim may still be running.
 */
import {expect, test} from 'vitest';
import {nextRandom} from '../building/random';
import {openBuilding, pass} from './testPhone';

const LAMPS = [1, 2, 3, 4, 5];
const STEPS = 25;

/** What can happen to a phone in a building, again and again, with links and claims at any stage. */
async function liveThrough(seed: number) {
  const state = {seed};
  const upTo = (end: number) => Math.floor(nextRandom(state) * end);
  const {building, openPhone} = openBuilding('furnished', {ivIndex: 5});
  // A device that belongs to no network yet, for the claims below.
  const {mac = ''} = building.state.devices.find(({membership}) => !membership) ?? {};
  let phone = await openPhone();
  let isClaiming = false;
  const events: (() => unknown)[] = [
    () => phone.stack.autoConnect(),
    () => phone.stack.idleMode(!upTo(2)),
    () => phone.stack.startScan(5, false),
    () => phone.stack.changePower(1 + upTo(5), 1),
    () => building.order({kind: 'dropped', of: 'pdu', skip: upTo(20), times: 1}),
    () => building.order({kind: 'lost', of: 'pdu', mac: building.device(1 + upTo(5)).mac, times: 30}),
    () => building.setPhone({bluetooth: !building.state.phone.bluetooth}),
    async () => {
      await phone.kill();
      phone = await openPhone();
      isClaiming = false;
    },
    () => {
      const {stack} = phone;
      const end = () => {
        // A claim of a killed phone may end late; it must not clear the flag of the phone opened
        // since.
        if (stack === phone.stack) isClaiming = false;
      };
      if (!isClaiming) stack.configNode({macAddress: mac, meshAddress: 20}, [], 0, true).then(end, end);
      isClaiming = true;
    },
  ];
  for (let step = 0; step < STEPS; step++) {
    // The claim is started but not awaited, so later events can hit it at any stage.
    await events[upTo(events.length)]();
    await pass(upTo(3000));
  }
  building.endFaults();
  building.setPhone({bluetooth: true});
  return {building, phone};
}

test('whatever has happened, the phone finds its way back into the mesh', async () => {
  for (let seed = 1; seed <= 60; seed++) {
    const {building, phone} = await liveThrough(seed);
    // A claim that is still under way has its minute, and a lost member is let go before the link is there to stay.
    for (let seconds = 0; seconds < 90; seconds++) {
      phone.stack.autoConnect();
      await pass(1000);
    }
    // A lamp that the events left on would otherwise pass without having obeyed now.
    for (const address of LAMPS) phone.stack.changePower(address, 0);
    await pass(3000);
    for (const address of LAMPS) phone.stack.changePower(address, 1);
    await pass(3000);
    // The seed stands on both sides only to be shown: [7, 3] against [7] means that lamp 3 stayed
    // dark with seed 7.
    expect([seed, ...LAMPS.filter((address) => !building.device(address).isOn)]).toEqual([seed]);
  }
});
