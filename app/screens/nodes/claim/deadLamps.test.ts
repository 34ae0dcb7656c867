import {expect, test} from 'vitest';
import {VorentaController} from '../../../cloud/vorenta';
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
  const dead = site.building.device(site.macs[2]);
  const die = () => site.building.change(dead.mac, {isPowered: false});
  const untilOver = (limitMs?: number) => timeUntil(() => !list.list.configing, limitMs);
  return {...site, ...list, dead, die, untilOver};
}

test.each([undefined, 0, 300, 1500])(
  'a lamp without power %s ms after its turn has come holds up nobody',
  async (ms) => {
    const {list, dead, die, failures, ticked, untilOver} = await tickAll();
    if (ms === undefined) die();
    void list.config();
    if (ms !== undefined) {
      await timeUntil(() => dead.wasAsked);
      await pass(ms);
      die();
    }
    expect(await untilOver()).toBeLessThan(ms === undefined ? 30_000 : 50_000);
    expect(ticked()).toEqual([dead.mac]);
    expect(failures()).toEqual({[dead.mac]: expect.stringContaining('not heard any more')});
  },
);

test('a run that is stopped while it looks for a lamp ends at once, and blames nobody', async () => {
  const {list, macs, dead, die, failures, ticked, tick, shown, untilOver} = await tickAll();
  tick(...macs.filter((mac) => mac !== dead.mac));
  die();
  void list.config();
  await pass(1500);
  list.stopClaim();
  expect(await untilOver()).toBeLessThan(300);
  expect([ticked(), failures()]).toEqual([[dead.mac], {}]);
  expect(shown.at(-1)?.text1).toBe('Claiming, please wait a moment');
});

test.each([0, 3000])('lamps of the house are switched between two claims that take %s ms a step', async (ms) => {
  const {list, building, home, node, untilOver, ticked} = await tickAll();
  if (ms) building.order({kind: 'late', of: 'claim', ms, times: 10});
  void list.config();
  await pass(1000);
  const {isOn} = building.device(4);
  const start = ticked().length;
  const pressed = VorentaController.changeNodePower({...home(), node: {...node(4), o: isOn ? 0 : 1}});
  await timeUntil(() => building.device(4).isOn !== isOn);
  expect(start - ticked().length).toBeLessThan(3);
  await untilOver();
  expect(await pressed).toBe(true);
  expect(ticked()).toEqual([]);
});
