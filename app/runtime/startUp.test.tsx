/*
 * Starts the app in several ways and checks which driver it listens to and which mesh that driver
 * works in. Reports are sent straight into the stack, and the store shows whether anybody still
 * heard them. One test mounts the React component in place of the usual start, the others change
 * the mesh, the firmware data or the driver.
 */
import {Provider} from 'react-redux';
import type {Store} from 'redux';
import {expect, test, vi} from 'vitest';
import {drawing} from '../../tools/drawing';
import {devAttrParams} from '../common/products';
import {editionOf} from '../configs/editions';
import {LoRa} from '../mesh/lora';
import {meshModuleTable} from '../mesh/meshModuleTable';
import type {RootState} from '../store/rootReducer';
import type {MeshRuntime} from '.';
import {Mesh} from './Mesh';
import {pass, startApp} from './testPhone';

/** Counts from here on. */
const starts = ({stack}: {stack: object}) => {
  const spy = vi.spyOn(stack as {doInit(): void}, 'doInit');
  return () => spy.mock.calls.length;
};

// Follows the chain from edition to product, from there to the name of its mesh module, and on to
// the table of drivers; a gap anywhere ends in undefined.
test.each(['vorenta', 'tvorenta', 'orvik', 'dravel', 'halvane'])(
  'there is a driver for the first network of the edition %s',
  (id) => expect(meshModuleTable[devAttrParams.qrCodes[editionOf(id).productId]?.meshModule ?? '']).toBeDefined(),
);

test('the component works as long as it is mounted', async () => {
  const {draw} = await drawing();
  const told = vi.fn<(runtime: MeshRuntime) => void>();
  const app = await startApp('furnished', {
    // The component does the starting here, so there is nothing to end but the drawing itself.
    async run(store, actions) {
      await draw(
        <Provider store={store as Store<RootState>}>
          <Mesh actions={actions} refThis={told} />
        </Provider>,
      );
      return {end: () => undefined};
    },
  });
  await pass(8000);
  expect(app.device().connected).toBe(true);
  expect(told).toHaveBeenCalledTimes(1);
  // Drawing nothing unmounts the component, so the report that follows must leave the lamp off in
  // the store.
  await draw();
  app.stack.report('notificationDataGetOnOff', {meshAddress: 1, onOff: 1});
  expect(app.online(1)?.isOn).toBe(false);
});

test('another mesh does not start the driver again; it works in the one that is open', async () => {
  const app = await startApp();
  await pass(8000);
  const count = starts(app);
  app.actions.saveMeshConfig({
    needPushNewMesh: true,
    meshId: 5,
    meshSn: 'AB'.repeat(16),
    meshConfig: {name: 'Second', user_mesh_name: 'SECONDMORNING2024', user_mesh_pwd: '0123456789ABCDEF'},
  });
  await pass(8000);
  // The driver has taken the new password without another `doInit`. No lamp answers in the new
  // mesh, so there is no connection until another network is picked.
  expect([count(), app.device().ndata.length]).toEqual([0, 3]);
  expect(app.driver().netKey).toBe('0123456789ABCDEF');
  expect(app.device().connected).toBe(false);
  app.actions.saveDevicePickerIndex(2);
  await pass(10_000);
  expect(app.device().connected).toBe(true);
});

test('early firmware gets a version, in the store and in the stack', async () => {
  const early = `${'A'.repeat(12)}${'0'.repeat(20)}`;
  const app = await startApp('furnished', {
    // The pattern has one group, so `$13231` means group 1 followed by `3231`: the first 52 hex
    // digits stay and the next four are replaced.
    prepare({b_virtual_screens: nodes}) {
      Object.assign(nodes[0], {k: early, i: nodes[0].i.replace(/^(.{52}).{4}/, '$13231')});
    },
  });
  const node = app.mesh().b_virtual_screens[0];
  expect(app.driver().getFwVerInNodeInfo({nodeInfo: node.i})).toBe('60');
  // Store and stack must hold the same corrected string, or the two would tell different versions.
  expect(app.driver().devices?.find(({macAddress}) => macAddress === node.m)?.nodeInfo).toBe(node.i);
  expect(app.device().meshOta).toContainEqual({meshAddress: node.a, version: '60'});
});

test('a driver that is replaced is heard no more', async () => {
  const app = await startApp();
  await pass(8000);
  app.actions.setMeshModule(LoRa);
  // Comes from the old stack right after the change, with no time in between, so listening has to
  // stop at once.
  app.stack.report('notificationDataGetOnOff', {meshAddress: 1, onOff: 1});
  expect(app.online(1)?.isOn).toBe(false);
  await pass(3000);
  expect(app.device()).toMatchObject({connected: true, meshModuleServiceConnected: true});
});
