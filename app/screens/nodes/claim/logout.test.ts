/*
 * Logs out in the middle of claims and removals, and checks that the login ends only after the run
 * has. endLogin is started without being awaited, and the tests watch user.secret in the store,
 * whose loss marks the end of the login. A device in hand is finished first, and those behind it
 * are left as they were.
 */
import {expect, test} from 'vitest';
import {whileLeaving} from '../../../mesh/holdRadio';
import {expectAllKnown} from '../../../runtime/claims/testClaims';
import {openSite, timeUntil} from '../../../runtime/claims/testSite';
import {pass} from '../../../runtime/testPhone';
import {endLogin} from '../../../shell/endLogin';
import {sleepMs} from '../../../utils/timing';
import {openList} from '../testList';

// Each row holds the milliseconds before the logout and the lamps that have joined by its end.
// After 4500 ms it is three, so slice(3) leaves the last two of five ticked.
test.each([
  [100, 0],
  [1500, 1],
  [4500, 3],
])(
  'a logout %s ms after a claim run has begun lets %s of five lamps join, which the server knows',
  async (ms, joined) => {
    const site = await openSite(5, true);
    const {list, tick, ticked} = openList(site);
    void list.refreshMeshNodes();
    await pass(4000);
    tick(...site.macs);
    void list.config();
    await pass(ms);
    const isLoggedIn = () => !!site.store.getState().user.secret;
    void endLogin(site.actions);
    // The secret is still there right after the call, as the lamp in hand has yet to be finished.
    expect(isLoggedIn()).toBe(true);
    await timeUntil(() => !isLoggedIn());
    expect([list.configing, ticked()]).toEqual([false, site.macs.slice(joined)]);
    expectAllKnown(site);
  },
);

test('a logout during a removal lets the lamp in hand leave, and no other', async () => {
  const site = await openSite(0, true);
  const {list, tick, ticked} = openList(site, {isClaimed: true});
  tick();
  const before = ticked().length;
  void list.config();
  await pass(1500);
  void endLogin(site.actions);
  await timeUntil(() => !site.store.getState().user.secret);
  expect([list.configing, ticked().length]).toEqual([false, before - 1]);
  // It answers, and then it goes.
  await pass(1000);
  expectAllKnown(site);
});

test('a claim run that still waits for a removal takes no lamp in after a logout', async () => {
  const site = await openSite(2, true);
  const {list, tick} = openList(site);
  void list.refreshMeshNodes();
  await pass(4000);
  tick(...site.macs);
  // Holds the radio as a removal of five seconds would. The logout comes after 500 ms, while the
  // run still waits, and the 30 seconds that follow reach far beyond the end of the removal.
  void whileLeaving({actions: site.actions}, () => sleepMs(5000));
  void list.config();
  await pass(500);
  void endLogin(site.actions);
  await pass(30_000);
  expect(site.store.getState().user.secret).toBeFalsy();
  expect(site.macs.map((mac) => site.building.device(mac).membership)).toEqual([undefined, undefined]);
});
