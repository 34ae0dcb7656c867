/*
 * Plays whole stories between a simulated building and the phone stack: joining, commands, groups,
 * clocks, scans, and claims under ordered faults. A test opens a building, opens or links a phone,
 * calls the stack, and lets time run with pass or until before it looks. It then compares what the
 * lamps hold in the building with what the stack returned or reported as events. Faults are
 * ordered on the building before the step they should hit, so order matters within a test.
 */
import {expect, onTestFinished, test} from 'vitest';
import {provide} from '../../app/platform/backing';
import type {StackClaim} from '../../app/platform/meshStack/types';
import type {Building, Fault} from '../building/building';
import {ended, KEYS, linkedPhone, type OpenPhone, openBuilding, PHONE, pass, until} from './testPhone';

/**
 * Lies above the addresses 1 to 5 that the furnished lamps answer to, so a claimed lamp does not
 * collide with them.
 */
const ADDRESS = 20;
const ON_OFF_SET = 0x0282;
const ALL_NODES = 0xffff;
const NO_ANSWER = -1;
const TID_BEHIND = 1;

/**
 * The final true asks for a claim. The same call with false and the device's key takes a lamp out
 * of the network again, as a later test does.
 */
const claim = (stack: OpenPhone['stack'], macAddress: string, meshAddress = ADDRESS) =>
  ended(stack.configNode({macAddress, meshAddress}, [], 0, true));
/**
 * Without the padding an octet below 16 would lose a digit: 10 has to become "0a", not "a".
 */
const keyText = (key: readonly number[]) => key.map((octet) => octet.toString(16).padStart(2, '0')).join('');

/** A network in which time has passed, and a lamp beside it. */
function openWithNewcomer() {
  // Not zero, so that a claimed lamp must really be told the index; the test of claims under
  // faults expects this 5 in its membership.
  const opened = openBuilding('furnished', {ivIndex: 5});
  // The newcomer is the first device without a membership; its mac is what tests claim it by.
  const {mac = ''} = opened.building.state.devices.find(({membership}) => !membership) ?? {};
  return {...opened, mac};
}

/** The same, and the phone is linked to the network. */
async function linkedToHouse() {
  // The mac stays in the rest and is handed on. The phone's own fields are spread last and win
  // where names coincide.
  const {openPhone, ...rest} = openWithNewcomer();
  const phone = await openPhone();
  await phone.link();
  return {...rest, ...phone};
}

/** The phone holds the key of the device, and the device that of the application. */
function expectMember(building: Building, mac: string, {meshAddress: address, dhmKey}: StackClaim) {
  // Compares what the lamp itself holds with what the claim reported, so a claim that succeeds on
  // the phone alone fails here. The lamp's key is lowered in case because keyText writes small
  // letters.
  const {membership} = building.device(mac);
  expect(membership).toMatchObject({address, appKey: 'SUNNYMORNING2024'});
  expect(membership?.deviceKey.toLowerCase()).toBe(keyText(dhmKey));
}

test('lamps near and behind the linked one obey and answer, alone and together', async () => {
  const {building, stack, events} = await linkedPhone('furnished');
  for (const address of [1, 2, 3, 4, 5]) stack.changePower(address, 1);
  stack.changeBrightness(4, 40);
  await pass(5000);
  expect([1, 2, 3, 4, 5].map((address) => building.device(address).isOn)).toEqual([true, true, true, true, true]);
  expect(building.device(4).levels).toEqual([40, 40, 40, 40]);
  const answers = events('notificationDataGetOnOff').flat();
  // A lamp may report more than once, so distinct addresses are counted, not answers.
  expect(new Set(answers.map(({meshAddress}) => meshAddress)).size).toBe(5);

  // One command for all nodes, in contrast to the five single ones above.
  stack.sendCommand(ON_OFF_SET, ALL_NODES, [0], NO_ANSWER, TID_BEHIND, true);
  await pass(3000);
  expect(building.state.devices.filter(({isOn}) => isOn)).toEqual([]);
});

test('the first press after a start is no repetition of the last one before it', async () => {
  const {building, openPhone} = openBuilding('furnished');
  const starts = [0.2, 0.7];
  // provide takes effect at once, and what it returns runs when the test is over. The fractions
  // are handed out in order, then 0, which keeps both starts different but repeatable.
  onTestFinished(provide({random: {fraction: () => starts.shift() ?? 0}}));
  // The second phone switches off what the first switched on. If the lamp took that press for a
  // repetition, it would stay lit and the check would fail.
  for (const isOn of [true, false]) {
    const phone = await openPhone();
    await phone.link();
    phone.stack.changePower(1, isOn ? 1 : 0);
    await pass(500);
    expect(building.device(1).isOn).toBe(isOn);
    await phone.kill();
  }
});

test('a lamp that sleeps as soon as it has joined is called for its configuration', async () => {
  const {building, openPhone, mac} = openWithNewcomer();
  building.endBeacon('BLE_DEVICE_ADV_ALL');
  await pass(31_000);
  const {stack} = await openPhone();
  expectMember(building, mac, await claim(stack, mac));
});

test('a lamp of another maker joins though it is slow, and takes light and colour temperature each at its element', async () => {
  const {building, openPhone} = openBuilding('mixed');
  const {stack, link} = await openPhone();
  const [{mac}] = building.state.devices.slice(-1);
  const member = await claim(stack, mac);
  expectMember(building, mac, member);
  expect(member.elementCnt).toBe(2);
  // Gives the stack the record of the new member before it links, which the app would otherwise do
  // after a claim.
  stack.replaceMeshSetting6(...KEYS, PHONE, [{...member, macAddress: mac}], 0, 0);
  await link();
  // Both commands name the address the lamp was claimed with; finding the element that takes
  // colour temperature is left to the stack.
  stack.changeBrightness(ADDRESS, 40);
  stack.changeColorTemp(ADDRESS, 30);
  await pass(10_000);
  expect(building.device(mac)).toMatchObject({isOn: true, levels: [40, 40], colorTemp: 30});
});

test('a group acts for those that belong to it', async () => {
  const {building, stack} = await linkedPhone('furnished');
  const group = 0xc005;
  const models = [{elementAddr: 4, modelId: 0x1000, isSig: true}];
  // The first argument is false to add the models to the group and true to take them out.
  await ended(stack.setNodeGroupAddr(false, 4, group, models));
  stack.changePower(group, 1);
  await pass(2000);
  expect(building.state.devices.filter(({isOn}) => isOn)).toEqual([building.device(4)]);
  await ended(stack.setNodeGroupAddr(true, 4, group, models));
  stack.changePower(group, 0);
  await pass(2000);
  // Still lit from the first press: the command to switch off went to a group that the lamp had
  // left.
  expect(building.device(4).isOn).toBe(true);
  const unknown = [{elementAddr: 4, modelId: 0x1307, isSig: true}];
  await expect(ended(stack.setNodeGroupAddr(false, 4, group, unknown))).rejects.toThrow('invalid model');
});

test('clocks and alarms are those of the phone', async () => {
  const {building, stack} = await linkedPhone('strings');
  // A clock that nobody has set answers 0.
  expect(await ended(stack.getTime(1, 0))).toEqual({time: 0});
  stack.setTime(1);
  await pass(2000);
  // Without a clock offset the NaN makes the comparison false, so a clock that was never set
  // cannot pass.
  expect(Math.abs(building.device(1).clockAhead ?? Number.NaN)).toBeLessThan(1000);
  const {time} = await ended(stack.getTime(1, 0));
  expect(Math.abs(time - Date.now() / 1000)).toBeLessThan(2);

  stack.setAlarm(1, 3, 100, 0xfff, 0, 21, 45, 0, 0x7f, 1, 0);
  await pass(2000);
  // The arguments of setAlarm after the address, in the same order; its closing 0 is not compared.
  // 0xfff sets all twelve month bits, 0x7f all seven weekday bits.
  const alarm = {alarmId: 3, year: 100, month: 0xfff, day: 0, hour: 21, minute: 45, second: 0, week: 0x7f, action: 1};
  expect(building.device(1).alarms).toMatchObject([alarm]);
  expect(await ended(stack.getAlarm(1, 0, 3))).toMatchObject(alarm);
});

test('a lamp that was claimed stays a member when the phone joins the mesh before the app has its record', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const {stack, link} = await openPhone();
  const [{mac}] = building.state.devices;
  const member = await claim(stack, mac);
  // Links without handing over a record of the new member, unlike the test with the lamp of
  // another maker.
  await link();
  await pass(10_000);
  expectMember(building, mac, member);

  await ended(stack.configNode({macAddress: mac, meshAddress: ADDRESS, dhmKey: member.dhmKey}, [], 0, false));
  await pass(5000);
  expect(building.device(mac).membership).toBeUndefined();
  expectMember(building, mac, await claim(stack, mac));
});

test('a scan for new lamps goes on while the app wants to join the mesh', async () => {
  const {building, openPhone, mac} = openWithNewcomer();
  const {stack, events} = await openPhone();
  // Out of reach until autoConnect has run for five seconds, so a sighting proves that the scan
  // outlived that call.
  building.change(mac, {isInReach: false});
  stack.startScan(15, false);
  stack.autoConnect();
  await pass(5000);
  building.change(mac, {isInReach: true});
  await pass(5000);
  expect(events('leScan').some(({macAddress}) => macAddress === mac)).toBe(true);
});

test('the app hears that its link has ended after it has ended it', async () => {
  const {stack, events} = await linkedPhone('furnished');
  stack.idleMode(true);
  // The event must not come from within idleMode itself, but shortly after it, and once.
  expect(events('deviceStatusLogout')).toEqual([]);
  await pass(100);
  expect(events('deviceStatusLogout')).toHaveLength(1);
});

test('the phone connects once to a new lamp that the house hears, and speaks to the house soon after', async () => {
  const {building, stack, events, mac} = await linkedToHouse();
  // Lets one connection to this lamp through and refuses those after it, so a claim that needs a
  // second one fails.
  building.order({kind: 'refused', of: 'connect', skip: 1, mac});
  expectMember(building, mac, await claim(stack, mac));
  // One login from the link to the house, one logout as the claim gave that link up.
  expect([events('deviceStatusLogin').length, events('deviceStatusLogout').length]).toEqual([1, 1]);
  stack.autoConnect();
  await pass(100);
  expect(events('deviceStatusLogin')).toHaveLength(2);
});

test('a claim ends with the stack, also while the lamp is told its keys', async () => {
  const {building, openPhone, mac} = openWithNewcomer();
  building.change(mac, {place: 5});
  const {stack} = await openPhone();
  const claimed = claim(stack, mac);
  // Keeps a rejection that comes before the last line from counting as unhandled; the expectation
  // below still sees it.
  claimed.catch(() => undefined);
  // The lamp is a member now, but the claim still has its configuration to do, and that is where
  // the stack is destroyed.
  await until(() => !!building.device(mac).membership);
  stack.doDestroy();
  await expect(claimed).rejects.toThrow();
});

test('new lamps that the house does not hear slow down no claim after the phone was linked to the house again', async () => {
  const {building, openPhone} = openBuilding('furnished', {ivIndex: 5});
  // Makes two more newcomers. With the one the building already has there are at least three,
  // which the last line needs: the maximum of an empty list would be -Infinity and pass.
  for (const address of [4, 5]) building.change(address, {membership: undefined});
  const {stack, link} = await openPhone();
  await link();
  const newcomers = building.state.devices.filter(({membership}) => !membership);
  const times: number[] = [];
  for (const [count, {mac}] of newcomers.entries()) {
    const isFar = count < 2;
    if (isFar) building.change(mac, {place: 5});
    stack.idleMode(true, false, '');
    const start = Date.now();
    // Addresses ten apart, 20, 30, 40, leave room for lamps with several elements.
    await claim(stack, mac, ADDRESS + 10 * count);
    times.push(Date.now() - start);
    if (isFar) building.change(mac, {isPowered: false});
    await pass(10_000);
    stack.autoConnect();
    await pass(10_000);
  }
  // The slowest near claim must take less than half the time of the quickest far one: if the far
  // ones took 8 and 9 seconds, each later one has to stay below 4.
  expect(Math.max(...times.slice(2))).toBeLessThan(Math.min(...times.slice(0, 2)) / 2);
});

test.each<Fault>([
  // Each step of the way into the network, then of the configuration.
  ...[0, 2, 4, 6, 8, 9, 10].map((skip): Fault => ({kind: 'dropped', of: 'claim', skip, times: 1})),
  ...[0, 2, 5, 9, 14].map((skip): Fault => ({kind: 'dropped', of: 'pdu', skip, times: 1})),
  {kind: 'lost', of: 'claim', skip: 3, times: 1},
  {kind: 'unanswered', of: 'claim', times: 1},
  {kind: 'dropped', of: 'connect', skip: 1, times: 1},
  {kind: 'refused', of: 'mtu'},
  {kind: 'refused', of: 'filter'},
  {kind: 'late', of: 'beacon'},
  {kind: 'lost', of: 'pdu', chance: 0.2},
  {kind: 'twice', of: 'pdu', chance: 0.2},
  {kind: 'late', of: 'pdu', chance: 0.2},
])('a lamp is claimed in spite of %j, by the second try at the latest', async (fault) => {
  const {building, openPhone, mac} = openWithNewcomer();
  // No other lamp hears it, so the phone has to link itself to it.
  building.change(mac, {place: 5});
  const {stack} = await openPhone();
  building.order({...fault, mac});
  const member = await claim(stack, mac).catch(() => claim(stack, mac));
  expectMember(building, mac, member);
  expect(building.device(mac).membership?.ivIndex).toBe(5);
  // times counts down as the fault strikes, so 0 shows that it did strike. Faults without a count
  // pass by the fallback.
  expect(building.state.faults[0].times ?? 0).toBe(0);
});

test.each<Fault>([
  {kind: 'refused', of: 'mtu'},
  {kind: 'refused', of: 'filter'},
  {kind: 'late', of: 'beacon'},
  {kind: 'lost', of: 'pdu', chance: 0.2},
  {kind: 'twice', of: 'pdu', chance: 0.2},
  {kind: 'late', of: 'pdu', chance: 0.2},
])('lamps obey and answer in spite of %j', async (fault) => {
  const {building, openPhone} = openWithNewcomer();
  // Names no mac, so the fault is not tied to one lamp, and it is in force before the phone opens.
  building.order(fault);
  const {stack, link, events} = await openPhone();
  await link();
  // The right index may come after the first beacon.
  await pass(3000);
  const lamps = [1, 4];
  const answers = () => events('notificationDataGetOnOff').flat();
  // The phone may have asked them before.
  const isOn = (lamp: number) => answers().some(({meshAddress, onOff}) => meshAddress === lamp && onOff);
  const silent = () => lamps.filter((lamp) => !isOn(lamp));
  // All tries of one command may be lost.
  for (let press = 0; press < 3 && silent().length; press++) {
    // Lamps that have reported themselves lit are not pressed again. With three rounds of at most
    // six seconds each, the wait ends after 18 seconds.
    for (const address of silent()) stack.changePower(address, 1);
    await until(() => !silent().length, 6000);
  }
  expect(lamps.map((address) => building.device(address).isOn)).toEqual([true, true]);
  expect(answers()).toContainEqual({meshAddress: 4, onOff: 1});
});

test('whenever the app ends during a claim, the next run can claim the lamp, and no number is used twice', async () => {
  // Cuts the claim off at 25 moments, from 200 ms to 5 s, each in a fresh building.
  for (let ms = 200; ms <= 5000; ms += 200) {
    const {building, openPhone, numbers, mac} = openWithNewcomer();
    const first = await openPhone();
    first.stack.configNode({macAddress: mac, meshAddress: ADDRESS}, [], 0, true).catch(() => undefined);
    await pass(ms);
    await first.kill();
    // The second run asks for address 21 after 200, 600 or 1000 ms, and for the same 20 after 400
    // or 800.
    const {stack} = await openPhone();
    // The app may have forgotten which address it had chosen.
    expectMember(building, mac, await claim(stack, mac, ADDRESS + (ms % 400 ? 1 : 0)));
    // A list that is nearly empty would have no repetition either; numbers belongs to the
    // building's opening and covers both runs.
    expect(numbers.length).toBeGreaterThan(5);
    expect(new Set(numbers).size).toBe(numbers.length);
  }
});

test('a lamp that an earlier claim has all but won is free, though the phone is late to listen for it', async () => {
  // Has no upper bound on purpose: the cut moves on by 20 ms until the first claim wins the lamp
  // before the kill, and then the test returns. The rounds before that cover the last moments of
  // an unfinished claim.
  for (let ms = 1600; ; ms += 20) {
    const {building, openPhone, mac} = openWithNewcomer();
    const first = await openPhone();
    first.stack.configNode({macAddress: mac, meshAddress: ADDRESS}, [], 0, true).catch(() => undefined);
    await pass(ms);
    await first.kill();
    if (building.device(mac).membership) return;
    const {stack, link} = await openPhone();
    await link();
    // The phone waits for the member that it is linked to, which is gone.
    for (const member of building.state.devices) building.change(member.mac, {isInReach: member.mac === mac});
    expectMember(building, mac, await claim(stack, mac));
  }
});
