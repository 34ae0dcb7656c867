/*
 * Puts a simulated phone and its lamps through group changes that are cut short, by the app ending
 * or by a lamp falling silent, and compares the phone's record with what the lamps listen to.
 * Changes are started without being awaited; `pass` then moves time in small steps until the lamp
 * has reacted, and the test interrupts there. A run handed back to `start` is continued by the
 * next one, so notes stored by the first are what the second works from.
 */
import {expect, test} from 'vitest';
import {ordersOf} from '../../../mesh/orders';
import {type Claiming, startPhone} from '../../../runtime/claims/testClaims';
import {pass} from '../../../runtime/testPhone';
import {finishChanges} from '../operations';
import {openList} from '../testList';

const CORRIDOR = 0xc002;
const MEMBER = 3;
const OTHER = 5;

/** The same phone again, after its app has ended. */
async function start(before?: Claiming) {
  const app = await startPhone(before);
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(10_000);
  // Looked up anew on each call, because the record changes while a test runs.
  const corridor = () => app.mesh().b_screen_groups.find(({group_address}) => group_address === CORRIDOR);
  return {
    ...app,
    corridor,
    list: openList(app, {isClaimed: true, group: corridor()}).list,
    finish: () => finishChanges({getState: app.store.getState, actions: app.actions}),
    reach: (a: number, isInReach: boolean) => app.building.change(app.node(a).m, {isInReach}),
    members: () => corridor()?.b_program_lists[0].b_program_parts.map(({a}) => a),
    /** how many of the lamp's models listen to the group */
    listening: (a: number) => app.building.device(a).membership?.groups?.[CORRIDOR]?.length ?? 0,
    /** as whoever refreshes a page does it */
    async hear() {
      ordersOf(app.driver()).askAll();
      await pass(30_000);
    },
  };
}

test('a lamp that the app was taking out of a group as it ended leaves it after the next start', async () => {
  let app = await start();
  void app.list.del4Group([app.node(MEMBER)]);
  // Steps of 10 stop close to the moment when no model listens any more, before the app has
  // recorded it.
  while (app.listening(MEMBER)) await pass(10);
  // The record does not know it yet.
  expect(app.members()).toEqual([MEMBER]);
  app = await start(app);
  // The lamp counts as a member until it is known to have left; only the stored note tells that it
  // was leaving.
  expect([app.members(), app.corridor()?.leaving]).toEqual([[MEMBER], [MEMBER]]);
  void app.finish();
  await pass(30_000);
  expect([app.members(), app.corridor()?.leaving, app.listening(MEMBER)]).toEqual([[], [], 0]);
});

test('a lamp that goes silent while it is told listens to its groups as soon as it is heard, and to no others', async () => {
  const app = await start();
  const all = app.listening(MEMBER);
  void app.list.del4Group([app.node(MEMBER)]);
  // One changed count ends the wait, so the lamp may have obeyed only in part when it falls
  // silent.
  while (app.listening(MEMBER) === all) await pass(10);
  app.reach(MEMBER, false);
  await pass(60_000);
  void app.list.addNodes2Group({nodes: [app.node(OTHER)], group: app.corridor()});
  while (!app.listening(OTHER)) await pass(10);
  app.reach(OTHER, false);
  await pass(60_000);
  // Both attempts have been given up by now: the notes are gone, the membership is as before, and
  // the doubt is kept in `unsure` of each node.
  expect([app.members(), app.corridor()?.leaving, app.corridor()?.joining]).toEqual([[MEMBER], [], []]);

  for (const a of [MEMBER, OTHER]) app.reach(a, true);
  await app.hear();
  expect([app.listening(MEMBER), app.listening(OTHER)]).toEqual([all, 0]);
  // Once a lamp has been heard and put right, its doubt is cleared.
  expect([MEMBER, OTHER].map((a) => app.node(a).unsure)).toEqual([[], []]);
});

test('a group can be deleted though a lamp on its way there never came back, and that lamp listens to it no more', async () => {
  let app = await start();
  void app.list.addNodes2Group({nodes: [app.node(OTHER)], group: app.corridor()});
  while (!app.listening(OTHER)) await pass(10);
  app = await start(app);
  const group = app.corridor();
  expect(group?.joining).toEqual([OTHER]);
  app.actions.delMeshGroup({...group, ignoreCompareGroupId: true, isCloudLogin: false});
  await app.hear();
  expect([app.corridor(), app.listening(OTHER)]).toEqual([undefined, 0]);
});
