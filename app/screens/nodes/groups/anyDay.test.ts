// Days at random with groups: lamps join and leave them, groups get other names, are made and deleted, while lamps lose their
// power, the radio is bad and the app ends in the middle. At the end each lamp listens to the groups that list it.

import {expect, test} from 'vitest';
import {nextRandom} from '../../../../simulator/building/random';
import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshGroup} from '../../../common/records';
import {saveNewGroup} from '../../../common/saveNewGroup';
import {config} from '../../../configs/config';
import {ordersOf} from '../../../mesh/orders';
import {startPhone} from '../../../runtime/claims/testClaims';
import {pass} from '../../../runtime/testPhone';
import {lampsOf} from '../../devices/VorentaGroup/candidates';
import {finishChanges, isTelling} from '../operations';
import {openList} from '../testList';

/**
 * Unset, 0 and text that is no number all fall back to the default, as `||` passes over both 0 and
 * NaN.
 */
const DAYS = Number(process.env.DAYS) || 20;
const FIRST = Number(process.env.FIRST_DAY) || 1;
const DEEDS = 25;
const PAUSE_MS = 12_000;
const REST_MS = 180_000;
/** until a lamp has written down what it was told */
const WRITTEN_MS = 2500;

// With FIRST_DAY=7 and DAYS=3 the days are 7, 8 and 9. The number seeds the dice for deeds and
// pauses, so a single day can be run by itself.
test.each(Array.from({length: DAYS}, (_, index) => FIRST + index))(
  'after day %i each lamp listens to the groups that list it',
  async (seed) => {
    const dice = {seed};
    const random = () => nextRandom(dice);
    // Gives undefined for an empty array, whatever its type says, so the deeds check what they
    // get.
    const pick = <T>(all: readonly T[]): T => all[Math.floor(random() * all.length)];
    // Replaced when the app ends; the helpers below read the variable at each call and so follow
    // the new phone.
    let phone = await startPhone();
    phone.building.setPhone({connectMs: [300, 1500]});
    phone.building.startBeacon('BLE_DEVICE_ADV_ALL');
    await pass(10_000);
    let made = 0;

    const groups = () => phone.mesh().b_screen_groups.filter(({is_all_group}) => !is_all_group);
    const lamps = () => phone.mesh().b_virtual_screens.filter(({t}) => t < 8);
    const membersOf = (group: MeshGroup) => getNodesInGroup({group, nodesFetched: lamps()});
    /** as its page sees it */
    const isBusy = ({joining}: MeshGroup) => !!joining?.length && isTelling(phone.actions);

    const deeds: Record<string, () => unknown> = {
      join() {
        const free = lamps().filter((node) => !groups().some((group) => lampsOf(group, lamps()).includes(node)));
        const group = pick(groups().filter((each) => !isBusy(each)));
        if (!free.length || !group) return;
        const {list, tick} = openList(phone, {isClaimed: true, group});
        // The first free lamp is ticked in any case, so the press has at least one lamp to work
        // on.
        tick(...free.filter(() => random() < 0.6).map(({m}) => m), free[0].m);
        // Not awaited: the next deeds are meant to fall into the middle of this run.
        void list.add2Group();
      },
      leave() {
        const group = pick(groups().filter((each) => !isBusy(each) && membersOf(each).length));
        if (!group) return;
        void openList(phone, {isClaimed: true, group}).list.del4Group([pick(membersOf(group))]);
      },
      rename() {
        const {name} = pick(groups()) ?? {};
        if (name) phone.actions.saveMeshGroup({name, newName: `Room ${made++}`});
      },
      make() {
        const {meshModule} = phone.device();
        const groupsFetched = phone.mesh().b_screen_groups;
        if (meshModule)
          saveNewGroup({newGroupName: `Room ${made++}`, actions: phone.actions, config, groupsFetched, meshModule});
      },
      remove() {
        // Only a group without members, and with no joining under way, may go.
        const group = pick(groups().filter((each) => !isBusy(each) && !membersOf(each).length));
        if (group) phone.actions.delMeshGroup({...group, ignoreCompareGroupId: true, isCloudLogin: false});
      },
      async power() {
        const {mac, isPowered} = pick(phone.building.state.devices);
        // The loop below compares the membership with what it was 2.5 s before and goes on until
        // both are equal, so the power changes only after one quiet interval.
        const told = () => JSON.stringify(phone.building.state.devices.find((each) => each.mac === mac)?.membership);
        // What it was told just now it would forget.
        for (let before = ''; before !== told(); await pass(WRITTEN_MS)) before = told();
        phone.building.change(mac, {isPowered: !isPowered});
      },
      badRadio: () => phone.building.order({kind: 'lost', of: 'air', chance: 0.1}),
      goodRadio: () => phone.building.endFaults(),
      async end() {
        // Half of these deeds do nothing; the others start the app again from the phone as it was,
        // whatever runs were still going.
        if (random() < 0.5) return;
        phone = await startPhone(phone);
        phone.building.startBeacon('BLE_DEVICE_ADV_ALL');
      },
    };
    /** As the home does. */
    const resume = () => {
      // Picks up what an ended run left noted in a group, but only with a link and while no claim
      // is configuring the mesh.
      const {connected, meshConfiging} = phone.device();
      if (connected && !meshConfiging && groups().some(({joining, leaving}) => joining?.length || leaving?.length)) {
        void finishChanges({getState: phone.store.getState, actions: phone.actions});
      }
    };

    const told: string[] = [];
    for (let count = 0; count < DEEDS; count++) {
      const name = pick(Object.keys(deeds));
      told.push(name);
      // `power` and `end` have to finish before the pause begins; `join` and `leave` return at
      // once and go on in the background.
      await deeds[name]();
      await pass(random() * PAUSE_MS);
      resume();
    }
    // From here nothing disturbs the mesh: the faults end and every lamp has power, so what is
    // still open can be finished.
    phone.building.endFaults();
    for (const {mac} of phone.building.state.devices) phone.building.change(mac, {isPowered: true});
    // Three rests of 60 s, each followed by another chance to resume, since one attempt may not
    // finish everything.
    for (let rest = 0; rest < 3; rest++) {
      await pass(REST_MS / 3);
      resume();
      // as whoever refreshes a page does it
      ordersOf(phone.driver()).askAll();
    }
    await pass(REST_MS);

    // One row for each lamp: its address, then the groups that list it, in hex.
    const listed = lamps().map((node) => [
      node.a,
      ...groups()
        .filter((group) => membersOf(group).includes(node))
        .map(({group_address}) => group_address.toString(16)),
    ]);
    // The same rows as the lamps themselves have them. A group without models does not count as
    // listened to. Order matters in the comparison, and `Object.entries` gives whole-number keys
    // in ascending order.
    const listening = lamps().map(({a}) => [
      a,
      ...Object.entries(phone.building.device(a).membership?.groups ?? {})
        .filter(([, models]) => models.length)
        .map(([address]) => Number(address).toString(16)),
    ]);
    // A failure prints the deeds in their order, which shows what the day was like.
    expect(listening, told.join(', ')).toEqual(listed);
  },
  60_000,
);
