/*
 * Runs the whole simulated stack against a building, from finding a lamp to updating its firmware.
 * The first group begins with unclaimed devices, the second with a furnished network that the
 * phone is mostly linked to already. The tests share a pattern: call the stack, let simulated time
 * pass, then await the promise or look at the events and the devices. Awaiting before the time has
 * passed would hang, because the stack's answers depend on timers.
 */
import {describe, expect, test} from 'vitest';
import {NodeInfo} from '../../../app/mesh/nodeInfo';
import {readFields} from '../../../app/mesh/packets/fields';
import {vorentaPackets as packets, profileLayouts, staticInfoLayout} from '../../../app/mesh/packets/vorenta';
import {keepAlarms} from '../alarms';
import type {Building} from '../building';
import {EVERYBODY, pass, start} from './testPhone';

const MODELS = [0x1000, 0x1002, 0x010002e5];

/**
 * Picks the first unclaimed lamp with exactly this number of channels.
 */
const freshLamp = (building: Building, channels: number) =>
  building.state.devices.filter(({membership, levels}) => !membership && levels.length === channels)[0];

describe('a fresh lamp', () => {
  test('is found, claimed, switched, dimmed, and released again', async () => {
    const {building, stack, events, tell} = await start('fresh', {isLinked: false});
    stack.startScan(4, false);
    // A scan of 4 seconds makes 20 ticks of 200 ms, so it has ended by now and its completion can
    // be checked too.
    await pass(5000);
    const lamp = freshLamp(building, 3);
    expect(events('leScan').find(({macAddress}) => macAddress === lamp.mac)).toMatchObject({
      deviceName: `BLE-LIGHT-06${lamp.mac.slice(-8).replaceAll(':', '')}`,
      productUUID: 6,
    });
    expect(events('leScanCompleted')).toHaveLength(1);

    const claim = stack.configNode({macAddress: lamp.mac, meshAddress: 9, name: 'lamp'}, [], 0, true);
    await pass(2000);
    const {dhmKey, nodeInfo, type, elementCnt} = await claim;
    expect({type, elementCnt}).toEqual({type: 6, elementCnt: 1});
    expect(NodeInfo.from(nodeInfo)).toMatchObject({nodeAdr: 9, deviceKey: dhmKey});
    // With a single element, the model sits on the node's own address.
    expect(NodeInfo.from(nodeInfo).getTargetEleAdr(0x010002e5)).toBe(9);

    // A lamp takes a connection only while awake, so without the beacon `autoConnect` would go on
    // waiting.
    building.startBeacon(lamp.mac);
    stack.autoConnect();
    await pass(1000);
    expect(events('deviceStatusLogin')).toEqual([{connectMeshAddress: 9}]);
    tell(packets.VD_NODE_LEVELS_SET, 9, {levels: [10, 20, 30], transitionMs: 1500});
    await pass(500);
    expect(lamp).toMatchObject({isOn: true, levels: [10, 20, 30], transitionMs: 1500});
    stack.changePower(9, 0);
    await pass(500);
    expect(lamp.isOn).toBe(false);
    expect(events('notificationDataGetOnOff')).toEqual([{meshAddress: 9, onOff: 0}]);
    stack.changeBrightness(9, 60);
    await pass(500);
    // Brightness keeps the ratio of the channels: the highest goes from 30 to 60, so 10, 20 and 30
    // are doubled. It also turns the lamp on again.
    expect(lamp).toMatchObject({isOn: true, levels: [20, 40, 60]});

    const release = stack.configNode({meshAddress: 9, dhmKey}, [], 0, false);
    await pass(500);
    await release;
    expect(lamp.membership).toBeUndefined();
    // The lamp has left the network but is still there, so the link ends at once and not after the
    // 5000 ms that a silent node is given.
    expect(events('deviceStatusLogout')).toHaveLength(1);
  });

  test('can refuse a claim, or be gone', async () => {
    const {building, stack} = await start('fresh', {isLinked: false});
    const [refusing, gone] = building.state.devices;
    building.order({kind: 'refused', mac: refusing.mac, of: 'claim', times: 1});
    building.change(gone.mac, {isInReach: false});
    const claims = [refusing, gone].map(({mac}) => stack.configNode({macAddress: mac, meshAddress: 1}, [], 0, true));
    // Gathered before time moves on, so that the rejections already have a handler when they
    // occur.
    const results = Promise.allSettled(claims);
    await pass(5000);
    expect((await results).map(({status}) => status)).toEqual(['rejected', 'rejected']);
    // The refusal was ordered for one time only, so the same device now accepts.
    const again = stack.configNode({macAddress: refusing.mac, meshAddress: 1}, [], 0, true);
    await pass(2000);
    await expect(again).resolves.toMatchObject({meshAddress: 1});
  });

  test('of a known kind is claimed together with its likes', async () => {
    const {stack, events} = await start('fresh', {isLinked: false});
    const batch = stack.claimAllAtOnce?.(20, [{pid: 0xfc00, eleCnt: 1}]);
    await pass(3000);
    await batch;
    // The match also checks the length of the list, so exactly one device was claimed. Its
    // productUUID 0xfcc8 differs from the pid 0xfc00 that was asked for: the two need not be
    // equal.
    expect(events('deviceStatusUpdatingMesh')).toMatchObject([{meshAddress: 20, productUUID: 0xfcc8}]);
    expect(events('deviceStatusUpdateMeshCompleted')).toMatchObject([
      {dhmKey: expect.stringMatching(/^[0-9A-F]{32}$/)},
    ]);
  });
});

describe('a network', () => {
  test('is joined only while a lamp is awake, and the drop is told', async () => {
    const {building, stack, events} = await start('furnished', {isLinked: false});
    stack.autoConnect();
    await pass(5000);
    expect(events('deviceStatusLogin')).toEqual([]);
    // The wish to connect outlasts the 5 seconds without a lamp, so waking the lamps is enough and
    // `autoConnect` is not called again.
    building.startBeacon('BLE_DEVICE_ADV_ALL');
    await pass(1000);
    const [login] = events('deviceStatusLogin');
    building.change(login?.connectMeshAddress ?? 0, {isPowered: false});
    // A node without power is missed only after 5000 ms of silence; the extra 100 ms leave room
    // for the logout event.
    await pass(5100);
    expect(events('deviceStatusLogout')).toHaveLength(1);
  });

  test('a group message reaches the lamps subscribed to it, each by its number of channels', async () => {
    const {building, stack, tell} = await start('furnished');
    const group = 0xc005;
    for (const address of [1, 2]) {
      // Ids below 0x10000 count as standard models, so 0x1000 and 0x1002 do and 0x010002e5 does
      // not.
      const models = MODELS.map((modelId) => ({elementAddr: address, modelId, isSig: modelId < 0x10000}));
      const joined = stack.setNodeGroupAddr(false, address, group, models);
      await pass(2000);
      await joined;
    }
    tell(packets.VD_NODE_LEVELS_SET, group, {levels: [40]});
    await pass(500);
    // Lamps 1 and 2 are both in the group, but one level fits only the single channel of lamp 1.
    // Lamp 3 never joined.
    expect([1, 2, 3].map((address) => building.device(address).isOn)).toEqual([true, false, false]);
    tell(packets.VD_NODE_LEVELS_SET, group, {levels: [40, 50]});
    await pass(500);
    expect(building.device(2).levels).toEqual([40, 50]);

    // Only one of the three models leaves. The levels then no longer arrive, so it is this model's
    // subscription that counts for them.
    const left = stack.setNodeGroupAddr(true, 1, group, [{elementAddr: 1, modelId: 0x010002e5, isSig: false}]);
    await pass(500);
    await left;
    tell(packets.VD_NODE_LEVELS_SET, group, {levels: [90]});
    await pass(500);
    expect(building.device(1).levels).toEqual([40]);
  });

  test('keeps clocks and alarms, and acts on them', async () => {
    const {building, stack} = await start('furnished');
    // Without this nothing would act on the alarms; the stack merely stores them in the nodes.
    keepAlarms(building);
    const unset = stack.getTime(1, 1);
    await pass(500);
    expect(await unset).toEqual({time: 0});
    stack.setTime(EVERYBODY);
    stack.setAlarm(1, 1, 100, 0xfff, 0, 9, 5, 0, 0x7f, 1, 0);
    const reading = [stack.getAlarm(1, 1, 1), stack.getAlarm(1, 1, 2)];
    await pass(2000);
    expect(await Promise.all(reading)).toMatchObject([
      {hour: 9, minute: 5, action: 1},
      {year: 0, month: 0, week: 0, action: 0},
    ]);
    // Makes the node's clock 900 ms slow. This has to follow `setTime`, which puts `clockAhead`
    // back to 0.
    building.change(1, {clockAhead: -900});
    // About 3.5 seconds have passed since nine o'clock. Four more minutes lead to 9:04:03, too
    // early for the alarm at 9:05; the next minute goes past it, even on the slow clock.
    await pass(4 * 60_000);
    expect(building.device(1).isOn).toBe(false);
    await pass(60_000);
    expect(building.device(1).isOn).toBe(true);
  });

  test('its devices tell what they are', async () => {
    const {building, ask} = await start('furnished');
    const opcodes = [packets.VD_NODE_STATIC_INFO_GET, packets.VD_NODE_PROFILE_CFG_GET, packets.VD_NODE_BLINK];
    const answers = opcodes.map(({opcode}) => ask(opcode, 3, [0xf4, 1, 50, 3, 0]));
    await pass(1000);
    const [info, profile, blink] = await Promise.all(answers);
    expect(readFields(staticInfoLayout, info.params)).toMatchObject({baseModel: 6, channel: 3});
    expect(readFields(profileLayouts.current, profile.params)).toMatchObject({channel: 3, powerUpLevel: 255});
    expect(blink.params).toEqual([0]);
    const again = ask(packets.VD_NODE_BLINK.opcode, 3, [0xf4, 1, 50, 3, 0]);
    building.order({kind: 'refused', mac: building.device(2).mac});
    const refused = ask(packets.VD_NODE_BLINK.opcode, 2, [0xf4, 1, 50, 3, 0]);
    await pass(1000);
    // The same blink request to lamp 3 is now answered with 13 instead of 0, while lamp 2, ordered
    // to refuse, answers 1.
    expect([(await again).params, (await refused).params]).toEqual([[13], [1]]);
  });

  test('a driver takes another profile, in its new or old form', async () => {
    const {building, ask} = await start('furnished');
    const write = (params: number[]) => ask(packets.VD_NODE_PROFILE_CFG_SET.opcode, 2, params);
    const writes = [write([2, 4, 80, 1]), write([3])];
    await pass(1000);
    expect((await writes[0]).params).toEqual([0, 0, 0, 0]);
    expect(building.device(2)).toMatchObject({levels: [100, 100, 100], profile: {driverType: 2, channel: 3}});
    // Power has to go off and on for the power-up level to show. The 80 comes from the first
    // write, so the short second one left it in place.
    building.change(2, {isPowered: false});
    building.change(2, {isPowered: true});
    expect(building.device(2)).toMatchObject({isOn: true, levels: [80, 80, 80]});
  });

  test('takes new firmware', async () => {
    const {building, stack, events} = await start('furnished');
    stack.startMeshOTA([1, 2], Uint8Array.from([0x26, 0x80, 0, 0, 0x37, 0x31, 0]));
    await pass(10_000);
    expect(events('notificationDataGetMeshOtaProgress').at(-1)).toEqual({otaSlaveProgress: 100});
    expect(events('notificationDataGetMeshOtaFirmwareDistributionStatus')).toEqual([
      {status: 'start'},
      {status: 'stop'},
    ]);
    // Bytes 4 and 5 of the image, 0x37 and 0x31, are the characters of '71'. Lamp 3 was not
    // addressed and keeps its version.
    expect([1, 2, 3].map((address) => building.device(address).version)).toEqual(['71', '71', '60']);
  });
});
