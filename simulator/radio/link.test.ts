/*
 * Lets a simulated phone look for a way into the mesh of a simulated building while faults,
 * distance or other phones hinder it, and checks how soon it is linked, to which node, and whether
 * the lamps obey afterwards. Each test opens a building of its own, so that no fault or membership
 * passes to the next test. The login events of a phone are the common measure: timeOfLink waits
 * for one more of them, and linkedTo reads the last. Order matters throughout: a fault has to be
 * ordered before the step that it shall hit, and a change of reach or power has to come before the
 * search that shall feel it.
 */
import {expect, test} from 'vitest';
import {meshOpcodes} from '../../app/mesh/opcodes';
import type {Building, Fault} from '../building/building';
import {elementsOf} from './elements';
import {ended, KEYS, linkedPhone, type OpenPhone, openBuilding, PHONE, pass, until} from './testPhone';

const ADDRESS = 20;
const ALL_NODES = 0xffff;
const {G_ONOFF_GET} = meshOpcodes;

/**
 * The array is a new one but the devices in it are those of the state: a caller may sort the
 * result without reordering the building, and may compare its devices by identity.
 */
const membersIn = ({state}: Building) => state.devices.filter(({membership}) => membership);
/** The one that a phone chooses first. */
const nearest = (building: Building) =>
  membersIn(building).reduce((best, each) => (each.rssi > best.rssi ? each : best));

/** The one that the phone has chosen: not all show themselves while it compares them. */
function linkedTo(building: Building, {events}: Pick<OpenPhone, 'events'>) {
  // Without a login yet, or with an address that no member has, the strongest member is taken
  // instead. A building without members makes nearest throw, as its reduce has no initial value.
  const address = events('deviceStatusLogin').at(-1)?.connectMeshAddress;
  return membersIn(building).find(({membership}) => membership?.address === address) ?? nearest(building);
}

/** As the app does while it has no link; gives the ms until there is one. */
async function timeOfLink({stack, events}: OpenPhone, limitMs = 60_000): Promise<number> {
  // Logins from before the call are counted first, so that only a new one ends the loop. That lets
  // a test measure the same phone several times.
  const start = Date.now();
  const count = events('deviceStatusLogin').length;
  while (Date.now() - start < limitMs && events('deviceStatusLogin').length === count) {
    // The request is repeated in each round because a single attempt may come to nothing.
    stack.autoConnect();
    await until(() => events('deviceStatusLogin').length > count, 1000);
  }
  // Running out of time does not throw: the result is then at least limitMs and fails the bound of
  // the caller. Tests that ignore the result use the call to let a phone try in vain for that
  // long.
  return Date.now() - start;
}

/**
 * Switches on the lamps 1 to 5 and gives them 5 s. The addresses of the disobedient ones are
 * compared with an empty list, so that a failure names them. The building needs devices at all
 * five addresses, which the furnished one has.
 */
async function expectObedience(building: Building, {stack}: OpenPhone) {
  const lamps = [1, 2, 3, 4, 5];
  for (const address of lamps) stack.changePower(address, 1);
  await pass(5000);
  expect(lamps.filter((address) => !building.device(address).isOn)).toEqual([]);
}

// Four cases: the first three end the link at its first, second or third pdu (skip 0, 1, 2), the
// fourth right at the connection. With times 1 the attempt after that is undisturbed, and both
// have to fit into 4 s.
test.each<Fault>([
  // From the first word on the link to the last answer of the filter.
  ...Array.from({length: 3}, (_, skip): Fault => ({kind: 'dropped', of: 'pdu', skip, times: 1})),
  {kind: 'dropped', of: 'connect', ms: 0, times: 1},
])('a link that ends while it comes about (%j) is none, and the next one serves', async (fault) => {
  const {building, openPhone} = openBuilding('furnished');
  building.order(fault);
  const phone = await openPhone();
  expect(await timeOfLink(phone)).toBeLessThan(4000);
  await expectObedience(building, phone);
});

// Unlike the faults above, these have no times: the node does not recover after one failure, so
// the phone has to turn to another one.
test.each<Fault>([
  {kind: 'lost', of: 'pdu'},
  {kind: 'lost', of: 'discover'},
  {kind: 'refused', of: 'connect'},
  {kind: 'refused', of: 'sender'},
])('a node that does not serve (%j) keeps the phone from the others for some seconds at most', async (fault) => {
  const {building, openPhone} = openBuilding('furnished');
  // The mac confines the fault to the strongest member, the one that the phone would take first.
  // The others serve as usual.
  building.order({...fault, mac: nearest(building).mac});
  const phone = await openPhone();
  expect(await timeOfLink(phone)).toBeLessThan(12_000);
  // The bound above has already proved that a login came, so an undefined address cannot pass here
  // as that of another node.
  const [login] = phone.events('deviceStatusLogin');
  expect(login?.connectMeshAddress).not.toBe(nearest(building).membership?.address);
});

test('of many nodes of which one alone has room for another phone it is found before anybody gives up', async () => {
  const {building, openPhone} = openBuilding('thousand');
  building.setPhone({connectMs: [1000, 2300]});
  // Shortens the building before the phone opens, so that the phone meets at most 24 nodes.
  building.state.devices = building.state.devices.slice(0, 24);
  // The one node with room is the weakest, so a phone that goes by strength comes to it last.
  const {mac} = membersIn(building).reduce((worst, each) => (each.rssi < worst.rssi ? each : worst));
  for (const other of membersIn(building))
    if (other.mac !== mac) building.order({kind: 'refused', of: 'sender', mac: other.mac});
  const phone = await openPhone();
  // If all 24 are members, 23 refuse. Tried one after another at 1000 ms or more for each
  // connection, they alone would take 23 s, so the bound rules out such a search.
  expect(await timeOfLink(phone)).toBeLessThan(15_000);
  expect(linkedTo(building, phone).mac).toBe(mac);
});

test('a lamp whose link was lost once has its turn again, though stronger ones that say nothing are near', async () => {
  const {building, openPhone} = openBuilding('furnished');
  building.setPhone({connectMs: [1000, 2300]});
  // Sorts upwards by rssi: -80 comes before -50, so the first one is the weakest, and the rest
  // follow from weak to strong.
  const [weakest, ...others] = membersIn(building).sort((one, other) => one.rssi - other.rssi);
  building.order({kind: 'dropped', of: 'pdu', mac: weakest.mac, times: 1});
  for (const [index, {mac}] of others.entries()) {
    building.order({kind: 'lost', of: 'pdu', mac});
    // Of the stronger lamps, the three weakest stay in reach and swallow what is sent to them,
    // while the others are out of reach. The lamp that lost its link once is thus the only one
    // that can serve.
    building.change(mac, {isInReach: index < 3});
  }
  const phone = await openPhone();
  expect(await timeOfLink(phone, 120_000)).toBeLessThan(50_000);
  // Compares the device object itself, which works because membersIn hands out the devices of the
  // state and no copies.
  expect(linkedTo(building, phone)).toBe(weakest);
});

test('a phone whose numbers are behind those that the lamps have heard goes on above them', async () => {
  const {building, openPhone} = openBuilding('furnished');
  // Set before the phone opens. A mesh node ignores a message whose sequence number is not above
  // the last one it heard from that sender, so the lamps can obey only if the phone goes on above
  // 60,000.
  for (const {membership} of membersIn(building)) if (membership) membership.heard[PHONE] = 60_000;
  const phone = await openPhone();
  expect(await timeOfLink(phone)).toBeLessThan(6000);
  await expectObedience(building, phone);
});

test('lamps that fall silent right after their beacon cost the phone no numbers', async () => {
  const {building, openPhone, numbers} = openBuilding('furnished');
  const phone = await openPhone();
  // Skip 1 lets the first pdu of each lamp through, its beacon, and the next 40 are lost. The
  // phone therefore finds nodes that look alive but answer nothing.
  for (const {mac} of membersIn(building)) building.order({kind: 'lost', of: 'pdu', mac, skip: 1, times: 40});
  // The result does not matter here: the call gives the phone up to 120 s among the silent lamps
  // before the faults are ended.
  await timeOfLink(phone, 120_000);
  building.endFaults();
  await timeOfLink(phone);
  await expectObedience(building, phone);
  // The sequence number is the second word of an entry. At some time it was above 2 ** 18 =
  // 262,144, yet the last one is below 4096, so the phone has to come back from its leap.
  const used = numbers.map((number) => Number(number.split(' ')[1]));
  expect(Math.max(...used)).toBeGreaterThan(2 ** 18);
  expect(used.at(-1)).toBeLessThan(4096);
  // Whole entries are compared, not the numbers alone: coming back to low numbers is allowed as
  // long as no entry is used twice.
  expect(new Set(numbers).size).toBe(numbers.length);
});

test('lamps that are silent for seconds after each beacon cost a phone that they know no numbers', async () => {
  const {building, openPhone, numbers} = openBuilding('furnished');
  const first = await openPhone();
  await first.link();
  // The first run makes the phone known to the lamps. The second one starts after it has been
  // killed, as an app does that is opened again.
  await first.kill();
  const phone = await openPhone();
  // Each round orders the faults anew, waits for a link in spite of them, ends the faults and then
  // the link. Without idleMode the next round would begin with a link and could not measure a
  // search.
  for (let links = 0; links < 4; links++) {
    // The beacon comes, and three seconds of questions are lost.
    for (const {mac} of membersIn(building)) building.order({kind: 'lost', of: 'pdu', mac, skip: 1, times: 6});
    expect(await timeOfLink(phone, 120_000)).toBeLessThan(30_000);
    building.endFaults();
    phone.stack.idleMode(true);
    await pass(100);
  }
  await timeOfLink(phone);
  await expectObedience(building, phone);
  // Stricter than the test before: here the highest number of the whole run has to stay below
  // 4096, so no leap is allowed even for a while.
  expect(Math.max(...numbers.map((number) => Number(number.split(' ')[1])))).toBeLessThan(4096);
  expect(new Set(numbers).size).toBe(numbers.length);
});

test('a node whose beacon comes late is a way into a mesh whose index has risen', async () => {
  // The index comes to a phone with the secure network beacon, and messages under a wrong index
  // are not understood. Obedience at the end therefore shows that the phone has waited for the
  // late beacon or learned the index from it.
  const {building, openPhone} = openBuilding('furnished', {ivIndex: 5});
  building.order({kind: 'delayed', of: 'beacon'});
  const phone = await openPhone();
  expect(await timeOfLink(phone)).toBeLessThan(5000);
  await expectObedience(building, phone);
});

test('a phone that cannot connect while it scans finds back all the same', async () => {
  const {building, ...phone} = await linkedPhone('furnished');
  // Ordered after the first link has come about, so that it hits the way back and not the way in.
  building.order({kind: 'refused', of: 'scanning'});
  phone.stack.idleMode(true);
  await pass(100);
  expect(await timeOfLink(phone)).toBeLessThan(3000);
});

test('a phone that was carried to another room is linked there as soon as one that has just started', async () => {
  const {building, ...phone} = await linkedPhone('furnished');
  // The former node stays at place 0 and the others go to 1. With the phone at 2 below, the others
  // are one place away and the former node two, so going back to it first would cost time.
  for (const {mac} of membersIn(building)) building.change(mac, {place: mac === nearest(building).mac ? 0 : 1});
  phone.stack.idleMode(true);
  building.setPhone({place: 2});
  expect(await timeOfLink(phone)).toBeLessThan(2500);
});

test('after the phone has ended its link itself, the next one needs no search', async () => {
  const {building, ...phone} = await linkedPhone('furnished');
  phone.stack.idleMode(true);
  await pass(100);
  // The bound is shorter than one round of timeOfLink, so the first autoConnect has to bring the
  // link.
  expect(await timeOfLink(phone)).toBeLessThan(900);
});

test('a phone that has ended a link without answers takes another node', async () => {
  const {building, ...phone} = await linkedPhone('furnished');
  const {mac, membership} = nearest(building);
  building.order({kind: 'lost', of: 'pdu', mac});
  // Three commands that stay without an answer for a second are what the phone can learn from
  // before it ends the link. Coming back to the same node, though it is the strongest, would be
  // wrong.
  for (const address of [1, 2, 3]) phone.stack.changePower(address, 1);
  await pass(1000);
  phone.stack.idleMode(true);
  expect(await timeOfLink(phone)).toBeLessThan(3000);
  expect(phone.events('deviceStatusLogin').at(-1)?.connectMeshAddress).not.toBe(membership?.address);
});

test('a lone lamp that joined just before the app ended is a way into the mesh at once', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const [{mac}] = building.state.devices;
  const first = await openPhone();
  // Not awaited, because the app is to end in the middle of the claim. The catch keeps a rejection
  // after the kill from counting as unhandled, which would fail the run.
  first.stack.configNode({macAddress: mac, meshAddress: ADDRESS}, [], 0, true).catch(() => undefined);
  // Waits for the very moment at which the lamp has joined, so that the app is killed before the
  // claim can do much more.
  await until(() => building.device(mac).membership !== undefined);
  await first.kill();
  const phone = await openPhone();
  expect(await timeOfLink(phone)).toBeLessThan(5000);
});

test('who finds only lamps that are linked to another phone is told so, once', async () => {
  const {building, openPhone, ...other} = await linkedPhone('furnished');
  for (const {mac, membership} of membersIn(building)) {
    // Leaves in reach just the lamp that the other phone is linked to, so the new phone can find
    // nothing else.
    if (membership?.address !== other.events('deviceStatusLogin')[0]?.connectMeshAddress)
      building.change(mac, {isInReach: false});
  }
  const phone = await openPhone();
  await timeOfLink(phone, 60_000);
  // The phone has asked again and again for a minute by now. Comparing the whole list proves both
  // the reason and that it was told a single time.
  expect(phone.events('deviceStatusErrorAndroidN')).toEqual([{isTaken: true}]);
  other.stack.idleMode(true);
  expect(await timeOfLink(phone)).toBeLessThan(12_000);
});

test.each([1, 5])(
  'who finds only a lamp that another phone has reads why soon, with %i in the network',
  async (count) => {
    const {building, openPhone} = openBuilding('furnished');
    const members = membersIn(building);
    // The first member stands at place 0 and the others at 1. With both phones at -1, the first is
    // next to them and the others are further off. A count of 1 leaves power to the first alone, 5
    // to the first five.
    for (const [index, {mac}] of members.entries()) {
      building.change(mac, {place: index ? 1 : 0, isPowered: index < count});
    }
    building.setPhone({place: -1});
    const other = await openPhone();
    await other.link();
    // As pages do that show lamps.
    setInterval(() => other.stack.sendCommand(G_ONOFF_GET, ALL_NODES, [], -1, -1, false), 4000);
    const phone = await openPhone();
    const start = Date.now();
    // Asked once, unlike in timeOfLink: the reason has to come from this single request within
    // 11.5 s.
    phone.stack.autoConnect();
    await until(() => phone.events('deviceStatusErrorAndroidN').length > 0);
    expect(phone.events('deviceStatusErrorAndroidN')).toEqual([{isTaken: true}]);
    expect(Date.now() - start).toBeLessThan(11_500);
  },
);

test('without Bluetooth nothing is tried, and no failure told', async () => {
  const {building, openPhone} = openBuilding('furnished');
  building.setPhone({bluetooth: false});
  const phone = await openPhone();
  // Runs out its whole minute, as there can be no link. The empty list after it shows that these
  // attempts were not reported as failures.
  await timeOfLink(phone);
  expect(phone.events('deviceStatusErrorAndroidN')).toEqual([]);
  building.setPhone({bluetooth: true});
  expect(await timeOfLink(phone)).toBeLessThan(3000);
});

test.each([0, 1])('a lamp is claimed soon although three links end early, after %i that did not', async (skip) => {
  const {building, openPhone} = openBuilding('fresh');
  const [{mac}] = building.state.devices;
  const {stack} = await openPhone();
  // With skip 0 the first three connections end after 200 ms. With skip 1 the first is spared and
  // the three after it end.
  building.order({kind: 'dropped', of: 'connect', ms: 200, skip, times: 3});
  const start = Date.now();
  await ended(stack.configNode({macAddress: mac, meshAddress: ADDRESS}, [], 0, true));
  expect(Date.now() - start).toBeLessThan(11_000);
  // Proves that all three faults have struck. Otherwise a claim that needed fewer connections
  // would pass without having been tested.
  expect(building.state.faults[0].times).toBe(0);
});

test('a lamp that has left its network since the phone saw it last is claimed soon', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const [{mac}] = building.state.devices;
  const claim = ({stack}: OpenPhone) => ended(stack.configNode({macAddress: mac, meshAddress: ADDRESS}, [], 0, true));
  const first = await openPhone();
  await claim(first);
  await first.kill();
  // Takes the membership away behind the back of the phone, whose last knowledge is that the lamp
  // belongs to the mesh.
  building.change(mac, {membership: undefined});
  const start = Date.now();
  await claim(await openPhone());
  expect(Date.now() - start).toBeLessThan(7000);
});

test('a claim goes on although the app hands its mesh over again and again', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const [{mac}] = building.state.devices;
  const {stack} = await openPhone();
  const claim = stack.configNode({macAddress: mac, meshAddress: ADDRESS}, [], 0, true);
  // Hands over the same keys with an empty list of nodes 40 times (2000 / 50) while the claim is
  // under way. None of these may reset what the claim has reached.
  for (let ms = 0; ms < 2000; ms += 50) {
    stack.replaceMeshSetting6(...KEYS, PHONE, [], 0, 0);
    await pass(50);
  }
  await ended(claim);
  await pass(5000);
  expect(building.device(mac).membership).toMatchObject({address: ADDRESS, appKey: KEYS[1]});
});

test('a claim leaves one link, also where the beacon of the one before was lost', async () => {
  const {building, openPhone} = openBuilding('furnished');
  // One loss hits the first pdu of the first link, its beacon, so the phone has to get a link in
  // spite of it before the claim begins.
  building.order({kind: 'lost', of: 'pdu', times: 1});
  const phone = await openPhone();
  await phone.link();
  const newcomer = building.state.devices.find(({membership}) => !membership);
  await ended(phone.stack.configNode({macAddress: newcomer?.mac, meshAddress: ADDRESS}, [], 0, true));
  await pass(1000);
  // One connection in all: neither the link without a beacon nor the one from before the claim may
  // be left beside the current one.
  expect(await phone.connections()).toHaveLength(1);
});

test('a search for another way that has waited for its turn leaves the radio to a claim', async () => {
  const {building, openPhone, ...phone} = await linkedPhone('furnished');
  const linked = linkedTo(building, phone);
  const house = membersIn(building).filter((device) => device !== linked);
  for (const {mac} of house) building.change(mac, {place: 5});
  // The fallback is the opposite of what is expected below, so that a stack without reach fails
  // here instead of passing unnoticed.
  const reach = () => phone.stack.reach?.([house[0].membership?.address ?? 0]) ?? Promise.resolve(true);
  // Two searches at once: the second has to wait for the first, and the claim comes while it
  // waits. Both must give up with false, and the claim must still end well.
  const searches = Promise.all([reach(), reach()]);
  await pass(100);
  const newcomer = building.state.devices.find(({membership}) => !membership);
  const claim = phone.stack.configNode({macAddress: newcomer?.mac, meshAddress: ADDRESS}, [], 0, true);
  expect(await ended(searches)).toEqual([false, false]);
  await ended(claim);
});

test('a released lamp is known to be free although its answer is lost', async () => {
  const {building, stack} = await linkedPhone('furnished');
  const {mac, membership} = building.device(4);
  // Turns the hex digits of the key into bytes, two at a time: "0aff" becomes [10, 255]. Without a
  // membership the list is empty.
  const dhmKey = (membership?.deviceKey.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16));
  const release = () => ended(stack.configNode({macAddress: mac, meshAddress: 4, dhmKey}, [], 0, false));
  // Here the message itself is lost, so the lamp never learns of it and stays a member. Below, it
  // is heard and only the answer is missing: the lamp leaves, and the release has to find that out
  // by itself.
  building.order({kind: 'lost', of: 0x4980, mac, times: 3});
  await expect(release()).rejects.toThrow('no answer');
  expect(building.device(mac).membership).toBeDefined();
  building.order({kind: 'unanswered', of: 0x4980, mac});
  await release();
  expect(building.device(mac).membership).toBeUndefined();
});

test('a device with more elements than it announced gets no address whose neighbours are given away', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const {mac} = building.state.devices.find((device) => elementsOf(device).length > 1) ?? building.state.devices[0];
  const {stack} = await openPhone();
  building.order({kind: 'lost', of: 'elements'});
  const claim = (meshAddress: number) => ended(stack.configNode({macAddress: mac, meshAddress}, [], 0, true));
  // Elements take consecutive addresses. This node has 21, so a device with two elements cannot
  // start at 20, and since its elements are not announced, the clash shows only during the claim.
  const neighbour = {meshAddress: ADDRESS + 1, macAddress: '', elementCnt: 1, dhmKey: [], nodeInfo: []};
  stack.replaceMeshSetting6(...KEYS, PHONE, [neighbour], 0, 0);
  await expect(claim(ADDRESS)).rejects.toThrow('taken');
  await pass(1000);
  // The failed claim must not leave the lamp in the mesh at an address that it may not have.
  expect(building.device(mac).membership).toBeUndefined();
  const {elementCnt} = await claim(ADDRESS + 10);
  expect(elementCnt).toBe(building.device(mac).membership?.elementCnt);
});

test('a lamp that the one next to the phone does not hear is reached through another, and one without power costs no link', async () => {
  const {building, ...phone} = await linkedPhone('furnished');
  const garden = linkedTo(building, phone);
  const house = membersIn(building).filter((device) => device !== garden);
  const [wanted, dead] = house.map(({membership}) => membership?.address ?? 0);
  // Moves all but the linked lamp away together: they may hear each other but not the garden lamp,
  // so another link is needed to reach them.
  for (const {mac} of house) building.change(mac, {place: 5});
  building.change(dead, {isPowered: false});
  const links = () => phone.events('deviceStatusLogin').map((login) => login?.connectMeshAddress);
  expect(await ended(phone.stack.reach?.([wanted]) ?? Promise.resolve(false))).toBe(true);
  // Changing over appears as a second login. That no logout goes with it is checked further down,
  // where the vain search for the dead lamp must add neither.
  expect(links()).toEqual([garden.membership?.address, expect.any(Number)]);
  phone.stack.changePower(wanted, 1);
  await pass(1000);
  expect(building.device(wanted).isOn).toBe(true);
  expect(await ended(phone.stack.reach?.([dead]) ?? Promise.resolve(true))).toBe(false);
  expect([links().length, phone.events('deviceStatusLogout').length]).toEqual([2, 0]);
  phone.stack.changePower(wanted, 0);
  await pass(1000);
  expect(building.device(wanted).isOn).toBe(false);
});

test('another way that is gone before the phone has changed over to it is no way', async () => {
  const {building, ...phone} = await linkedPhone('furnished');
  const garden = linkedTo(building, phone);
  const house = membersIn(building).filter((device) => device !== garden);
  for (const {mac} of house) {
    building.change(mac, {place: 5});
    // Each of the other lamps ends its first connection after 150 ms, once. The first search
    // therefore fails and a later one can succeed.
    building.order({kind: 'dropped', of: 'connect', mac, ms: 150, times: 1});
  }
  const address = house[0].membership?.address ?? 0;
  const reach = () => ended(phone.stack.reach?.([address]) ?? Promise.resolve(false));
  // The elements are evaluated in order, so the logins are counted after the search has ended:
  // still one, as a way that broke off must not be announced.
  expect([await reach(), phone.events('deviceStatusLogin').length]).toEqual([false, 1]);
  expect(await reach()).toBe(true);
  phone.stack.changePower(address, 1);
  await pass(1000);
  expect(building.device(address).isOn).toBe(true);
});

test('an app whose link ends while the phone changes over to another one knows of that', async () => {
  const deaf: number[] = [];
  // Twelve runs, from 1200 to 1750 ms in steps of 50, move the loss of the old link across the
  // change to the new one. The failing moments are collected, so that the assertion shows all of
  // them.
  for (let ms = 1200; ms < 1800; ms += 50) {
    const {building, ...phone} = await linkedPhone('furnished');
    const garden = linkedTo(building, phone);
    const house = membersIn(building).filter((device) => device !== garden);
    for (const {mac} of house) building.change(mac, {place: 5});
    // Follows the events alone, and thus holds what an app would believe about its link.
    let isLinked = true;
    phone.stack.addListener('deviceStatusLogin', () => {
      isLinked = true;
    });
    phone.stack.addListener('deviceStatusLogout', () => {
      isLinked = false;
    });
    void phone.stack.reach?.([house[0].membership?.address ?? 0]);
    await pass(ms);
    building.order({kind: 'dropped', of: 'pdu', mac: garden.mac, times: 1});
    // Gives the ordered fault a pdu to strike, so that the old link ends at about this moment.
    phone.stack.changePower(garden.membership?.address ?? 0, 1);
    await pass(3000);
    for (let tries = 0; tries < 5 && !isLinked; tries++) {
      phone.stack.autoConnect();
      await pass(2000);
    }
    // A moment counts as deaf if the last event was a logout and up to five requests, 2 s apart,
    // have brought no login.
    if (!isLinked) deaf.push(ms);
    phone.stack.doDestroy();
  }
  expect(deaf).toEqual([]);
});

test('a dead link keeps the phone from no other lamp, and is not held for good', async () => {
  const {building, ...phone} = await linkedPhone('furnished');
  const {mac, membership} = linkedTo(building, phone);
  building.change(mac, {isInReach: false});
  for (const address of [1, 2, 3]) phone.stack.changePower(address, 1);
  await pass(700);
  phone.stack.idleMode(true, true);
  expect(await timeOfLink(phone)).toBeLessThan(3000);
  // Turns the situation round: now the lamp given up before is the only one in reach. The phone
  // has to come back to it, so avoiding it may last only for a time.
  for (const other of membersIn(building)) building.change(other.mac, {isInReach: other.mac === mac});
  await pass(12_000);
  await timeOfLink(phone);
  expect(phone.events('deviceStatusLogin').at(-1)?.connectMeshAddress).toBe(membership?.address);
});

test('a node that has fallen silent is replaced before the phone misses it, unless it is heard again', async () => {
  const {building, ...phone} = await linkedPhone('furnished');
  const {mac} = linkedTo(building, phone);
  const [first] = phone.events('deviceStatusLogin');
  await pass(5000);
  building.change(mac, {isInReach: false});
  phone.stack.changePower(2, 1);
  await pass(800);
  // Silent for 800 ms and then heard again: the link has to survive, with no event in the 10 s
  // that follow.
  building.change(mac, {isInReach: true});
  await pass(10_000);
  expect([phone.events('deviceStatusLogin').length, phone.events('deviceStatusLogout').length]).toEqual([1, 0]);
  building.change(mac, {isInReach: false});
  phone.stack.changePower(2, 1);
  // This time the silence lasts. The test calls no autoConnect, so the stack has to end the link
  // and find another node by itself.
  await pass(4000);
  expect(phone.events('deviceStatusLogout').length).toBe(1);
  expect(phone.events('deviceStatusLogin').at(-1)?.connectMeshAddress).not.toBe(first?.connectMeshAddress);
  phone.stack.changePower(2, 0);
  await pass(500);
  expect(building.device(2).isOn).toBe(false);
});
