/*
 * Follows one lamp without power through joining a group, a restart of the app and the return of
 * its power. It runs once with a gateway and once without, so that both ways of telling the lamp
 * are taken. In between, the address has to stay in "untold" of the group, and it goes only when
 * the lamp has been told. The first try over the server is refused, which also covers the
 * repetition.
 */
import {expect, test} from 'vitest';
import {ordersOf} from '../mesh/orders';
import {outcome} from '../store/outcome';
import {endProcess, startClaiming} from './claims/testClaims';
import {pass} from './testPhone';

const CORRIDOR = 0xc002;
const LAMP = 4;

const gateway = {m: 'A4:C1:38:00:30:01', n: 'Gateway', a: 90, t: 64, s: 1, k: '00', g: [], sn: 'A4C138003001', id: 90};

/** Under a login. `hasGateway`: the server reaches the lamps, else the phone does. */
const open = (hasGateway: boolean, more: Parameters<typeof startClaiming>[0] = {}) =>
  startClaiming({
    isCloudLogin: true,
    prepare(mesh) {
      for (const node of mesh.b_virtual_screens) node.id = node.a;
      const corridor = mesh.b_screen_groups.find(({name}) => name === 'Corridor');
      // The id makes the group one that the server knows, and the address is the one the lamp has
      // to listen to in the end.
      Object.assign(corridor ?? {}, {id: 70, group_address: CORRIDOR});
      if (hasGateway) Object.assign(mesh, {gateways: [gateway]});
    },
    ...more,
  });

test.each([
  ['the phone', false],
  ['the server', true],
])(
  'a lamp that had no power when it joined a group is told by %s as soon as it is heard, after a restart too',
  async (_, hasGateway) => {
    let app = await open(hasGateway);
    const {m} = app.node(LAMP);
    app.building.change(m, {isPowered: false});
    app.actions.addMeshNodesOnline([{macAddress: m, isOnline: false}]);
    await outcome(app.actions.cloudGroupAddNodes, {groupId: 70, groupAddress: CORRIDOR, nodes: [app.node(LAMP)]});
    const untold = () => app.mesh().b_screen_groups.find(({id}) => id === 70)?.untold;
    expect(untold()).toEqual([LAMP]);
    await pass(5000);
    endProcess(app);

    // The second app gets the same cloud, building and storage, so the untold lamp can only come
    // from what was saved, and the count of requests goes on across the restart.
    const {cloud, building, storage} = app;
    const asked = () => cloud.asked.filter((work) => work === 'items').length;
    app = await open(hasGateway, {cloud, state: building.state, storage});
    app.building.startBeacon('BLE_DEVICE_ADV_ALL');
    await pass(30_000);
    expect([untold(), asked()]).toEqual([[LAMP], 1]);

    // The first try fails, and nobody has asked for it.
    cloud.refusals.set('items', 'refused');
    app.building.change(m, {isPowered: true});
    app.shown.length = 0;
    if (hasGateway) app.actions.addMeshNodesOnline([{macAddress: m, isOnline: true}]);
    // as whoever refreshes a page does it
    else ordersOf(app.driver()).askAll();
    await pass(20_000);
    cloud.refusals.clear();
    // After a failure follow() in lateMembers.ts waits 60 seconds, so this span reaches the second
    // try.
    await pass(60_000);
    expect([untold(), app.shown]).toEqual([[], []]);
    // One request for the join, one that was refused, and one that succeeded.
    if (hasGateway) expect(asked()).toBe(3);
    else expect(Object.keys(app.building.device(m).membership?.groups ?? {})).toEqual([String(CORRIDOR)]);
  },
);
