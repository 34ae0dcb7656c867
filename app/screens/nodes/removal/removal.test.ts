/*
 * Runs deletions from a node list against a simulated building and cloud, and checks three sides
 * of the result: what the app still lists, what the devices still hold, and what the user is told.
 * Most tests open a list over a linked phone, tick nodes by address, order faults or refusals, and
 * then run the removal. The last one calls the controller directly, to see that other commands get
 * through meanwhile. Time moves through pass, so the waits belong to the expected behaviour.
 */
import {expect, test, vi} from 'vitest';
import type {Fault} from '../../../../simulator/building/building';
import {VorentaController} from '../../../cloud/vorenta';
import {meshOpcodes} from '../../../mesh/opcodes';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {openSite, timeUntil} from '../../../runtime/claims/testSite';
import {pass} from '../../../runtime/testPhone';
import {openList} from '../testList';

const SENSOR = 7;

/** A phone that is linked to its mesh, and a list of the members. */
async function open(isCloudLogin: boolean, props: Parameters<typeof openList>[1] = {}) {
  const app = await startClaiming({
    isCloudLogin,
    prepare(mesh) {
      // Gives each node an id, since a forced deletion with a login asks the server only about
      // nodes that have one.
      for (const node of mesh.b_virtual_screens) node.id = node.a;
    },
  });
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(3000);
  const list = openList(app, {isClaimed: true, ...props});
  return {
    ...app,
    ...list,
    // Tests name nodes by mesh address, while the list ticks them by MAC.
    tick: (...addresses: number[]) => list.tick(...addresses.map((a) => app.node(a).m)),
    // The sort compares as text, which suits the one-digit addresses used here; 10 would come
    // before 2.
    left: () =>
      app
        .mesh()
        .b_virtual_screens.map(({a}) => a)
        .sort(),
    // Copied first, because sort works in place and would otherwise reorder the array held in the
    // store.
    waiting: () => [...(app.mesh().uploadDeleteNodeIds ?? [])].sort(),
    // Takes the second line of the last message, or the first where the second is empty.
    text: () => app.shown.at(-1)?.text2 || app.shown.at(-1)?.text1,
  };
}

const reset = {of: meshOpcodes.NODE_RESET} as const;

// The fault leaves out the MAC because nodes exist only once the app is open; it is always ordered
// for node 3. With times: 3 the removal still succeeds, while the same fault without a count makes
// it fail.
test.each<[string, boolean, number[], Omit<Fault, 'mac'> | undefined, number[], string]>([
  ['all answer', false, [3, 4], undefined, [1, 2, 5, 6, 7], 'Uninstall successfully'],
  ['one is deaf', false, [3, 4], {kind: 'lost', ...reset}, [1, 2, 3, 5, 6, 7], 'Some uninstall failed'],
  ['the only one is deaf', true, [3], {kind: 'lost', ...reset}, [1, 2, 3, 4, 5, 6, 7], 'Remove failed'],
  [
    'one answers the second time',
    true,
    [3],
    {kind: 'lost', times: 3, ...reset},
    [1, 2, 4, 5, 6, 7],
    'Uninstall successfully',
  ],
])(
  'when %s, with a login %s, of %j those that left are forgotten, and the others stay ticked',
  async (_, isCloudLogin, ticked, fault, left, text) => {
    const app = await open(isCloudLogin);
    app.tick(...ticked);
    if (fault) app.building.order({...fault, mac: app.node(3).m});
    await app.run();
    expect([app.left(), app.text()]).toEqual([left, text]);
    // Node 3 keeps its tick only if it was ticked and is still a member. Node 4, ticked beside it,
    // must lose its own.
    expect(app.ticked()).toEqual(left.includes(3) && ticked.includes(3) ? [app.node(3).m] : []);
    // Without a login the deleted addresses wait to be told to the server. With one nothing is
    // left waiting.
    expect(app.waiting()).toEqual(isCloudLogin ? [] : ticked.filter((a) => !left.includes(a)));
    for (const a of left) expect(app.building.device(a).membership).toBeDefined();
  },
);

test('the node that links the phone to the others leaves last', async () => {
  const app = await open(false);
  const {connectMeshAddress: link = 0} = app.device();
  // The link is ticked first, so leaving in the order of the ticks would fail the test.
  app.tick(link, 1, 2);
  const order: number[] = [];
  app.store.subscribe(() => {
    // Notes each address once, when it is first missing. The link is looked at first, so if it
    // vanished in the same update as another node it would be noted before that one, and the check
    // below would fail.
    for (const a of [link, 1, 2]) if (!app.left().includes(a) && !order.includes(a)) order.push(a);
  });
  await app.run();
  // Three entries also prove that the link is neither 1 nor 2.
  expect(order).toHaveLength(3);
  expect(order[2]).toBe(link);
});

test('what the server has refused stays to be read, and is asked for again later', async () => {
  const app = await open(true);
  app.cloud.refusals.set('deleteNode', 'refused');
  app.tick(3);
  await app.run();
  // The node has left the list although the server refused; its address waits for a later request.
  expect([app.left().includes(3), app.waiting(), app.text()]).toEqual([false, [3], 'no deleteNode']);
});

test('of several causes none hides the other', async () => {
  const app = await open(true);
  app.cloud.refusals.set('deleteNode', 'refused');
  // Node 3 does not hear its reset, while node 4 leaves and is then refused by the server. The
  // device's failure takes the first line of the message and the server's the second.
  app.building.order({kind: 'lost', ...reset, mac: app.node(3).m});
  app.tick(3, 4);
  await app.run();
  expect(app.shown.at(-1)).toMatchObject({text1: 'Some uninstall failed', text2: 'no deleteNode'});
  expect(app.failures()).toEqual({[app.node(3).m]: 'Remove failed'});
});

test('a forced deletion takes what the server gives up, and asks no device', async () => {
  const app = await open(true);
  app.cloud.refusals.set('deleteNode', 'refused');
  app.tick(3, SENSOR);
  void app.list.forceDelMeshNode();
  await pass(1000);
  // The light and the sensor are refused separately, so both must still be there.
  expect(app.left()).toEqual([1, 2, 3, 4, 5, 6, 7]);
  app.cloud.refusals.clear();
  // Ticked again because the refused run has cleared the selection.
  app.tick(3, SENSOR);
  void app.list.forceDelMeshNode();
  await pass(1000);
  expect(app.left()).toEqual([1, 2, 4, 5, 6]);
  // Still a member on its own side: the app forgot it without a reset.
  expect(app.building.device(3).membership).toBeDefined();
});

test('the user is asked first; then the cadence ends, and cascaded strings stand alone again', async () => {
  const app = await open(false, {sceneCadenceOn: true});
  const [meeting, corridor] = app.mesh().b_screen_groups.filter((group) => !group.is_all_group);
  for (const {name} of [meeting, corridor]) app.actions.saveMeshGroup({name, is_cascaded: true});
  app.actions.setNodeSwGroupAddr({
    macAddress: app.node(3).m,
    groupAddresses: [meeting, corridor].map((group) => group.group_address),
  });
  // Only strings that are on count for a release. Without this the question would name no group
  // and no cascade would be undone.
  app.actions.addMeshNodesOnline([{macAddress: app.node(3).m, isOnline: true, isOn: true}]);
  app.actions.saveScene({sceneCadenceOn: true});
  const place = vi.spyOn(app.driver(), 'cascadeLightStringGroup');
  app.tick(3);
  app.list.deleteNode({force: false});
  const question = app.alerts.at(-1);
  expect(question?.message).toMatch(/\[Meeting room,Corridor\]\)$/);
  // Asking must not touch the lamps yet.
  expect(place).not.toHaveBeenCalled();
  question?.press('Confirm');
  await pass(30_000);
  // Node 3 is in both cascaded groups, so it is placed twice, each time at sequence 0 with its 800
  // bulbs.
  expect(
    place.mock.calls.map(([{meshAddress, cascadeSeq, groupBulbs}]) => [meshAddress, cascadeSeq, groupBulbs]),
  ).toEqual([
    [3, 0, 800],
    [3, 0, 800],
  ]);
  expect(app.device().sceneCadenceOn).toBe(false);
  expect(app.left()).not.toContain(3);
});

// The other lamp is switched 100, 3100 and 9100 ms into the removal, to meet it at different
// stages.
test.each([0, 3000, 9000])(
  'the lamps that stay obey while one without power is deleted, also after %i ms',
  async (ms) => {
    const {building, device, driver, home, node, shown} = await openSite(0);
    // Neither of the two is the node that links the phone. If the link is 1, the dead one is 2 and
    // the other 3.
    const [dead, other] = [1, 2, 3].filter((address) => address !== device().connectMeshAddress);
    building.change(dead, {isPowered: false});
    const {connected, actions} = home();
    const request = {actions, meshModule: driver(), connected, nodes: [node(dead)], mayTellLater: true};
    const removal = VorentaController.delMeshNodes(request);
    await pass(ms + 100);
    // Read just before the command, which asks for the opposite, so a change of state proves that
    // the lamp obeyed.
    const {isOn} = building.device(other);
    void VorentaController.changeNodePower({...home(), node: {...node(other), o: isOn ? 0 : 1}});
    expect(await timeUntil(() => building.device(other).isOn !== isOn)).toBeLessThan(1000);
    await pass(25_000);
    expect(await removal).toEqual([]);
    expect(shown.at(-1)?.text2).toMatch('not heard any more');
  },
);
