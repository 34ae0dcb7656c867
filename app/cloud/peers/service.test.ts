/*
 * Runs whole devices, panel computers and phones, against a simulated peer network, and looks at
 * what they store, show and send to their buses. Time is faked and moves on through pass, so the
 * waits in a test are the time that devices get to connect, share files and answer. The network
 * and the list of devices are made anew before each test. Faults, delays and places are set on the
 * network, and a test then checks that the devices still agree.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {
  createPeerNetwork,
  emptyPeerNetwork,
  newNode,
  type PeerNetwork,
  strangersOnline,
} from '../../../simulator/peers/network';
import {fakePhone} from '../../store/storage/fakePhone';
import {ownPackage, SEED, startDevice, type TestDevice} from './testPeers';

let network: PeerNetwork;
let devices: TestDevice[];
beforeEach(() => {
  // Comes before the network and the devices, so that the timers they set are fake ones.
  vi.useFakeTimers();
  network = createPeerNetwork(emptyPeerNetwork(strangersOnline()));
  devices = [];
});
afterEach(() => {
  // Some tests have ended a device themselves, so end has to bear a second call. It runs while
  // time is still faked.
  for (const {end} of devices) end();
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

/**
 * The async form lets promises settle between the timers, which the chains of file and network
 * calls need.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * Takes what startDevice takes except the network, and notes the device so that afterEach ends it.
 */
async function start(...given: Parameters<typeof startDevice> extends [unknown, ...infer R] ? R : never) {
  const device = await startDevice(network, ...given);
  devices.push(device);
  return device;
}

/** The panel computer has set up a bus with lamps, and the phone has taken that over. */
async function startHouse(panelMore: Parameters<typeof startDevice>[2] = {}) {
  // The panel comes first and so stays first in the list of gateways. Many tests read its name
  // from gateways[0].
  const panel = await start('Panel', {isPanel: true, ...panelMore});
  await pass(10_000);
  panel.actions.saveGateway({peer: panel.id, buses: [{port: 1, length: 0, type: 'dali'}]});
  // Read again after saveGateway, as the lamps are set up on a gateway that has its bus already.
  const [gateway] = panel.view().gateways;
  panel.actions.initBusNodes({gateway, busPort: 1, nodesLength: 3, nodeType: 8});
  await pass(10_000);
  const phone = await start('Phone');
  await pass(20_000);
  return {panel, phone};
}

test('a phone takes over the lamps of the panel computer, and switches them there', async () => {
  const {panel, phone} = await startHouse();
  const lamps = () => phone.mesh().b_virtual_screens.map(({n}) => n);
  // A lamp is named by its place on the bus, the port and the short name of the gateway, so the
  // second one on port 1 is 1/1 and then the panel.
  expect(lamps()).toEqual(['0/1/Panel', '1/1/Panel', '2/1/Panel'].map((name) => name.replace('Panel', panel.short)));
  expect(phone.view().gateways.map(({peer}) => peer)).toEqual([panel.id, phone.id]);

  const buses = phone.buses();
  await buses.toOne(phone.mesh().b_virtual_screens[1].a, {valueArray: [3, 5]});
  await buses.toAll({valueArray: [255, 0]});
  await pass(100);
  // A frame is noted as the port and the bytes, in the order in which the panel has sent them to
  // its bus.
  expect(panel.frames).toEqual([
    [1, [3, 5]],
    [1, [255, 0]],
  ]);
  // The panel answers with an ack that holds the command, and the receiver of the phone shows OK
  // for the opcodes dali and dalis.
  expect(phone.shown.at(-1)).toBe(`${panel.short}: OK`);
  expect(panel.shown).toEqual([]);

  phone.shown.length = 0;
  // 256 is no byte, so isFrame refuses such a frame in the receiver. toBus throws before the ack
  // is sent, and so the count stays at two and the phone reads nothing.
  await buses.toAll({valueArray: [255, 256]});
  await pass(100);
  expect([panel.frames.length, phone.shown]).toEqual([2, []]);
});

test('each phone of the account has its presses carried out, however it came by the lamps', async () => {
  const {panel} = await startHouse();
  const press = async (phone: TestDevice) => {
    // Emptied in place, because the panel goes on writing to this same array.
    panel.frames.length = 0;
    await phone.buses().toOne(phone.mesh().b_virtual_screens[1].a, {valueArray: [3, 5]});
    await pass(100);
    return panel.frames;
  };
  const third = await start('Third');
  await pass(20_000);
  expect(await press(third)).toEqual([[1, [3, 5]]]);
  // Installed anew, its node has kept what it had, and the app nothing.
  third.end();
  // Started without the storage of the earlier phone, which is what a new installation means here.
  // Tests that restart a device hand its storage over as phone.
  const again = await start('Third');
  await pass(20_000);
  expect(await press(again)).toEqual([[1, [3, 5]]]);
  const fourth = await start('Fourth');
  await pass(20_000);
  expect(await press(fourth)).toEqual([[1, [3, 5]]]);
  // Panel, Phone, Third and Fourth: the second installation of Third has added no gateway.
  expect(panel.view().gateways.map(({name}) => name)).toHaveLength(4);
});

test('the first press after a start waits for the way to the gateway', async () => {
  const {panel, phone} = await startHouse();
  phone.end();
  network.order({id: phone.id, call: 'launch', kind: 'late', ms: 3000, times: 1});
  const again = await start('Phone', {phone: phone.phone});
  // The node comes up three seconds late and its first three connections fail, so the press is
  // made long before there is a way.
  network.order({id: phone.id, call: 'connect', kind: 'fails', times: 3});
  // Not awaited here: the press may need time to pass before it settles, and time moves in the
  // next line. Awaiting it first could hang the test.
  const sent = again.buses().toAll({valueArray: [255, 0]});
  await pass(10_000);
  await sent;
  // One frame, so waiting and trying again must not switch the lamps twice.
  expect(panel.frames).toEqual([[1, [255, 0]]]);
  expect(again.shown).toContain(`${panel.short}: OK`);
});

test('lamps are switched though files of the account can be had no more', async () => {
  const {panel, phone} = await startHouse();
  phone.end();
  network.order({id: phone.id, call: 'fileContent', kind: 'fails'});
  // The storage is handed over, so the phone knows its lamps without reading a file.
  const again = await start('Phone', {phone: phone.phone});
  await pass(20_000);
  await again.buses().toAll({valueArray: [255, 0]});
  await pass(100);
  expect(panel.frames).toEqual([[1, [255, 0]]]);
});

test('edits that are made on several devices at once all stay', async () => {
  const {panel, phone} = await startHouse();
  const third = await start('Third');
  await pass(20_000);
  const all = [panel, phone, third];
  // No time passes between the three edits, so none of the devices can know of the others' when it
  // makes its own. They touch a name, the relays and the lamps.
  phone.actions.saveGateway({peer: panel.id, name: 'Lobby'});
  third.actions.saveIpfsRelaysManual([{peer: 'relay'}]);
  const [gateway] = panel.view().gateways;
  panel.actions.initBusNodes({gateway, busPort: 1, nodesLength: 4, nodeType: 8});
  await pass(60_000);
  for (const device of all) {
    expect(device.view().gateways[0].name).toBe('Lobby');
    expect(device.view().relaysManual).toEqual([{peer: 'relay'}]);
    // Four and not seven: setting up port 1 again replaces its three lamps.
    expect(device.mesh().b_virtual_screens).toHaveLength(4);
  }
});

test('edits of devices that did not reach each other come together later', async () => {
  const {panel, phone} = await startHouse();
  const third = await start('Third');
  await pass(20_000);
  const names = (device: TestDevice) => device.view().gateways.map(({name}) => name);
  const [, , last] = names(panel);
  // From here until it is back in the house the phone is apart, and both sides go on editing the
  // same list of gateways.
  network.change(phone.id, {place: 'annex'});
  phone.actions.saveGateway({peer: panel.id, name: 'Lobby'});
  await pass(10_000);
  panel.actions.saveGateway({peer: phone.id, name: 'Ann'});
  await pass(10_000);
  third.actions.saveIpfsRelaysManual([{peer: 'relay'}]);
  await pass(10_000);
  network.change(phone.id, {place: 'house'});
  await pass(30_000);
  for (const device of [panel, phone, third]) {
    expect(names(device)).toEqual(['Lobby', 'Ann', last]);
    expect(device.view().relaysManual).toEqual([{peer: 'relay'}]);
  }
  // There is nothing left to tell.
  const {length} = network.state.files;
  await pass(30_000);
  // Merging has to come to rest. Devices that wrote a new file for each merge they read would keep
  // answering each other, and the number would grow.
  expect(network.state.files).toHaveLength(length);
});

test('what was edited is shared when the app is left, and else at its next start', async () => {
  const {panel, phone} = await startHouse();
  // Ends the device without leave and starts it on the same storage, so an edit that was not
  // shared yet is found there.
  const restart = async (device: TestDevice) => {
    device.end();
    const again = await start('Phone', {phone: device.phone});
    await pass(20_000);
    return again;
  };
  const relay = {peer: 'relay'};
  phone.actions.saveIpfsRelaysManual([relay]);
  await pass(100);
  const second = await restart(phone);
  const relays = () => [panel, second].map((each) => each.view().relaysManual);
  expect(relays()).toEqual([[relay], [relay]]);

  second.actions.saveGateway({peer: panel.id, name: 'Porch'});
  second.leave();
  // A tenth of a second is enough, since leaving the app shares at once and does not wait for the
  // usual time.
  await pass(100);
  expect(panel.view().gateways[0].name).toBe('Porch');

  network.order({id: phone.id, call: 'addFile', kind: 'fails', times: 5});
  second.actions.saveGateway({peer: panel.id, name: 'Foyer'});
  await pass(15_000);
  // Takes back what is left of the five failures, so that the next start can share the name.
  network.endOrders();
  const third = await restart(second);
  expect([panel, third].map((each) => each.view().gateways[0].name)).toEqual(['Foyer', 'Foyer']);
});

test('a phone finds its lamps behind newer files of other kinds', async () => {
  const {panel, phone} = await startHouse();
  // Read while the panel runs, as both devices are ended before the files are added.
  const topic = String(panel.view().topic);
  panel.end();
  phone.end();
  const node = network.nodeOf(panel.id, true);
  // Thirteen newer files, one that is no JSON and twelve of another kind, lie between the phone
  // and the last configuration.
  for (const text of ['no JSON', ...Array(12).fill('{"cmd":{},"sta":{}}')]) {
    await node.addFile(btoa(btoa(text)), topic, 'crenvia');
    await pass(10);
  }
  // Its node has got them all before the app looks.
  const files = network.state.files.map(({hash}) => hash);
  // The node belongs to the same account and holds the files from the beginning, so the app has to
  // look for them itself and is not told of them one by one.
  network.add(newNode('Other', {seed: SEED, threads: [topic], files}));
  const other = await start('Other');
  await pass(20_000);
  expect(other.mesh().b_virtual_screens).toHaveLength(3);
});

/** A device that has learned the topic, but is of no account here. */
async function stranger() {
  // Another seed makes it another account. The same name and seed give the same node, so the id
  // can be taken from a first call.
  const {id} = newNode('Stranger', {seed: 'x'.repeat(48)});
  network.add(newNode('Stranger', {seed: 'x'.repeat(48)}));
  return {node: network.nodeOf(id, true), id, short: id.slice(45, 52)};
}

test('commands and configurations of strangers are left alone', async () => {
  // A package lies ready, so an upgrade order that got through would leave its commands in
  // panel.lines.
  const {panel, phone} = await startHouse({uploaded: ownPackage});
  const {node, id, short} = await stranger();
  const topic = String(panel.view().topic);
  // Each command is addressed to the panel by its short name, so it passes the check of the
  // receiver and is judged by its sender alone.
  const say = (cmd: object) => node.publish(topic, JSON.stringify({p: 'tc', cmd: {gtw: panel.short, ...cmd}}));
  await say({src: short, bus: 1, opd: [255, 0]});
  await say({src: short, opc: 'upgradeApp'});
  // Without a sender a command counts for the opcodes of lamps, and upgradeApp is none of them.
  await say({opc: 'upgradeApp'});
  // Here the name of the panel itself is borrowed. upgrade turns down an order that bears the
  // node's own name.
  await say({src: panel.short, opc: 'upgradeApp'});
  await pass(5000);
  expect([panel.frames, panel.lines]).toEqual([[], []]);
  // Simple controllers switch lamps without saying who they are.
  await say({bus: 1, opd: [255, 0]});
  await pass(100);
  expect(panel.frames).toEqual([[1, [255, 0]]]);

  network.find(id)?.threads.push(topic);
  // A house without lamps and gateways. If it were taken over, the counts below would fall from
  // three to zero.
  const foreign = {...phone.mesh(), b_virtual_screens: [], gateways: []};
  const text = JSON.stringify({ipfsPeer: id, p: 'tf', device: {ndata: [foreign]}});
  await node.addFile(btoa(btoa(text)), topic, 't');
  await pass(5000);
  expect([panel, phone].map((each) => each.mesh().b_virtual_screens.length)).toEqual([3, 3]);
});

test('an order that was recorded is not obeyed again, after a restart neither', async () => {
  // Made here, as the panel is started twice on it. The orders that were obeyed are kept in this
  // storage.
  const phoneOfPanel = fakePhone();
  const {panel, phone} = await startHouse({uploaded: ownPackage, phone: phoneOfPanel});
  const {node, id} = await stranger();
  const topic = String(panel.view().topic);
  const heard: string[] = [];
  await node.subscribe(topic, (text) => void heard.push(text));
  network.find(id)?.threads.push(topic);
  await phone.controller.upgradeApp({...phone.question(), gatewayPeer: panel.id});
  await pass(100);
  // An installation shows as a command line with pm install.
  const installs = (device: typeof panel) => device.lines.filter((line) => line.includes('pm install')).length;
  expect([installs(panel), heard.some((text) => text.includes('upgradeApp'))]).toEqual([1, true]);

  // Taken before the lamp is renamed, so its content is older than Desk whichever file this is.
  const [file] = network.state.files;
  phone.actions.saveMeshNode({m: phone.mesh().b_virtual_screens[0].m, n: 'Desk'});
  await pass(20_000);
  const names = () => panel.mesh().b_virtual_screens.map(({n}) => n);
  expect(names()).toContain('Desk');
  // The stranger adds the old content as a new file. It must not count as newer than the name
  // Desk.
  await node.addFile(btoa(file.content), topic, 't');
  // A copy of the list, since the stranger hears its topic as well: heard may grow while it
  // publishes, and the loop might not end.
  for (const text of [...heard]) await node.publish(topic, text);
  await pass(10_000);
  // The order carries its time and its fingerprint was noted before the first installation, so the
  // same text is not obeyed again.
  expect([installs(panel), names().includes('Desk')]).toEqual([1, true]);

  panel.end();
  const again = await start('Panel', {isPanel: true, uploaded: ownPackage, phone: phoneOfPanel});
  await pass(5000);
  for (const text of [...heard]) await node.publish(topic, text);
  await pass(5000);
  // The restarted panel counts its lines from the beginning, so zero means that the fingerprint
  // has outlived the restart.
  expect(installs(again)).toBe(0);
});

test.each([
  ['its own package', ownPackage, 'Received OTA request, will upgrade in 2 minutes', 1],
  ['another app', {...ownPackage, certificate: 'bb'}, 'Upgrade file not uploaded yet', 0],
  ['nothing', undefined, 'Upgrade file not uploaded yet', 0],
])('a gateway that was sent %s says what comes of it', async (_, uploaded, text, installs) => {
  const {panel, phone} = await startHouse({uploaded});
  await phone.controller.upgradeApp({...phone.question(), gatewayPeer: panel.id});
  await pass(100);
  expect(phone.shown.at(-1)).toBe(`${panel.short}: ${text}`);
  expect(panel.lines.filter((line) => line.includes('pm install'))).toHaveLength(installs);
  // The other way round: a phone is no panel computer, answers that it does not support this and
  // runs no command.
  await panel.controller.upgradeApp({...panel.question(), gatewayPeer: phone.id});
  await pass(100);
  expect(phone.lines).toEqual([]);
});

test('each gateway tells its version, and this node none to itself', async () => {
  const {panel, phone} = await startHouse();
  // A version of its own for the panel, so that the entry below can have come from its answer and
  // not from the phone.
  panel.buildWith({package: {...panel.config.package, version: '2.3.4'}});
  await phone.controller.getAppVersion(phone.question());
  await pass(100);
  expect(phone.store.getState().textile.appOta).toEqual([{shortPeer: panel.short, version: '2.3.4'}]);
});

test('an edit reaches the others, and none that waits to be shared is lost to theirs', async () => {
  const {panel, phone} = await startHouse();
  phone.actions.saveGateway({peer: panel.id, name: 'Lobby'});
  await pass(10_000);
  expect(panel.view().gateways[0].name).toBe('Lobby');
  expect(phone.shown).toContain(`${panel.short}: Cfg synced`);

  network.order({id: phone.id, call: 'addFile', kind: 'late', ms: 5000, times: 1});
  phone.actions.saveGateway({peer: panel.id, name: 'Hall'});
  // The file with Hall is still on its way after four of its five seconds. Porch is entered
  // meanwhile and has to follow in a file of its own.
  await pass(4000);
  phone.actions.saveGateway({peer: panel.id, name: 'Porch'});
  await pass(10_000);
  expect(panel.view().gateways[0].name).toBe('Porch');

  // The name from the phone waits for a third attempt while the configuration of the panel
  // arrives. Taking that over whole would bring Porch back.
  network.order({id: phone.id, call: 'addFile', kind: 'fails', times: 2});
  phone.actions.saveGateway({peer: panel.id, name: 'Foyer'});
  panel.actions.saveGateway({peer: phone.id, name: 'Ann'});
  await pass(30_000);
  expect(phone.view().gateways[0].name).toBe('Foyer');
});

test('a phone reads once from each node that what it has changed has come, and nothing of what others change', async () => {
  const {panel, phone} = await startHouse();
  const third = await start('Third');
  await pass(20_000);
  const syncedAfter = async (device: TestDevice, name: string) => {
    phone.shown.length = 0;
    device.actions.saveGateway({peer: panel.id, name});
    await pass(20_000);
    expect(phone.view().gateways[0].name).toBe(name);
    return phone.shown.filter((text) => text.endsWith('Cfg synced')).sort();
  };
  // Sorted on both sides, as the order in which the two nodes answer does not matter.
  const both = [panel, third].map(({short}) => `${short}: Cfg synced`).sort();
  expect(await syncedAfter(phone, 'Lobby')).toEqual(both);
  // The receiver keeps for each node the own configuration after which it last showed the text.
  // Edits of others leave that as it is, so it stays silent until the phone writes again.
  expect(await syncedAfter(third, 'Hall')).toEqual([]);
  expect(await syncedAfter(third, 'Porch')).toEqual([]);
  expect(await syncedAfter(phone, 'Foyer')).toEqual(both);
});

test('neither a late configuration nor half of one undoes what is newer and whole', async () => {
  const {panel, phone} = await startHouse();
  // The first file that the phone reads comes after nine seconds, and so behind the one with
  // Foyer, which is written four seconds later.
  network.order({id: phone.id, call: 'fileContent', kind: 'late', ms: 9000, times: 1});
  panel.actions.saveGateway({peer: panel.id, name: 'Lobby'});
  await pass(4000);
  panel.actions.saveGateway({peer: panel.id, name: 'Foyer'});
  await pass(4000);
  expect(phone.view().gateways[0].name).toBe('Foyer');
  await pass(10_000);
  expect(phone.view().gateways[0].name).toBe('Foyer');

  // A mesh without its list of lamps. It is sent by a node of the house, so it has to be refused
  // for what it lacks and not for its sender.
  const {b_virtual_screens: _, ...half} = panel.mesh();
  const text = JSON.stringify({ipfsPeer: panel.id, p: 'tf', device: {ndata: [half]}});
  await network.nodeOf(panel.id).addFile(btoa(btoa(text)), String(panel.view().topic), 't');
  await pass(5000);
  expect(phone.mesh().b_virtual_screens).toHaveLength(3);
});

test('a device whose clock is a year ahead keeps no later edit from the others', async () => {
  const {panel, phone} = await startHouse();
  const names = () => [panel, phone].map((device) => device.view().gateways[0].name);
  const now = Date.now();
  // Moves the clock without running timers: the edit that follows bears a date one year from now.
  vi.setSystemTime(now + 365 * 86_400_000);
  phone.actions.saveGateway({peer: panel.id, name: 'Lobby'});
  await pass(10_000);
  expect(names()).toEqual(['Lobby', 'Lobby']);

  vi.setSystemTime(now + 60_000);
  const newcomer = await start('New');
  await pass(20_000);
  expect(newcomer.view().gateways[0].name).toBe('Lobby');
  // By date this edit is almost a year older than Lobby, and still it has to win, because it was
  // made with Lobby known.
  panel.actions.saveGateway({peer: panel.id, name: 'Foyer'});
  await pass(10_000);
  expect(names()).toEqual(['Foyer', 'Foyer']);
  phone.end();
  panel.actions.saveGateway({peer: panel.id, name: 'Porch'});
  await pass(10_000);
  const again = await start('Phone', {phone: phone.phone});
  await pass(20_000);
  expect(again.view().gateways[0].name).toBe('Porch');
});

test('clocks that are wrong keep nobody from hearing of edits', async () => {
  const {panel, phone} = await startHouse();
  // Ten minutes ahead, and it stays so to the end, while the clock of the panel jumps back and
  // then forth again.
  network.change(phone.id, {clockAhead: 600_000});
  phone.actions.saveGateway({peer: panel.id, name: 'Lobby'});
  await pass(10_000);
  // After a power cut the panel begins in 1970.
  network.change(panel.id, {clockAhead: 60_000 - Date.now()});
  panel.actions.saveGateway({peer: phone.id, name: 'Ann'});
  await pass(10_000);
  network.change(panel.id, {clockAhead: 0});
  panel.actions.saveIpfsRelaysManual([{peer: 'relay'}]);
  await pass(10_000);
  for (const device of [panel, phone]) {
    expect(device.view().gateways.map(({name}) => name)).toEqual(['Lobby', 'Ann']);
    expect(device.view().relaysManual).toEqual([{peer: 'relay'}]);
  }
});

test('a phone that was away for 150 edits brings its own along', async () => {
  const {panel, phone} = await startHouse();
  network.change(phone.id, {place: 'away'});
  // Made before the 150 edits and told after them. It must neither be dropped as old nor undo the
  // newer name of the panel.
  phone.actions.saveGateway({peer: phone.id, name: 'Ann'});
  for (let edit = 1; edit <= 150; edit++) {
    panel.actions.saveGateway({peer: panel.id, name: `Lobby ${edit}`});
    await pass(3000);
  }
  network.change(phone.id, {place: 'house'});
  await pass(30_000);
  for (const device of [panel, phone]) {
    expect(device.view().gateways.map(({name}) => name)).toEqual(['Lobby 150', 'Ann']);
  }
});

/** On a bus of its own. */
function setUp(panel: TestDevice, name: string, nodesLength = 2): void {
  // Port 0, where the panel of startHouse has its lamps on port 1.
  panel.actions.saveGateway({peer: panel.id, name, buses: [{port: 0, length: 0, type: 'dali'}]});
  const gateway = panel.view().gateways.find(({peer}) => peer === panel.id);
  if (gateway) panel.actions.initBusNodes({gateway, busPort: 0, nodesLength, nodeType: 8});
}

/** One house with all lamps of these panels, each of which obeys this phone. */
async function expectOneHouse(phone: TestDevice, panels: TestDevice[], lamps: number): Promise<void> {
  for (const device of [phone, ...panels]) {
    // One entry in ndata is one house. Two entries would mean that the houses lie side by side and
    // were not merged.
    expect(device.store.getState().device.ndata).toHaveLength(1);
    expect(device.mesh().b_virtual_screens).toHaveLength(lamps);
  }
  for (const panel of panels) {
    panel.frames.length = 0;
    // The address of a lamp holds the short name of its gateway, which tells whose lamp it is in
    // the merged house.
    const lamp = phone.mesh().b_virtual_screens.find(({a}) => String(a).includes(panel.short));
    await phone.buses().toOne(lamp?.a ?? 0, {valueArray: [1, 5]});
    await pass(100);
    expect(panel.frames).toHaveLength(1);
  }
}

test.each([
  ['before it has reached the house', 60_000, 1],
  ['and has written its own house meanwhile', 15 * 60_000, 2],
])('a panel that was set up %s becomes a part of it', async (_, apartMs, threads) => {
  const {panel, phone} = await startHouse();
  // Added before the start, so that the panel begins apart from the house and has no moment in
  // which it could join.
  network.add(newNode('Attic', {seed: SEED, place: 'workshop'}));
  const attic = await start('Attic', {isPanel: true});
  await pass(10_000);
  setUp(attic, 'Attic');
  await pass(apartMs);
  // After one minute there is still the thread of the house alone. After 15 the panel has opened a
  // second one, and two houses have to be merged.
  expect(network.state.threads).toHaveLength(threads);
  network.change(attic.id, {place: 'house'});
  await pass(60_000);
  // Three lamps of the house and two of the attic.
  await expectOneHouse(phone, [panel, attic], 5);
  phone.end();
  const again = await start('Phone', {phone: phone.phone});
  await pass(30_000);
  await expectOneHouse(again, [panel, attic], 5);
  attic.actions.saveGateway({peer: attic.id, name: 'Loft'});
  await pass(20_000);
  for (const device of [panel, again]) expect(device.view().gateways.map(({name}) => name)).toContain('Loft');
});

test('two panels that are set up within a second of each other become one house', async () => {
  const panels = [await start('Hall', {isPanel: true}), await start('Attic', {isPanel: true})];
  await pass(10_000);
  // No time passes between the two, so neither can find the house of the other before it sets up
  // its own.
  for (const [place, panel] of panels.entries()) setUp(panel, `Panel ${place}`);
  await pass(60_000);
  const phone = await start('Phone');
  await pass(30_000);
  await expectOneHouse(phone, panels, 4);
});

test.each([
  ['names the one that it follows', true],
  ['does not', false],
])('a file of an earlier version of the app is understood that %s', async (_, isNamed) => {
  const {panel, phone} = await startHouse();
  const {configDate} = panel.store.getState().device;
  // A copy, as renaming the lamp in the state of the panel itself would prove nothing.
  const old = structuredClone(panel.mesh());
  old.b_virtual_screens[0].n = 'Desk';
  // since holds the date of the configuration that the file started from. With it, what changed on
  // either side can be told apart.
  const content = {ipfsPeer: phone.id, p: 'tf', device: {ndata: [old]}, ...(isNamed && {since: configDate})};
  network.change(phone.id, {place: 'away'});
  const {id} = newNode('Old', {seed: SEED});
  network.add(newNode('Old', {seed: SEED, place: 'away', threads: [String(panel.view().topic)]}));
  await network.nodeOf(id, true).addFile(btoa(btoa(JSON.stringify(content))), String(panel.view().topic), 't');
  // The panel edits while the file is still away. Both have then moved on from the same
  // configuration, so Desk and Lobby must both stay.
  if (isNamed) {
    await pass(3000);
    panel.actions.saveGateway({peer: panel.id, name: 'Lobby'});
    await pass(10_000);
  }
  network.change(id, {place: 'house'});
  await pass(20_000);
  expect(panel.mesh().b_virtual_screens.map(({n}) => n)).toContain('Desk');
  // In the second case the panel was not renamed and still bears its short name.
  expect(panel.view().gateways[0].name).toBe(isNamed ? 'Lobby' : panel.short);
});

test('a node without an account waits for its seed', async () => {
  const phone = await start('Phone', {seed: null});
  await pass(5000);
  expect(phone.store.getState().textile.initialized).toBe(false);
  // The node takes the seed while the app runs; no restart is needed.
  phone.enterSeed(SEED);
  await pass(5000);
  expect(phone.store.getState().textile).toMatchObject({initialized: true, ipfsPeer: phone.id});
});

test('a node that stays stopped comes back with the app, and no earlier', async () => {
  const phone = await start('Phone');
  await pass(10_000);
  // Ten stopped calls do not bring the app to a relaunch. The one that is ordered after them does,
  // and it happens once.
  network.order({kind: 'stopped', call: 'peers', times: 10});
  await pass(60_000);
  expect(phone.relaunched).not.toHaveBeenCalled();
  network.order({kind: 'stopped', call: 'peers', times: 1});
  await pass(10_000);
  expect(phone.relaunched).toHaveBeenCalledOnce();
});

test('a gateway elsewhere is found over a relay that the user has entered', async () => {
  const {panel, phone} = await startHouse();
  const relay = newNode('relay', {kind: 'relay', place: 'out'});
  network.add(relay);
  network.change(panel.id, {place: 'annex'});
  await pass(20_000);
  // The count includes the device itself, so 1 means that no other gateway is reached.
  expect(phone.store.getState().device.gatewaysAvailableCount).toBe(1);
  phone.actions.saveIpfsRelaysManual([{peer: relay.id}]);
  await pass(30_000);
  expect(phone.store.getState().device.gatewaysAvailableCount).toBe(2);
  // The address leads over the relay. The part p2p-circuit is also what newRelayIn looks for when
  // it learns relays from others.
  expect(phone.connectedPeers()).toContainEqual({peer: panel.id, addr: `/p2p/${relay.id}/p2p-circuit`});
});
