/*
 * Plays the removal of lamps from end to end on a simulated phone and building. Most tests begin
 * with start(), spoil something in the building, and put removals into the store as a page would.
 * From there the runtime works the queue by itself while pass() or settle() lets time go by. What
 * came of it is read in three places: the records left in the mesh, the membership that a lamp
 * itself still holds, and the messages the user was shown. A restart is played by handing storage
 * and building snapshot of one app to the next.
 */
import {expect, test, vi} from 'vitest';
import {createPhoneStack} from '../../simulator/radio/phoneStack';
import {isMeshBusy, switchMesh} from '../cloud/networks/openMesh';
import {VorentaController} from '../cloud/vorenta';
import {networkKey} from '../common/networkKey';
import {holdRadio, takeRadio} from '../mesh/holdRadio';
import {ordersOf} from '../mesh/orders';
import {openList} from '../screens/nodes/testList';
import {withoutRemovals, withRemovals} from '../store/device/removals';
import {sleepMs} from '../utils/timing';
import {type MeshRuntime, startMeshRuntime} from '.';
import {startClaiming} from './claims/testClaims';
import {pass, startApp} from './testPhone';

/** A phone that speaks to lamps itself, and is linked to them. */
async function start(more: Parameters<typeof startApp>[1] = {}) {
  // What a test passes comes last, so it overrides the defaults, for instance with the storage of
  // an earlier app.
  const app = await startApp('furnished', {stackIn: createPhoneStack, ...more});
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  // Gives the phone time to link itself: some tests read connectMeshAddress directly after
  // start().
  await pass(10_000);
  const {actions, device, node, mesh, building, shown} = app;
  return {
    ...app,
    /** as pages do it when the user has agreed */
    remove: (...addresses: number[]) => actions.saveRemovals(withRemovals(device(), addresses.map(node))),
    // Only the building changes. The store is not told, so the app has to find out by getting no
    // answer.
    cutPower: (...addresses: number[]) => {
      for (const address of addresses) building.change(node(address).m, {isPowered: false});
    },
    /** addresses on record */
    left: () =>
      mesh()
        .b_virtual_screens.map(({a}) => a)
        .sort(),
    // Empty parts are dropped before joining, so a message with one text has no stray colon.
    told: () => shown.map(({text1, text2}) => [text1, text2].filter(Boolean).join(': ')),
    async settle(): Promise<void> {
      // A removal leaves the list only when tell() has shown how it ended, so an empty list means
      // that the user was told. After 200 rounds the loop stops without an error, and the
      // expectations that follow have to notice. The last ten seconds let a surplus message or a
      // late command show up.
      for (let s = 0; s < 200 && device().removals.length; s++) await pass(1000);
      await pass(10_000);
    },
  };
}

/**
 * Serves as MAC and as shown name, and holds for addresses of one digit only: 2 gives
 * A4:C1:38:00:10:02.
 */
const nameOf = (address: number) => `A4:C1:38:00:10:0${address}`;
/**
 * With several ended removals tell() writes the names before the problem; for a single one it
 * hands the name to tellEnd(). Both read the same here.
 */
const unanswered = (...addresses: number[]) =>
  `${addresses.map(nameOf).join(', ')}: Deleted, though the device did not answer. It may stay in the mesh until this phone reaches it`;

test('of five lamps that are removed one by one two have no power: all go in turn, and the user reads it once', async () => {
  const app = await start();
  app.cutPower(2, 4);
  // Lamp 4 comes twice, and the message below must still name it once. The half seconds let later
  // removals arrive while an earlier one is in hand.
  for (const address of [2, 1, 4, 3, 5, 4]) {
    app.remove(address);
    await pass(500);
  }
  await app.settle();
  expect(app.left()).toEqual([6, 7]);
  expect([1, 3, 5].filter((address) => app.building.device(nameOf(address)).membership)).toEqual([]);
  // One message for all five, as follow() calls tell() only when next() finds nothing more. Lamps
  // 2 and 4 share the same problem text and so one line; 1, 3 and 5 have no problem and are not
  // named.
  expect(app.told()).toEqual([unanswered(2, 4)]);
});

test('nobody waits for a lamp that is known to be without power, and who keeps it after all has it', async () => {
  const app = await start();
  app.cutPower(2);
  // Lets the phone learn that 2 is silent before anything is removed. next() then takes 3 and 4
  // first, although 2 was named first.
  ordersOf(app.driver()).askAll();
  await pass(20_000);
  app.remove(2, 3, 4);
  await pass(6000);
  expect(app.left()).toEqual([1, 2, 5, 6, 7]);
  app.remove(5);
  // Takes back 2, which may be in hand, and 5, which was asked for a moment ago. isClosed() turns
  // true once the entry is off the list, so 2 ends without a fate and the message speaks of 3 and
  // 4 alone.
  app.actions.saveRemovals(withoutRemovals(app.device(), [2, 5].map(app.node)));
  await app.settle();
  expect([app.left(), app.told()]).toEqual([[1, 2, 5, 6, 7], ['Uninstall successfully']]);
});

test('another network opens when the lamp in hand has left, and the others go on when theirs is open again', async () => {
  const app = await start();
  const context = {getState: app.store.getState, actions: app.actions};
  const [other, own] = app.device().ndata.map(networkKey);
  app.cutPower(2);
  app.remove(2, 3);
  await pass(1000);
  // Not awaited, as the switch has to wait until lamp 2 is given up.
  void switchMesh(context, other);
  await pass(25_000);
  // Lamp 2 has ended and was told, so its entry is gone. That of 3 stays without a fate, because
  // its digest is not that of the network now open.
  expect([app.device().current, app.device().removals.map(({a}) => a)]).toEqual([0, [3]]);
  await pass(25_000);
  void switchMesh(context, own);
  await app.settle();
  expect(app.left()).toEqual([1, 4, 5, 6, 7]);
});

test('a lamp whose removal waits until the one that links the phone has left is told all the same', async () => {
  const app = await start();
  const link = app.device().connectMeshAddress ?? 0;
  app.remove(link);
  // The linking lamp must be in hand before the others are added; named together with them, next()
  // would take it last.
  await pass(100);
  app.remove(1, 2);
  await app.settle();
  // Asks the lamps themselves: a record could also vanish without the lamp ever having been told.
  expect([link, 1, 2].filter((address) => app.building.device(nameOf(address)).membership)).toEqual([]);
  expect(app.told()).toEqual(['Uninstall successfully']);
});

test('a press waits until a silent lamp is given up, where the phone has lost its link meanwhile', async () => {
  const app = await start();
  app.remove(2);
  // Takes away the silent lamp and the phone's own link at once, so the press needs a new link as
  // well.
  app.cutPower(2, app.device().connectMeshAddress ?? 0);
  await pass(1000);
  // Destructuring keeps the value from before the press, and the press asks for the opposite, so
  // the test holds whichever way the lamp was.
  const {isOn} = app.building.device(6);
  void VorentaController.changeNodePower({...app.home(), node: {...app.node(6), o: isOn ? 0 : 1}});
  await pass(30_000);
  expect(app.building.device(6).isOn).toBe(!isOn);
});

test('a lamp is told once what is pressed while another one is asked to leave', async () => {
  const app = await start();
  app.cutPower(2);
  app.remove(2);
  await pass(1000);
  // Spied on only now, so commands sent before the press do not count.
  const sent = vi.spyOn(app.stack, 'sendCommand');
  void VorentaController.changeNodePower({...app.home(), node: {...app.node(6), o: 1}});
  await pass(3000);
  // The removal is still listed, so the press went out while lamp 2 was being asked. Commands
  // without parameters are left out of the count below.
  expect(app.device().removals).toHaveLength(1);
  expect(sent.mock.calls.filter(([, address, params]) => address === 6 && params.length)).toHaveLength(1);
});

test.each([0, 300])('lamps that are pressed %i ms after their removal has begun have not failed', async (ms) => {
  const app = await start();
  // Read before the removal, so that the presses do not depend on records that may be gone by
  // then.
  const lamps = [1, 2].map(app.node);
  app.remove(1, 2);
  await pass(ms);
  for (const node of lamps) void VorentaController.changeNodePower({...app.home(), node: {...node, o: 1}});
  await app.settle();
  expect([app.left(), app.told()]).toEqual([[3, 4, 5, 6, 7], ['Uninstall successfully']]);
});

test('whoever needs the radio has it when the lamp in hand is done, and before the next one', async () => {
  const app = await start();
  app.cutPower(2);
  app.remove(2, 3);
  await pass(1000);
  expect(isMeshBusy({getState: app.store.getState, actions: app.actions})).toBe(true);
  let before: number[] | undefined;
  // Queues for the radio while lamp 2 is in hand. The callback notes the records at the moment it
  // gets its turn, then keeps the radio for 30 s.
  void holdRadio({actions: app.actions, driver: app.driver()}, () => {
    before = app.left();
    return sleepMs(30_000);
  });
  await pass(45_000);
  expect([before, app.left()]).toEqual([
    [1, 3, 4, 5, 6, 7],
    [1, 3, 4, 5, 6, 7],
  ]);
  await app.settle();
  expect(app.left()).toEqual([1, 4, 5, 6, 7]);
  // Two messages, as the held radio ends the run after 2: next() returns nothing and tell()
  // reports 2 alone. Lamp 3 follows in a run of its own, and a single one is told by name.
  expect(app.told().slice(-2)).toEqual([unanswered(2), `${nameOf(3)}: Uninstall successfully`]);
});

test('what an end of the app cuts short goes on with the next start; what the user has not read he reads then', async () => {
  const first = await start();
  first.cutPower(2);
  first.remove(2, 3);
  await pass(3000);
  first.end();
  const second = await start({storage: first.storage, state: first.building.snapshot()});
  // In the background the removals go on, but tell() returns early, so the fates stay stored for
  // the third start.
  second.go('background');
  await pass(60_000);
  expect([second.left(), second.told()]).toEqual([[1, 4, 5, 6, 7], []]);
  second.end();
  const third = await start({storage: second.storage, state: second.building.snapshot()});
  await third.settle();
  expect(third.told()).toEqual([unanswered(2)]);
});

test('a lamp that is being asked when the user logs out keeps its record, and is asked again after the next login', async () => {
  let runtime: MeshRuntime | undefined;
  const app = await start({
    // Keeps the runtime at hand, so that it can be ended while store and building live on. The
    // returned end() reads the variable late and so ends whichever runtime was started last.
    run: (...parts) => {
      runtime = startMeshRuntime(...parts);
      return {end: () => runtime?.end()};
    },
  });
  app.cutPower(2);
  app.remove(2);
  await pass(3000);
  runtime?.end();
  // Long enough to show that the ended runtime neither deletes the record nor notes a fate.
  await pass(100_000);
  expect(app.left()).toContain(2);
  runtime = startMeshRuntime(app.store, app.actions);
  await app.settle();
  expect([app.left().includes(2), app.told()]).toEqual([false, [unanswered(2)]]);
});

test('a removal that an earlier start has left over waits until the server has told who is in the network by now', async () => {
  const {actions, device, node, mesh, cloud} = await startClaiming({
    isCloudLogin: true,
    prepare(network) {
      // Ids and a gateway put these nodes on the road through the cloud, where mustWait() holds a
      // removal back until gotDataFromServer is true.
      for (const each of network.b_virtual_screens) each.id = each.a;
      network.gateways = [{...network.b_virtual_screens[0], m: 'A4:C1:38:00:30:01', a: 90, t: 64, id: 90}];
    },
  });
  actions.saveRemovals(withRemovals(device(), [node(2), node(3)]));
  await pass(20_000);
  expect(cloud.asked).not.toContain('deleteNode');
  // Another phone has claimed one of them anew.
  const {m: macAddress, n: name, k: dhmKey, e: elementCnt, i: nodeInfo, t: type} = node(2);
  actions.addMeshNodesClaimed({name, macAddress, meshAddress: 40, nodeInfo, dhmKey, elementCnt, type});
  actions.saveGotDataFromServer(true);
  await pass(20_000);
  // Only node 3 is deleted on the server. The removal of 2 finds no record with its MAC at address
  // 2 any more, since that is now at 40, and counts as gone without asking.
  expect(cloud.asked.filter((work) => work === 'deleteNode')).toHaveLength(1);
  expect(mesh().b_virtual_screens.flatMap(({a}) => (a === 3 || a === 40 ? a : []))).toEqual([40]);
});

test('the only lamp, which answers and stays, goes when it was switched off and on as asked, and can be claimed again', async () => {
  const app = await start();
  app.cutPower(2, 3, 4, 5, 6, 7);
  app.building.order({kind: 'refused', of: 'leaving'});
  const lamp = app.building.device(1);
  app.remove(1);
  await app.settle();
  expect([app.left(), app.told()]).toEqual([[1, 2, 3, 4, 5, 6, 7], [expect.stringContaining('has not left')]]);
  // Off first, then on: this is the step by hand that the user was asked for.
  for (const isPowered of [false, true]) app.building.change(lamp.mac, {isPowered});
  await pass(20_000);
  app.remove(1);
  await app.settle();
  expect(app.left()).toEqual([2, 3, 4, 5, 6, 7]);
  // The lamp still refuses to leave, so the record is deleted while the lamp remains a member.
  expect(lamp.membership).toBeDefined();
  expect(app.told().at(-1)).toContain('Deleted, though the device has not left the mesh yet');

  takeRadio({actions: app.actions, driver: app.device().meshModule, newcomer: ''});
  const list = openList(app);
  await list.scan();
  list.tick(lamp.mac);
  await list.run();
  const record = app.mesh().b_virtual_screens.find(({m}) => m === lamp.mac);
  // Compared with what the lamp itself holds, so the new record has to carry its actual address
  // and key.
  expect(record).toMatchObject({a: lamp.membership?.address, k: lamp.membership?.deviceKey});
});
