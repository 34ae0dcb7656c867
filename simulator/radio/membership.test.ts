/*
 * Claims lamps for a mesh and releases them while messages are lost, power fails or the app
 * forgets its records, and checks that app and lamp agree in the end. Claiming and releasing are
 * the same call, configNode, told apart by its last argument. Agreement means that the device key
 * given back by the last claim equals the one in the membership of the lamp. The devices are live
 * objects of the building, so a test reads their new state through the variable that it already
 * has, and clones a membership that it wants to put back later.
 */
import {expect, test} from 'vitest';
import {claimTimes} from '../../app/mesh/claimTimes';
import {meshOpcodes} from '../../app/mesh/opcodes';
import type {Fault} from '../building/building';
import type {Device} from '../building/device';
import {ended, KEYS, linkedPhone, membersOf, type OpenPhone, openBuilding, PHONE, pass, until} from './testPhone';

const ALL_NODES = 0xffff;
const {G_ONOFF_GET, APPKEY_ADD, MODE_APP_BIND: MODEL_BIND} = meshOpcodes;

const ADDRESS = 20;
const VENDOR_MODEL = 0x010002e5;
const STAYS = 'has not left the mesh';
/**
 * Reads two hex digits as one byte: "0aff" gives [10, 255]. A missing text gives an empty list, so
 * a lamp without a membership never equals a real key.
 */
const keyOf = (text = '') => (text.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16));

const claim = ({stack}: OpenPhone, macAddress: string, meshAddress = ADDRESS) =>
  ended(stack.configNode({macAddress, meshAddress}, [], 0, true));

/**
 * Takes address and key from the lamp itself at the time of the call, not from the records of the
 * app. It therefore has to be called while the lamp is still a member.
 */
const release = ({stack}: OpenPhone, {mac: macAddress, membership}: Device) =>
  ended(
    stack.configNode(
      {macAddress, meshAddress: membership?.address, dhmKey: keyOf(membership?.deviceKey)},
      [],
      0,
      false,
    ),
  );

test('a lone lamp that answers its reset and stays is no success, and leaves when it does so at last', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const [lamp] = building.state.devices;
  const first = await openPhone();
  await claim(first, lamp.mac);
  building.order({kind: 'refused', of: 'leaving', mac: lamp.mac});
  await expect(release(first, lamp)).rejects.toThrow(STAYS);
  expect(lamp.membership).toBeDefined();
  await first.kill();

  // Ended only after the first app is gone, so that the lamp leaves on the word of the second one
  // and not on a late repetition by the first.
  building.endFaults();
  await release(await openPhone(), lamp);
  expect(lamp.membership).toBeUndefined();
});

test('a lamp that has answered its reset and is heard no more has left for the app, and is claimed again', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const [lamp] = building.state.devices;
  const phone = await openPhone();
  await claim(phone, lamp.mac);
  building.order({kind: 'refused', of: 'leaving', mac: lamp.mac, times: 1});
  const end = building.listen(() => {
    // While the fault has a turn left, the lamp has not been told to leave yet. Once it is used
    // up, the listener removes itself, so that the power is cut a single time.
    if (building.state.faults[0].times) return;
    end();
    // Its answer is on the way.
    setTimeout(() => building.change(lamp.mac, {isPowered: false}), 300);
  });
  await release(phone, lamp);
  // The lamp comes back still a member, as it had refused to leave. The claim at address 21 has to
  // replace that membership with a new key.
  building.change(lamp.mac, {isPowered: true});
  const {dhmKey} = await claim(phone, lamp.mac, ADDRESS + 1);
  expect(keyOf(lamp.membership?.deviceKey)).toEqual(dhmKey);
});

test('a lamp that stays when it is told over its own link is told through another one', async () => {
  const {building, openPhone, ...phone} = await linkedPhone('furnished');
  // The lamp to be released is the one that carries the link, so its reset first goes over its own
  // connection.
  const lamp = building.device(phone.events('deviceStatusLogin')[0]?.connectMeshAddress ?? 0);
  building.order({kind: 'refused', of: 'leaving'});
  await release(phone as OpenPhone, lamp);
  await pass(1000);
  expect(lamp.membership).toBeUndefined();
});

test('a lamp that the others do not hear leaves when the phone stands beside it', async () => {
  const {building, openPhone, ...phone} = await linkedPhone('furnished');
  const linked = phone.events('deviceStatusLogin')[0]?.connectMeshAddress;
  // Takes 4, or 5 if the phone is linked to 4, since the lamp must not be the one that carries the
  // link.
  const lamp = building.device(linked === 4 ? 5 : 4);
  building.change(lamp.mac, {place: 5});
  await release(phone as OpenPhone, lamp);
  await pass(1000);
  expect(lamp.membership).toBeUndefined();
});

test.each<Fault>([
  {kind: 'lost', of: 'pdu'},
  {kind: 'lost', of: 'pdu', skip: 12},
  {kind: 'lost', of: 'discover', skip: 1},
  {kind: 'refused', of: 'connect', skip: 1},
  {kind: 'dropped', of: 'claim', skip: 8},
  {kind: 'lost', of: APPKEY_ADD},
  {kind: 'late', of: MODEL_BIND, ms: 15_000},
])('a claim that fails on %j has ended before the driver gives it up, and harms none after it', async (fault) => {
  const {building, openPhone} = openBuilding('fresh');
  const [lamp] = building.state.devices;
  const phone = await openPhone();
  building.order({...fault, mac: lamp.mac});
  const start = Date.now();
  await expect(claim(phone, lamp.mac)).rejects.toThrow();
  // The claim has to give up by itself within the limit of the driver. Otherwise it could still be
  // running when the next one begins.
  expect(Date.now() - start).toBeLessThan(claimTimes.driver);
  building.endFaults();
  const {dhmKey} = await claim(phone, lamp.mac);
  // Waits long enough for leftovers of the failed claim, such as the answer that is 15 s late.
  // They must not replace the key of the second claim.
  await pass(60_000);
  expect(keyOf(lamp.membership?.deviceKey)).toEqual(dhmKey);
});

test.each<Omit<Fault, 'times'>>([
  ...[0, 3, 6, 9].map((skip) => ({kind: 'lost', of: 'claim', skip}) as const),
  {kind: 'dropped', of: 'discover'},
  {kind: 'dropped', of: 'discover', skip: 1},
])('a lamp joins in the end though %j happens once', async (fault) => {
  const {building, openPhone} = openBuilding('fresh');
  const [{mac}] = building.state.devices;
  const phone = await openPhone();
  // Times and mac come after the spread and so hold for every case: one fault, for this lamp
  // alone.
  building.order({...fault, times: 1, mac});
  const start = Date.now();
  await claim(phone, mac);
  expect(Date.now() - start).toBeLessThan(13_000);
});

test.each([20, 47, 52, 61, 64, 70])(
  'a lamp that is deaf for %i s and claimed again stays what its last claim says',
  async (seconds) => {
    const {building, openPhone} = openBuilding('fresh');
    const [lamp] = building.state.devices;
    const phone = await openPhone();
    building.order({kind: 'lost', of: 'pdu', mac: lamp.mac});
    // Claims begin at 0, 40 and 60 s. A deafness of 20 s ends before the second, 47 and 52 s end
    // between the second and the third, and 61, 64 and 70 s end after the third has begun.
    setTimeout(building.endFaults, seconds * 1000);
    const claims = [claim(phone, lamp.mac).catch(() => undefined)];
    // Who has looked for lamps meanwhile may have begun the next claim already.
    for (const at of [40_000, 20_000]) {
      await pass(at);
      claims.push(claim(phone, lamp.mac).catch(() => undefined));
    }
    // Failures became undefined above, so this waits for all three claims. Only the last one has
    // to succeed, and no earlier one may change the lamp during the minute after it.
    const last = (await Promise.all(claims)).at(-1);
    await pass(60_000);
    expect(last?.dhmKey).toBeDefined();
    expect(keyOf(lamp.membership?.deviceKey)).toEqual(last?.dhmKey);
  },
);

test.each([
  [0, 'fresh'],
  [3, 'fresh'],
  [2, 'furnished'],
] as const)(
  'a lamp whose power flickers when %i models have got their key is claimed, with all that it forgot (%s)',
  async (count, name) => {
    const {building, openPhone} = openBuilding(name);
    // Else it would have all of them at once.
    building.setPhone({writeMs: 80});
    const [lamp] = building.state.devices.filter(({membership}) => !membership);
    const phone = await openPhone();
    if (name === 'furnished') await phone.link();
    const start = Date.now();
    const claimed = phone.stack.configNode({macAddress: lamp.mac, meshAddress: ADDRESS}, [], 0, true);
    const bound = () => lamp.membership?.bindings?.[ADDRESS]?.length ?? 0;
    // Waits for the exact state in which the power shall fail: the key is there and just count
    // models are bound to it. The claim must not be awaited before, as it would then be over.
    await until(() => !!lamp.membership?.appKey && bound() === count);
    building.change(lamp.mac, {isPowered: false});
    expect(lamp.membership?.appKey).toBe('');
    await pass(800);
    building.change(lamp.mac, {isPowered: true});
    await ended(claimed);
    expect(Date.now() - start).toBeLessThan(15_000);
    // Five in all, however many were bound before: after a failure at 3, those three have to be
    // bound again and not merely the remaining two.
    expect(bound()).toBe(5);
  },
);

test.each([
  [0, 60, 60, 'furnished'],
  [1000, 60, 60, 'furnished'],
  // Whoever installs it has held the plug in his hand.
  [0, 15, 20, 'furnished'],
  [0, 1, 20, 'fresh'],
] as const)(
  'a lamp without power %i ms after its claim, for %i s, obeys again %i s later (%s)',
  async (ms, away, later, name) => {
    const {building, openPhone} = openBuilding(name, {ivIndex: 5});
    const [lamp] = building.state.devices.filter(({membership}) => !membership);
    const phone = await openPhone();
    await claim(phone, lamp.mac);
    await pass(ms);
    building.change(lamp.mac, {isPowered: false});
    // Shows that the claim has ended before the vendor model was bound, even 1000 ms later. That
    // binding is what the lost power interrupts.
    expect(lamp.membership?.bindings?.[ADDRESS] ?? []).not.toContain(VENDOR_MODEL);
    // Hands the claimed lamp over as a member, so that the stack knows whose setup it has to
    // finish.
    phone.stack.replaceMeshSetting6(...KEYS, PHONE, membersOf(building), 0, 0);
    await phone.link();
    // As pages do that show lamps.
    setInterval(() => {
      phone.stack.autoConnect();
      phone.stack.sendCommand(G_ONOFF_GET, ALL_NODES, [], -1, -1, false);
    }, 4000);
    await pass(away * 1000);
    building.change(lamp.mac, {isPowered: true});
    await pass(later * 1000);
    const {levels} = lamp;
    phone.stack.changePower(ADDRESS, 1);
    await pass(2000);
    expect(lamp).toMatchObject({isOn: true, levels});
    // The test makes no second claim, so the missing binding must have been made up for in the
    // background after the power came back.
    expect(lamp.membership?.bindings?.[ADDRESS]).toContain(VENDOR_MODEL);
  },
);

test('of a lamp that lets nobody begin twice the user reads that it wants to be switched off and on', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const [{mac}] = building.state.devices;
  const phone = await openPhone();
  building.order({kind: 'refused', of: 'secondClaim', mac});
  // The first claim breaks off midway, and from then on the lamp refuses to begin again. Both
  // claims have to end with the same advice.
  building.order({kind: 'dropped', of: 'claim', skip: 3, times: 1, mac});
  for (const _ of [1, 2]) await expect(claim(phone, mac)).rejects.toThrow('Switch it off and on');
  for (const isPowered of [false, true]) building.change(mac, {isPowered});
  // The refusal is still in force. That the claim succeeds now is due to the power having been off
  // and on.
  await claim(phone, mac);
});

test('a lamp that has lost its power before it wrote down that it has left is found and claimed again', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const [lamp] = building.state.devices;
  const phone = await openPhone();
  await claim(phone, lamp.mac);
  // Cloned before the release, because the lamp object changes with the building. Putting the copy
  // back makes the lamp a member again though it has already answered that it leaves.
  const {membership} = structuredClone(lamp);
  await release(phone, lamp);
  await pass(4000);
  building.change(lamp.mac, {membership});
  phone.stack.startScan(5, false);
  await pass(5000);
  expect(phone.events('leScan').map(({macAddress}) => macAddress)).toContain(lamp.mac);
  const {dhmKey} = await claim(phone, lamp.mac, ADDRESS + 1);
  expect(keyOf(lamp.membership?.deviceKey)).toEqual(dhmKey);
});

test.each([true, false])(
  'a member that the app has forgotten (to leave: %s) is found and claimed again',
  async (isToLeave) => {
    const {building, openPhone} = openBuilding('furnished');
    const lamp = building.device(4);
    const phone = await openPhone();
    const records = membersOf(building);
    const [record] = records.filter(({macAddress}) => macAddress === lamp.mac);
    // The record is handed over before the mesh is replaced by one without it. This leaves the
    // stack a key for a lamp that the app no longer lists.
    await phone.stack.keepKey?.(record, isToLeave);
    phone.stack.replaceMeshSetting6(
      ...KEYS,
      PHONE,
      records.filter((each) => each !== record),
      0,
      0,
    );
    phone.stack.startScan(10, false);
    await pass(10_000);
    expect(phone.events('leScan').map(({macAddress}) => macAddress)).toContain(lamp.mac);

    await phone.link();
    await pass(20_000);
    // Having been linked for 20 s, the phone has made the lamp leave if that was wanted, and has
    // otherwise left it alone.
    expect(!lamp.membership).toBe(isToLeave);
    const {dhmKey} = await claim(phone, lamp.mac);
    // Gives the earlier wish to remove the lamp time to strike again. It must not throw out the
    // lamp that has been claimed since.
    await pass(20_000);
    expect(keyOf(lamp.membership?.deviceKey)).toEqual(dhmKey);
  },
);

test('lamps that were removed without power are claimed into another network, though their own is gone', async () => {
  const {building, openPhone} = openBuilding('furnished');
  const [lamp, left] = [building.device(4), building.device(5)];
  const phone = await openPhone();
  const [record] = membersOf(building).filter(({macAddress}) => macAddress === lamp.mac);
  building.change(lamp.mac, {isPowered: false});
  await phone.stack.keepKey?.(record, true);
  // It has no power either before it has written down that it left.
  const {membership} = structuredClone(left);
  await release(phone, left);
  building.change(left.mac, {membership});

  const OTHER = '7B90E6D21C4F8A35';
  // Changes the network key and keeps the app key. The two lamps still belong to the former
  // network, which the app no longer has.
  phone.stack.replaceMeshSetting6(OTHER, KEYS[1], PHONE, [], 0, 0);
  building.change(lamp.mac, {isPowered: true});
  phone.stack.startScan(10, false);
  await pass(10_000);
  const listed = new Set(phone.events('leScan').map(({macAddress}) => macAddress));
  const free = building.state.devices.filter((device) => !device.membership);
  // The whole list is compared, so the other members of the former network must not be offered.
  // Both lamps are still members at this point, or they would stand in the expected list twice.
  expect([...listed].sort()).toEqual([...free, lamp, left].map(({mac}) => mac).sort());
  for (const [index, each] of [lamp, left].entries()) {
    const {dhmKey} = await claim(phone, each.mac, ADDRESS + index);
    expect([each.membership?.netKey, keyOf(each.membership?.deviceKey)]).toEqual([OTHER, dhmKey]);
  }
});
