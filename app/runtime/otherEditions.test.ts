// What the runtime does for light strings, whose editions keep the clocks of the nodes and their alarms.

import {beforeEach, expect, test, vi} from 'vitest';
import {newDevice} from '../../simulator/building/newDevice';
import {scriptServer} from '../cloud/scriptedServer';
import {platform} from '../cloud/services/peerNode';
import type {SceneCommand} from '../common/sceneCommand';
import {editionOf, otherStringApps} from '../configs/editions';
import {buildWith} from '../configs/testBuild';
import {changeSceneDatasLostChunks} from '../effects/lostChunks';
import {PrivateDevice} from '../mesh/deviceCompositions';
import type {PeerNode} from '../platform/peerNode/types';
import {pass, startApp} from './testPhone';

// With `spy` the real functions still run and their calls are recorded; the file test below puts a
// mocked result in place of one.
vi.mock('../effects/lostChunks', {spy: true});

beforeEach(() => buildWith({project: 'Orvik', strings: editionOf('orvik').strings}));

/** Lamps of this building sleep, so the test wakes them. */
async function startOrvik() {
  // The attribute is set on the mesh before the app starts. The beacon starts after that, and 2500
  // ms are enough for the login that the `expect` below insists on, so a test never goes on
  // without a connection.
  const app = await startApp('furnished', {
    prepare: (mesh) => Object.assign(mesh.c_client_attribute, {fpga_id: 'kq4m0030'}),
  });
  await pass(0);
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(2500);
  expect(app.device().connected).toBe(true);
  return app;
}

const MINUTE_MS = 60_000;

// The two rows stand on either side of one minute: 61,000 ms ahead is set back to 0, while 59,000
// ms stays exactly as it was. The clocks are changed right after the login, before the first time
// pass, which the link starts 3000 ms after it.
test.each([
  ['set right', 61_000, 0],
  ['left alone', 59_000, 59_000],
])('clocks are %s when they are %i ms ahead', async (_, clockAhead, after) => {
  const app = await startOrvik();
  for (const {mac} of app.building.state.devices) app.building.change(mac, {clockAhead});
  await pass(MINUTE_MS);
  expect(app.building.device(1).clockAhead).toBe(after);
});

test('alarms that only the nodes know are read', async () => {
  const app = await startOrvik();
  const alarm = {year: 100, month: 0xfff, day: 0, hour: 7, minute: 30, second: 0, week: 0x7f, transTime: 0, sceneId: 0};
  // `action` is 2 - 1 = 1 for the first alarm and 2 - 2 = 0 for the second, yet both are expected
  // with status 1 below, so the status does not follow the action.
  const alarms = [1, 2].map((alarmId) => ({...alarm, alarmId, action: 2 - alarmId}));
  for (const address of [1, 2]) app.building.change(address, {alarms});
  await pass(2 * MINUTE_MS);
  const known = app
    .device()
    .meshAlarm.map(({meshAddress, alarmId, hour, status}) => [meshAddress, alarmId, hour, status]);
  // `sort()` compares the rows as text, which gives the right order as long as address and alarm
  // id have one digit.
  expect(known.sort()).toEqual([
    [1, 1, 7, 1],
    [1, 2, 7, 1],
    [2, 1, 7, 1],
    [2, 2, 7, 1],
  ]);
});

test('who has no alarm is asked for it once, and who stays silent less and less often', async () => {
  const app = await startOrvik();
  const ask = app.driver().getAlarm;
  const asked = new Map<number, number>();
  // The driver's method is replaced before the first alarm pass, 6000 ms after the login, so no
  // question escapes the count. Counting `alarmId` 1 alone makes one round of questions to a node
  // count once, whatever other ids are asked for. Node 2 rejects as if it had timed out, and node
  // 1 gets the real answer.
  app.driver().getAlarm = (request) => {
    const {meshAddress, alarmId} = request;
    if (alarmId === 1) asked.set(meshAddress, (asked.get(meshAddress) ?? 0) + 1);
    return meshAddress === 2 ? Promise.reject(new Error('time out')) : ask(request);
  };
  await pass(30 * MINUTE_MS);
  // Node 1 has answered and is left in peace, while the silent node 2 is asked five times in 30
  // minutes; a question at each pass without growing pauses would give another number.
  expect([asked.get(1), asked.get(2)]).toEqual([1, 5]);
});

// The first two rows differ in the lowest bit of `reserve` alone: 0x0d is on and 0x0c is off,
// though `status` is 1 in both, and the scene stays 3. With 0xff the node is online but off and
// has no scene. In the Wiskel rows `status` decides, and -1 means offline.
test.each([
  ['Orvik', {status: 1, reserve: 0x0d}, {isOnline: true, isOn: true, sceneID: 3}],
  ['Orvik', {status: 1, reserve: 0x0c}, {isOnline: true, isOn: false, sceneID: 3}],
  ['Orvik', {status: 1, reserve: 0xff}, {isOnline: true, isOn: false}],
  ['Wiskel', {status: 1, colorTemp: 1}, {isOnline: true, isOn: true}],
  ['Wiskel', {status: -1, colorTemp: 1}, {isOnline: false, isOn: false}],
])('%s reads the status %j', async (edition, status, shown) => {
  const app = await startOrvik();
  await pass(3000);
  // The app has started and connected as the first edition; the strings are exchanged just before
  // the report, so the reading of the status must look at the edition when it arrives.
  if (edition === 'Wiskel') buildWith({strings: otherStringApps.Wiskel});
  app.stack.report('notificationOnlineStatus', [{meshAddress: 1, ...status}]);
  expect(app.online(1)).toMatchObject(shown);
  // `toMatchObject` says nothing about keys that a row leaves out, so this line makes sure that no
  // scene is shown where none is expected.
  expect(app.online(1)?.sceneID).toBe((shown as {sceneID?: number}).sceneID);
});

/** A string that was claimed as one of many. */
async function startWithString() {
  const app = await startOrvik();
  const device = newDevice(0x200b, 0xfcc8, 1);
  app.building.state.devices.push(device);
  buildWith({alwaysAllowScan4Marketing: true});
  // The scan takes 4 s and the test waits 6 s, so the string is in the list of the unclaimed
  // before the claim starts.
  app.actions.refreshMeshNodesUnclaimed({module: app.driver(), timeoutSeconds: 4});
  await pass(6000);
  const heard = new Set<number | undefined>();
  // The subscription comes before the claim because the address is on the unclaimed entry for a
  // while only; looking at the end would miss it. The set also holds `undefined` for the times
  // without an address or entry.
  app.store.subscribe(() => heard.add(app.device().meshUnclaimed.find(({m}) => m === device.mac)?.a));
  app.driver().claimAllAtOnce?.({meshAddress: 20, privateDeviceList: Object.values(PrivateDevice.allList)});
  await pass(3000);
  const driver = app.driver();
  const show = (command: Partial<SceneCommand>) =>
    driver.changeScene({meshAddress: 20, scene: 0, type: device.type, ...command});
  return {...app, claimed: device, heard, show};
}

test('light strings that are claimed together become lights of the mesh one by one', async () => {
  const {heard, claimed, driver, mesh, node} = await startWithString();
  expect([...heard]).toContain(20);
  // The key in the app must be the one that the simulated string holds itself, otherwise the two
  // could not talk.
  expect(node(20)).toMatchObject({m: claimed.mac, k: claimed.membership?.deviceKey, p: {t: 1, l: 200}});
  expect(mesh().gateways).toEqual([]);
  expect(driver().devices?.some(({meshAddress}) => meshAddress === 20)).toBe(true);
});

test('a light string does what it is told, and the app shows what it tells', async () => {
  const {online, claimed, driver, show} = await startWithString();
  const {string, type} = claimed;
  const families: Partial<SceneCommand>[] = [
    {scene: 5, color: '#ff0000', sceneSyncMeshAddress: 20},
    {scene: 7, colors: ['#ff0000', '#00ff00'], colorsLength: 2},
    {scene: 13, color: '#ff0000', colorBg: '#00ff00'},
    {scene: 46, color: '#ff0000', text: 'Hi'},
    {scene: 163, color: '#ff0000', text: 'a'},
    {scene: 159, colors: ['#ff0000']},
    {scene: 128},
  ];
  // Both sides are compared after each command: the scene that the string plays, and the scene and
  // power that the app shows for address 20.
  for (const command of families) {
    show(command);
    await pass(1000);
    expect([string?.scene, online(20)?.sceneID, online(20)?.isOn]).toEqual([command.scene, command.scene, true]);
  }
  // A rejected promise that nobody handles would fail the run; whether the command worked is
  // judged by the state of the string and the app below.
  driver()
    .changePower({meshAddress: 20, value: 0, type})
    ?.catch(() => undefined);
  await pass(1000);
  expect([claimed.isOn, online(20)?.isOn]).toEqual([false, false]);

  driver().cascadeLightStringGroup({meshAddress: 20, cascadeSeq: 2});
  show({scene: 128, isEditingCustom: true, data: [[1, 2, 3, 0xff0000]]});
  driver().saveCustomScene?.({meshAddress: 20});
  await pass(1000);
  // The colour 0xff0000 arrives as three bytes, 255, 0 and 0, behind the 1, 2, 3 of the same
  // entry.
  expect(string).toMatchObject({cascade: {cascadeSeq: 2}, custom: [7, 1, 2, 3, 255, 0, 0]});
});

test('a file reaches a light string, and chunks that it missed are sent again', async () => {
  const {building, claimed, device, driver, show} = await startWithString();
  // The mocked result keeps the app from sending the missing chunk by itself, so the test can
  // check the request first and then send the chunk by hand.
  const again = vi.mocked(changeSceneDatasLostChunks).mockResolvedValue(undefined);
  const file = {scene: 161, bigDataType: 2, text: '7.bmp', chunksCount: 3};
  // A chunk holds its own index as content, so the finished file shows which chunks arrived and in
  // what order.
  const send = async (chunksIndex: number, bigDataLostRetry = false) => {
    show({...file, bigDataAction: 0, chunksIndex, chunk: [chunksIndex], bigDataLostRetry});
    await pass(driver().DELAY_MS_COMMAND);
  };
  await send(0);
  // The order stands between two chunks and counts for one message, so chunk 1 is lost while 0 and
  // 2 arrive.
  building.order({kind: 'lost', mac: claimed.mac, times: 1});
  await send(1);
  await send(2);
  show({...file, bigDataAction: 1, fileVersion: 4});
  await pass(1000);
  expect(again.mock.calls).toMatchObject([
    [{fileName: '7.bmp', fileType: 2, fileVersion: 4, lostChunks: [1], nodeSelected: {a: 20}, defaultType: 0xfcc8}],
  ]);
  // Only the missing chunk goes out again, marked as a retry, and the closing command is repeated
  // with the same version. The content is then 0, 1, 2 in order, although 1 came last.
  await send(1, true);
  show({...file, bigDataAction: 1, fileVersion: 4, bigDataLostRetry: true});
  await pass(1000);
  expect(claimed.string?.files).toMatchObject([{name: '7.bmp', content: [0, 1, 2]}]);
  expect(device().nodesFiles).toEqual([{meshAddress: 20, bmp: [{version: 4, name: '7.bmp'}]}]);
});

test('a changed mesh is shared with the other phones after the user has agreed', async () => {
  const threads: string[] = [];
  platform.textile = {
    syncAccount: async () => undefined,
    threads: async () => [],
    addThread: async (name: string) => {
      threads.push(name);
      return {id: 'thread'};
    },
  } as unknown as PeerNode;
  buildWith({isCrenviaEnabled: true});
  const server = scriptServer(() => ({data: {}}));
  const app = await startApp();
  app.actions.setNeedSaveStatus(true);
  await pass(4000);
  const [question] = app.alerts;
  // Half a minute without an answer brings no second question, and the first one can still be
  // confirmed.
  await pass(30_000);
  expect(app.alerts).toEqual([question]);
  question.press('Confirm');
  await pass(0);
  expect(threads).toEqual(['crenvia']);
  expect(server.asked[0].json).toMatchObject({threadId: 'thread', b_virtual_screens: app.mesh().b_virtual_screens});
  server.end();
});
