// Ten light strings are to switch on and off by themselves, while a tenth of the packets is lost.

import {expect, test} from 'vitest';
import {pass} from '../../app/effects/testStrings';
import {setAlarm} from '../../app/screens/scenes/Timing/alarmRun';
import {openGarden} from './testGarden';

/**
 * Opens the garden and adds two helpers, one that sets alarms from the phone and one that reads
 * back what the simulated strings hold.
 */
async function openAlarms() {
  const garden = await openGarden();
  const {store, actions, strings, node, building} = garden;
  return {
    ...garden,
    // The minute goes into both the on and the off alarm, so each call leaves a pair that can be
    // told from earlier ones: minute 3 gives 18:03 and 23:03.
    set: (minute: number) =>
      setAlarm({getState: store.getState, actions}, strings.map(node), {
        isOn: true,
        isRepeated: true,
        on: {hour: 18, minute},
        off: {hour: 23, minute},
      }),
    // Reads the devices themselves and not the store. A string counts only if it has both hours at
    // this minute, and the order of the strings is kept, so a result equal to all strings means
    // that none is missing.
    keeping: (minute: number) =>
      strings.filter((address) => {
        const {alarms} = building.device(address);
        return [18, 23].every((hour) => alarms.some((alarm) => alarm.hour === hour && alarm.minute === minute));
      }),
  };
}

test('all keep both alarms', async () => {
  const {set, keeping, strings, toasts} = await openAlarms();
  for (const minute of [1, 2, 3, 4, 5, 6]) {
    void set(minute);
    await pass(60_000);
    expect([keeping(minute), toasts().at(-1)]).toEqual([strings, 'Timing set success']);
  }
});

test('one that loses its power meanwhile is named', async () => {
  const {set, keeping, strings, toasts, building, device, node} = await openAlarms();
  // The string that the phone is connected through is left out, so that the loss of power does not
  // cut the link as well.
  const [lost] = strings.filter((address) => address !== device().connectMeshAddress).slice(-1);
  // Not awaited, as the power has to go while the run is still under way.
  void set(1);
  await pass(3000);
  building.change(lost, {isPowered: false});
  await pass(60_000);
  expect(keeping(1)).toEqual(strings.filter((address) => address !== lost));
  expect(toasts().at(-1)).toBe(`Some offline devices timing set fail: ${node(lost).n}`);
});

test.each([1, 4, 7])('whoever walks away after %i s and comes back has set them all the same', async (seconds) => {
  const {set, keeping, strings, toasts, building} = await openAlarms();
  void set(1);
  await pass(seconds * 1000);
  building.setPhone({place: 9});
  await pass(8000);
  building.setPhone({place: 0});
  await pass(90_000);
  expect([keeping(1), toasts().at(-1)]).toEqual([strings, 'Timing set success']);
});

test('whoever has just come back to them need not wait until the phone has heard them all', async () => {
  const {set, keeping, strings, building} = await openAlarms();
  building.setPhone({place: 9});
  await pass(20_000);
  building.setPhone({place: 0});
  // Set directly after the return, with no pause in which the phone could hear the strings again.
  void set(1);
  await pass(60_000);
  expect(keeping(1)).toEqual(strings);
});
