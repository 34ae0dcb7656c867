/*
 * Plays firmware updates through the running app, both through the mesh and node after node, and
 * checks progress, messages and the state that is left at the end. begin puts the store into an
 * update; after that either the driver starts it or a reported stack event stands in for the
 * answer of a node. The firmware table and the set of wake tags are shared by all tests, so
 * beforeEach sets them anew each time.
 */
import {beforeEach, describe, expect, test} from 'vitest';
import {chooseFirmware, otaFirmwareTable} from '../common/otaFirmwareTable';
import {provide} from '../platform/backing';
import {pass, type RunningApp, startApp} from './testPhone';

/**
 * Just long enough to be accepted: the last test cuts it to six bytes and expects it to be turned
 * down.
 */
const image = Uint8Array.from([0x26, 0x80, 0, 0, 0x37, 0x31, 0]);
const awake = new Set<string>();
let app: RunningApp;

beforeEach(async () => {
  awake.clear();
  // Provided before the app starts, so that each request to stay awake ends up in the set.
  const takeBack = provide({
    keepAwake: {activate: (tag) => void awake.add(tag), deactivate: (tag) => void awake.delete(tag)},
  });
  app = await startApp();
  await pass(12_000);
  // Drops what was shown during the start, as the tests compare the complete list of messages.
  app.shown.length = 0;
  app.actions.saveFileVersion('71');
  otaFirmwareTable.fs[0].source = image;
  chooseFirmware('fs');
  // Vitest runs the returned function after each test, which puts back the chosen firmware and the
  // platform.
  return () => {
    chooseFirmware('app');
    takeBack();
  };
});

const begin = (isMeshOtaMode: boolean) => {
  app.actions.saveIsMeshOtaMode(isMeshOtaMode);
  app.actions.saveOtaSndState('meshOta');
};
const texts = () => app.shown.map(({text1}) => text1);
/**
 * What every ended update has to leave behind, whether it failed or went through.
 */
const idle = {otaSndState: 'idle', otaRcvMasterComplete: false, otaRcvSlaveComplete: false};

test('through the mesh: the phone stays awake and shows how far it is', async () => {
  begin(true);
  app.driver().startOta({meshAddresses: [1, 2], firmware: image});
  await pass(1000);
  expect([...awake]).toEqual(['ota']);
  await pass(10_000);
  expect(app.device()).toMatchObject({otaRcvMasterProgress: 100, otaRcvSlaveProgress: 100, otaSndState: 'idle'});
  for (const meshAddress of [1, 2]) {
    expect(app.device().meshOta).toContainEqual({meshAddress, version: '71', progress: 100});
  }
  expect([...awake]).toEqual([]);
  expect(texts()).toEqual(['All devices update complete, rebooting...']);
});

describe('node after node', () => {
  // Stands in for a node that agrees to the update mode; on this answer the app begins to push the
  // image.
  const push = () => app.stack.report('notificationDataSetOtaModeRes', {setOtaModeRes: 'ok'});

  test('the picked file goes to the connected one, and the phone shows how far it is', async () => {
    begin(false);
    // Looked up before the push, while the link surely still leads to this node.
    const connected = app.building.device(app.device().connectMeshAddress ?? 0);
    const progress = new Set<number>();
    app.store.subscribe(() => progress.add(app.device().otaRcvMasterProgress));
    push();
    await pass(5000);
    expect(connected.version).toBe('71');
    // Steps of 5 from 5 to 100, each kept once by the set. A store change that showed 0 or a value
    // in between would fail here.
    expect([...progress]).toEqual(Array.from({length: 20}, (_, step) => 5 * (step + 1)));
  });

  test('one that refuses ends the update, which is said once', async () => {
    begin(false);
    app.building.order({kind: 'refused', of: 'firmware'});
    push();
    await pass(5000);
    expect(app.device()).toMatchObject(idle);
    expect(texts()).toEqual(['OTA firmware pushing...', 'Push firmware fail']);
  });

  const versions = (...list: [number, string][]) => {
    for (const [meshAddress, version] of list) app.actions.addMeshNodesOta({meshAddress, version});
  };

  test('the next one that still has another version follows, until none is left', async () => {
    begin(false);
    const connected = app.device().connectMeshAddress ?? 0;
    // Later pairs overrule earlier ones: all seven addresses get '71' first, then 5 and 2 go back
    // to '60'. Only these two are left to update, and 2 has its turn first.
    versions(...[1, 2, 3, 4, 5, 6, 7].map((address): [number, string] => [address, '71']), [5, '60'], [2, '60']);
    app.stack.report('deviceStatusOtaMasterComplete');
    // Nodes are listed from the highest address on.
    expect(app.device()).toMatchObject({connect: {mac: app.node(2).m}, otaRcvMasterComplete: false});
    await pass(8000);
    // Now nobody has another version any more, so the next report ends the round and the phone
    // turns back to the node it was connected to at first.
    versions([2, '71'], [5, '71']);
    app.stack.report('deviceStatusOtaMasterComplete');
    expect(app.device()).toMatchObject({connect: {mac: app.node(connected).m}, otaRcvMasterComplete: true});
    await pass(8000);
    expect(app.device()).toMatchObject({connected: true, ...idle});
    expect(texts()).toEqual([
      'Updating next connected node',
      'All devices update complete, rebooting...',
      'OTA complete',
    ]);
  });
});

test.each<[string, (app: RunningApp) => void, string[]]>([
  ['the push fails', ({stack}) => stack.report('deviceStatusOtaMasterFail'), ['Push firmware fail']],
  [
    'the distribution fails',
    ({stack}) => stack.report('notificationDataGetMeshOtaFirmwareDistributionStatus', {status: 'error'}),
    ['Push firmware fail'],
  ],
  [
    'a node is in another update',
    ({stack}) => stack.report('notificationDataGetOtaState', {otaState: 'slave'}),
    ['Push firmware fail'],
  ],
  [
    'the image is none',
    ({stack}) => {
      // Changes the shared table, which beforeEach fills again for the next test.
      otaFirmwareTable.fs[0].source = image.slice(0, 6);
      stack.report('notificationDataSetOtaModeRes', {setOtaModeRes: 'ok'});
    },
    ['Invalid firmware'],
  ],
])('an update ends when %s', (_, report, expected) => {
  begin(true);
  // No time passes between the report and the checks, so the handlers have to reset the store and
  // show the message before they first wait for anything.
  report(app);
  expect(app.device()).toMatchObject(idle);
  expect(texts()).toEqual(expected);
  // Nothing of it concerns a phone that updates nobody.
  app.stack.report('notificationDataGetOtaState', {otaState: 'slave'});
  // While an update was running this same report ended it with a message, as one of the rows
  // shows; now the list must stay as it was.
  expect(texts()).toEqual(expected);
});
