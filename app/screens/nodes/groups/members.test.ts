/*
 * Runs joining and leaving on a simulated building, after a table of cases for the group slots of
 * a single node. `open` waits until the phone is linked and gives a list that acts on the
 * corridor; tests with other needs start the app themselves. Most presses are not awaited, so that
 * a fault, a new name or another choice can strike in the middle of the run while `pass` lets time
 * go by. The results are then read from the app's records, from the lamps' own membership and from
 * the messages shown.
 */
import {expect, test} from 'vitest';
import {lamp} from '../../../../simulator/building/furniture';
import {createPhoneStack} from '../../../../simulator/radio/phoneStack';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {buildWith} from '../../../configs/testBuild';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {pass, type SimulatedStack, startApp} from '../../../runtime/testPhone';
import {selectedGroup} from '../../../store/device/meshes';
import {openList} from '../testList';
import {slotsAfter} from './slots';

/**
 * Eight groups, none of them the node's own address 5, so there is no slot to take over.
 */
const full = [11, 12, 13, 14, 15, 16, 17, 18];
// The columns are the node's slots, the group, whether it leaves, whether membership is kept in
// the app alone, and the slots afterwards. The node's own address 5 marks a slot that was given
// up: joining 9 turns [8, 5, 7] into [8, 9, 7], and leaving 9 turns [8, 9] into [8, 5]. In the app
// alone the entry simply goes. Undefined means that there is nothing to change.
test.each<[string, number[] | undefined, number, boolean, boolean, number[] | undefined | 'refused']>([
  ['joins its first group', undefined, 9, false, false, [9]],
  ['takes the slot that was given up', [8, 5, 7], 9, false, false, [8, 9, 7]],
  ['has the group already', [8, 9], 9, false, false, undefined],
  ['has no slot left', full, 9, false, false, 'refused'],
  ['gives a slot up', [8, 9], 9, true, false, [8, 5]],
  ['is not in the group', [8], 9, true, false, undefined],
  ['leaves a group that only the app knows', [8, 9], 9, true, true, [8]],
])('a node that %s', (_, g, groupAddress, toDel, isSoftware, after) => {
  buildWith({swGroup: isSoftware});
  // Kept as a function, because `toThrow` has to make the call itself to catch the refusal.
  const change = () => slotsAfter({node: {a: 5, g} as MeshNode, groupAddress, toDel}, 8)?.groupAddresses;
  if (after === 'refused') expect(change).toThrow('Groups number max 8');
  else expect(change()).toEqual(after);
});

const CORRIDOR = 0xc002;
const FOURTH = 4;

/** A phone that is linked to its mesh, and a list that acts on the corridor. */
async function open(isCloudLogin: boolean, groupAddress = CORRIDOR) {
  const app = await startClaiming({
    isCloudLogin,
    prepare(mesh) {
      // Ids equal to the addresses let the expectations on `uploadDeleteIds` use the same numbers.
      for (const node of mesh.b_virtual_screens) node.id = node.a;
      const group = mesh.b_screen_groups.find(({name}) => name === 'Corridor');
      // The server is told only with a login and a group id, so the id is set for that case alone.
      Object.assign(group ?? {}, {group_address: groupAddress, ...(isCloudLogin && {id: 70})});
      // A group that has yet to get its address must start empty, as one is asked for only when no
      // node is in it.
      if (groupAddress !== CORRIDOR) for (const list of group?.b_program_lists ?? []) list.b_program_parts = [];
    },
  });
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(3000);
  // Makes sure that a test does not start without a link, where a press would first wait for one.
  expect(app.device().connected).toBe(true);
  const corridor = () => {
    const found = app.mesh().b_screen_groups.find(({name}) => name === 'Corridor');
    if (!found) throw new Error('There is no corridor.');
    return found;
  };
  const list = openList(app, {isClaimed: true, group: corridor()});
  const tick = (...addresses: number[]) => list.tick(...addresses.map((a) => app.node(a).m));
  return {
    ...app,
    corridor,
    tick,
    list: list.list,
    failures: list.failures,
    told: list.told,
    // One array for each program list of the corridor, as a member belongs in all of them.
    members: () => corridor().b_program_lists.map(({b_program_parts}) => b_program_parts.map(({a}) => a)),
    // The second text has the cause, where there is one; otherwise the first stands alone.
    text: () => app.shown.at(-1)?.text2 || app.shown.at(-1)?.text1,
  };
}

test('nodes join a group and leave it, but for one that does not answer', async () => {
  const app = await open(false);
  const [dead, joining] = [4, 5];
  app.tick(dead, joining);
  // The lamp that will not answer was ticked first, so the other one has to get its turn in spite
  // of it.
  app.building.change(dead, {isInReach: false});
  void app.list.add2Group();
  await pass(60_000);
  expect(app.shown.at(-1)).toMatchObject({text1: 'Some add failed', text2: expect.stringContaining(app.node(dead).n)});
  // Lamp 3 was a member before; the new one is added to each of the four program lists.
  expect(app.members()).toEqual(Array(4).fill([3, joining]));
  // Those that came through lose their tick, so a second press would try only the one that failed.
  expect(app.list.getSelected().map(({a}) => a)).toEqual([dead]);
  // Without a login the new member is noted for the server.
  expect(app.corridor().uploadCreateAs).toEqual([joining]);
  expect(Object.keys(app.building.device(joining).membership?.groups ?? {})).toEqual([String(CORRIDOR)]);
  expect(app.node(dead).g).toEqual([]);

  // The last argument says that the group is about to be deleted; the answer is true only when
  // every node has left.
  const removed = app.list.del4Group([app.node(3), app.node(joining)], true);
  await pass(60_000);
  expect(await removed).toBe(true);
  expect(app.building.device(joining).membership?.groups).toEqual({});
  // Back to its own address, which marks the slot as free.
  expect(app.node(joining).g).toEqual([joining]);
  // The next login tells the server.
  expect(app.corridor().uploadDeleteIds).toEqual([3, joining]);
});

test('the row of a silent lamp looks like running until it is given up, also when another one has left meanwhile', async () => {
  const app = await open(false);
  app.tick(4, 5);
  void app.list.add2Group();
  await pass(30_000);
  expect(app.members()[0]).toHaveLength(3);
  const [dead, other] = [4, 5].map(app.node);
  app.building.change(dead.a, {isInReach: false});
  // Two runs overlap here: the second press comes while the first still waits for the silent lamp.
  void app.list.del4Group([dead]);
  await pass(500);
  void app.list.del4Group([other]);
  while (app.members()[0].includes(other.a)) await pass(100);
  await pass(1000);
  // The other lamp's run has ended and must take only its own row out of those that look like
  // running.
  expect(app.told()).toEqual([dead.m]);
  await pass(60_000);
  // Once given up, the row stops looking busy and shows a failure instead.
  expect([app.told(), Object.keys(app.failures())]).toEqual([[], [dead.m]]);
});

test('a lamp out of reach that has yet to tell its channels holds up the others for no longer than 20 s', async () => {
  const app = await startApp('furnished', {
    stackIn: createPhoneStack,
    prepare(mesh) {
      // Without `c` each lamp is asked for its channels before it joins. One that leaves this
      // question unanswered gets no second turn, which keeps the wait short.
      for (const node of mesh.b_virtual_screens) delete node.c;
    },
  });
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(16_000);
  // Leaves out the lamp that carries the link; putting that one out of reach would test a lost
  // link instead.
  const [dead, other] = [4, 5, 6].filter((a) => a !== app.device().connectMeshAddress);
  const group = app.mesh().b_screen_groups.find(({name}) => name === 'Corridor');
  const list = openList(app, {isClaimed: true, group});
  list.tick(...[dead, other].map((a) => app.node(a).m));
  app.building.change(dead, {isInReach: false});
  void list.list.add2Group();
  await pass(20_000);
  expect(app.shown.at(-1)?.text1).toBe('Some add failed');
  expect(Object.keys(list.failures())).toEqual([app.node(dead).m]);
});

test('when the link ends, lamps wait for the next and join all the same', async () => {
  const app = await open(false);
  const joining = [6, 5, 4];
  app.tick(...joining);
  void app.list.add2Group();
  // Waits for the first of the three, so that the link drops with one lamp done and two still to
  // come.
  while (!app.members()[0].includes(6)) await pass(100);
  // Stored before anybody is told.
  expect(app.corridor().joining).toEqual(joining);
  (app.stack as SimulatedStack).dropLink();
  await pass(60_000);
  // The order of the ticks is kept, because an interrupted lamp goes back to the front of those
  // waiting.
  expect(app.members()[0]).toEqual([3, ...joining]);
  expect([app.text(), app.corridor().joining]).toEqual(['Add successfully', []]);
});

test('when the lamp that the phone is linked to loses its power, others join over the next one', async () => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(16_000);
  const {connectMeshAddress: link = 0} = app.device();
  // The lamp that carries the link is about to lose its power and cannot join.
  const joining = [4, 5, 6].filter((a) => a !== link);
  const list = openList(app, {
    isClaimed: true,
    group: app.mesh().b_screen_groups.find(({name}) => name === 'Corridor'),
  });
  list.tick(...joining.map((a) => app.node(a).m));
  // The power goes just before the press, so the run may start on a link that is already dead.
  app.building.change(link, {isPowered: false});
  void list.list.add2Group();
  await pass(60_000);
  expect(list.failures()).toEqual({});
  expect(app.shown.at(-1)?.text1).toBe('Add successfully');
});

test('a group that gets another name while lamps join or leave has them as they are', async () => {
  const app = await open(false);
  // Found by its address, as the name changes during the test.
  const corridor = () => app.mesh().b_screen_groups.find(({group_address}) => group_address === CORRIDOR);
  const rename = (newName: string) => {
    const {name = ''} = corridor() ?? {};
    // The second call saves a group with the old name at another address. A run that looked its
    // group up by name would now write to the wrong one.
    app.actions.saveMeshGroup({name, newName});
    // Whoever gets the old name is another one.
    app.actions.saveMeshGroup({name, group_address: CORRIDOR + 5});
  };
  const members = () => corridor()?.b_program_lists[0].b_program_parts.map(({a}) => a);
  app.tick(5);
  void app.list.add2Group();
  // Lets the run begin, so that the new name arrives while the lamp is still being told.
  await pass(1);
  rename('Hall');
  await pass(60_000);
  // The lamp is in the renamed group, and no note of an open change is left.
  expect([members(), corridor()?.joining]).toEqual([[3, 5], []]);

  const {list} = openList(app, {isClaimed: true, group: corridor()});
  void list.del4Group([app.node(5)]);
  await pass(1);
  rename('Stairs');
  await pass(60_000);
  expect(members()).toEqual([3]);
});

// Three moments of the claims, as both runs need the one radio and may meet at different points.
test.each([1000, 5000, 9000])(
  'while ten lamps are being claimed in bad air, others join a group all the same, %i ms after the first',
  async (ms) => {
    const app = await startApp('furnished', {stackIn: createPhoneStack});
    // Ten new lamps, 0x3000 to 0x3009, besides those of the furnished building.
    app.building.state.devices.push(...Array.from({length: 10}, (_, i) => lamp(0x3000 + i, 1)));
    app.building.startBeacon('BLE_DEVICE_ADV_ALL');
    const unclaimed = openList(app);
    await unclaimed.scan();
    unclaimed.tick();
    app.building.order({kind: 'lost', of: 'air', chance: 0.1});
    // The claims are left running, so the joins below have to get the radio in between.
    void unclaimed.list.config();
    await pass(ms);
    const group = app.mesh().b_screen_groups.find(({name}) => name === 'Corridor');
    const members = openList(app, {isClaimed: true, group});
    members.tick(...[4, 5].map((a) => app.node(a).m));
    const joining = members.list.add2Group();
    await pass(60_000);
    await joining;
    // Neither side suffers: no join has failed, and no lamp is left ticked for claiming.
    expect([members.failures(), unclaimed.ticked()]).toEqual([{}, []]);
    for (const a of [4, 5]) {
      expect(Object.keys(app.building.device(a).membership?.groups ?? {})).toEqual([String(CORRIDOR)]);
    }
  },
);

test('lamps join and leave the group that is chosen at the press, and it stays chosen', async () => {
  const app = await open(false);
  const groups = () => app.mesh().b_screen_groups;
  const [meeting] = groups().filter(({name}) => name === 'Meeting room');
  app.actions.selectMeshGroup(app.corridor());
  // Opened without a group, so each press goes by the one chosen in the store at that time.
  const {list, tick} = openList(app, {isClaimed: true});
  const memberOf = (a: number) =>
    groups()
      .filter((group) => !group.is_all_group && group.b_program_lists[0].b_program_parts.some((part) => part.a === a))
      .map(({name}) => name);

  app.actions.selectMeshGroup(meeting);
  tick(app.node(5).m);
  void list.add2Group();
  // The run has taken its group by now; the choice that follows must not redirect it.
  await pass(1);
  // He goes on while the lamp answers.
  app.actions.selectMeshGroup(app.corridor());
  await pass(60_000);
  // The lamp is in the meeting room, and storing it there has not moved the user's choice back.
  expect([memberOf(5), selectedGroup(app.device())?.name]).toEqual([['Meeting room'], 'Corridor']);

  app.actions.selectMeshGroup(meeting);
  // Awaited together, as the run only gets on while time goes by.
  await Promise.all([list.del4Group([app.node(5)]), pass(60_000)]);
  expect(memberOf(5)).toEqual([]);
});

test('a lamp shows in its group as soon as it has joined, and one that refuses says why', async () => {
  const app = await open(false);
  const [joining, refusing, silent] = [4, 5, 6];
  // One lamp answers with a refusal and another not at all, so the two rows must give different
  // reasons.
  app.building.order({kind: 'refused', mac: app.node(refusing).m});
  app.building.change(silent, {isInReach: false});
  app.tick(joining, silent, refusing);
  void app.list.add2Group();
  while (!app.members()[0].includes(joining)) await pass(100);
  // The first lamp is already listed while the run is still busy with the others.
  expect(app.shown.at(-1)?.text1).toBe('Adding, please wait');
  await pass(60_000);
  expect(app.failures()).toEqual({
    [app.node(refusing).m]: 'It did not work, please try again',
    [app.node(silent).m]: 'Timeout, please try again',
  });
});

// `waiting` holds the members that the server has yet to hear of: none when it takes them, lamp 4
// when it refuses.
test.each([
  ['takes', undefined, [], 'Add successfully'],
  ['refuses', 'refused', [FOURTH], 'no items'],
] as const)('a server that %s new members is told of them, at once or later', async (_, refusal, waiting, text) => {
  // This address means that a real one is still to be asked for, which the run does before it
  // tells the lamp.
  const app = await open(true, config.groupAddress2GenLater);
  if (refusal) app.cloud.refusals.set('items', refusal);
  app.tick(FOURTH);
  void app.list.add2Group();
  await pass(60_000);
  expect(app.text()).toBe(text);
  const {group_address, uploadCreateAs = []} = app.corridor();
  expect(uploadCreateAs).toEqual(waiting);
  expect(group_address).toBeGreaterThanOrEqual(0xd001);
  // The same in both cases: the lamp has agreed, so a refusal by the server does not undo its
  // membership.
  expect(app.node(FOURTH).g).toEqual([group_address]);
  expect(app.members()[0]).toEqual([FOURTH]);
});

test('strings lie side by side or one below the other, as the direction says', async () => {
  const app = await open(false);
  const sizes = [
    [20, 20],
    [30, 10],
    [20, 20],
  ];
  // `p` gives each string its width and height.
  const nodes = sizes.map(([x, y], i) => ({m: String(i), n: '', t: 0, p: {x, y}}));
  // A row adds up the widths, 20 + 30 + 20 = 70, and takes its height from the first string.
  expect(app.list.getSimpleCascadeLayout2d({nodes})).toMatchObject({
    groupWidth: 70,
    groupHeight: 20,
    nodeXs: [0, 20, 50],
    nodeYs: [0, 0, 0],
    largestWidth: 30,
    largestHeight: 20,
  });
  // The column adds up the heights, 20 + 10 + 20 = 50, and the third string starts at 20 + 10 =
  // 30.
  expect(app.list.getSimpleCascadeLayout2d({nodes, direction: 'y'})).toMatchObject({
    groupWidth: 20,
    groupHeight: 50,
    nodeXs: [0, 0, 0],
    nodeYs: [0, 20, 30],
  });
});
