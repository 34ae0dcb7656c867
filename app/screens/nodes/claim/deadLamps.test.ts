/*
 * Runs claims over eight simulated lamps, while the third one loses its power or answers badly,
 * while the run is stopped early, or while a lamp of the house is switched. Each test begins with
 * tickAll, starts config() without awaiting it, and lets time pass up to the moment it is about.
 * The checks read the lamps still ticked and the failures by address: a lamp that has joined loses
 * its tick, and one that was given up keeps it beside its failure.
 */
import {expect, test} from 'vitest';
import type {Fault} from '../../../../simulator/building/building';
import {VorentaController} from '../../../cloud/vorenta';
import {expectAllKnown} from '../../../runtime/claims/testClaims';
import {openSite, timeUntil} from '../../../runtime/claims/testSite';
import {pass} from '../../../runtime/testPhone';
import {openList} from '../testList';

/** Eight new lamps are ticked; the third one will lose its power. */
async function tickAll() {
  const site = await openSite(8);
  const list = openList(site);
  void list.list.refreshMeshNodes();
  await pass(4000);
  list.tick(...site.macs);
  // The tests poll wasAsked on this object while a run goes on, to learn when the turn of the lamp
  // has come.
  const dead = site.building.device(site.macs[2]);
  const die = () => site.building.change(dead.mac, {isPowered: false});
  const untilOver = (limitMs?: number) => timeUntil(() => !list.list.configing, limitMs);
  return {...site, ...list, dead, die, untilOver};
}

/** Phones miss a device after five seconds. */
const MISSED_MS = 5000;

test.each([undefined, 0, 150, 300, 450])(
  'a lamp without power %s ms after its turn has come says so soon, and holds up nobody',
  async (ms) => {
    const {list, dead, die, failures, ticked, untilOver} = await tickAll();
    // Without a number the lamp is dark before the run begins, and the die() further down only
    // repeats the change.
    if (ms === undefined) die();
    void list.config();
    // A lamp that was dark from the start is not waited for by wasAsked. Its turn shows in the
    // ticks instead: it is the third, so it stands first as soon as the two before it have joined.
    await timeUntil(() => (ms === undefined ? ticked()[0] === dead.mac : dead.wasAsked));
    await pass(ms ?? 0);
    die();
    expect(await timeUntil(() => failures()[dead.mac])).toBeLessThan(MISSED_MS + 5500);
    // Six or more of the eight are still ticked, so at most two have joined: the failure is told
    // while the lamps behind the dead one still wait.
    expect(ticked().length).toBeGreaterThan(5);
    expect(await untilOver()).toBeLessThan(28_000);
    expect(ticked()).toEqual([dead.mac]);
    expect(failures()).toEqual({[dead.mac]: expect.stringContaining('not heard any more')});
  },
);

test.each([0, 150, 300, 450])('a lamp that has power again when the others are done joins after %s ms', async (ms) => {
  const {list, building, dead, die, failures, ticked, untilOver} = await tickAll();
  void list.config();
  await timeUntil(() => dead.wasAsked);
  await pass(ms);
  die();
  await timeUntil(() => failures()[dead.mac]);
  // Power comes back once the failure is told, with the run still going. The same run has to come
  // back to the lamp, and its success has to clear the failure as well as the tick.
  building.change(dead.mac, {isPowered: true});
  await untilOver();
  expect([ticked(), failures()]).toEqual([[], {}]);
});

// Each row holds the faults, a part of the text they must lead to, and the most milliseconds from
// the lamp's turn to that text.
test.each<[Omit<Fault, 'mac'>[], string, number]>([
  [[{kind: 'refused', of: 'connect'}], 'The device accepts no connection', 7000],
  [[{kind: 'refused', of: 'secondClaim'}], 'The device does not answer. Switch it off and on', 12_000],
  // Silent as soon as it has joined.
  [
    [
      {kind: 'lost', of: 'pdu'},
      {kind: 'lost', of: 'air'},
    ],
    'The device does not answer. Switch it off and on',
    24_000,
  ],
])('a lamp with %j is tried again when the others are done', async (faults, why, mostMs) => {
  const {list, building, dead, failures, ticked, untilOver} = await tickAll();
  dead.wasAsked = true;
  for (const fault of faults) building.order({...fault, mac: dead.mac});
  void list.config();
  await timeUntil(() => ticked()[0] === dead.mac);
  expect(await timeUntil(() => failures()[dead.mac])).toBeLessThan(mostMs);
  expect(failures()[dead.mac]).toContain(why);
  // One tick left means that the other seven have joined. The faults end only now, so the lamp can
  // join in no earlier attempt.
  await timeUntil(() => ticked().length === 1);
  building.endFaults();
  await untilOver();
  expect([ticked(), failures()]).toEqual([[], {}]);
});

test('a run that is stopped while it looks for a lamp ends at once, and blames nobody', async () => {
  const {list, macs, dead, die, failures, ticked, tick, shown, untilOver} = await tickAll();
  // Ticking a second time takes the tick off, which leaves the dead lamp as the only one to claim.
  tick(...macs.filter((mac) => mac !== dead.mac));
  die();
  void list.config();
  await pass(1500);
  list.stopClaim();
  expect(await untilOver()).toBeLessThan(300);
  expect([ticked(), failures()]).toEqual([[dead.mac], {}]);
  expect(shown.at(-1)?.text1).toBe('Stopping after this device');
});

test.each([0, 150, 450])(
  'a run that is stopped ends soon though its lamp has fallen silent after %s ms, and the next one takes the lamp',
  async (ms) => {
    const app = await tickAll();
    const {list, building, dead, die, ticked, untilOver} = app;
    void list.config();
    await timeUntil(() => dead.wasAsked);
    await pass(ms);
    die();
    list.stopClaim();
    expect(await untilOver()).toBeLessThan(5500);
    // Two lamps joined before the silent one, so it and the five behind it keep their ticks: 8 - 2
    // = 6. The next run takes these six.
    expect(ticked()).toHaveLength(6);
    building.change(dead.mac, {isPowered: true});
    await app.run();
    expect(ticked()).toEqual([]);
    expectAllKnown(app);
  },
);

test('a run that is stopped in its first moment claims nothing', async () => {
  const {list, building, macs, ticked, untilOver} = await tickAll();
  void list.config();
  await pass(100);
  list.stopClaim();
  expect(await untilOver()).toBeLessThan(1000);
  // Five more seconds would bring to light a claim that went on behind the ended run.
  await pass(5000);
  expect([ticked(), macs.filter((mac) => building.device(mac).membership)]).toEqual([macs, []]);
});

test.each([0, 3000])('lamps of the house are switched at once during claims that take %s ms a step', async (ms) => {
  const {list, building, home, node, untilOver, ticked} = await tickAll();
  if (ms) building.order({kind: 'late', of: 'claim', ms, times: 10});
  void list.config();
  await pass(1000);
  const {isOn} = building.device(4);
  const pressed = VorentaController.changeNodePower({...home(), node: {...node(4), o: isOn ? 0 : 1}});
  // With steps of 3000 ms, a switch that waited for even one of them would miss this limit by far.
  expect(await timeUntil(() => building.device(4).isOn !== isOn)).toBeLessThan(300);
  await untilOver();
  expect(await pressed).toBe(true);
  expect(ticked()).toEqual([]);
});
