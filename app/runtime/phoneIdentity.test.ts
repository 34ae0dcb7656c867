/*
 * Runs the app against a simulated building and checks the two things by which lamps know a phone:
 * its address and its sequence numbers. Lamps ignore numbers that they have already passed, so
 * most tests press a switch through `light` and look at whether the lamp itself obeyed. The first
 * group covers numbers that are restored, reported, nearly used up or heard elsewhere. The second
 * covers where the address comes from, with and without a server. Time moves through `pass`, and
 * the 8 s after a start give the app time to connect and settle.
 */
import {describe, expect, test} from 'vitest';
import type {BuildingState} from '../../simulator/building/building';
import {createPhoneStack} from '../../simulator/radio/phoneStack';
import {scriptServer} from '../cloud/scriptedServer';
import {VorentaController} from '../cloud/vorenta';
import {buildWith} from '../configs/testBuild';
import {writeFields} from '../mesh/packets/fields';
import {vorentaPackets} from '../mesh/packets/vorenta';
import {random} from '../platform/random';
import {fakePhone} from '../store/storage/fakePhone';
import {pass, type RunningApp, startApp} from './testPhone';

/**
 * Gives what the lamp in the building does, not what the app shows. A lamp that ignores the phone
 * keeps its old state, so a result unlike `isOn` means that the command was not taken.
 */
const light = async (
  {home, node, building}: Pick<RunningApp, 'home' | 'node' | 'building'>,
  address: number,
  isOn: boolean,
) => {
  const lamp = {...node(address), o: isOn ? 1 : 0} as const;
  VorentaController.changeNodePower({...home(), node: lamp});
  await pass(500);
  return building.device(address).isOn;
};

/** above all lamps, and below the one where phones begin */
const isOwn = (address: number) => address >= 0x1000 && address < 0x7000;

describe('sequence numbers', () => {
  test('never run backwards, wherever the app ends between a report and the next write', async () => {
    const first = await startApp();
    await pass(8000);
    // A copy, since the app goes on writing to the same map. It is put back after the first app
    // has ended, so the second finds the storage of this moment while the lamps remember 200 later
    // presses.
    const stored = new Map(first.storage.texts);
    // More than the stack reports ahead of time, and none of it reaches the storage.
    for (let presses = 0; presses < 200; presses++) await light(first, 1, presses % 2 === 0);
    first.end();
    first.storage.texts.clear();
    for (const [key, text] of stored) first.storage.texts.set(key, text);

    const second = await startApp('furnished', {state: first.building.snapshot(), storage: first.storage});
    await pass(8000);
    // The last of the 200 presses, number 199, switched the lamp off, so `true` here can only come
    // from a command that it accepted.
    expect(await light(second, 1, true)).toBe(true);
    expect(await light(second, 1, false)).toBe(false);
  });

  test('of one mesh say nothing about another', async () => {
    const app = await startApp();
    await pass(8000);
    const {meshSnoOfApp = 0} = app.mesh();
    expect(meshSnoOfApp).toBeGreaterThan(1000);
    // What comes late is out of date.
    app.stack.report('saveOrUpdateJS', {provisionerSno: 5, provisionerIvIndex: 0});
    expect(app.mesh().meshSnoOfApp).toBe(meshSnoOfApp);
    // The same 5 that was dropped under IV index 0 is taken under index 1, although it is far
    // below the number in use: the numbers start again with a higher index.
    app.stack.report('saveOrUpdateJS', {provisionerSno: 5, provisionerIvIndex: 1});
    expect(app.mesh()).toMatchObject({meshSnoOfApp: 5, ivIndex: 1});

    // From here on another mesh is chosen, while the stack may still report for the one before.
    // With equal addresses in both, the address cannot tell them apart, and the 99,999 must still
    // not reach the chosen mesh.
    app.actions.saveDevicePickerIndex(0);
    // The phone may have the same address in both.
    app.actions.saveMisc({meshAddressOfApp: app.driver().meshAddressOfApp});
    const local = app.mesh().meshSnoOfApp;
    app.stack.report('saveOrUpdateJS', {provisionerSno: 99_999, provisionerIvIndex: 1});
    expect(app.mesh().meshSnoOfApp).toBe(local);
  });

  test('run short long before their end: where a server gives the addresses, the user is told once', async () => {
    const {stack, shown, mesh} = await startApp('gatewayOffline', {
      prepare: (_, entries) => Object.assign(entries, {user: {secret: {token: 'T'}}}),
    });
    await pass(8000);
    const {meshAddressOfApp} = mesh();
    const warnings = () => shown.filter(({text1}) => text1?.includes('new address')).length;
    expect(warnings()).toBe(0);
    // Both reports are near the end and 128 apart; the second must not warn again. The address
    // stays, as `renew` refuses to pick one where a server hands them out.
    for (const provisionerSno of [14_000_000, 14_000_128]) stack.report('saveOrUpdateJS', {provisionerSno});
    expect([warnings(), mesh().meshAddressOfApp]).toEqual([1, meshAddressOfApp]);
  });

  test('begin anew with another address before they end, where the phone gives itself one', async () => {
    const app = await startApp('furnished', {stackIn: createPhoneStack});
    await pass(8000);
    const {meshAddressOfApp = 0} = app.mesh();
    // The high number goes into the store and then to the stack, which reports from there. The
    // phone then moves to the next address and begins again at 0; a bound of 5000 leaves room for
    // what the stack reports ahead.
    app.actions.saveMisc({meshSnoOfApp: 12_000_000});
    app.actions.justReplaceMeshSetting();
    await pass(8000);
    expect(app.mesh().meshAddressOfApp).toBe(meshAddressOfApp + 1);
    expect(app.mesh().meshSnoOfApp).toBeLessThan(5000);
    expect(await light(app, 1, true)).toBe(true);
    // The change of address happens without a word to the user.
    expect(app.shown).toEqual([]);
  });

  test('are not moved near their end by anybody else', async () => {
    const app = await startApp();
    await pass(8000);
    const {meshAddressOfApp: src = 0} = app.mesh();
    const {opcode, reply} = vorentaPackets.VD_NODE_RPL_GET;
    // 0xfffff0 is 16,777,200, and 0xfffffe below is 16,777,214. One comes as an answer of node 2,
    // the other through `getSnos`; if the phone followed either, hardly any numbers would be left.
    const params = writeFields(reply, {src, flag: 0, sno: 0xfffff0});
    app.stack.report('notificationVendorResponse', {opcode, meshAddress: 2, params});
    app.actions.getSnos({justSave: true, justSavePayload: {data: {snos: [{src, sno: 0xfffffe}]}}});
    await pass(8000);
    expect(app.mesh().meshSnoOfApp).toBeLessThan(9_000_000);
  });

  test('that a node has heard of the phone are left behind', async () => {
    const app = await startApp();
    await pass(8000);
    const {meshAddressOfApp: src = 0, meshSnoOfApp = 0} = app.mesh();
    const sno = meshSnoOfApp + 5000;
    const {membership} = app.building.device(2);
    // The lamp now believes that it has heard 5000 numbers more from this address, so the next
    // press fails. Once the reply tells the app that number, the phone goes on above it and the
    // lamp obeys.
    if (membership) membership.heard[src] = sno;
    expect(await light(app, 2, true)).toBe(false);
    const {opcode, reply} = vorentaPackets.VD_NODE_RPL_GET;
    const params = writeFields(reply, {src, flag: 0, sno});
    app.stack.report('notificationVendorResponse', {opcode, meshAddress: 2, params});
    await pass(8000);
    expect(await light(app, 2, true)).toBe(true);
  });
});

describe('the address of the phone', () => {
  // 0x7f00 counts as provisional and is replaced by 8; the 5 is a proper address and is kept.
  test.each([
    ['above all others', 0x7f00, 8],
    ['the one it has', 5, 5],
  ])('without a server is %s', async (_, meshAddressOfApp, expected) => {
    const app = await startApp('furnished', {prepare: (mesh) => Object.assign(mesh, {meshAddressOfApp})});
    await pass(8000);
    expect(app.mesh().meshAddressOfApp).toBe(expected);
    expect(app.device()).toMatchObject({connected: true, meshModule: {meshAddressOfApp: expected}});
  });

  test('is its own where nobody hands any out, and two phones do not silence each other', async () => {
    buildWith({canRestoreSno: true});
    const storages = [fakePhone(), fakePhone()];
    const addresses = new Set<number | undefined>();
    let state: BuildingState | undefined;
    // The phones take turns, each with its own storage, and the building passes from one to the
    // other with all that its lamps have heard. If both spoke from one address, the second would
    // start with numbers that the lamps had already passed.
    for (const turn of [0, 1, 0, 1]) {
      const app = await startApp('furnished', {
        state,
        storage: storages[turn],
        // As an earlier version has left it.
        prepare(mesh, {device}) {
          Object.assign(mesh, {meshAddressOfApp: 0x7f00, meshSnoOfApp: 5000});
          Object.assign(device as object, {guid: random.uuid()});
        },
      });
      await pass(8000);
      for (let presses = 0; presses < 150; presses++)
        expect(await light(app, 1, presses % 2 === 0)).toBe(!(presses % 2));
      addresses.add(app.mesh().meshAddressOfApp);
      state = app.building.snapshot();
      app.end();
    }
    // Exactly two addresses after four turns: the phones differ, and each had its own again at its
    // second start.
    expect([...addresses]).toEqual([expect.any(Number), expect.any(Number)]);
    expect(addresses).not.toContain(0x7f00);
  });

  // With 21 the phone is registered in a second request. The 0x7f00 is provisional, so `reserve`
  // throws before that request and the phone takes an address of its own.
  test.each([
    ['what the server has reserved', 21, 21, ['nodeAddress', 'addNode']],
    ['one of its own where the server has none left', 0x7f00, expect.toSatisfy(isOwn), ['nodeAddress']],
  ])('with a login is %s', async (_, nodeAddrOffset, expected, requests) => {
    const server = scriptServer();
    const app = await startApp('gatewayOffline', {
      prepare: (_, entries) => Object.assign(entries, {user: {secret: {token: 'T'}}}),
    });
    await pass(6000);
    // A login alone is not enough: until the data from the server is there, the request is put off
    // by 5 s at a time.
    expect(server.asked).toEqual([]);
    app.actions.saveGotDataFromServer(true);
    await pass(6000);
    // One question at a time, however often the stack reports.
    for (let sno = 1; sno < 5; sno++) {
      app.stack.report('saveOrUpdateJS', {provisionerSno: 10_000 * sno});
      await pass(200);
    }
    server.asked[0].answer({data: {nodeAddrOffset}});
    await pass(0);
    // In the second row there is no second request, hence the `?.`.
    server.asked[1]?.answer({data: {}});
    // The driver gets the address 500 ms after the store, so the comparison of the two below needs
    // this second.
    await pass(1000);
    server.end();
    expect(server.asked.map(({url}) => url.split('/').at(-1))).toEqual(requests);
    // The last twelve digits of the identity, under which the server lists the phone.
    const serial = app.device().guid.slice(24, 36);
    expect(server.asked[0].json).toEqual({networkId: 7, sns: [serial], count: 1});
    expect(app.mesh().meshAddressOfApp).toEqual(expected);
    expect(app.driver().meshAddressOfApp).toBe(app.mesh().meshAddressOfApp);
  });

  test('is one of its own as well when the server stays out of reach', async () => {
    const app = await startApp('gatewayOffline', {
      prepare: (_, entries) => Object.assign(entries, {user: {secret: {token: 'T'}}}),
    });
    // The data from the server never comes here. The phone gives up at its seventh wait, about 30
    // s after the first, so 45 s are enough.
    await pass(45_000);
    expect(app.mesh().meshAddressOfApp).toSatisfy(isOwn);
    expect(await light(app, 1, true)).toBe(true);
  });
});
