/*
 * Feeds scan reports into a running app through its stack and checks which devices land in the
 * list of unclaimed lamps and which stay members of the mesh. Some tests report single devices,
 * others start a whole scan by an action. The list fills with a delay, so time passes before it is
 * read.
 */
import {expect, test} from 'vitest';
import {createPhoneStack} from '../../simulator/radio/phoneStack';
import {pass, startApp} from './testPhone';

const mac = 'a4:c1:38:00:20:01';
const M = mac.toUpperCase();

test('a scan lists the lamps that are in no mesh, in one go', async () => {
  const app = await startApp();
  await pass(12_000);
  // A set keeps each array once by identity, so its size tells how often the list was replaced,
  // however many actions reached the store.
  const lists = new Set();
  app.store.subscribe(() => lists.add(app.device().meshUnclaimed));
  app.actions.refreshMeshNodesUnclaimed({module: app.driver(), timeoutSeconds: 4});
  await pass(6000);
  expect(app.device().meshUnclaimed.map(({m, n, t}) => [m, n, t])).toEqual([
    ['A4:C1:38:00:10:10', 'A4:C1:38:00:10:10', 0],
    ['A4:C1:38:00:10:11', 'A4:C1:38:00:10:11', 6],
  ]);
  expect(app.store.getState().deviceUI.refreshCompleted).toBe(true);
  expect(lists.size).toBeLessThanOrEqual(3);
});

test('a glance at another app, or a question of the system, ends no scan', async () => {
  const app = await startApp('furnished', {stackIn: createPhoneStack});
  await pass(12_000);
  app.actions.refreshMeshNodesUnclaimed({module: app.driver(), timeoutSeconds: 4});
  // The app is away for 100 ms within a scan of 4 seconds, which must still find both lamps.
  app.go('background');
  await pass(100);
  app.go('active');
  await pass(6000);
  expect(app.device().meshUnclaimed).toHaveLength(2);
});

test.each<[string | undefined, number | undefined]>([
  ['BLE-LIGHT-A1002001', 0xa1],
  ['ble-light-06002001', 6],
  ['BLE-LIGHT-zz002001', 0],
  ['XYZ-LIGHT-A1002001', undefined],
  ['BLE-GATEWAY-002001', 0xff40],
  ['BLE-LIGHT-L002001', 0xff00],
  ['ABC', undefined],
  ['', undefined],
  [undefined, undefined],
])('a device that calls itself %j is of type %j', async (deviceName, type) => {
  const app = await startApp();
  await pass(0);
  // The product is 6 in each case, yet the name decides: `A1` after the prefix gives 0xa1, and
  // `zz`, which is no hex number, gives 0.
  app.stack.report('leScan', {macAddress: mac, deviceName: deviceName as string, productUUID: 6, rssi: -50});
  await pass(1500);
  const found = app.device().meshUnclaimed;
  expect(found).toEqual(type === undefined ? [] : [{m: M, n: M, t: type, p: {t: type}, rssi: -50}]);
});

test('a lamp is known by its name where the phone tells no product', async () => {
  const app = await startApp();
  await pass(0);
  app.stack.report('leScan', {macAddress: mac, deviceName: 'BLE-LIGHT-06002001', rssi: -50});
  app.stack.report('leScan', {macAddress: 'A4:C1:38:00:20:02', deviceName: 'XYZ-LIGHT-06002002', rssi: -50});
  await pass(1500);
  expect(app.device().meshUnclaimed).toMatchObject([{m: M, t: 6}]);
});

test('a member that is heard keeps what only the phone knows of it', async () => {
  const app = await startApp();
  await pass(12_000);
  const before = app.node(3);
  app.stack.report('leScan', {
    macAddress: before.m.toLowerCase(),
    deviceName: 'BLE-LIGHT-06001003',
    productUUID: 6,
    meshName: app.mesh().c_client_config.user_mesh_name,
    meshAddress: 3,
    rssi: -50,
  });
  expect(app.node(3)).toEqual(before);
});

test('members that a stranger calls unclaimed are there again as soon as they answer', async () => {
  const app = await startApp();
  await pass(12_000);
  const before = app.mesh().b_virtual_screens;
  // Without a mesh name these reports look like lamps that nobody has claimed. The device name
  // ends in the last three bytes of the MAC: `A4:C1:38:00:10:10` gives `BLE-LIGHT-06001010`.
  for (const {m} of before) {
    app.stack.report('leScan', {
      macAddress: m,
      deviceName: `BLE-LIGHT-06${m.slice(-8).replaceAll(':', '')}`,
      productUUID: 6,
      rssi: -50,
    });
  }
  await pass(500);
  expect(app.mesh().b_virtual_screens).toEqual([]);
  // Lamps that were set aside are still asked for their state, and an answer brings them back, in
  // the old order.
  await pass(5000);
  expect(app.mesh().b_virtual_screens).toEqual(before);
  expect(app.mesh().aside).toBeUndefined();
});
